using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Props;

/// <summary>
/// Lays a thing in a hand and closes the fingers until they touch it.
/// Everything is in the hand's own space, in metres from the wrist: x along the fingers, y past the thumb, z out of the palm.
/// </summary>
internal sealed class GraspFinder
{
    /// <summary>Hands are as much larger than the measures here.</summary>
    private const float Size = 1.05f;

    /// <summary>So far skin gives way.</summary>
    private const float Soft = 0.0012f;

    /// <summary>How far a thing is moved at most until the palm touches it.</summary>
    private const float Farthest = 0.070f, Step = 0.0015f;

    private const float MostBend = 84f, MostTips = 98f;

    private static readonly Vector3 s_knuckles = new Vector3(0.087f, 0f, 0f) * Size, s_joint = new Vector3(0.128f, 0f, 0f) * Size, s_thumb = new Vector3(0.034f, 0.038f, 0f) * Size;
    private static readonly Ball[] s_palm = [.. Palm()], s_fingers = [.. Fingers(false)], s_tips = [.. Fingers(true)];
    private static readonly Ball[] s_thumbs = [new(0.048f, 0.049f, 0.010f, 0.0125f), new(0.060f, 0.0585f, 0.012f, 0.0115f), new(0.076f, 0.062f, 0.014f, 0.010f), new(0.092f, 0.066f, 0.016f, 0.0085f)];

    private static readonly Vector3 s_way = Vector3.Normalize(new Vector3(0.137f, 0.291f, 0.947f));

    private readonly List<Triangle> _triangles = [];
    private Vector3 _shift;

    /// <param name="toHand">From the mesh's space to the hand's.</param>
    public GraspFinder(MeshData mesh, Func<Vector3, Vector3> toHand)
    {
        for (int i = 0; i < mesh.Indices.Length; i += 3)
        {
            _triangles.Add(new Triangle(toHand(mesh.Positions[mesh.Indices[i]]), toHand(mesh.Positions[mesh.Indices[i + 1]]), toHand(mesh.Positions[mesh.Indices[i + 2]])));
        }
    }

    /// <summary>How far out of the palm the thing has to go until both just touch; nothing where it would still be in the palm.</summary>
    /// <param name="nearest">How far the thing may come into the hand for that.</param>
    public float? Seat(float nearest)
    {
        if (IsPalmIn(0f))
        {
            for (float away = Step; away <= Farthest; away += Step)
            {
                if (!IsPalmIn(away))
                {
                    return away;
                }
            }

            return null;
        }

        for (float away = -Step; away >= -nearest; away -= Step)
        {
            if (IsPalmIn(away))
            {
                return away + Step;
            }
        }

        return 0f;
    }

    /// <summary>Closes the fingers of a hand that has the thing there; nothing where they would be in it however they are bent.</summary>
    public Grasp? Close(Vector3 shift)
    {
        _shift = shift;
        if (Begin() is not { } begun)
        {
            return null;
        }

        (float bend, float tips) = begun;
        for (bool moves = true; moves;)
        {
            moves = false;
            if (bend < MostBend && IsFree(bend + 2f, tips, true))
            {
                (bend, moves) = (bend + 2f, true);
            }

            if (tips < MostTips && IsFree(bend, tips + 2.4f, false))
            {
                (tips, moves) = (tips + 2.4f, true);
            }
        }

        return new Grasp(bend, tips, ThumbFor(bend, tips));
    }

    /// <summary>The widest open hand that has its fingers in nothing: a bag hangs where they would be if they were straight.</summary>
    private (float Bend, float Tips)? Begin()
    {
        const float Least = 4f, Stride = 8f;
        for (float both = 0f; both <= MostBend + MostTips; both += Stride)
        {
            for (float tips = MathF.Max(0f, both - MostBend); tips <= MathF.Min(both, MostTips); tips += Stride)
            {
                if (IsFree(Least + both - tips, Least + tips, true))
                {
                    return (Least + both - tips, Least + tips);
                }
            }
        }

        return null;
    }

    /// <summary>How far the fingers, the thumb and the palm are from the thing, in metres; below 0 they are in it.</summary>
    public (float Fingers, float Thumb, float Palm) Gaps(Vector3 shift, Grasp grasp)
    {
        _shift = shift;
        Quaternion thumb = Maths.FromTo(Grasp.OpenThumb, grasp.Thumb);
        return (Gap([.. s_fingers.Select(ball => Bent(ball, grasp.Bend, 0f, false)), .. s_tips.Select(ball => Bent(ball, grasp.Bend, grasp.Tips, true))]),
            Gap(s_thumbs.Select(ball => ball with { At = s_thumb + Vector3.Transform(ball.At - s_thumb, thumb) })), Gap(s_palm));

        float Gap(IEnumerable<Ball> balls) => balls.Min(ball => Signed(ball.At) - ball.Radius);
    }

    private bool IsPalmIn(float shift)
    {
        _shift = new Vector3(0f, 0f, shift);
        return Array.Exists(s_palm, ball => Signed(ball.At) < ball.Radius - Soft);
    }

    private bool IsFree(float bend, float tips, bool withFingers)
    {
        if (withFingers && Array.Exists(s_fingers, ball => IsTouched(Bent(ball, bend, 0f, false))))
        {
            return false;
        }

        foreach (Ball ball in s_tips)
        {
            Ball bent = Bent(ball, bend, tips, true);
            if (bent.At.X < s_knuckles.X && bent.At.Z - bent.Radius < 0.014f || IsTouched(bent))
            {
                return false;
            }
        }

        return true;
    }

    private bool IsTouched(Ball ball) => Distance(ball.At, ball.Radius - Soft) < ball.Radius - Soft;

    /// <summary>The thumb lies on the thing or on the fingers, through neither, and turns no more than it has to.</summary>
    private Vector3 ThumbFor(float bend, float tips)
    {
        Ball[] fingers = [.. s_fingers.Select(ball => Bent(ball, bend, 0f, false)), .. s_tips.Select(ball => Bent(ball, bend, tips, true))];
        (Vector3 best, float least) = (Grasp.OpenThumb, float.MaxValue);
        for (float spread = 8f; spread <= 64f; spread += 7f)
        {
            for (float swing = 15f; swing <= 128f; swing += 7f)
            {
                (float aside, float along) = MathF.SinCos(spread * Maths.DegreesToRadians);
                (float inwards, float up) = MathF.SinCos(swing * Maths.DegreesToRadians);
                var way = new Vector3(along, aside * up, aside * inwards);
                Quaternion turn = Maths.FromTo(Grasp.OpenThumb, way);
                float cost = Maths.Angle(way, new Vector3(0.8f, 0.25f, 0.5f)) * 0.00006f, gap = float.MaxValue;
                for (int i = 0; i < s_thumbs.Length && cost < least; i++)
                {
                    Ball ball = s_thumbs[i] with { At = s_thumb + Vector3.Transform(s_thumbs[i].At - s_thumb, turn) };
                    float thing = Signed(ball.At) - ball.Radius, finger = fingers.Min(other => Vector3.Distance(other.At, ball.At) - other.Radius) - ball.Radius;
                    cost += 6f * (MathF.Max(0f, -thing - Soft) + MathF.Max(0f, -finger - Soft));
                    gap = i < 2 ? gap : MathF.Min(gap, MathF.Min(thing, finger + 0.004f));
                }

                cost += MathF.Max(0f, gap);
                (best, least) = cost < least ? (way, cost) : (best, least);
            }
        }

        return best;
    }

    private static Ball Bent(Ball ball, float bend, float tips, bool isTip)
    {
        Vector3 at = isTip ? s_joint + Curled(ball.At - s_joint, tips) : ball.At;
        return ball with { At = s_knuckles + Curled(at - s_knuckles, bend) };
    }

    private static Vector3 Curled(Vector3 from, float degrees)
    {
        (float sin, float cos) = MathF.SinCos(degrees * Maths.DegreesToRadians);
        return new Vector3(from.X * cos - from.Z * sin, from.Y, from.X * sin + from.Z * cos);
    }

    /// <summary>How far a point is from the thing's surface; below 0 inside it.</summary>
    private float Signed(Vector3 point)
    {
        // Some parts are open: whoever looks at them through their end sees a single wall, but not when he turns round.
        float distance = Distance(point, float.MaxValue);
        return IsShutIn(s_way) && IsShutIn(-s_way) ? -distance : distance;

        bool IsShutIn(Vector3 way)
        {
            int walls = 0;
            foreach (Triangle triangle in _triangles)
            {
                walls += triangle.Crossing(point - _shift, way);
            }

            return walls != 0;
        }
    }

    private float Distance(Vector3 point, float least)
    {
        point -= _shift;
        foreach (Triangle triangle in _triangles)
        {
            float far = Vector3.Distance(point, triangle.Middle) - triangle.Radius;
            if (far < least)
            {
                least = MathF.Min(least, triangle.Distance(point));
            }
        }

        return least;
    }

    private static IEnumerable<Ball> Palm()
    {
        // The root of the thumb stays where it is.
        yield return new Ball(0.048f, 0.049f, 0.010f, 0.0105f);
        for (int along = 0; along < 4; along++)
        {
            for (int up = -1; up <= 1; up++)
            {
                yield return new Ball(0.026f + along * 0.018f, up * 0.024f, 0.0015f, 0.0145f);
            }
        }
    }

    private static IEnumerable<Ball> Fingers(bool tips)
    {
        foreach (Finger finger in Finger.All)
        {
            // A sheet would slip through between two that lie farther apart than they are thick.
            foreach (float share in tips ? (float[])[0.2f, 0.45f, 0.72f, 1f] : [0.45f, 0.72f, 1f])
            {
                Vector3 at = (tips ? Vector3.Lerp(finger.Middle, finger.Tip, share) : Vector3.Lerp(finger.Root, finger.Middle, share)) * 0.001f;
                yield return new Ball(at.X, at.Y, at.Z, 0.001f * (tips ? float.Lerp(Finger.AtMiddle, Finger.AtTip, share) : float.Lerp(Finger.AtRoot, Finger.AtMiddle, share)));
            }
        }
    }

    private readonly record struct Ball(Vector3 At, float Radius)
    {
        public Ball(float x, float y, float z, float radius)
            : this(new Vector3(x, y, z) * Size, radius * Size)
        {
        }
    }

    private readonly struct Triangle(Vector3 a, Vector3 b, Vector3 c)
    {
        public readonly Vector3 A = a, B = b, C = c, Middle = (a + b + c) / 3f;
        public readonly float Radius = MathF.Max(Vector3.Distance(a, (a + b + c) / 3f), MathF.Max(Vector3.Distance(b, (a + b + c) / 3f), Vector3.Distance(c, (a + b + c) / 3f)));

        public float Distance(Vector3 p)
        {
            Vector3 ab = B - A, ac = C - A, normal = Vector3.Cross(ab, ac);
            float area = normal.LengthSquared();
            if (area > 1e-16f)
            {
                Vector3 ap = p - A;
                float v = Vector3.Dot(Vector3.Cross(ap, ac), normal) / area, w = Vector3.Dot(Vector3.Cross(ab, ap), normal) / area;
                if (v >= 0f && w >= 0f && v + w <= 1f)
                {
                    return MathF.Abs(Vector3.Dot(ap, normal)) / MathF.Sqrt(area);
                }
            }

            return MathF.Sqrt(MathF.Min(Edge(p, A, B), MathF.Min(Edge(p, B, C), Edge(p, C, A))));
        }

        /// <summary>1 where a ray leaves through its front, -1 where it comes in, 0 where it misses.</summary>
        public int Crossing(Vector3 from, Vector3 way)
        {
            Vector3 ab = B - A, ac = C - A, across = Vector3.Cross(way, ac);
            float determinant = Vector3.Dot(ab, across);
            if (MathF.Abs(determinant) < 1e-12f)
            {
                return 0;
            }

            Vector3 start = from - A, other = Vector3.Cross(start, ab);
            float u = Vector3.Dot(start, across) / determinant, v = Vector3.Dot(way, other) / determinant;
            return u < 0f || v < 0f || u + v > 1f || Vector3.Dot(ac, other) / determinant <= 0f ? 0 : determinant > 0f ? 1 : -1;
        }

        private static float Edge(Vector3 p, Vector3 a, Vector3 b)
        {
            Vector3 ab = b - a;
            float share = Maths.Clamp01(Vector3.Dot(p - a, ab) / MathF.Max(ab.LengthSquared(), 1e-12f));
            return Vector3.DistanceSquared(p, a + ab * share);
        }
    }
}
