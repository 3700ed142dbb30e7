/*
 * Finds out by a flood fill over a grid of half metres what can be reached on foot. The
 * constructor does all the work: it marks the fenced cells, lets Spread run from the player's door
 * and the back doors, and then asks IsLost about the places of the game. What fails ends up in
 * Complaints as a sentence, together with the layout's own complaints, fences through things and
 * narrow ways. Spread needs _fenced filled, and IsLost needs Spread to be done.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town;

/// <summary>Walks through the whole plan before anybody else does, and tells what can't be reached.</summary>
public sealed class TownCheck
{
    /// <summary>
    /// Cells are half a metre wide, four to a square metre, and are numbered row by row from
    /// Land.Left and Land.Bottom.
    /// </summary>
    private const int PerMetre = 2, Row = Land.Size * PerMetre;

    /// <summary>Steeper than this nobody walks: 45 degrees, over half a metre.</summary>
    private const float Steepest = 0.52f;

    /// <summary>
    /// Near is how far around a place IsLost looks for reached ground; Body is the margin by which
    /// a cell must lie inside the open land.
    /// </summary>
    private const float Near = 1.5f, Body = 0.15f;

    private readonly TownLayout _layout;
    private readonly bool[] _reached = new bool[Row * Row];
    private readonly HashSet<int> _fenced = [];

    public TownCheck(TownLayout layout, TownPlaces places)
    {
        _layout = layout;
        foreach (PlacedEdge edge in layout.Edges.Where(e => !e.Gate))
        {
            // Steps of a tenth of the edge: 0.4 m on one of 4 m, which is less than a cell.
            for (float t = 0f; t <= 1f; t += 0.1f)
            {
                _fenced.Add(Cell(Vector2.Lerp(edge.From, edge.To, t)));
            }
        }

        TownPlaces.Door home = places.doors.Find(door => door.scene == "House") ?? throw new InvalidDataException("plan.txt: the player has no house.");

        // What lies apart is entered by its own gate only.
        Spread([Cell(new Vector2(home.arrival.X, home.arrival.Z)), .. layout.Doors.Where(door => door.Back != null).Select(door => Cell(door.Back!.Value.Place + Plan.Compass.Direction(door.Back.Value.Yaw) * 2f))]);
        Complaints.AddRange(layout.Complaints);
        Complaints.AddRange(places.doors.Where(d => IsLost(d.arrival)).Select(d => $"the door of '{d.title}' can't be reached"));
        Complaints.AddRange(places.spawns.Where(s => IsLost(s.position)).Select(s => $"nobody gets away from the arrival point {s.name}"));
        Complaints.AddRange(places.questPlaces.Where(q => IsLost(q.position)).Select(q => $"'{q.title}' ({q.name}) can't be reached"));
        Complaints.AddRange(places.gangs.Where(g => IsLost(g.position)).Select(g => $"the gang {g.gang} can't be reached at '{g.title}'"));
        Complaints.AddRange(places.arenas.Where(a => IsLost(a.middle)).Select(a => $"the brawl ground '{a.title}' can't be reached"));
        // Where things are sold the counter has to be reached, elsewhere the place itself.
        Complaints.AddRange(places.rests.Where(r => IsLost(r.kind == "sell" ? r.counter : r.position)).Select(r => $"nobody gets to the place to {r.kind} at {r.position.X:0}, {r.position.Z:0}"));
        Complaints.AddRange(places.walks.SelectMany(w => w.points).Where(IsLost).Select(p => $"a way of the crowd leads over closed ground at {p.X:0}, {p.Z:0}"));
        // Kinds that don't exist are sorted out before their height is asked for; flat things may
        // have a fence across them.
        Complaints.AddRange(layout.Things.Where(t => Things.Thing.Exists(t.Kind) && Things.Thing.Height(t.Kind) > 0f && layout.Edges.Exists(edge => IsIn(edge, t))).Select(t => $"a fence runs through the {t.Kind} at {t.Pose.Origin.X:0.0}, {t.Pose.Origin.Z:0.0}"));
        Complaints.AddRange(layout.Way.Narrows().Select(narrow => $"only {narrow.Width:0.0} m are left to walk at {narrow.Place.X:0}, {narrow.Place.Y:0}"));
    }

    public List<string> Complaints { get; } = [];

    /// <summary>Square metres that can be reached from the player's door and the gates of what lies apart.</summary>
    public int Walkable => _reached.Count(reached => reached) / (PerMetre * PerMetre);

    private static bool IsIn(PlacedEdge edge, PlacedThing thing)
    {
        const float Touch = 0.12f;
        // The footprint shrinks by 0.12 on all sides, so a fence that only touches the thing
        // doesn't count: 1 by 0.6 leaves half sizes of 0.38 and 0.18.
        Vector2 half = Things.Thing.Footprint(thing.Kind) / 2f - new Vector2(Touch);
        for (float t = 0f; edge.Kind is "wall" or "wire" or "rail" or "chain" && t <= 1f; t += 0.1f)
        {
            Vector2 at = Vector2.Lerp(edge.From, edge.To, t);
            // Measured in the thing's own axes, so a turned thing is judged by its turned
            // footprint.
            Vector3 inside = Vector3.Abs(thing.Pose.Local(new Vector3(at.X, 0f, at.Y)));
            if (inside.X < half.X && inside.Z < half.Y)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// One reached cell among 49 samples, 0.5 apart and up to 1.5 to either side, is enough. A door
    /// inside a closed cell thus counts as reached from the ground before it.
    /// </summary>
    private bool IsLost(Vector3 place)
    {
        for (float x = -Near; x <= Near; x += 0.5f)
        {
            for (float z = -Near; z <= Near; z += 0.5f)
            {
                if (_reached[Cell(new Vector2(place.X + x, place.Z + z))])
                {
                    return false;
                }
            }
        }

        return true;
    }

    private void Spread(int[] starts)
    {
        var heights = new float[Row * Row];
        Parallel.For(0, Row, row =>
        {
            for (int column = 0; column < Row; column++)
            {
                Vector2 p = Place(row * Row + column);
                float? deck = _layout.DeckAt(p);
                // A deck is free whatever lies below it and gives its own height in place of the
                // land's; a fence closes the cell all the same.
                bool free = deck != null || (_layout.Land.Open.Sample(p) < -Body && _layout.Occupied[p] != Occupied.Building);
                // Each row writes only its own stretch of the array, so no lock is needed. NaN
                // marks a closed cell.
                heights[row * Row + column] = free && !_fenced.Contains(row * Row + column) ? deck ?? _layout.Land.At(p) : float.NaN;
            }
        });
        var open = new Queue<int>(starts);
        // Starts count as reached without a test, but nothing spreads from a closed one, as its
        // height is NaN.
        Array.ForEach(starts, start => _reached[start] = true);
        while (open.TryDequeue(out int at))
        {
            foreach (int next in (ReadOnlySpan<int>)[at - 1, at + 1, at - Row, at + Row])
            {
                // A comparison with a closed cell is never true.
                if (next >= 0 && next < _reached.Length && !_reached[next] && MathF.Abs(heights[next] - heights[at]) <= Steepest)
                {
                    // Marked when queued and not when taken out, so no cell gets into the queue
                    // twice.
                    _reached[next] = true;
                    open.Enqueue(next);
                }
            }
        }
    }

    /// <summary>
    /// Points outside the land fall into the nearest border cell. 3.2 right of Left and 1.7 above
    /// Bottom is column 6 in row 3, and Place gives back that cell's middle, 3.25 and 1.75.
    /// </summary>
    private static int Cell(Vector2 p) =>
        Math.Clamp((int)((p.Y - Land.Bottom) * PerMetre), 0, Row - 1) * Row + Math.Clamp((int)((p.X - Land.Left) * PerMetre), 0, Row - 1);

    private static Vector2 Place(int cell) => new(Land.Left + (cell % Row + 0.5f) / PerMetre, Land.Bottom + (cell / Row + 0.5f) / PerMetre);
}
