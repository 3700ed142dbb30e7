/*
 * Holds one convex shape in a single value whose Kind decides what the other fields mean, and
 * answers questions about distance, reach and extent. The static methods fill the fields that a
 * kind needs; SeenFrom, Scaled and Turned give back a changed copy and leave this one alone. Gap
 * is the central question: triangles and capsules are measured where they are, while for boxes and
 * hulls the line is first carried into their own axes and the answer carried back. The triangle
 * and box routines give the gap, the nearest point and a direction together, and fall back to a
 * chosen direction where line and surface touch.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>One convex piece of the world. Everything that moves is a line with a radius, and asks how far it is from this.</summary>
internal partial struct Solid
{
    /// <summary>Neighbouring triangles overlap by a hair, so that nothing slips through between them.</summary>
    private const float RimTolerance = -1e-4f;

    /// <summary>
    /// Decides how A, B, C, Turn, Radius and Hull are read, so it must change only together with
    /// them.
    /// </summary>
    public SolidKind Kind;
    public GroundKind Ground;

    /// <summary>Triangle: a corner. Capsule: an end. Box and hull: the centre.</summary>
    public Vector3 A;

    /// <summary>Triangle: a corner. Capsule: the other end. Box: half its size.</summary>
    public Vector3 B;

    /// <summary>
    /// The third corner of a triangle; the other kinds have no use for it.
    /// </summary>
    public Vector3 C;

    /// <summary>The direction that a triangle faces.</summary>
    public Vector3 Face;
    /// <summary>
    /// Carries the own axes of a box or hull to those of the world. Triangles and capsules hold
    /// their points in world axes already, and are built without it.
    /// </summary>
    public Quaternion Turn;
    /// <summary>
    /// Only capsules are built with one; for the others it stays zero.
    /// </summary>
    public float Radius;
    /// <summary>
    /// Its points are relative to A and not yet turned. It must be set when Kind is Hull, since the
    /// queries read it without a test.
    /// </summary>
    public Hull? Hull;

    /// <summary>
    /// Takes the face as it is. It must have length 1, because TriangleGap reads heights straight
    /// from it, and must fit the order of the corners, because IsOver tests against that order.
    /// </summary>
    public static Solid Triangle(Vector3 a, Vector3 b, Vector3 c, Vector3 face, GroundKind ground) =>
        new() { Kind = SolidKind.Triangle, Ground = ground, A = a, B = b, C = c, Face = face };

    /// <summary>A triangle too thin to face anywhere has no face.</summary>
    public static Solid Triangle(Vector3 a, Vector3 b, Vector3 c, GroundKind ground)
    {
        // The order of the corners decides the side: (0,0,0), (0,0,1), (1,0,0) face up, and with
        // the last two exchanged they face down.
        Vector3 face = Vector3.Cross(b - a, c - a);
        // The length of the cross product is twice the triangle's area.
        float area = face.Length();
        // Without this test a triangle of no area would divide by zero. With a zero face
        // RayToTriangle finds no approach and reports no hit.
        return Triangle(a, b, c, area > 1e-7f ? face / area : Vector3.Zero, ground);
    }

    public static Solid Box(Vector3 center, Vector3 halfSize, Quaternion turn, GroundKind ground) =>
        new() { Kind = SolidKind.Box, Ground = ground, A = center, B = halfSize, Turn = turn };

    public static Solid Capsule(Vector3 a, Vector3 b, float radius, GroundKind ground) =>
        new() { Kind = SolidKind.Capsule, Ground = ground, A = a, B = b, Radius = radius };

    public static Solid Of(Hull hull, Vector3 center, Quaternion turn, GroundKind ground) =>
        new() { Kind = SolidKind.Hull, Ground = ground, A = center, Turn = turn, Hull = hull };

    /// <summary>The same piece seen from another origin. Near zero a float is exact enough for contacts.</summary>
    public readonly Solid SeenFrom(Vector3 origin)
    {
        Solid seen = this;
        seen.A -= origin;
        // For a box B is a size and not a place, so it must stay: a box at (10,0,0) seen from
        // (8,0,0) has A at (2,0,0) and the same B.
        if (Kind is SolidKind.Triangle or SolidKind.Capsule)
        {
            seen.B -= origin;
            seen.C -= origin;
        }

        return seen;
    }

    /// <summary>The same piece after everything grew about the origin; turned boxes keep their right angles.</summary>
    public readonly Solid Scaled(Vector3 scale)
    {
        // Besides sparing work this keeps the face as it was given; the switch below works it out
        // anew.
        if (scale == Vector3.One)
        {
            return this;
        }

        // An uneven scale tilts a triangle, so its face is taken from the new corners. A box's
        // half size must not become negative, since BoxGap clamps between -B and B; hence the
        // absolute scale.
        return Kind switch
        {
            SolidKind.Triangle => Triangle(A * scale, B * scale, C * scale, Ground),
            SolidKind.Capsule => Capsule(A * scale, B * scale, Radius * MathF.Abs(scale.X), Ground),
            _ => Box(A * scale, B * Vector3.Abs(scale), Turn, Ground),
        };
    }

    /// <summary>The same piece after everything turned about the origin.</summary>
    public readonly Solid Turned(Quaternion turn)
    {
        Solid turned = this;
        turned.A = Vector3.Transform(A, turn);
        // The size of a box and the points of a hull stay in their own axes, and Turn alone
        // carries them round. Triangles and capsules have no such axes, so their points are turned
        // themselves.
        if (Kind is SolidKind.Triangle or SolidKind.Capsule)
        {
            turned.B = Vector3.Transform(B, turn);
            turned.C = Vector3.Transform(C, turn);
            turned.Face = Vector3.Transform(Face, turn);
        }

        // The right factor acts first: the piece takes its old turn and then the new one.
        turned.Turn = turn * Turn;
        return turned;
    }

    public readonly Box Bounds
    {
        get
        {
            switch (Kind)
            {
                case SolidKind.Triangle:
                    return new Box(Vector3.Min(A, Vector3.Min(B, C)), Vector3.Max(A, Vector3.Max(B, C)));
                case SolidKind.Capsule:
                    return new Box(Vector3.Min(A, B), Vector3.Max(A, B)).Grown(Radius);
                case SolidKind.Box:
                    // Each half axis adds its absolute share to the reach. With half sizes 1 along
                    // X and Z and a turn of 45 degrees about Y, the reach along X is 0.707 + 0.707
                    // = 1.414.
                    Vector3 reach = Vector3.Abs(Vector3.Transform(new Vector3(B.X, 0f, 0f), Turn))
                        + Vector3.Abs(Vector3.Transform(new Vector3(0f, B.Y, 0f), Turn))
                        + Vector3.Abs(Vector3.Transform(new Vector3(0f, 0f, B.Z), Turn));
                    return new Box(A - reach, A + reach);
                default:
                    // The plain name would mean the method Box of this struct here, hence the
                    // longer one.
                    Box bounds = Engine.Box.Empty;
                    foreach (Vector3 point in Hull!.Points)
                    {
                        bounds = bounds.Grown(A + Vector3.Transform(point, Turn));
                    }

                    return bounds;
            }
        }
    }

    /// <summary>
    /// How far the line from <paramref name="a"/> to <paramref name="b"/> is from the surface, negative inside;
    /// with the surface's nearest point and the direction from it to the line.
    /// </summary>
    public readonly float Gap(Vector3 a, Vector3 b, out Vector3 point, out Vector3 normal)
    {
        // The thickness of whatever moves is not taken off; the line counts as having none.
        switch (Kind)
        {
            case SolidKind.Triangle:
                return TriangleGap(A, B, C, Face, a, b, out point, out normal);
            case SolidKind.Capsule:
                float distance = Lines.Nearest(a, b, A, B, out Vector3 onLine, out Vector3 onCapsule);
                normal = distance > 1e-6f ? (onLine - onCapsule) / distance : Vector3.UnitX;
                point = onCapsule + normal * Radius;
                return distance - Radius;
            default:
                Quaternion back = Quaternion.Conjugate(Turn);
                // In its own axes a box is a plain range on each axis. Turning and moving keep
                // lengths, so the gap needs no change on the way back; only point and normal do.
                Vector3 from = Vector3.Transform(a - A, back);
                Vector3 to = a == b ? from : Vector3.Transform(b - A, back);
                float gap = Kind == SolidKind.Box ? BoxGap(B, from, to, out point, out normal) : Hull!.Gap(from, to, out point, out normal);
                point = A + Vector3.Transform(point, Turn);
                normal = Vector3.Transform(normal, Turn);
                return gap;
        }
    }

    /// <summary>A point inside.</summary>
    public readonly Vector3 Middle => Kind switch
    {
        SolidKind.Triangle => (A + B + C) / 3f,
        SolidKind.Capsule => (A + B) * 0.5f,
        _ => A,
    };

    /// <summary>The corner that lies farthest in a direction, without the rounding.</summary>
    public readonly Vector3 Farthest(Vector3 direction)
    {
        switch (Kind)
        {
            case SolidKind.Triangle:
                float a = Vector3.Dot(A, direction);
                float b = Vector3.Dot(B, direction);
                float c = Vector3.Dot(C, direction);
                // On a tie the earlier corner wins. The direction need not have length 1, as the
                // products are only compared.
                return a >= b && a >= c ? A : b >= c ? B : C;
            case SolidKind.Capsule:
                return Vector3.Dot(A - B, direction) >= 0f ? A : B;
            default:
                Vector3 local = Vector3.Transform(direction, Quaternion.Conjugate(Turn));
                // A box's farthest corner has the size of B and the signs of the direction: for
                // (-1, 2, -3) it is (-B.X, B.Y, -B.Z).
                Vector3 corner = Kind == SolidKind.Hull ? Hull!.Farthest(local) : Vector3.CopySign(B, local);
                return A + Vector3.Transform(corner, Turn);
        }
    }

    /// <summary>Whether a walkable face goes up to this point of the surface.</summary>
    public readonly bool IsLevelAt(Vector3 point, float walkableNormal)
    {
        switch (Kind)
        {
            case SolidKind.Triangle:
                // A triangle is flat, so the point does not matter, and it counts from both sides.
                return MathF.Abs(Face.Y) >= walkableNormal;
            case SolidKind.Box:
                Vector3 local = Vector3.Transform(point - A, Quaternion.Conjugate(Turn));
                Vector3 up = Vector3.Transform(Vector3.UnitY, Quaternion.Conjugate(Turn));
                for (int axis = 0; axis < 3; axis++)
                {
                    // The first axis steep enough decides. With a limit above 0.708 there can be
                    // only one, since two such parts would make up longer than 1.
                    if (MathF.Abs(up[axis]) >= walkableNormal)
                    {
                        // The sign picks the end of the axis that looks up, and a millimetre is
                        // allowed for rounding. With half size 1, a point at 0.9995 is on the top
                        // and one at 0.9 is not.
                        return local[axis] * MathF.Sign(up[axis]) > B[axis] - 1e-3f;
                    }
                }

                return false;
            case SolidKind.Hull:
                return Hull!.IsLevelAt(Vector3.Transform(point - A, Quaternion.Conjugate(Turn)), Vector3.Transform(Vector3.UnitY, Quaternion.Conjugate(Turn)), walkableNormal);
            default:
                // A capsule is round and has no flat face to stand on.
                return false;
        }
    }

    /// <summary>
    /// Tries the cases in order: the line goes through the face, its end nearer to the plane is
    /// over the face, or an edge is nearest. Only the first gives a negative gap; beside it both
    /// sides of a triangle count as outside.
    /// </summary>
    internal static float TriangleGap(Vector3 p, Vector3 q, Vector3 r, Vector3 face, Vector3 a, Vector3 b, out Vector3 point, out Vector3 normal)
    {
        float heightA = Vector3.Dot(face, a - p);
        float heightB = Vector3.Dot(face, b - p);
        // Strictly opposite sides: a line that only touches the plane with one end is left to the
        // case of the nearer end.
        bool isCrossed = heightA * heightB < 0f;
        if (isCrossed)
        {
            // With heights 0.3 and -0.1 the plane is met at 0.3 / 0.4 = 0.75 of the way.
            Vector3 through = Vector3.Lerp(a, b, heightA / (heightA - heightB));
            if (IsOver(p, q, r, face, through))
            {
                float above = MathF.Max(heightA, heightB);
                float below = MathF.Max(-heightA, -heightB);
                point = through;
                // The shorter way out is taken for the whole line. With heights 0.3 and -0.1 it
                // has to rise by 0.1 along the face, so the gap is -0.1.
                normal = below <= above ? face : -face;
                return -MathF.Min(above, below);
            }
        }

        bool isANearer = MathF.Abs(heightA) <= MathF.Abs(heightB);
        Vector3 near = isANearer ? a : b;
        float height = isANearer ? heightA : heightB;

        // A line that passes the plane beside the triangle is nearest where it leaves it behind, at an edge.
        if (!isCrossed && IsOver(p, q, r, face, near))
        {
            point = near - face * height;
            normal = height < 0f ? -face : face;
            return MathF.Abs(height);
        }

        if (a == b)
        {
            point = OnRim(p, q, r, a);
            Vector3 away = a - point;
            float gap = away.Length();
            // On the rim itself there is no direction away from it, so the side of the face on
            // which the point lies is used.
            normal = gap > 1e-6f ? away / gap : height < 0f ? -face : face;
            return gap;
        }

        // Squares order the three edges just as distances would, so one root at the end is enough.
        float best = Lines.NearestSquared(a, b, p, q, out Vector3 onLine, out point);
        float other = Lines.NearestSquared(a, b, q, r, out Vector3 otherOnLine, out Vector3 otherPoint);
        if (other < best)
        {
            (best, onLine, point) = (other, otherOnLine, otherPoint);
        }

        other = Lines.NearestSquared(a, b, r, p, out otherOnLine, out otherPoint);
        if (other < best)
        {
            (best, onLine, point) = (other, otherOnLine, otherPoint);
        }

        best = MathF.Sqrt(best);
        Vector3 far = isANearer ? b : a;
        height = isANearer ? heightB : heightA;
        if (!isCrossed && MathF.Abs(height) < best && IsOver(p, q, r, face, far))
        {
            point = far - face * height;
            normal = height < 0f ? -face : face;
            return MathF.Abs(height);
        }

        // Where the line touches an edge, the side on which it lies for the greater part gives the
        // normal.
        normal = best > 1e-6f ? (onLine - point) / best : heightA + heightB < 0f ? -face : face;
        return best;
    }

    /// <summary>The point of a triangle's edges nearest to one that is not over its face.</summary>
    private static Vector3 OnRim(Vector3 p, Vector3 q, Vector3 r, Vector3 point)
    {
        Vector3 first = OnEdge(p, q, point);
        Vector3 second = OnEdge(q, r, point);
        Vector3 third = OnEdge(r, p, point);
        float toFirst = (first - point).LengthSquared();
        float toSecond = (second - point).LengthSquared();
        float toThird = (third - point).LengthSquared();
        return toFirst <= toSecond && toFirst <= toThird ? first : toSecond <= toThird ? second : third;
    }

    private static Vector3 OnEdge(Vector3 from, Vector3 to, Vector3 point)
    {
        Vector3 along = to - from;
        // The share is held between 0 and 1, so that a point past an end gets that end: on an edge
        // from 0 to 2, a point at 3 has share 6 / 4 = 1.5, held at 1.
        return from + along * Maths.Clamp01(Vector3.Dot(point - from, along) / along.LengthSquared());
    }

    /// <summary>
    /// Each product is positive on the inner side of its edge, provided that the face fits the
    /// order of the corners. Height above the plane drops out, so the point need not lie in it. The
    /// products grow with the edge: the tolerance is 0.1 mm at an edge of 1 m and 0.01 mm at 10 m.
    /// </summary>
    private static bool IsOver(Vector3 p, Vector3 q, Vector3 r, Vector3 face, Vector3 point) =>
        Vector3.Dot(Vector3.Cross(q - p, point - p), face) >= RimTolerance
        && Vector3.Dot(Vector3.Cross(r - q, point - q), face) >= RimTolerance
        && Vector3.Dot(Vector3.Cross(p - r, point - r), face) >= RimTolerance;

    /// <summary>
    /// The squared distance along the line is convex and its slope is a bent line with at most six bends,
    /// so the place where the slope changes its sign is found without any iteration.
    /// </summary>
    private static float BoxGap(Vector3 half, Vector3 a, Vector3 b, out Vector3 point, out Vector3 normal)
    {
        Vector3 along = b - a;
        float low = 0f;
        float high = 1f;
        float slopeLow = Slope(half, a, along);
        // If the distance does not shrink from a onward, a is nearest and low stays 0. This also
        // covers a line that is only a point, whose slope is 0.
        if (slopeLow < 0f)
        {
            float slopeHigh = Slope(half, b, along);
            if (slopeHigh <= 0f)
            {
                low = 1f;
            }
            else
            {
                // The slope bends only where the line crosses one of the six side planes. Each
                // crossing between low and high replaces one of them, low keeping a negative slope
                // and high one that is not. Afterwards no bend is left between them.
                for (int bend = 0; bend < 6; bend++)
                {
                    int axis = bend >> 1;
                    float speed = along[axis];
                    // A line that runs along the two planes never crosses them; -1 makes the next
                    // test skip it.
                    float t = speed == 0f ? -1f : ((bend & 1) == 0 ? half[axis] - a[axis] : -half[axis] - a[axis]) / speed;
                    if (t <= low || t >= high)
                    {
                        continue;
                    }

                    float slope = Slope(half, a + along * t, along);
                    if (slope < 0f)
                    {
                        (low, slopeLow) = (t, slope);
                    }
                    else
                    {
                        (high, slopeHigh) = (t, slope);
                    }
                }

                // The slope is straight between low and high, so its zero is found by proportion:
                // from 0.25 to 0.75 with slopes -1 and 3 it lies at 0.25 + 0.5 * 0.25 = 0.375.
                // Since slopeLow is negative and slopeHigh is not, the divisor cannot be zero.
                low += (high - low) * (slopeLow / (slopeLow - slopeHigh));
            }
        }

        Vector3 onLine = a + along * low;
        point = Vector3.Clamp(onLine, -half, half);
        Vector3 outward = onLine - point;
        float distance = outward.Length();
        // Clamping leaves a point inside where it is, so no distance means that the line touches
        // or enters the box, and the way out has to be found instead.
        if (distance > 1e-6f)
        {
            normal = outward / distance;
            return distance;
        }

        return InsideBox(half, a, b, onLine, out point, out normal);
    }

    /// <summary>
    /// Half the rate at which the squared distance changes along the line; only its sign and
    /// proportions are used. Inside the box it is 0.
    /// </summary>
    private static float Slope(Vector3 half, Vector3 at, Vector3 along) => Vector3.Dot(at - Vector3.Clamp(at, -half, half), along);

    private static float InsideBox(Vector3 half, Vector3 a, Vector3 b, Vector3 onLine, out Vector3 point, out Vector3 normal)
    {
        // How far the whole line must move to be out past each side, so the end lying deepest
        // counts. With half size 1 and ends at 0.2 and 0.6 it is 0.8 towards plus and 1.6 towards
        // minus.
        Vector3 toTop = half - Vector3.Min(a, b);
        Vector3 toBottom = half + Vector3.Max(a, b);
        float least = float.PositiveInfinity;
        point = onLine;
        normal = Vector3.UnitY;
        for (int axis = 0; axis < 3; axis++)
        {
            // Only a strictly shorter way replaces the one found, so on a tie X goes before Y and
            // Z, and plus before minus.
            if (toTop[axis] < least)
            {
                least = toTop[axis];
                normal = Vector3.Zero;
                normal[axis] = 1f;
                point = onLine;
                point[axis] = half[axis];
            }

            if (toBottom[axis] < least)
            {
                least = toBottom[axis];
                normal = Vector3.Zero;
                normal[axis] = -1f;
                point = onLine;
                point[axis] = -half[axis];
            }
        }

        return -least;
    }
}
