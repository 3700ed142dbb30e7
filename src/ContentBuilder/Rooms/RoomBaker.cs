/*
 * Turns the plan in the content's rooms folder into a folder of files for each room. Bake reads
 * pictures, things and rooms, then has a RoomBuilder of its own put each room together, passes the
 * meshes through a LightSheet and writes meshes, collision, veils and places. Light is painted
 * only for the rooms that RoomOrder names first. Check goes the same way as far as the builder,
 * but writes none of these files and has the options of the lines checked instead.
 */
using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Builds all interiors from their plan: meshes with light, solid shape and places, in a folder for each scene.</summary>
public sealed class RoomBaker : Baker
{
    public override string Output => RoomPlaces.Folder;

    public override IReadOnlyList<string> Inputs => ["rooms"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Rooms", "ContentBuilder/Town/MeshBuilder.cs", "ContentBuilder/Town/Light", "Engine/Graphics/RoomLight.cs", "Engine/Graphics/RoomPeriod.cs", "Engine/Graphics/RoomWindow.cs", "Engine/Graphics/RoomLamp.cs", "Engine/Graphics/MeshPacker.cs"];

    public override float Effort => 20f;

    public override int Megabytes => 300;

    /// <summary>Whether a room needs its light at once is read in the quests.</summary>
    public override string Wishes(string content) => string.Join(' ', RoomOrder.FirstOf(content));

    /// <summary>Reads the files and builds every room without its light.</summary>
    internal static void Check(string content)
    {
        string folder = Path.Combine(content, "rooms");
        RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
        pictures.Paint();
        var things = new RoomThings(Path.Combine(folder, "things.txt"), pictures);
        things.Check();
        foreach (Room room in Room.Read(Path.Combine(folder, "rooms.txt")))
        {
            new RoomBuilder(room, things, pictures).Build();
            // Comes after Build, which is where the options get read. Lines of view and idea are
            // left out, because the builder's Rule passes them over without asking for any option.
            room.Lines.Where(line => line.Keyword is not ("view" or "idea")).ToList().ForEach(line => line.CheckOptions());
        }
    }

    public override void Bake(BakeContext context)
    {
        string folder = Path.Combine(context.Content, "rooms");
        RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
        var things = new RoomThings(Path.Combine(folder, "things.txt"), pictures);
        var painter = new RoomLightPainter(context.Repository);
        HashSet<string> first = [.. RoomOrder.FirstOf(context.Content)];
        List<Room> rooms = Room.Read(Path.Combine(folder, "rooms.txt"));
        int done = 0;
        // Two at a time: each keeps several cores busy, and a lot of memory.
        Parallel.ForEach(rooms, new ParallelOptions { MaxDegreeOfParallelism = 2 }, room =>
        {
            // The builder and its lists belong to this room alone. Things, pictures and painter
            // serve two rooms at once, so whatever they keep must bear use from two threads.
            var builder = new RoomBuilder(room, things, pictures);
            builder.Build();
            var sheet = new LightSheet(builder.Meshes, room.Corner, room.Size);
            string own = Path.Combine(context.Output, room.Name);
            Directory.CreateDirectory(own);
            int number = 0;
            List<MeshData> meshes = sheet.Meshes();
            // The ends are built from the list as it stands before they join it, so they get the
            // last number.
            meshes.Add(RoomEnds.Build(meshes, room.Corner, room.Size, pictures, builder.Spare));
            foreach (MeshData mesh in meshes)
            {
                // Numbers begin at 1 and follow the order of the list: room-1.mesh, room-2.mesh
                // and so on.
                using var file = new BinaryWriter(File.Create(Path.Combine(own, $"room-{++number}.mesh")));
                mesh.Write(file);
            }

            if (first.Contains(room.Name))
            {
                painter.Paint(room, builder, sheet, Path.Combine(own, RoomLight.File));
            }

            var collision = new CollisionData();
            collision.Boxes.AddRange(builder.Solids);
            // The block closes the file before the next one is written.
            using (var file = new BinaryWriter(File.Create(Path.Combine(own, "room.collision"))))
            {
                collision.Write(file);
            }

            using (var file = new BinaryWriter(File.Create(Path.Combine(own, "veils.boxes"))))
            {
                builder.Veils.Write(file);
            }

            File.WriteAllText(Path.Combine(own, RoomPlaces.File), new Serializer().ToText(builder.Places, true));
            RoomCheck.Complaints(builder.Places, collision.Boxes).ForEach(context.Report);
            context.Report($"{room.Name}: {sheet.TriangleCount} triangles, light {sheet.Width} × {sheet.Height}");
            // Increment hands back the new count in one step, so two rooms that finish together
            // report different shares: the third of twelve gives 0.25.
            context.Advance((float)Interlocked.Increment(ref done) / rooms.Count);
        });
    }
}
