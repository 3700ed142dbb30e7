using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Feel;

/// <summary>Pulls the hand or foot that struck onto its target for a moment, so that a blow is seen to touch.</summary>
public sealed class HitStopIKHandler : Component, IHitStopIKService
{
    private const int EffectorCount = 4, HookOrder = 50;

    [MustBeSet] public HitStopIKConfig? config;

    [Inject] private HitStopIKRegistry _registry = null!;

    private readonly EffectorState[] _states = new EffectorState[EffectorCount];
    private ClipPlayer? _clips;
    private PlayerCombat? _combat;

    private struct EffectorState
    {
        public HitStopPhase Phase;
        public float Weight;
        public float Timer;
        public Vector3 Target;
        public PerPowerConfig? Config;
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
        if (config == null || _clips == null || slot < 0)
        {
            return;
        }

        PerPowerConfig wanted = config.GetConfig(data.Power);
        ref EffectorState state = ref _states[slot];
        (state.Phase, state.Timer, state.Config) = (HitStopPhase.BlendIn, 0f, wanted);

        // The struck body stands on the ground; the blow met it at its own height.
        Vector3 surface = data.TargetSurfacePoint with { Y = data.ContactPoint.Y };
        state.Target = ClampContactPoint(data.ContactPoint, surface, wanted.MaxReachDistance);
    }

    public void CancelAllHitStops()
    {
        Array.Clear(_states);
        IsActive = false;
    }

    protected override void OnWake()
    {
        _registry.RegisterImplementation(this);
        _clips = Get<ClipPlayer>();
        _combat = Get<PlayerCombat>();
        if (config == null || _clips == null || _combat == null)
        {
            Log.Error("[HitStopIKHandler] It needs a HitStopIKConfig, and a ClipPlayer and PlayerCombat on its own object.");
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
        IsActive = false;
        for (int i = 0; i < EffectorCount; i++)
        {
            ref EffectorState state = ref _states[i];
            if (state.Phase == HitStopPhase.Idle)
            {
                continue;
            }

            IsActive = true;
            Advance(ref state, Time.FrameTime);
            LimbGoal limb = i switch { 0 => goals.RightHand, 1 => goals.LeftHand, 2 => goals.RightFoot, _ => goals.LeftFoot };
            (limb.Place, limb.PlaceWeight) = (state.Target, state.Weight);
        }
    }

    private static void Advance(ref EffectorState state, float frame)
    {
        PerPowerConfig config = state.Config!;
        switch (state.Phase)
        {
            case HitStopPhase.BlendIn:
                state.Weight = config.BlendInDuration <= 0f ? 1f : Maths.MoveToward(state.Weight, 1f, frame / config.BlendInDuration);
                if (state.Weight >= 0.99f)
                {
                    (state.Weight, state.Timer, state.Phase) = (1f, 0f, HitStopPhase.Hold);
                }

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
