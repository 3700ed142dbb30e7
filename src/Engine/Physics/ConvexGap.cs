/*
 * Measures how far two convex solids are apart by moving a simplex of up to four corners through
 * the difference of both, which is the GJK method. Between asks both solids for their farthest
 * points, hands the resulting corner to Add and lets Reduce drop what the nearest point doesn't
 * need. Point, Line and Triangle write the surviving corners and their weights into the same
 * fields, and a fourth corner goes through ReduceTetrahedron. Add must come before Reduce, which
 * leaves three corners or fewer unless it ends the search.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>
/// The distance between any two convex bodies without their rounding: the difference of both is one convex body,
/// and a growing simplex inside it closes in on the point nearest to the origin.
/// </summary>
internal ref struct ConvexGap
{
    /// <summary>
    /// Rounding can keep the search creeping, so it ends here at the latest, with the best distance
    /// so far.
    /// </summary>
    private const int MostSteps = 24;

    private int _count;
    private Corner _a;
    private Corner _b;
    private Corner _c;
    private Corner _d;

    /// <summary>
    /// The point on the second solid travels with its difference, so that the weights of the
    /// nearest difference also yield the place on that solid.
    /// </summary>
    private record struct Corner(Vector3 Difference, Vector3 OnSecond, float Weight);

    /// <summary>The distance of two bodies' cores; 0 when they meet. The direction points from the second to the first.</summary>
    public static float Between(in Solid first, Vector3 moved, in Solid second, out Vector3 onSecond, out Vector3 direction)
    {
        var search = new ConvexGap();
        Vector3 start = first.A + moved - second.Middle;
        // Any direction may start the search, but one of almost no length would single out no
        // farthest point.
        Vector3 nearest = start.LengthSquared() > 1e-10f ? start : Vector3.UnitY;
        onSecond = second.Middle;
        direction = Vector3.UnitY;
        float best = float.PositiveInfinity;
        for (int step = 0; step < MostSteps; step++)
        {
            Vector3 point = second.Farthest(nearest);
            Vector3 difference = first.Farthest(-nearest) + moved - point;
            float squared = nearest.LengthSquared();
            // When the new corner lies hardly nearer to the origin along this direction, the
            // search has arrived. The first pass skips the test, as the starting guess rests on no
            // corner yet.
            if (search._count > 0 && squared - Vector3.Dot(nearest, difference) <= 1e-6f * squared + 1e-12f)
            {
                break;
            }

            search.Add(new Corner(difference, point, 0f));
            if (!search.Reduce(out nearest))
            {
                return 0f;
            }

            float length = nearest.Length();
            // Without progress the values of the previous pass stay, so that distance, direction
            // and point belong together.
            if (length >= best * 0.999999f || length < 1e-6f)
            {
                break;
            }

            best = length;
            direction = nearest / length;
            // The fourth corner is gone after a successful Reduce, and unused ones among these
            // three are cleared to weight 0.
            onSecond = search._a.OnSecond * search._a.Weight + search._b.OnSecond * search._b.Weight + search._c.OnSecond * search._c.Weight;
        }

        return best < float.PositiveInfinity ? best : 0f;
    }

    private void Add(Corner corner)
    {
        switch (_count++)
        {
            case 0: _a = corner; break;
            case 1: _b = corner; break;
            case 2: _c = corner; break;
            default: _d = corner; break;
        }
    }

    /// <summary>Keeps only the corners that carry the nearest point. False when the origin lies inside.</summary>
    private bool Reduce(out Vector3 nearest)
    {
        if (_count == 4)
        {
            return ReduceTetrahedron(out nearest);
        }

        nearest = _count == 3 ? Triangle(_a, _b, _c) : _count == 2 ? Line(_a, _b) : Point(_a);
        return true;
    }

    private Vector3 Point(Corner a)
    {
        _count = 1;
        _a = a with { Weight = 1f };
        _b = _c = default;
        return a.Difference;
    }

    private Vector3 Line(Corner a, Corner b)
    {
        Vector3 along = b.Difference - a.Difference;
        float squared = along.LengthSquared();
        // The share of the way from a to b where the line is nearest to the origin. From (-1, 1,
        // 0) to (3, 1, 0) it is 4 / 16 = 0.25, which gives (0, 1, 0) and the weights 0.75 and
        // 0.25. Two corners in one place count as a.
        float t = squared > 1e-14f ? -Vector3.Dot(a.Difference, along) / squared : 0f;
        if (t <= 0f)
        {
            return Point(a);
        }

        if (t >= 1f)
        {
            return Point(b);
        }

        _count = 2;
        _a = a with { Weight = 1f - t };
        _b = b with { Weight = t };
        _c = default;
        return a.Difference + along * t;
    }

    private Vector3 Triangle(Corner a, Corner b, Corner c)
    {
        Vector3 ab = b.Difference - a.Difference;
        Vector3 ac = c.Difference - a.Difference;
        // Each pair of numbers tells how far the origin lies along ab and ac, seen from one
        // corner. Corners are ruled out first, then edges, so that only the inside remains at the
        // end.
        float d1 = -Vector3.Dot(ab, a.Difference);
        float d2 = -Vector3.Dot(ac, a.Difference);
        if (d1 <= 0f && d2 <= 0f)
        {
            return Point(a);
        }

        float d3 = -Vector3.Dot(ab, b.Difference);
        float d4 = -Vector3.Dot(ac, b.Difference);
        if (d3 >= 0f && d4 <= d3)
        {
            return Point(b);
        }

        float d5 = -Vector3.Dot(ab, c.Difference);
        float d6 = -Vector3.Dot(ac, c.Difference);
        if (d6 >= 0f && d5 <= d6)
        {
            return Point(c);
        }

        float vc = d1 * d4 - d3 * d2;
        if (vc <= 0f && d1 >= 0f && d3 <= 0f)
        {
            return Line(a, b);
        }

        float vb = d5 * d2 - d1 * d6;
        if (vb <= 0f && d2 >= 0f && d6 <= 0f)
        {
            return Line(a, c);
        }

        float va = d3 * d6 - d5 * d4;
        if (va <= 0f && d4 - d3 >= 0f && d5 - d6 >= 0f)
        {
            return Line(b, c);
        }

        float sum = va + vb + vc;
        // Corners in one line have no area to divide by.
        if (sum <= 0f)
        {
            return Line(a, b);
        }

        _count = 3;
        _a = a with { Weight = va / sum };
        _b = b with { Weight = vb / sum };
        _c = c with { Weight = vc / sum };
        return _a.Difference * _a.Weight + _b.Difference * _b.Weight + _c.Difference * _c.Weight;
    }

    private bool ReduceTetrahedron(out Vector3 nearest)
    {
        (Corner a, Corner b, Corner c, Corner d) = (_a, _b, _c, _d);
        ConvexGap best = default;
        nearest = default;
        float least = float.PositiveInfinity;
        // The faces are joined with |= and not ||, since each must be tried to find the nearest
        // one.
        bool isOutside = TryFace(a, b, c, d, ref best, ref nearest, ref least);
        isOutside |= TryFace(a, c, d, b, ref best, ref nearest, ref least);
        isOutside |= TryFace(a, d, b, c, ref best, ref nearest, ref least);
        isOutside |= TryFace(b, d, c, a, ref best, ref nearest, ref least);
        if (isOutside)
        {
            this = best;
        }

        return isOutside;
    }

    private static bool TryFace(Corner a, Corner b, Corner c, Corner opposite, ref ConvexGap best, ref Vector3 nearest, ref float least)
    {
        Vector3 face = Vector3.Cross(b.Difference - a.Difference, c.Difference - a.Difference);
        float origin = -Vector3.Dot(face, a.Difference);
        Vector3 depth = opposite.Difference - a.Difference;
        float inner = Vector3.Dot(face, depth);

        // A tetrahedron without volume has no inside, whatever its rounded signs say.
        bool isFlat = inner * inner <= 1e-9f * face.LengthSquared() * depth.LengthSquared();
        // Equal signs put the origin on the same side as the opposite corner, so the face doesn't
        // part them. With a face at height 1, its normal k upward and the opposite corner at
        // height 3, the values are -k and 2k: the origin lies beyond.
        if (!isFlat && origin * inner > 0f)
        {
            return false;
        }

        var part = new ConvexGap();
        Vector3 point = part.Triangle(a, b, c);
        if (point.LengthSquared() < least)
        {
            least = point.LengthSquared();
            nearest = point;
            best = part;
        }

        return true;
    }
}
