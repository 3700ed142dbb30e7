using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Talk.Staging;

/// <content>Whoever holds out an empty hand for what somebody else holds gets hold of it: then both have it.</content>
internal sealed partial class StageActor
{
    /// <summary>From the wrist to the edge of what the fingers close on, and from the back of the hand into its palm.</summary>
    private const float Grasp = 0.07f, Palm = 0.028f;

    /// <summary>What is wider has ribbons or sleeves: the hand goes this near to its middle.</summary>
    private const float FurthestOut = 0.12f;

    /// <summary>So far from its upper and lower edge it is taken.</summary>
    private const float Edge = 0.05f;

    /// <summary>So far the hand leaves the way of its gesture; farther off it only points.</summary>
    private const float FurthestGrasp = 0.45f;

    private const float GraspSpeed = 5f;

    /// <summary>A key, a pen or a roll is taken by its end: so many times as long as thick, and how far it points to whoever takes it.</summary>
    private const float Slim = 2.5f, PointsAt = 0.35f, EndInHand = 0.03f;

    private Vector3 _grasped;
    private Quaternion _graspTurn;
    private float _grasps;

    private bool Takes =>
        !HoldsThing && Part == "hand" && Partner is { IsDestroyed: false, HoldsThing: true }
        && (_once != null && _onceIn < 0f ? _once : _pose)?.Name is Gesture + "offer" or Gesture + "reach";

    /// <summary>Where something long that he holds out ends on that side.</summary>
    private Vector3? EndTowards(Vector3 way)
    {
        Box box = _held!.Get<MeshRenderer>()!.LocalBounds;
        Vector3 size = box.Size, along = size.X > size.Y && size.X > size.Z ? Vector3.UnitX : size.Y > size.Z ? Vector3.UnitY : Vector3.UnitZ, half = size * along * 0.5f;
        Vector3 one = _held.Transform.PointToWorld(box.Center + half), other = _held.Transform.PointToWorld(box.Center - half);
        float points = Vector3.Dot(Maths.Normalize(one - other), way);
        return Middle(size.X, size.Y, size.Z) * Slim > half.Length() * 2f || MathF.Abs(points) < PointsAt ? null
            : points > 0f ? one + Maths.Normalize(other - one) * EndInHand : other + Maths.Normalize(one - other) * EndInHand;
    }

    private void TakeHold(BodyGoals goals)
    {
        LimbGoal hand = goals.RightHand;
        bool takes = Takes;
        if (takes)
        {
            Box thing = Partner!._held!.Get<MeshRenderer>()!.Bounds;

            // What hangs is taken as high as the hand is anyway.
            float half = MathF.Max(0f, thing.Size.Y * 0.5f - Edge);
            Vector3 middle = thing.Center with { Y = Math.Clamp(hand.Animated.Y, thing.Center.Y - half, thing.Center.Y + half) };
            Vector3 way = Maths.Normalize(Maths.Level(hand.Start - middle));
            _grasped = (Partner.EndTowards(way) is { } end ? end + way * Grasp : middle + way * (MathF.Min((way * thing.Size).Length() * 0.5f, FurthestOut) + Grasp))
                + Vector3.Cross(way, Vector3.UnitY) * Palm;

            // Towards it, with the thumb up.
            Vector3 along = Maths.Normalize(_clips.Rest[(int)Bone.RightHand + 1] - _clips.Rest[(int)Bone.RightHand]);
            _graspTurn = Maths.Look(-way, Vector3.UnitY) * Quaternion.Conjugate(Maths.Look(along, Vector3.UnitZ));
            takes = Vector3.Distance(_grasped, hand.Animated) < FurthestGrasp;
        }

        _grasps = Maths.MoveToward(_grasps, takes ? 1f : 0f, GraspSpeed * Time.FrameTime);
        if (_grasps > 0f)
        {
            (hand.Place, hand.PlaceWeight, hand.Turn, hand.TurnWeight) = (_grasped, _grasps, _graspTurn, _grasps);
        }
    }
}
