/*
 * Measures the gaps that standing things leave for walkers by sampling points across each street.
 * Things are kept as turned rectangles in a grid of cells, so that a point is tested only against
 * those near it. Keeps tries a new thing without storing it, so a caller that goes on to place it
 * has to call Add, or later answers won't count it. Narrows goes over all streets with what has
 * been added so far.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Knows how much room is left to walk on pavements and in alleys, whatever stands there.</summary>
public sealed class FreeWay(TownPlan plan, Land land)
{
    /// <summary>Two people pass each other.</summary>
    public const float Least = 1.2f;

    /// <summary>
    /// Step is the distance between cuts along a street and Grain between points on a cut. Enough
    /// is half a grain below Least, 1.175, so that a gap counted in grains doesn't fail through
    /// rounding.
    /// </summary>
    private const float Step = 0.2f, Grain = 0.05f, Enough = Least - Grain / 2f, Beyond = 1.5f, Cell = 4f;

    private readonly Dictionary<(int, int), List<Obstacle>> _obstacles = [];

    public void Add(Vector2 middle, Vector2 size, float yaw)
    {
        var obstacle = new Obstacle(middle, size / 2f, Compass.Direction(yaw));
        (int x, int z) = CellOf(middle);
        // The thing is entered in each cell it might touch, however it is turned, because a lookup
        // reads only the cell of its own point. A size of 1 by 5 gives a reach of 2 and so 25
        // cells.
        int reach = (int)MathF.Ceiling(MathF.Max(size.X, size.Y) / Cell);
        for (int dz = -reach; dz <= reach; dz++)
        {
            for (int dx = -reach; dx <= reach; dx++)
            {
                if (!_obstacles.TryGetValue((x + dx, z + dz), out List<Obstacle>? near))
                {
                    _obstacles[(x + dx, z + dz)] = near = [];
                }

                near.Add(obstacle);
            }
        }
    }

    /// <summary>Whether people still get past when something stands here.</summary>
    public bool Keeps(Vector2 middle, Vector2 size, float yaw)
    {
        var added = new Obstacle(middle, size / 2f, Compass.Direction(yaw));
        float reach = size.Length() / 2f;
        foreach (Street street in plan.Streets.Values)
        {
            (float passed, float distance) = street.Line.Nearest(middle);
            // A cut ends Beyond outside the street, so a thing farther away than that plus half
            // its diagonal can't touch one.
            if (distance > street.HalfWidth + Beyond + reach)
            {
                continue;
            }

            int side = Vector2.Dot(middle - street.Line.At(passed), street.Line.Right(passed)) >= 0f ? 1 : -1;
            for (float at = MathF.Max(0f, passed - reach); at <= MathF.Min(street.Line.Length, passed + reach); at += Step)
            {
                // A place refuses the thing only if it becomes too narrow and the thing itself
                // takes room there; one that was already too narrow doesn't count against it.
                // Places without a width of their own are passed over. The second measuring runs
                // only where the first finds too little.
                if (Width(street, side, at, added) is { } width && width < Enough && width < Width(street, side, at, null))
                {
                    return false;
                }
            }
        }

        return true;
    }

    /// <summary>Every place where things leave too little room, and how much it is.</summary>
    public IEnumerable<(Vector2 Place, float Width)> Narrows()
    {
        foreach (Street street in plan.Streets.Values)
        {
            // A street with pavements is measured on both sides, an alley once across its whole
            // width.
            foreach (int side in street.Kind.Walk > 0f ? (int[])[1, -1] : [1])
            {
                // So far away that the first narrow place is always reported; after that, places
                // within 2 units of the last one are left out.
                Vector2 last = new(float.MaxValue);
                for (float at = 0f; at <= street.Line.Length; at += Step)
                {
                    Vector2 place = street.Line.At(at) + street.Line.Right(at) * (side * (street.Kind.Walk > 0f ? street.HalfLanes + street.Kind.Walk / 2f : 0f));
                    if (Vector2.Distance(place, last) > 2f && Width(street, side, at, null) is { } width && width < Enough)
                    {
                        last = place;
                        yield return (place, width);
                    }
                }
            }
        }
    }

    /// <summary>The widest gap across a pavement, or across all of an alley; nothing where it has no such room by itself.</summary>
    private float? Width(Street street, int side, float passed, Obstacle? added)
    {
        Vector2 middle = street.Line.At(passed), right = street.Line.Right(passed) * side;
        bool isAlley = street.Kind.Walk <= 0f;
        float best = 0f, run = 0f, bare = 0f, most = 0f;
        // Counts open points in a row, run with things and bare without them. The larger gap
        // counts, not the sum: 0.4 on one side of a bin and 1.0 on the other give 1.0, which is
        // too little. Open land up to Beyond outside the street counts as well.
        for (float away = isAlley ? -street.HalfWidth : street.HalfLanes; away <= street.HalfWidth + Beyond; away += Grain)
        {
            Vector2 p = middle + right * away;
            bool isOpen = land.Open.Sample(p) < 0f;
            bare = isOpen ? bare + Grain : 0f;
            run = isOpen && !IsTaken(p, added) ? run + Grain : 0f;
            best = MathF.Max(best, run);
            most = MathF.Max(most, bare);
        }

        return most >= Least ? best : null;
    }

    private bool IsTaken(Vector2 p, Obstacle? added) =>
        added?.Covers(p) == true || (_obstacles.TryGetValue(CellOf(p), out List<Obstacle>? near) && near.Exists(obstacle => obstacle.Covers(p)));

    /// <summary>
    /// Floor and not a plain cast, which would put -0.5 and 0.5 into the same cell 0 instead of -1
    /// and 0.
    /// </summary>
    private static (int, int) CellOf(Vector2 p) => ((int)MathF.Floor(p.X / Cell), (int)MathF.Floor(p.Y / Cell));

    /// <param name="Ahead">The direction of its depth.</param>
    private sealed record Obstacle(Vector2 Middle, Vector2 Half, Vector2 Ahead)
    {
        public bool Covers(Vector2 p)
        {
            Vector2 gap = p - Middle;
            // Ahead has length 1, so the dot product is the distance along the depth and the cross
            // product the distance across it. A point exactly on the edge is free.
            return MathF.Abs(Vector2.Dot(gap, Ahead)) < Half.Y && MathF.Abs(gap.X * Ahead.Y - gap.Y * Ahead.X) < Half.X;
        }
    }
}
