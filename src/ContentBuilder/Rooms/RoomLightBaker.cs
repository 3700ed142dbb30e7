/*
 * Bakes one light file for each room that RoomOrder.LaterOf names. Bake reads pictures, things and
 * rooms once, then takes names from Errands until none is left, builds each room anew and has the
 * painter write its light. Later announces the same file names that FileOf makes, so both must
 * change together.
 */
using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Makes the light of all rooms into which the story leads later, one after the other as it needs them.</summary>
internal sealed class RoomLightBaker : Baker
{
    public override string Output => RoomLight.LaterFolder;

    public override IReadOnlyList<string> Inputs => ["rooms"];

    public override IReadOnlyList<string> Sources => new RoomBaker().Sources;

    public override float Effort => 90f;

    public override int Megabytes => 400;

    public override string Wishes(string content) => string.Join(' ', RoomOrder.LaterOf(content));

    public override IEnumerable<string> Later(string content) => RoomOrder.LaterOf(content).Select(room => room + ".light");

    public override void Bake(BakeContext context)
    {
        string folder = Path.Combine(context.Content, "rooms");
        RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
        var things = new RoomThings(Path.Combine(folder, "things.txt"), pictures);
        var painter = new RoomLightPainter(context.Repository);
        // A room name that occurs twice throws here, and a name in the order that rooms.txt lacks
        // throws at the lookup below.
        Dictionary<string, Room> rooms = Room.Read(Path.Combine(folder, "rooms.txt")).ToDictionary(room => room.Name);
        string[] order = [.. RoomOrder.LaterOf(context.Content)];
        var errands = new Errands<string>(order, FileOf);
        for (int done = 1; errands.Take() is { } name; done++)
        {
            var builder = new RoomBuilder(rooms[name], things, pictures);
            // Build has to come first, as the sheet is laid out from the builder's meshes.
            builder.Build();
            painter.Paint(rooms[name], builder, new LightSheet(builder.Meshes, rooms[name].Corner, rooms[name].Size), FileOf(name));
            // Counts rooms done, not their size: the second of five reports 0.4.
            context.Advance((float)done / order.Length);
        }

        string FileOf(string room) => Path.Combine(context.Output, room + ".light");
    }
}
