using Corvane.ContentBuilder.Rooms;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class RoomTests
{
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
        Assert.All(builder.Places.exits, (RoomPlaces.Exit exit) => Assert.Contains(builder.Places.spawns, spawn => (spawn.position - exit.position).Length() < 12f));
    }
}
