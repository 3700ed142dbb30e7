using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Enemies;

/// <content>Whether he fights, and whom.</content>
public partial class EnemyAI
{
    private const float TargetFocusDuration = 3.5f, PictureMargin = 0.1f;

    /// <summary>So near to the edge nobody sees a blow begin. He goes where he is seen, but not for ever.</summary>
    private const float PictureRim = 0.08f, BesideView = 50f, LongestHidden = 6f;

    /// <summary>Goes about and looks for trouble, instead of standing where he was put.</summary>
    public bool patrolEnabled;
    public float patrolRadius = 8f;
    public float patrolSpeed = 1.5f;
    public float patrolWaitTime = 2f;

    /// <summary>From so near he notices somebody, or from anywhere.</summary>
    public float detectionRange = 10f;
    public bool huntPlayer;

    /// <summary>Begins at once, without a face-off.</summary>
    public bool patrolSkipCombatIntro;

    /// <summary>Heard while he is shown before a fight; what everybody has when empty.</summary>
    public string combatIntroSFX = "";

    private protected Transform? _currentFoe;
    private Transform? _knownPlayer;
    private PlayerCombat? _playerCombat;
    private Vector3 _patrolOrigin;
    private float _targetFocusTimer;
    private bool _combatModeEnabled = true;
    private float _hiddenFor;
    private double _presentSince;

    [NotAuthored]
    public EnemyCombatState CombatState { get; private set; }

    /// <summary>Hits of others than the player don't draw him away just now.</summary>
    public bool IsTargetFocusActive => _targetFocusTimer > 0f;

    /// <summary>Whom he fights; somebody who fights nobody thinks of the player.</summary>
    public Transform? Target => _currentFoe ?? _players.PlayerTransform;

    public Vector3 PatrolOrigin => _patrolOrigin;

    public bool IsInCombat => CombatState is EnemyCombatState.EnteringCombat or EnemyCombatState.InCombat;

    private protected PlayerCombat? Player
    {
        get
        {
            if (_players.PlayerTransform is { } now && now != _knownPlayer)
            {
                (_knownPlayer, _playerCombat) = (now, now.Object.Get<PlayerCombat>());
            }

            return _playerCombat;
        }
    }

    public override Transform? GetCurrentTarget() => _currentFoe;

    public bool CanPerformCombatActions() => _combatModeEnabled && IsInCombat;

    public void SetCombatModeEnabled(bool enabled) => _combatModeEnabled = enabled;

    /// <summary>Joins the fight. Whoever reels or lies there joins when he is through with that.</summary>
    public void EnterCombatModeFunction(bool playIntroAnimation)
    {
        if (!IsInCombat && CurrentState != State.Dead)
        {
            CombatState = EnemyCombatState.EnteringCombat;
            _presentSince = Time.Now;
            Run(EnterCombatMode(playIntroAnimation));
        }
    }

    /// <summary>Stands there with his fists up until the fight begins.</summary>
    internal void AwaitFight()
    {
        if (!IsInCombat && CurrentState != State.Dead)
        {
            CombatState = EnemyCombatState.IntroSequence;
            EndPose();
            StandStill();
        }
    }

    internal void StopAwaitingFight()
    {
        EndPose();
        if (CombatState == EnemyCombatState.IntroSequence)
        {
            CombatState = EnemyCombatState.Normal;
        }
    }

    /// <summary>How he gets ready for somebody who has come.</summary>
    private protected virtual string IntroClip => "intro";

    /// <summary>Says and shows what he thinks of the player.</summary>
    /// <returns>How long that takes.</returns>
    internal float PlayIntroAnimation()
    {
        MotionClip clip = Host.Animation.ClipOf(IntroClip);
        Gesture(clip);
        SayOwnLine();
        return clip.Length;
    }

    /// <summary>Goes back to what he did before the fight, as soon as his body lets him.</summary>
    public void ExitCombatMode()
    {
        if (CombatState == EnemyCombatState.Normal || CurrentState == State.Dead)
        {
            return;
        }

        CombatState = EnemyCombatState.Normal;
        _enemies.ReleaseCombatClaims(this);
        _currentFoe = null;
        _isImpatient = false;
        EndAura();
        if (IsAtRest)
        {
            TransitionToEnemyState(RestState);
        }
    }

    public void RetargetToAttacker(Transform? attacker, bool bypassFocusLock = false)
    {
        bool isPlayer = attacker != null && attacker == _players.PlayerTransform;
        if (attacker == null || attacker == _currentFoe || !Director.EnemyAIManager.IsLivingTarget(attacker) || (!isPlayer && !bypassFocusLock && IsTargetFocusActive))
        {
            return;
        }

        if (!_enemies.ForceAssignTarget(this, attacker))
        {
            return;
        }

        _currentFoe = attacker;
        _targetFocusTimer = TargetFocusDuration;
    }

    public bool IsVisibleToCamera(SceneCamera? camera)
    {
        if (camera == null)
        {
            return true;
        }

        Vector3 share = camera.WorldToShare(Transform.Position + Vector3.UnitY);
        return share.Z > 0f && MathF.Abs(share.X - 0.5f) <= 0.5f + PictureMargin && MathF.Abs(share.Y - 0.5f) <= 0.5f + PictureMargin;
    }

    /// <summary>Whether the player would see a blow of his begin.</summary>
    private bool IsInPicture => Host.Cameras.Main is not { } eye || eye.WorldToShare(Transform.Position + Vector3.UnitY) is { Z: > 0f, X: > PictureRim and < 1f - PictureRim };

    /// <summary>Whoever strikes from beside the picture first shows himself.</summary>
    /// <returns>Whether he is still on his way there.</returns>
    internal bool StepsIntoView(Transform target)
    {
        if (!IsOrdinary || target != _players.PlayerTransform || Difficulty is { EnableBlindsideAttacks: true } || IsInPicture || Host.Cameras.Main is not { } eye)
        {
            return false;
        }

        _hiddenFor += Time.FrameTime;
        if (_hiddenFor > LongestHidden)
        {
            return false;
        }

        Vector3 way = Maths.Level(Transform.Position - target.Position);
        float view = eye.Transform.Yaw, side = Maths.DeltaAngle(view, Maths.Yaw(way)) < 0f ? -BesideView : BesideView;
        GoTo(target.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(view + side)) * MathF.Max(way.Length(), MathF.Min(AttackStartDistance, NearestThrowMetres)), MoveSpeed);
        return true;
    }

    internal void ForgetView() => _hiddenFor = 0f;

    private IEnumerator EnterCombatMode(bool playIntroAnimation)
    {
        if (playIntroAnimation && Body.IsFree)
        {
            yield return Pose(IntroClip);
        }

        if (CombatState != EnemyCombatState.EnteringCombat)
        {
            yield break;
        }

        CombatState = EnemyCombatState.InCombat;
        _currentFoe ??= _players.PlayerTransform;
        StartTypeHabits();
        KeepHisThing();
        if (IsAtRest)
        {
            TransitionToEnemyState(State.Circling);
        }
    }

    private void FindTarget() => _currentFoe = _enemies.GetOrAssignTarget(this);
}
