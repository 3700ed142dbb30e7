/*
 * Builds the rooms of the content folder and checks their layout. One test runs for each room and
 * asks RoomCheck for complaints, then looks at arrival points and exits; the other looks at the
 * boxes that hide things lying on a table in the house.
 */
using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class RoomTests
{
    /// <summary>
    /// Static fields are set in the order of the text, so the folder must stay above the two that
    /// read from it.
    /// </summary>
    private static readonly string s_folder = Path.Combine(MargaHarapanTests.Laid.Repository, "content", "rooms");
    private static readonly RoomPictures s_pictures = RoomPictures.Read(Path.Combine(s_folder, "pictures.txt"));
    private static readonly RoomThings s_things = new(Path.Combine(s_folder, "things.txt"), s_pictures);

    public static TheoryData<string> Rooms => [.. Room.Read(Path.Combine(s_folder, "rooms.txt")).Select(room => room.Name)];

    [Theory]
    [MemberData(nameof(Rooms))]
    public void Everything_in_a_room_can_be_reached_from_its_door(string name)
    {
        Room room = Room.Read(Path.Combine(s_folder, "rooms.txt")).Find(r => r.Name == name)!;
        var builder = new RoomBuilder(room, s_things, s_pictures);
        builder.Build();

        Assert.Empty(RoomCheck.Complaints(builder.Places, builder.Solids));
        Assert.All(builder.Places.spawns, spawn => Assert.True(Enum.TryParse(spawn.name, out SpawnPosition _), $"No arrival point is called {spawn.name}."));
        // An exit needs an arrival point less than 12 m away.
        Assert.All(builder.Places.exits, (RoomPlaces.Exit exit) => Assert.Contains(builder.Places.spawns, spawn => (spawn.position - exit.position).Length() < 12f));
    }

    [Fact]
    public void What_lies_on_a_table_vanishes_with_it()
    {
        var builder = new RoomBuilder(Room.Read(Path.Combine(s_folder, "rooms.txt")).Find(room => room.Name == "House")!, s_things, s_pictures);
        builder.Build();
        (CollisionBox Whole, CollisionBox Hiding)[] veils = [.. builder.Veils.Boxes.Chunk(2).Select(pair => (pair[0], pair[1]))];
        // The table is known by its shape alone: wood, more than 1.2 m long, less than 0.9 m high
        // and less than 1 m deep, as the sizes here are halves.
        CollisionBox table = builder.Solids.First(box => box is { Ground: GroundKind.Wood, HalfSize: { X: > 0.6f, Y: < 0.45f, Z: < 0.5f } });
        // On the table means centred above its top and less than 0.7 m from its middle, measured
        // level.
        var on = veils.Where(veil => veil.Whole.Center.Y > table.Center.Y + table.HalfSize.Y && Vector3.Distance(Maths.Level(veil.Whole.Center), Maths.Level(table.Center)) < 0.7f).ToList();
        Assert.Equal(2, on.Count);
        // The hiding box of each must sit where the table is, so that both vanish together.
        Assert.All(on, veil => Assert.InRange(Vector3.Distance(veil.Hiding.Center, table.Center), 0f, 0.1f));
    }
}
