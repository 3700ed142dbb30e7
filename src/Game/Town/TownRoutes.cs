/*
 * Fills the scene graph from the town's plan: edges say which areas lead directly to which, and
 * door entries say where in the streets a room is entered. Write joins the streets, then adds the
 * plan's doors and links, and only then lets AddWaysThrough pass door entries on along the
 * finished edges. AreaOf turns scene names into areas for all of this, and a way with an end that
 * has no area is left out.
 */
using System.Numerics;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>Works out from the town's plan which area leads to which, so that a moved door never sends anybody the wrong way.</summary>
public static class TownRoutes
{
    /// <param name="isThere">Whether a place can be entered: no way leads through one that the plan only names.</param>
    public static void Write(SceneGraphSO graph, TownPlaces places, Predicate<string> isThere)
    {
        // Several chunks may share one area, so each street counts once; chunks without an area
        // drop out.
        SpawnArea[] streets = [.. places.chunks.Where(chunk => !chunk.apart).Select(chunk => AreaOf(chunk.name, places)).OfType<SpawnArea>().Distinct()];
        foreach (SpawnArea street in streets)
        {
            foreach (SpawnArea other in streets.Where(other => other != street))
            {
                Connect(graph, street, other);
            }
        }

        foreach (TownPlaces.Door door in places.doors)
        {
            if (isThere(door.scene) && AreaOf(door.chunk, places) is { } before && AreaOf(door.scene, places) is { } behind)
            {
                Connect(graph, before, behind);
                Connect(graph, behind, before);
                // Only a door from a street into a room gets an entry; one between two streets or
                // two rooms gives edges alone.
                if (streets.Contains(before) && !streets.Contains(behind))
                {
                    AddDoor(graph, behind, door.chunk, door.place);
                }
            }
        }

        foreach (TownPlaces.Link link in places.links)
        {
            if (isThere(link.from) && isThere(link.to) && AreaOf(link.from, places) is { } from && AreaOf(link.to, places) is { } to)
            {
                Connect(graph, from, to);
                Connect(graph, to, from);
            }
        }

        AddWaysThrough(graph, streets);
    }

    /// <summary>A room behind another room is reached by the other one's door.</summary>
    private static void AddWaysThrough(SceneGraphSO graph, SpawnArea[] streets)
    {
        // The list grows while it is walked, so this goes by index, and added entries get their
        // turn too. With a street door to A and edges A to B and B to C, B takes A's doors, then C
        // takes B's.
        for (int i = 0; i < graph.doorChunks.Count; i++)
        {
            SceneGraphSO.AreaDoorChunks door = graph.doorChunks[i];
            foreach (SpawnArea next in graph.edges.Find(edge => edge.from == door.area)?.to ?? [])
            {
                if (!streets.Contains(next) && !graph.doorChunks.Exists(known => known.area == next))
                {
                    graph.doorChunks.Add(new SceneGraphSO.AreaDoorChunks { area = next, chunkScenes = door.chunkScenes, doorPositions = door.doorPositions });
                }
            }
        }
    }

    private static void AddDoor(SceneGraphSO graph, SpawnArea area, string chunk, Vector3 place)
    {
        SceneGraphSO.AreaDoorChunks? doors = graph.doorChunks.Find(known => known.area == area);
        if (doors == null)
        {
            graph.doorChunks.Add(doors = new SceneGraphSO.AreaDoorChunks { area = area, chunkScenes = [], doorPositions = [] });
        }

        // Both lists grow together: the same index in each means the same door.
        doors.chunkScenes!.Add(chunk);
        doors.doorPositions!.Add(place);
    }

    private static void Connect(SceneGraphSO graph, SpawnArea from, SpawnArea to)
    {
        SceneGraphSO.SceneEdge? edge = graph.edges.Find(known => known.from == from);
        if (edge == null)
        {
            graph.edges.Add(edge = new SceneGraphSO.SceneEdge { from = from, to = [] });
        }

        // Two doors between the same areas still make one edge.
        if (!edge.to!.Contains(to))
        {
            edge.to.Add(to);
        }
    }

    /// <summary>Scenes are named like their areas, "Mini_Market" like MINIMARKET; nothing for places that have none.</summary>
    private static SpawnArea? AreaOf(string scene, TownPlaces places)
    {
        // A chunk's area in the plan goes before its name; any other scene is matched by its own
        // name.
        string name = places.chunks.Find(chunk => chunk.name == scene)?.area ?? scene;
        foreach (SpawnArea area in Enum.GetValues<SpawnArea>())
        {
            if (string.Equals(area.ToString().Replace("_", "", StringComparison.Ordinal), name.Replace("_", "", StringComparison.Ordinal), StringComparison.OrdinalIgnoreCase))
            {
                return area;
            }
        }

        return null;
    }
}
