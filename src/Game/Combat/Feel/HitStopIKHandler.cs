using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Feel;

/// <summary>
/// Leads whatever strikes onto the face, belly or leg that it is meant for, and keeps it there for a moment, so that a blow is seen
/// to touch whoever takes it: the clips only know somebody of their own size.
/// </summary>
public sealed class HitStopIKHandler : Component, IHitStopIKService
{
    private const int EffectorCount = 4, HookOrder = 50, LastPass = 3;

    [MustBeSet] public HitStopIKConfig? config;

    [Inject] private HitStopIKRegistry _hitStops = null!;

    private readonly EffectorState[] _states = new EffectorState[EffectorCount];
    private ClipPlayer? _clips;
    private CharacterCombat? _combat;

    private struct EffectorState
    {
        public HitStopPhase Phase;
        public float Weight;
        public float Timer;
        public PerPowerConfig? Config;
        public BlowTouch Touch;
        public FighterBody? Victim;

        /// <summary>From where the clip has the limb to where it touches.</summary>
        public Vector3 Shift;
    }

    public bool IsActive { get; private set; }

    public float WeightOf(HitboxId hitbox) => SlotOf(hitbox) is >= 0 and var slot ? _states[slot].Weight : 0f;

    /// <summary>No farther from where it struck than it may be pulled.</summary>
    public static Vector3 ClampContactPoint(Vector3 source, Vector3 target, float maxReach)
    {
        Vector3 way = target - source;
        return way.Length() <= maxReach ? target : source + Maths.Normalize(way) * maxReach;
    }

    /// <summary>Right hand, left hand, right foot, left foot; chains and nothing at all drive no limb.</summary>
    public static int SlotOf(HitboxId hitbox) => hitbox switch
    {
        HitboxId.RightHand or HitboxId.Weapon => 0,
        HitboxId.LeftHand or HitboxId.OffHandWeapon => 1,
        HitboxId.RightFoot => 2,
        HitboxId.LeftFoot => 3,
        _ => -1,
    };

    public void TriggerHitStop(HitContactData data)
    {
        int slot = SlotOf(data.ActiveHitbox);
        if (config == null || slot < 0 || _combat?.CurrentAttack is not { } attack || data.TargetTransform.Object.GetAbove<FighterBody>() is not { } victim)
        {
            return;
        }

        ref EffectorState state = ref _states[slot];
        (state.Phase, state.Weight, state.Timer, state.Config) = (HitStopPhase.Hold, 1f, 0f, config.GetConfig(data.Power));
        (state.Touch, state.Victim) = (new BlowTouch(attack, data.ActiveHitbox), victim);
    }

    public void CancelAllHitStops()
    {
        Array.Clear(_states);
        IsActive = false;
    }

    protected override void OnWake()
    {
        _clips = Get<ClipPlayer>();
        _combat = Get<CharacterCombat>();
        if (_combat is PlayerCombat)
        {
            _hitStops.RegisterImplementation(this);
        }

        if (config == null || _clips == null || _combat == null)
        {
            Log.Error("[HitStopIKHandler] It needs a HitStopIKConfig, and a ClipPlayer and a fighter on its own object.");
        }
    }

    protected override void OnEnable()
    {
        _clips?.AddHook(Hold, HookOrder);
        if (_combat != null)
        {
            _combat.OnHitContactConfirmed += TriggerHitStop;
        }
    }

    protected override void OnDisable()
    {
        _clips?.RemoveHook(Hold);
        if (_combat != null)
        {
            _combat.OnHitContactConfirmed -= TriggerHitStop;
        }

        CancelAllHitStops();
    }

    private void Hold(BodyGoals goals)
    {
        int led = Lead();
        IsActive = false;
        for (int i = 0; i < EffectorCount; i++)
        {
            ref EffectorState state = ref _states[i];
            if (state.Phase == HitStopPhase.Idle)
            {
                continue;
            }

            IsActive = true;
            if (i != led)
            {
                Advance(ref state, Time.FrameTime);
            }

            if (state.Phase is HitStopPhase.BlendIn or HitStopPhase.Hold)
            {
                Aim(ref state, goals);
            }

            Move(state, goals, i);
        }
    }

    /// <summary>Begins a little before the contact, so that the hand arrives in time and doesn't jump.</summary>
    /// <returns>The limb that is on its way.</returns>
    private int Lead()
    {
        if (config == null || _combat is not { CurrentAttack: { } attack } || !_combat.TryGetNextContact(out HitboxId hitbox, out FighterBody? victim, out float seconds)
            || SlotOf(hitbox) is not (>= 0 and var slot) || config.GetConfig(attack.Power) is not { } wanted || seconds >= wanted.BlendInDuration)
        {
            return -1;
        }

        ref EffectorState state = ref _states[slot];
        float share = 1f - seconds / wanted.BlendInDuration;
        (state.Phase, state.Weight, state.Timer, state.Config) = (HitStopPhase.BlendIn, share * share, 0f, wanted);
        (state.Touch, state.Victim) = (new BlowTouch(attack, hitbox), victim);
        return slot;
    }

    /// <summary>To the surface of the other's body, from outside as well as from inside.</summary>
    private void Aim(ref EffectorState state, BodyGoals goals)
    {
        if (state.Touch.Joint == null || state.Victim is not { IsDestroyed: false } victim)
        {
            return;
        }

        // Another part of the leg may come first once it has moved, so it is asked again.
        float reach = state.Config!.MaxReachDistance;
        state.Shift = Vector3.Zero;
        for (int i = 0; i <= LastPass; i++)
        {
            Vector3 touch = state.Touch.PlaceIn(goals, victim, _clips!.Height, state.Shift);
            Vector3 surface = victim.SurfaceOf(state.Touch.Height, touch, out float distance);
            float nearest = victim.GapTo(touch, 0f, out _, out Vector3 other);
            if (distance > reach + state.Touch.Radius || (i == LastPass && nearest < state.Touch.Radius))
            {
                // A forehead doesn't reach a giant's face, and no foot goes there through his shoulder.
                (distance, surface) = (nearest, other);
            }

            Vector3 outward = Maths.Normalize(touch - surface) * MathF.Sign(distance);
            state.Shift = ClampContactPoint(Vector3.Zero, state.Shift + outward * (state.Touch.Radius - distance), reach);
        }
    }

    private static void Move(in EffectorState state, BodyGoals goals, int slot)
    {
        LimbGoal limb = slot switch { 0 => goals.RightHand, 1 => goals.LeftHand, 2 => goals.RightFoot, _ => goals.LeftFoot };
        switch (state.Touch.Joint)
        {
            case null:
                return;
            case Bone.Head:
                goals.ReachWithSpine(Bone.Spine, Bone.Head, goals.JointOf(Bone.Head) + state.Shift, state.Weight);
                return;
            case Bone.RightLowerArm or Bone.LeftLowerArm:
                Bone elbow = state.Touch.Joint.Value;
                goals.ReachWithSpine(elbow - 2, elbow, goals.JointOf(elbow) + state.Shift, state.Weight);
                return;
            case Bone.RightLowerLeg or Bone.LeftLowerLeg:
                // A knee comes with the hips; the other foot stands.
                LimbGoal standing = slot == 2 ? goals.LeftFoot : goals.RightFoot;
                (standing.Place, standing.PlaceWeight) = (standing.PlaceWeight > 0f ? standing.Place : standing.Animated, 1f);
                (limb.Place, limb.PlaceWeight) = (limb.Animated + state.Shift * state.Weight, 1f);
                goals.Hips += state.Shift * state.Weight;
                return;
        }

        (limb.Place, limb.PlaceWeight) = (limb.Animated + state.Shift, state.Weight);
        (limb.Turn, limb.TurnWeight) = (limb.AnimatedTurn, slot < 2 ? state.Weight * state.Config!.RotationWeight : state.Weight);
    }

    private static void Advance(ref EffectorState state, float frame)
    {
        PerPowerConfig config = state.Config!;
        switch (state.Phase)
        {
            case HitStopPhase.BlendIn:
                // The blow was broken off, or met only air.
                state.Phase = HitStopPhase.BlendOut;
                break;
            case HitStopPhase.Hold:
                state.Timer += frame;
                state.Phase = state.Timer >= config.ContactHoldDuration ? HitStopPhase.BlendOut : HitStopPhase.Hold;
                break;
            default:
                state.Weight = config.BlendOutDuration <= 0f ? 0f : Maths.MoveToward(state.Weight, 0f, frame / config.BlendOutDuration);
                if (state.Weight <= 0.01f)
                {
                    (state.Weight, state.Phase) = (0f, HitStopPhase.Idle);
                }

                break;
        }
    }
}

/// <summary>Where a limb is on its way to a contact and back.</summary>
public enum HitStopPhase
{
    Idle = 0,
    BlendIn = 1,
    Hold = 2,
    BlendOut = 3,
}
