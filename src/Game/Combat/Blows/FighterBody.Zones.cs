using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Combat.Blows;

/// <content>Where blows can meet it: head, trunk and legs, as tall and wide as this body is, wherever it leans or lies.</content>
public sealed partial class FighterBody
{
    private const float HeadRadius = 0.1f, TrunkRadius = 0.12f, LegRadius = 0.06f;

    /// <summary>Hair, clothes and the fist reach beyond what blows meet: so much farther out the star is seen.</summary>
    private const float DrawnWider = 1.8f;

    /// <summary>The star of a blow is drawn half a metre nearer than it is, and belongs just behind the body.</summary>
    private const float BehindBody = 0.6f;

    /// <summary>Who is touched right before or behind his middle shows it beside him: less of the radius than this says nothing about a side.</summary>
    private const float LeastAside = 0.25f;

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
        Vector3 middle = MiddleOf(zone, from, out float radius), way = from - middle;
        distance = way.Length() - radius;
        return middle + Maths.Normalize(way) * radius;
    }

    /// <summary>
    /// Where a blow shows: behind the outline that the eye sees, on the side on which it has touched. So neither the face nor the
    /// fist disappears.
    /// </summary>
    public Vector3 BehindOutline(HitPosition zone, Vector3 touched, Vector3 eye)
    {
        Vector3 middle = MiddleOf(zone, touched, out float radius), sight = Maths.Normalize(middle - eye), way = touched - middle;
        way -= sight * Vector3.Dot(way, sight);
        way = way.Length() < radius * LeastAside ? Vector3.Cross(Vector3.UnitY, sight) : way;
        return middle + Maths.Normalize(way) * (radius * DrawnWider) + sight * BehindBody;
    }

    /// <summary>What moves along with a part of this body.</summary>
    public Transform CarrierOf(HitPosition zone) =>
        _clips?.SocketOf(zone switch { HitPosition.Top => Bone.Head, HitPosition.Mid => Bone.Chest, _ => Bone.Hips }).Transform ?? Transform;

    /// <summary>The middle line of a zone, where it is nearest to a place.</summary>
    private Vector3 MiddleOf(HitPosition zone, Vector3 from, out float radius)
    {
        float size = Size;
        if (_clips == null)
        {
            radius = TrunkRadius;
            return Transform.Position + Vector3.UnitY * (zone switch { HitPosition.Top => 1.6f, HitPosition.Mid => 1.15f, _ => 0.4f });
        }

        if (zone == HitPosition.Top)
        {
            Transform head = _clips.SocketOf(Bone.Head).Transform;
            radius = HeadRadius * size;
            return head.Position + Vector3.Transform(s_face * size, head.Rotation);
        }

        if (zone == HitPosition.Mid)
        {
            radius = TrunkRadius * size;
            return Nearest(JointOf(Bone.Hips), Vector3.Lerp(JointOf(Bone.Chest), JointOf(Bone.Neck), 0.5f), from);
        }

        radius = LegRadius * size;
        Vector3 right = Nearest(JointOf(Bone.RightUpperLeg), JointOf(Bone.RightFoot), from);
        Vector3 left = Nearest(JointOf(Bone.LeftUpperLeg), JointOf(Bone.LeftFoot), from);
        return Vector3.DistanceSquared(right, from) < Vector3.DistanceSquared(left, from) ? right : left;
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
}
