using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Player;

namespace Corvane.Game.Vehicles;

/// <summary>How a body goes over from one place and pose to another without a cut: into a saddle, or out of it.</summary>
internal sealed class BodyPassage
{
    private const string OffHold = "getting off";
    private const float Seconds = 0.8f, Rise = 0.10f, OverSaddle = 1.12f, BehindSaddle = 0.5f;

    private readonly Vector3 _hips;
    private readonly Quaternion _hipsTurn;
    private readonly (Vector3 Place, Quaternion Turn)[] _limbs;
    private float _passed;

    /// <summary>Keeps where the body is in the world at this moment.</summary>
    public BodyPassage(PlayerManager player)
    {
        ClipPlayer clips = player.Get<ClipPlayer>()!;
        (_hips, _hipsTurn) = Of(Bone.Hips);
        _limbs = [Of(Bone.RightHand), Of(Bone.LeftHand), Of(Bone.RightFoot), Of(Bone.LeftFoot)];

        (Vector3, Quaternion) Of(Bone bone) => (clips.SocketOf(bone).Transform.Position, clips.SocketOf(bone).Transform.Rotation);
    }

    public bool IsOver => _passed >= Seconds;

    public float Share => Maths.SmoothStep(0f, Seconds, _passed);

    public void Advance(float time) => _passed += time;

    /// <summary>Brings whatever the hooks before asked for as near as the time allows.</summary>
    /// <param name="saddle">The vehicle that one leg swings over.</param>
    public void Apply(BodyGoals goals, Vector3 saddle, Quaternion facing)
    {
        float share = Share, arch = 4f * share * (1f - share);
        float side = MathF.Sign(Vector3.Dot(_hips - saddle, Vector3.Transform(Vector3.UnitX, facing)));
        goals.HipsTurn = Quaternion.Slerp(_hipsTurn * Quaternion.Conjugate(goals.TurnOf(Bone.Hips)), goals.HipsTurn, share);
        goals.Hips = Vector3.Lerp(_hips, goals.Hips, share) + Vector3.UnitY * (Rise * arch);
        Lead(goals.RightHand, _limbs[0], share);
        Lead(goals.LeftHand, _limbs[1], share);

        // The far leg goes over the saddle, the near one follows when he sits.
        Vector3 over = saddle + Vector3.UnitY * OverSaddle - Vector3.Transform(Vector3.UnitZ, facing) * BehindSaddle;
        (LimbGoal far, LimbGoal near, int first) = side < 0f ? (goals.RightFoot, goals.LeftFoot, 2) : (goals.LeftFoot, goals.RightFoot, 3);
        float early = Maths.SmoothStep(0f, 0.85f, share), late = Maths.SmoothStep(0.45f, 1f, share);
        Lead(far, _limbs[first], early);
        far.Place += (over - Vector3.Lerp(_limbs[first].Place, far.Place, 0.5f)) * (4f * early * (1f - early) * 0.8f);
        Lead(near, _limbs[5 - first], late);
    }

    /// <summary>Stands beside the vehicle again, on his own two feet.</summary>
    public void LeadOut(PlayerManager player)
    {
        ClipPlayer clips = player.Get<ClipPlayer>()!;
        Vector3 saddle = Maths.Level(_hips) + Vector3.UnitY * player.Transform.Position.Y;
        Quaternion facing = Maths.Turn(player.Transform.Yaw);
        player.Hold(OffHold);
        player.OnlyLooks = true;
        clips.AddHook(Ask, MotorcycleRiderIK.HookOrder);
        clips.Host.Routines.After(player, Seconds, () =>
        {
            clips.RemoveHook(Ask);
            player.Release(OffHold);
            player.OnlyLooks = false;
        });

        void Ask(BodyGoals goals)
        {
            Advance(clips.Time.FrameTime);
            Apply(goals, saddle, facing);
        }
    }

    private static void Lead(LimbGoal limb, (Vector3 Place, Quaternion Turn) from, float share)
    {
        Vector3 to = Vector3.Lerp(limb.Animated, limb.Place, limb.PlaceWeight);
        Quaternion turn = Quaternion.Slerp(limb.AnimatedTurn, limb.Turn, limb.TurnWeight);
        (limb.Place, limb.PlaceWeight) = (Vector3.Lerp(from.Place, to, share), 1f);
        (limb.Turn, limb.TurnWeight) = (Quaternion.Slerp(from.Turn, turn, share), 1f);
    }
}
