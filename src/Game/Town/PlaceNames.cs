using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.Town;

/// <summary>What places are called: the same before a door, on the map, in the phone, in the quest book and on boards.</summary>
public static class PlaceNames
{
    public const string Table = "Scene Name";

    /// <summary>So far beside the road is still its pavement, so much nearer another street has to be to count, and so far a square reaches beyond its rim.</summary>
    private const float Pavement = 3.5f, Nearer = 2f, Edge = 5f;

    /// <summary>The name of a room, or of a part of the town.</summary>
    public static string Of(string scene, Texts texts) => texts.Get(scene, Table, fallback: scene);

    /// <summary>Whether a door leads back into the streets.</summary>
    public static bool LeadsOut(TownPlaces.Door door, TownPlaces town) => town.chunks.Exists(part => part.name == door.scene && !part.apart);

    /// <summary>The street or square there; nothing between them.</summary>
    /// <param name="walked">The street on which somebody has been, and is now.</param>
    public static string? StreetAt(Vector3 place, TownPlaces town, ref TownPlaces.Street? walked)
    {
        TownPlaces.Street? nearest = null;
        float least = float.MaxValue;
        foreach (TownPlaces.Street street in town.streets)
        {
            for (int i = 1; i < street.points.Length && street.title.Length > 0; i++)
            {
                Vector3 from = Maths.Level(place - street.points[i - 1]), way = Maths.Level(street.points[i] - street.points[i - 1]);
                float along = Maths.Clamp01(Vector3.Dot(from, way) / MathF.Max(0.01f, way.LengthSquared()));
                float away = (from - way * along).Length() - street.width / 2f - (street == walked ? Nearer : 0f);
                (nearest, least) = away < least ? (street, away) : (nearest, least);
            }
        }

        walked = least < Pavement ? nearest : null;
        return walked?.title ?? town.arenas.Find(IsOn)?.title;

        bool IsOn(TownPlaces.Arena ground) => MathF.Abs(place.X - ground.middle.X) < ground.width / 2f + Edge && MathF.Abs(place.Z - ground.middle.Z) < ground.depth / 2f + Edge;
    }

    /// <summary>The part of the town around a place, as a scene's name; nothing in rooms.</summary>
    public static string? DistrictAt(Vector3 place, TownPlaces town)
    {
        foreach (TownPlaces.Chunk chunk in town.chunks)
        {
            if (place.X >= chunk.min.X && place.X < chunk.max.X && place.Z >= chunk.min.Z && place.Z < chunk.max.Z)
            {
                return chunk.name;
            }
        }

        return null;
    }

    /// <summary>What is read beside the clock by whoever arrives there: the street or square, or between them the district; nothing in rooms.</summary>
    public static string? At(Vector3 place, TownPlaces town, Texts texts)
    {
        TownPlaces.Street? none = null;
        return DistrictAt(place, town) is { } district ? StreetAt(place, town, ref none) ?? Of(district, texts) : null;
    }

    /// <summary>Where a quest goes on; nothing where that is with somebody who has his own hours.</summary>
    public static string? Of(RuntimeQuest quest, TimeOfDay now, TownPlaces town, Texts texts)
    {
        QuestObjective? step = quest.GetCurrentObjective(now);
        return step is { IsAboutFriend: true } || (step is { type: ObjectiveType.WinSparring } && quest.questType == QuestType.Daily) ? null
            : step?.hintLocationName is { Length: > 0 } named ? Of(ObjectiveSO.ConvertSpawnAreaToSceneKey(named), texts)
            : Near(quest.GetSpawnOf(step?.objectiveId ?? "")?.near is { Length: > 0 } own ? own : quest.near, quest.questLocation, town, texts);
    }

    /// <summary>The name of whatever stands "near" something: a place of the plan, a room, else the part of the town around it.</summary>
    public static string Near(string near, SpawnArea area, TownPlaces town, Texts texts)
    {
        if (near.Split('/') is [var room, _, ..])
        {
            return Of(room, texts);
        }

        if (near.Length > 0 && town.doors.Find(IsAt) is { } door)
        {
            // From a bus stop one gets to many places, and it is called like none of them.
            return town.doors.FindLast(IsAt) == door ? texts.Get(door.scene, Table, fallback: door.title) : door.title;
        }

        return town.questPlaces.Find(place => place.name == near)?.title
            ?? town.gangs.Find(ground => ground.title == near)?.title
            ?? Of(town.spawns.Find(spawn => spawn.name == near)?.chunk ?? ObjectiveSO.ConvertSpawnAreaToSceneKey(area.ToString()), texts);

        bool IsAt(TownPlaces.Door door) => (door.outside == near || door.inside == near) && !LeadsOut(door, town);
    }
}
