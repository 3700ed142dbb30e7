using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Combat.Blows;

/// <content>Where blows can meet it: head, trunk and legs, as tall and wide as this body is, wherever it leans or lies.</content>
public sealed partial class FighterBody
{
    private const float HeadRadius = 0.1f, TrunkRadius = 0.12f, LegRadius = 0.06f;

    /// <summary>The middle of the face, from the head's joint.</summary>
    private static readonly Vector3 s_face = new(0f, 0.09f, 0.01f);

    /// <summary>How much larger than usual this body is.</summary>
    public float Size => (_clips?.Height ?? Skeleton.Height) / Skeleton.Height;

    /// <summary>How far something round is from this body, and where on its surface it would touch.</summary>
    /// <param name="surface">The nearest place.</param>
    /// <returns>Metres; below 0 it is inside.</returns>
    public float GapTo(Vector3 place, float radius, out HitPosition height, out Vector3 surface)
    {
        (float gap, height, surface) = (float.MaxValue, HitPosition.Mid, Transform.Position);
        foreach (HitPosition zone in (ReadOnlySpan<HitPosition>)[HitPosition.Top, HitPosition.Mid, HitPosition.Low])
        {
            Vector3 touched = SurfaceOf(zone, place, out float distance);
            if (distance < gap)
            {
                (gap, height, surface) = (distance, zone, touched);
            }
        }

        return gap - radius;
    }

    /// <summary>Where on the head, the trunk or the legs something touches that comes from a place.</summary>
    /// <param name="distance">From there to the surface; below 0 inside.</param>
    public Vector3 SurfaceOf(HitPosition zone, Vector3 from, out float distance)
    {
        float size = Size;
        if (_clips == null)
        {
            Vector3 middle = Transform.Position + Vector3.UnitY * (zone switch { HitPosition.Top => 1.6f, HitPosition.Mid => 1.15f, _ => 0.4f });
            return Outside(middle, from, TrunkRadius, out distance);
        }

        if (zone == HitPosition.Top)
        {
            Transform head = _clips.SocketOf(Bone.Head).Transform;
            return Outside(head.Position + Vector3.Transform(s_face * size, head.Rotation), from, HeadRadius * size, out distance);
        }

        if (zone == HitPosition.Mid)
        {
            return Outside(Nearest(JointOf(Bone.Hips), Vector3.Lerp(JointOf(Bone.Chest), JointOf(Bone.Neck), 0.5f), from), from, TrunkRadius * size, out distance);
        }

        Vector3 right = Nearest(JointOf(Bone.RightUpperLeg), JointOf(Bone.RightFoot), from);
        Vector3 left = Nearest(JointOf(Bone.LeftUpperLeg), JointOf(Bone.LeftFoot), from);
        return Outside(Vector3.DistanceSquared(right, from) < Vector3.DistanceSquared(left, from) ? right : left, from, LegRadius * size, out distance);
    }

    /// <summary>The level way from the middle line of this body, from head to feet, to a place.</summary>
    public Vector3 WayOff(Vector3 place)
    {
        if (_clips == null)
        {
            return Maths.Level(place - Transform.Position);
        }

        Vector3 hips = Maths.Level(JointOf(Bone.Hips)), at = Maths.Level(place);
        Vector3 fromTrunk = at - Nearest(hips, Maths.Level(JointOf(Bone.Head)), at);
        Vector3 fromLegs = at - Nearest(hips, Maths.Level(JointOf(Bone.RightFoot) + JointOf(Bone.LeftFoot)) * 0.5f, at);
        return fromTrunk.LengthSquared() < fromLegs.LengthSquared() ? fromTrunk : fromLegs;
    }

    private Vector3 JointOf(Bone bone) => _clips!.SocketOf(bone).Transform.Position;

    /// <summary>The place between two joints that is nearest to something.</summary>
    private static Vector3 Nearest(Vector3 from, Vector3 to, Vector3 place)
    {
        Vector3 way = to - from;
        return from + way * Maths.Clamp01(Vector3.Dot(place - from, way) / MathF.Max(way.LengthSquared(), 1e-6f));
    }

    private static Vector3 Outside(Vector3 middle, Vector3 from, float radius, out float distance)
    {
        Vector3 way = from - middle;
        distance = way.Length() - radius;
        return middle + Maths.Normalize(way) * radius;
    }
}
