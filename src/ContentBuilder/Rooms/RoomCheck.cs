/*
 * Tests whether a furnished room can be used, by flooding a grid of floor cells from the first
 * spawn. Complaints marks the cells where a body would touch a solid and spreads over the others,
 * then Need looks for a reached cell within arm's length of each exit, use and spawn. StandsOn
 * checks the floors that must stay free without regard to the flood. The local functions share the
 * grid, and each failure adds one sentence to the list.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Walks through a furnished room, from where one arrives to everything there is to do.</summary>
public static class RoomCheck
{
    private const float Cell = 0.1f, Body = 0.24f, Arm = 0.55f, Step = 0.35f, Head = 1.75f;

    public static List<string> Complaints(RoomPlaces places, IReadOnlyList<CollisionBox> solids)
    {
        int columns = (int)(places.size.X / Cell), rows = (int)(places.size.Z / Cell);
        var blocked = new bool[columns * rows];
        for (int i = 0; i < blocked.Length; i++)
        {
            // With 40 columns, i = 85 is column 5 of row 2, whose middle lies 0.55 by 0.25 from
            // the corner.
            Vector3 at = places.corner + new Vector3((i % columns + 0.5f) * Cell, 0f, (i / columns + 0.5f) * Cell);
            blocked[i] = solids.Any(box => Touches(box, at));
        }

        var complaints = new List<string>();
        if (places.spawns.Count == 0)
        {
            return [$"{places.scene}: nobody can arrive here"];
        }

        var reached = new bool[blocked.Length];
        var open = new Queue<int>([At(places.spawns[0].position)]);
        // The first cell counts as reached even if it is blocked, so the flood can still leave a
        // spawn that is close to a solid.
        reached[open.Peek()] = true;
        while (open.TryDequeue(out int at))
        {
            // Without the column tests, a step left from the start of a row would land at the end
            // of the row before.
            foreach ((int next, bool inside) in (ReadOnlySpan<(int, bool)>)[(at - 1, at % columns > 0), (at + 1, at % columns < columns - 1), (at - columns, at >= columns), (at + columns, at < blocked.Length - columns)])
            {
                if (inside && !blocked[next] && !reached[next])
                {
                    reached[next] = true;
                    open.Enqueue(next);
                }
            }
        }

        places.exits.ForEach(exit => Need(exit.position, $"the door to {exit.to}"));
        places.uses.ForEach(use => Need(use.position, $"'{use.what}'"));
        places.spawns.ForEach(spawn => Need(spawn.position, spawn.name));
        foreach (RoomPlaces.Circle floor in places.free.Where(floor => floor.width > 0f))
        {
            if (solids.Any(box => StandsOn(box, floor)))
            {
                complaints.Add($"{places.scene}: something stands on the floor for a {floor.what}");
            }
        }

        return complaints;

        int At(Vector3 p) => Math.Clamp((int)((p.Z - places.corner.Z) / Cell), 0, rows - 1) * columns + Math.Clamp((int)((p.X - places.corner.X) / Cell), 0, columns - 1);

        void Need(Vector3 place, string what)
        {
            for (int i = 0; i < reached.Length; i++)
            {
                Vector3 at = places.corner + new Vector3((i % columns + 0.5f) * Cell, 0f, (i / columns + 0.5f) * Cell);
                if (reached[i] && Maths.Level(at - place).Length() < Arm)
                {
                    return;
                }
            }

            complaints.Add($"{places.scene}: {what} can't be reached");
        }

        bool StandsOn(CollisionBox box, RoomPlaces.Circle floor)
        {
            // Steps of 0.2 can't jump over a thin box, as Touches widens it by 0.24 on each side.
            for (float x = -floor.width / 2f; x <= floor.width / 2f; x += Cell * 2f)
            {
                for (float z = -floor.depth / 2f; z <= floor.depth / 2f; z += Cell * 2f)
                {
                    if (Touches(box, floor.middle + new Vector3(x, 0f, z)))
                    {
                        return true;
                    }
                }
            }

            return false;
        }

        bool Touches(CollisionBox box, Vector3 at)
        {
            Vector3 gap = Vector3.Transform(at - box.Center, Quaternion.Inverse(Maths.Turn(box.Yaw)));
            float low = box.Center.Y - box.HalfSize.Y - places.corner.Y, high = box.Center.Y + box.HalfSize.Y - places.corner.Y;
            // Heights count from the room's floor: what ends at 0.35 or lower is stepped over,
            // what starts at 1.75 or higher is walked under.
            return low < Head && high > Step && MathF.Abs(gap.X) < box.HalfSize.X + Body && MathF.Abs(gap.Z) < box.HalfSize.Z + Body;
        }
    }
}
