using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>Finds the places that quests name: spots and arrival points of the town, and whoever has a place in a room.</summary>
public sealed class QuestPlaces(TownScenes town, RoomScenes rooms)
{
    /// <summary>What was found in rooms, whose plans never change while the game runs; quests ask in every frame.</summary>
    private readonly Dictionary<string, Spot?> _inRooms = [];

    /// <summary>Where something is, and the scene that has to be loaded for it.</summary>
    public readonly record struct Spot(string Scene, Vector3 Position, float Yaw);

    /// <summary>Everything that can be named.</summary>
    public IEnumerable<string> Names =>
    [
        .. town.Places.questPlaces.Select(static place => place.name), .. town.Places.spawns.Select(static spawn => spawn.name), .. town.Places.gangs.Select(static ground => ground.title),
        .. rooms.Names.Select(rooms.ReadPlaces).SelectMany(static room =>
            room.people.Concat(room.spawns).Select(static spot => spot.name).Concat(room.uses.Select(static use => use.what)).Select(name => $"{room.scene}/{name}")),
    ];

    /// <param name="name">A spot, arrival point or gang's ground of the town's plan, or "Classroom/busari": somebody or something in a room.</param>
    /// <param name="at">From there, as one sees it who arrives there.</param>
    public Spot? Find(string name, Vector3 at = default, float yaw = 0f) =>
        (FindInTown(name) ?? FindInRoom(name)) is not { } spot ? null
            : new Spot(spot.Scene, spot.Position + Vector3.Transform(at, Maths.Turn(spot.Yaw)), spot.Yaw + yaw);

    /// <summary>Whether a room's door is closed at that hour, so that nobody is sent there.</summary>
    public bool IsShut(string room, float hour) => !HoursOf(room).IsOpenAt(hour);

    /// <summary>When one gets into a room; what has no door of its own is always open.</summary>
    public OpeningHours HoursOf(string room)
    {
        foreach (TownPlaces.Door door in town.Places.doors)
        {
            if (door.scene == room)
            {
                return new OpeningHours(door.opens, door.closes);
            }
        }

        return default;
    }

    /// <summary>Asked several times a second.</summary>
    private Spot? FindInTown(string name)
    {
        foreach (TownPlaces.Named place in town.Places.questPlaces)
        {
            if (place.name == name)
            {
                return new Spot(place.chunk, place.position, 0f);
            }
        }

        foreach (TownPlaces.Spawn spawn in town.Places.spawns)
        {
            if (spawn.name == name)
            {
                return new Spot(spawn.chunk, spawn.position, spawn.yaw);
            }
        }

        foreach (TownPlaces.Ground ground in town.Places.gangs)
        {
            if (ground.title == name)
            {
                return new Spot(ground.chunk, ground.position, 0f);
            }
        }

        return null;
    }

    private Spot? FindInRoom(string name)
    {
        if (!_inRooms.TryGetValue(name, out Spot? spot))
        {
            _inRooms.Add(name, spot = ReadFromRoom(name));
        }

        return spot;
    }

    private Spot? ReadFromRoom(string name)
    {
        string[] parts = name.Split('/');
        if (parts.Length != 2 || !rooms.Has(parts[0]))
        {
            return null;
        }

        RoomPlaces room = rooms.ReadPlaces(parts[0]);
        return room.people.Concat(room.spawns).FirstOrDefault(spot => spot.name == parts[1]) is { } found
            ? new Spot(room.scene, found.position, found.yaw)
            : room.uses.Find(use => use.what == parts[1]) is { } use ? new Spot(room.scene, use.position, use.yaw) : null;
    }
}
