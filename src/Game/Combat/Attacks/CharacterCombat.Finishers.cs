using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

/// <content>Moves that take hold of the other one, or of the camera.</content>
public abstract partial class CharacterCombat
{
    /// <summary>Nobody is seized on a step higher or lower than this.</summary>
    public const float MaxFinisherYDelta = 0.5f;

    /// <summary>How the camera comes near, goes to the side, and leaves again.</summary>
    private const float FinisherZoomDegrees = -10f, ZoomInSeconds = 0.25f, TurnInSeconds = 0.3f, ZoomOutSeconds = 0.2f;

    /// <summary>More than anybody has or waits for: a last blow kills, and who is seized stays so until he is let go.</summary>
    private const float DeadlyDamage = 99999f, HeldSeconds = 999f;

    /// <summary>A leg whose foot is lower than this stands on it, and strikes nobody.</summary>
    private const float LiftedFoot = 0.3f;

    /// <summary>What may strike, and for legs the foot they stand on.</summary>
    private static readonly (Bone Part, Bone? Foot)[] s_striking =
    [
        (Bone.RightFingers, null), (Bone.LeftFingers, null),
        (Bone.RightLowerLeg, Bone.RightFoot), (Bone.LeftLowerLeg, Bone.LeftFoot), (Bone.RightFoot, Bone.RightFoot), (Bone.LeftFoot, Bone.LeftFoot),
    ];

    /// <summary>So slowly time passes in a close look, from so long before the touch and for so many real seconds.</summary>
    private const float SlowPace = 0.35f, SlowBeforeTouch = 0.08f, SlowFor = 0.45f;

    private IDamageable? _cinematicVictim;
    private CombatCenteredCamera? _cinematicCamera;
    private bool _isSlow;

    [NotAuthored]
    public bool IsCinematicActive { get; private set; }

    public bool IsFinisherActive => _currentAttack is { IsFinisherAttack: true } && Body.Pair?.Leader == Body;

    /// <summary>Set before a finisher begins that its victim shall survive.</summary>
    [NotAuthored]
    public bool PendingFinisherNonLethal { get; set; }

    private CombatCenteredCamera? FightCamera => _isPlayer ? _feel.CombatCamera : null;

    /// <summary>Seizes the other and plays the move for both to its end. Nothing happens when he can't be had.</summary>
    private IEnumerator PlayFinisher(Attack attack, Transform target)
    {
        bool isLethal = !PendingFinisherNonLethal && attack.KillOnFinisherEnd;
        PendingFinisherNonLethal = false;
        if (target.Object.GetAbove<FighterBody>() is not { IsDown: false, Pair: null } victim || attack.Animation?.Clip is not { } clip
            || MathF.Abs(victim.Transform.Position.Y - Transform.Position.Y) > MaxFinisherYDelta)
        {
            yield break;
        }

        int left = 0;
        foreach (ClipMark mark in clip.Marks)
        {
            left += mark.Name == "hit" ? 1 : 0;
        }

        CombatCenteredCamera? camera = FightCamera;
        camera?.SetDynamicCombatFocus(Transform, victim.Transform, 0.5f);
        camera?.ApplyCinematicOffset(FinisherZoomDegrees, attack.FinisherCameraDistance, ZoomInSeconds);
        camera?.ApplyFinisherSideView(Transform, victim.Transform, attack.FinisherCameraDistance, TurnInSeconds);
        try
        {
            // Handed over, not stepped through: a routine that is stopped ends what it waits for, and so lets both go.
            yield return PairedMove.Play(this, victim, clip, "hit", () => StrikeHeld(attack, victim, --left == 0, isLethal));
        }
        finally
        {
            camera?.ClearFinisherSideView(ZoomOutSeconds);
            camera?.ClearCinematicOffset(ZoomOutSeconds);
            camera?.SetDynamicCombatFocus(Transform, null, 0f);
        }
    }

    /// <summary>One blow of a finisher: it can't miss, and the last one decides.</summary>
    private void StrikeHeld(Attack attack, FighterBody victim, bool isLast, bool isLethal)
    {
        Vector3 back = Maths.Normalize(Maths.Level(Transform.Position - victim.Transform.Position));
        Vector3 place = TouchOf(victim);
        HitPower power = isLast ? attack.Power : HitPower.Medium;
        float damage = FighterBody.DamageOf(CalculateBaseDamage(), isLast && !isLethal ? attack.NonLethalDamageMultiplier : DamageMultiplierFor(attack), false);
        var hit = new HitData
        {
            DamageAmount = isLast && isLethal ? DeadlyDamage : damage, HitDirection = back, Position = attack.Position, Power = power, Attacker = Transform,
            IsUnblockable = true, HitPoint = place, OverrideHitSound = attack.OverrideHitSound, OverrideHitVFX = attack.OverrideHitVFX,
        };
        victim.Get<IDamageable>()?.TakeDamage(hit);
        LastStruck = victim;
        ShowHit(hit, place, victim);
        _feel.Shake(victim.Transform, 0f, place, false, power, Transform);
        OnHitConfirmed?.Invoke();
        if (_isPlayer)
        {
            _fights.RegisterHit();
        }
    }

    /// <summary>Where one of his hands, feet or knees is nearest to the other.</summary>
    private Vector3 TouchOf(FighterBody victim)
    {
        Vector3 place = victim.Transform.Position + Vector3.UnitY;
        float least = float.MaxValue;
        foreach ((Bone part, Bone? foot) in _animationPlayer == null ? [] : s_striking)
        {
            if (foot is { } sole && _animationPlayer!.SocketOf(sole).Transform.Position.Y - Transform.Position.Y < LiftedFoot)
            {
                continue;
            }

            float gap = victim.GapTo(_animationPlayer!.SocketOf(part).Transform.Position, 0f, out _, out Vector3 surface);
            (place, least) = gap < least ? (surface, gap) : (place, least);
        }

        return place;
    }

    private void BeginCinematicAttack(Attack attack, Transform? target)
    {
        EndCinematicAttack();
        if (!_isPlayer || !attack.IsCinematicAttack || target?.Object.GetAbove<IDamageable>() is not { IsKnockedDown: false } victim)
        {
            return;
        }

        _cinematicVictim = victim;
        victim.ReleaseStun();
        victim.ApplyStun(HeldSeconds);
        ShowClosely(attack, target);
    }

    /// <summary>
    /// The great blow of somebody who fights the player comes like any other, so that one can still answer it. Only when it has landed the
    /// camera takes a close look.
    /// </summary>
    private void ShowLanding(Attack attack, FighterBody? victim)
    {
        if (attack.IsCinematicAttack && !_isPlayer && !IsCinematicActive && victim?.Get<PlayerStats>() != null)
        {
            ShowClosely(attack, victim.Transform);
        }
    }

    private void ShowClosely(Attack attack, Transform target)
    {
        IsCinematicActive = true;
        _cinematicCamera = _feel.CombatCamera;
        _cinematicCamera?.SetDynamicCombatFocus(Transform, target, attack.CameraFocusBlend);
        _cinematicCamera?.ApplyCinematicOffset(attack.CinematicFovOffset, attack.CinematicDistanceOffset, ZoomInSeconds);
        Run(SlowDown());
    }

    /// <summary>Around the touch time passes slowly, and only for a moment.</summary>
    private IEnumerator SlowDown()
    {
        while (IsCinematicActive && SecondsToTouch > SlowBeforeTouch)
        {
            yield return null;
        }

        if (IsCinematicActive && _cinematicCamera is not { IsAutomationSuspended: true })
        {
            (Time.SlowMotion, _isSlow) = (SlowPace, true);
            yield return Wait.UnscaledSeconds(SlowFor);
            EndSlowMotion();
        }
    }

    private void EndSlowMotion()
    {
        if (_isSlow && _cinematicCamera is not { IsAutomationSuspended: true })
        {
            Time.SlowMotion = 1f;
        }

        _isSlow = false;
    }

    private void EndCinematicAttack()
    {
        if (!IsCinematicActive)
        {
            return;
        }

        IsCinematicActive = false;
        _cinematicVictim?.ReleaseStun();
        _cinematicVictim = null;
        EndSlowMotion();
        _cinematicCamera?.ClearCinematicOffset(ZoomOutSeconds);
        _cinematicCamera?.SetDynamicCombatFocus(Transform, null, 0f);
    }
}
