using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

/// <summary>One move of a fighting style.</summary>
public sealed class Attack : Asset
{
    public ClipTransition? Animation;
    public float AnimationSpeed = 1f;

    /// <summary>Until then a follow-up may begin, at the earliest at the clip's mark "cancel"; without one the attack ends here. 0 plays the clip out.</summary>
    public float MinAnimationDuration;

    public HitboxId[] ActiveHitboxes = [];

    /// <summary>The joint that touches, where it isn't the hand or foot itself: an elbow, a knee, the head.</summary>
    public Bone? TouchesWith;

    /// <summary>Seconds from the clip's start; at 0 the blow lands at once.</summary>
    public float hitEventTime = 0.3f;

    /// <summary>A sweep: it takes all whom it reaches, where any other blow takes one.</summary>
    public bool HitsEveryone;
    public float HitLingerDuration;
    public bool isMultipleHit;
    public List<MultipleHitEvent> MultipleHits = [];
    public float DamageMultiplier = 1f;
    public float RangeMultiplier = 1f;
    public HitPower Power = HitPower.Medium;

    /// <summary>Whether it goes through every guard when an opponent deals it; his sign says so.</summary>
    public bool IsBeyondGuard;
    public HitPosition Position = HitPosition.Mid;

    /// <summary>How far the two stand apart when the blow touches, in metres. The way there is made up before it lands; 0 leaves it as it is.</summary>
    public float ContactDistance;

    /// <summary>From which side it meets somebody who faces it: 0 from the front, 90 from his right, -90 from his left.</summary>
    public float ComesFrom;

    public float KnockbackStrength = 5f;
    public float KnockbackDuration = 0.2f;
    public bool IsKnockdownAttack;
    public float KnockdownDuration = 1f;
    public float KnockdownForwardForce;
    public float KnockdownUpwardForce;

    /// <summary>Seconds after the start between which the next press counts.</summary>
    public System.Numerics.Vector2 InputWindow = new(0.2f, 0.7f);
    public bool IsInterruptible;
    public List<FollowUpAttack> FollowUps = [];

    public float ForwardForce;
    public float ForceDuration = 0.1f;
    public bool NoApproachStep;
    public float HopHeight;
    public float HopDelay;
    public bool IsLungeAttack;
    public float LungeDuration = 0.3f;
    public float StopDistance = 1.5f;
    public Curve LungeCurve = new(new Curve.Point(0f, 0f, 0f, 0f), new Curve.Point(1f, 1f, 0f, 0f));

    /// <summary>Throws something instead of striking: one thing at the target, or a ring of them.</summary>
    public bool IsRangedProjectile;
    public ThrowProjectileConfig? ThrowProjectileConfig;
    public int RadialProjectileCount = 1;
    public float RadialProjectileSpawnRadius = 0.35f;
    public float RadialProjectileSpawnHeight = 1.2f;
    public float RadialProjectileTravelDistance = 18f;

    /// <summary>Holds its target still, and the camera comes nearer.</summary>
    public bool IsCinematicAttack;
    public bool SuppressKnockbackDuringCinematic = true;

    /// <summary>Where between the two the camera looks.</summary>
    public float CameraFocusBlend = 0.5f;
    public float CinematicFovOffset = -8f;
    public float CinematicDistanceOffset = -1.2f;

    /// <summary>A clip for two that ends a fight: it has the other until it is over.</summary>
    public bool IsFinisherAttack;

    /// <summary>Whoever it is done to doesn't survive it, unless he is only worn out.</summary>
    public bool KillOnFinisherEnd = true;

    /// <summary>The last blow to somebody who survives, in multiples of the attacker's strength.</summary>
    public float NonLethalDamageMultiplier = 2f;
    public float FinisherCameraDistance = -1.5f;

    public string SwingSound = "Woosh";
    public string OverrideHitSound = "";
    public string OverrideHitVFX = "";

    /// <summary>Whom it is good against, for whoever wants to see it before he learns it.</summary>
    public CharacterBaseStats? ShownOn;

    public string NodeId = "";
    public int RequiredMasteryLevel;

    /// <summary>Nobody has to learn it, however deep it lies in its style.</summary>
    public bool IsKnownFromTheStart;
    public string DisplayNameKey = "";
    public string DescriptionKey = "";

    public string EffectiveNodeId => NodeId.Length > 0 ? NodeId : Key;

    /// <summary>How fast the clip plays.</summary>
    public float Speed => AnimationSpeed > 0f ? AnimationSpeed : 1f;

    /// <summary>The hits of a multi-hit attack; without any it hits once.</summary>
    public bool HasSeveralHits => isMultipleHit && MultipleHits.Count > 0;

    public Attack? GetFollowUpByTiming(ComboTiming timing)
    {
        foreach (FollowUpAttack link in FollowUps)
        {
            if (link.RequiredTiming == timing)
            {
                return link.NextAttack;
            }
        }

        foreach (FollowUpAttack link in FollowUps)
        {
            if (link is { RequiredTiming: ComboTiming.Any, NextAttack: not null })
            {
                return link.NextAttack;
            }
        }

        return FollowUps.Count > 0 ? FollowUps[0].NextAttack : null;
    }

    public bool CanBeInterrupted() => IsInterruptible;

    public float GetHitEventTime() => hitEventTime;
}

/// <summary>The way from one attack to the next.</summary>
public sealed class FollowUpAttack
{
    public ComboTiming RequiredTiming;
    public Attack? NextAttack;
}

/// <summary>How a combo goes on: by the quick button or the delayed one.</summary>
public enum ComboTiming
{
    Any = 0,
    Quick = 1,
    Delayed = 2,
}

/// <summary>One of several blows within an attack.</summary>
public sealed class MultipleHitEvent
{
    /// <summary>Seconds from the clip's start.</summary>
    public float HitTime;
    public HitboxId[] ActiveHitboxes = [];
}
