using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Blows;

/// <content>Whoever has a ragdoll falls by his weight and over whatever stands there; the clips only say how he would like to.</content>
public sealed partial class FighterBody
{
    /// <summary>The impulse of a blow, by the strength of its push, and how much of it goes up.</summary>
    private const float ImpulsePerStrength = 4f, LeastStrength = 0.1f, UsualImpulse = 20f, UpwardShare = 0.4f;
    private const float MostForwardImpulse = 28f, MostUpwardImpulse = 12f;

    /// <summary>How hard somebody falls for good whom nothing has pushed.</summary>
    private const float DyingStrength = 3f;

    private const float LyingMuscles = 0.15f, LimpAfter = 0.4f;

    /// <summary>The clip has its say until half as long again as it takes to touch the ground.</summary>
    private const float LandingShare = 1.5f;

    /// <summary>Before he gets up he gathers his limbs for so long; and nobody lies longer than this because he can't come to rest.</summary>
    private const float GatheringTime = 0.4f, GatheringMuscles = 0.8f, LongestLying = 8f, HandBackTime = 0.32f;

    /// <summary>Faster than this, or so far above the ground, somebody still falls.</summary>
    private const float FlyingSpeed = 1.5f, AirborneRay = 0.35f, RestTime = 0.6f;

    /// <summary>How far the hips may lie from where he can stand.</summary>
    private const float FarthestAside = 0.5f, StandingReach = 2f;

    /// <summary>How much of a flinch is seen over the clips, how long, and what a blow gives to the part that it meets, in metres a second.</summary>
    private const float FlinchShare = 0.35f, FlinchTime = 0.1f, FlinchFade = 0.15f, FlinchSpeed = 5f;

    /// <summary>What is left of a blow for somebody who lies, and how much goes up.</summary>
    private const float GroundShare = 0.3f, GroundLiftImpulse = 0.6f, WholeBodyShare = 0.4f;

    /// <summary>How he starts at it.</summary>
    private const float FlexMuscleShare = 0.5f, FlexSeconds = 0.08f;

    /// <summary>Whoever is beaten is shoved aside by feet that would stand in him: from so near, in metres, and so fast, in metres a second.</summary>
    private const float FeetWithin = 0.6f, ShovedBy = 1.4f, SameGround = 0.6f, LyingReach = 1.2f;

    /// <summary>Whoever stands in somebody who will get up steps off him, so slowly that his feet can follow; and farther, once that one is about to rise.</summary>
    private const float RoomBeside = 0.42f, RoomToRise = 0.6f, StepOffSpeed = 0.75f, MakeRoomSpeed = 1.3f, AboutToRiseSeconds = 0.7f;

    private readonly Collider[] _standing = new Collider[12];
    private const float MostParting = 2f;
    private float _shoved, _partedFor;
    private Ragdoll? _ragdoll;
    private Vector3 _fellFrom;
    private Alarm? _flexed;

    /// <summary>What the whole body feels of the impulse that one part of it takes: so far he is thrown.</summary>
    public float ThrownBy { get; set; } = 0.25f;

    /// <summary>Whether he dies as the clip has it, whatever stands in the way: somebody has plans with him.</summary>
    public bool DiesByClip { get; set; }

    /// <summary>How a blow throws a body, along the ground and up.</summary>
    public static Vector3 ImpulseOf(Vector3 direction, float strength, float forwardForce, float upwardForce)
    {
        float forward = forwardForce > 0f ? forwardForce : strength < LeastStrength ? UsualImpulse : ImpulsePerStrength * strength;
        float upward = upwardForce > 0f ? upwardForce : UpwardShare * forward;
        return Maths.Normalize(Maths.Level(direction)) * MathF.Min(forward, MostForwardImpulse) + new Vector3(0f, MathF.Min(upward, MostUpwardImpulse), 0f);
    }

    /// <summary>Whether the ragdoll flies or has no ground under it. Whoever lies still hangs over something, and doesn't fly.</summary>
    public bool IsRagdollAirborne() => _ragdoll is { HasBody: true, IsAsleep: false } ragdoll && ragdoll.SettledFor < RestTime
        && (ragdoll.Velocity.Length() > FlyingSpeed || !Host.Physics.Ray(ragdoll.Hips, -Vector3.UnitY, ragdoll.Hips.Y - ragdoll.Bottom.Y + AirborneRay, Layers.Ground, out _));

    protected override void OnFrame()
    {
        MakeRoom();
        if (State is FighterState.Lying or FighterState.Rising)
        {
            SendOthersOff();
        }

        if (_ragdoll is not { HasBody: true } ragdoll)
        {
            return;
        }

        // Whoever will get up stays where he is: there the next blow is meant to meet him.
        if (State == FighterState.Dead && (ragdoll.IsAsleep || ragdoll.Velocity.Length() < FlyingSpeed))
        {
            MakeRoomForFeet(ragdoll);
        }

        if (!ragdoll.IsAsleep)
        {
            FollowRagdoll();
        }
    }

    /// <summary>Always sideways, away from whoever stands or lies deepest in him, and on to that side until nobody does: between two he would slide back and forth.</summary>
    private void MakeRoomForFeet(Ragdoll ragdoll)
    {
        Vector3 hips = ragdoll.Hips, along = ragdoll.Along, aside = Maths.Normalize(new Vector3(along.Z, 0f, -along.X));
        int count = Host.Physics.OverlapSphere(hips, LyingReach, Layers.Fighters, _standing);
        float nearest = FeetWithin, way = 0f;
        bool parts = false;
        for (int i = 0; i < count; i++)
        {
            if (_standing[i].Get<FighterBody>() is not { State: not FighterState.Paired } other || other == this)
            {
                continue;
            }

            Ragdoll? lies = other is { IsDown: true, _ragdoll: { HasBody: true } body } ? body : null;
            Vector3 feet = lies != null ? lies.Hips with { Y = lies.Bottom.Y } : other.Transform.Position;
            if ((lies == null || _partedFor < MostParting) && MathF.Abs(feet.Y - ragdoll.Bottom.Y) < SameGround && ragdoll.LevelDistanceTo(feet) is var distance && distance < nearest)
            {
                (nearest, way, parts) = (distance, Vector3.Dot(hips - feet, aside) < 0f ? -1f : 1f, lies != null);
            }
        }

        _partedFor += parts ? Time.FrameTime : 0f;

        _shoved = way == 0f || _shoved == 0f ? way : _shoved;
        if (_shoved != 0f)
        {
            aside *= _shoved;
            ragdoll.Push(aside * MathF.Max(0f, ShovedBy - Vector3.Dot(ragdoll.Velocity, aside)));
        }
    }

    private void SendOthersOff()
    {
        bool rises = State == FighterState.Rising || SecondsToRise < AboutToRiseSeconds;
        (float room, float speed) = rises ? (RoomToRise, MakeRoomSpeed) : (RoomBeside, StepOffSpeed);
        int count = Host.Physics.OverlapSphere(Transform.Position, LyingReach, Layers.Fighters, _standing);
        for (int i = 0; i < count; i++)
        {
            // Whoever is busy with a blow may finish it.
            if (_standing[i].Get<FighterBody>() is not { State: FighterState.Free or FighterState.Guarding, _body: { } feet } other || other == this
                || MathF.Abs(other.Transform.Position.Y - Transform.Position.Y) > SameGround)
            {
                continue;
            }

            Vector3 way = WayOff(other.Transform.Position);
            float missing = room - way.Length();
            if (missing > 0f)
            {
                way = way.LengthSquared() < 1e-4f ? -other.Transform.Forward : Maths.Normalize(way);
                feet.Move(way * MathF.Min(missing, speed * Time.FrameTime));
            }
        }
    }

    private void ActivateRagdoll(in HitData hit, MotionClip fall)
    {
        Ragdoll ragdoll = _ragdoll!;
        (_fellFrom, _partedFor) = (Transform.Position, 0f);
        Vector3 from = Maths.Normalize(Maths.Level(hit.HitDirection));
        from = from == Vector3.Zero ? Transform.Forward : from;
        Vector3 push = Maths.Level(hit.KnockbackForce).LengthSquared() > 1e-4f ? hit.KnockbackForce : -from;
        float strength = hit.KnockbackForce.Length();
        strength = State == FighterState.Dead && strength < LeastStrength ? DyingStrength : strength;
        Vector3 impulse = ImpulseOf(push, strength, hit.KnockdownForwardForce, hit.KnockdownUpwardForce);
        float yaw = Maths.Yaw(from) - (HitSides.Of(from, Transform) switch { HitSide.Right => 90f, HitSide.Back => 180f, HitSide.Left => -90f, _ => 0f });
        ragdoll.Begin(Maths.Level(_body?.Velocity ?? Vector3.Zero), 1f);
        ragdoll.Follow(fall, yaw, (fall.TimeOf("fall") ?? fall.Length * 0.4f) * LandingShare, impulse * ThrownBy);
        ragdoll.FadeMuscles(State == FighterState.Dead ? 0f : LyingMuscles, LimpAfter);
        if (hit.HitPoint != default)
        {
            ragdoll.Push(impulse * 0.1f, hit.HitPoint);
        }
    }

    /// <summary>The part of the body that is struck gives way a little further than the clips know.</summary>
    private void ApplyHitRagdollReaction(in HitData hit)
    {
        if (_ragdoll != null && hit.HitPoint != default)
        {
            _ragdoll.Flinch(Maths.Normalize(Maths.Level(hit.HitDirection)) * -FlinchSpeed, hit.HitPoint, FlinchShare, FlinchTime, FlinchFade);
        }
    }

    /// <summary>Somebody who lies is moved by a blow, and starts.</summary>
    private void ApplyGroundHitImpulse(in HitData hit)
    {
        if (_ragdoll is not { HasBody: true } ragdoll || State != FighterState.Lying)
        {
            return;
        }

        Vector3 push = Maths.Normalize(Maths.Level(hit.HitDirection)) * (-GroundShare * hit.KnockbackForce.Length()) + Vector3.UnitY * GroundLiftImpulse;
        ragdoll.Push(push * WholeBodyShare);
        ragdoll.Push(push, hit.HitPoint == default ? ragdoll.Hips : hit.HitPoint);
        ragdoll.FadeMuscles(FlexMuscleShare, FlexSeconds * 0.5f);
        (_flexed ??= new Alarm(this, () => ragdoll.FadeMuscles(LyingMuscles, FlexSeconds))).Set(FlexSeconds);
    }

    /// <summary>The object goes where the hips go, as far as somebody could walk there.</summary>
    private void FollowRagdoll()
    {
        Vector3 hips = _ragdoll!.Hips, way = Maths.Level(hips - Transform.Position);
        if (_body is { Enabled: true })
        {
            if (way.LengthSquared() > 4e-4f)
            {
                _body.Move(way);
            }
        }
        else
        {
            Transform.Position = _ragdoll.Bottom;
        }
    }

    /// <summary>Pulls his limbs together for the way up that fits how he lies.</summary>
    private ClipTransition? GatherRagdoll(ClipTransition? usual)
    {
        Ragdoll ragdoll = _ragdoll!;
        _flexed?.Clear();
        float up = ragdoll.Facing.Y;
        HitSide side = up > 0.5f ? HitSide.Front : up < -0.35f ? HitSide.Back : Vector3.Cross(ragdoll.Along, ragdoll.Facing).Y < 0f ? HitSide.Left : HitSide.Right;
        ClipTransition? rise = Reactions?.Knockdown.StandUpFrom(side) ?? usual;
        if (rise?.Clip is { } clip)
        {
            ragdoll.Gather(clip);
            ragdoll.FadeMuscles(GatheringMuscles, GatheringTime * 0.5f);
        }

        return rise;
    }

    /// <summary>Gives the body back to the clips, at a place where he can stand.</summary>
    private void HandBack(MotionClip? rise)
    {
        Ragdoll ragdoll = _ragdoll!;
        if (rise != null)
        {
            Vector3 start = ragdoll.StartOf(rise, out float yaw);
            StandAt(start);
            Transform.Rotation = Maths.Turn(yaw);
        }

        ragdoll.End(HandBackTime);
    }

    private void StandAt(Vector3 place)
    {
        Vector3 way = Maths.Level(place - Transform.Position);
        if (way.Length() <= FarthestAside)
        {
            _body?.Move(way);
        }
        else if (Host.Navigation.Nearest(place, StandingReach, out Vector3 ground) && Host.Navigation.CanReach(Transform.Position, ground))
        {
            Transform.Position = ground;
        }

        // Whoever fell to where no way leads back stands again where he fell.
        if (Host.Navigation.Nearest(Transform.Position, StandingReach, out Vector3 end) && Host.Navigation.Nearest(_fellFrom, StandingReach, out Vector3 start)
            && !Host.Navigation.CanReach(end, start))
        {
            Transform.Position = _fellFrom;
        }
    }
}
