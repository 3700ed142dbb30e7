using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What he does among the others while it isn't his turn.</content>
public partial class EnemyAI
{
    private const float PatientMetres = 0.9f, RetrySeconds = 0.3f;
    private const float FarthestThrowMetres = 9f, NearestThrowMetres = 2.4f, SecondsBeforeThrow = 3f;

    /// <summary>When nobody has struck for so long, whoever stands there needs no more patience.</summary>
    private const double LongestQuiet = 2.2;

    /// <summary>So long a thrower tries to get away from somebody who stands right before him.</summary>
    private const float LongestBeset = 1.5f;

    /// <summary>Face to face with his man nobody stands like a post: degrees round him for each step, how fast, and how long from one to the next.</summary>
    private const float PaceDegrees = 30f, PaceSpeed = 1.1f, ShortestPace = 0.55f, LongestPace = 1.1f, NearestPace = 0.8f, FarthestPace = 0.97f, PaceRoom = 0.3f;

    private double _nextRequestAt, _throwsFrom, _nextPaceAt;
    private float _besetFor, _pace = PaceDegrees;

    public bool IsThrower => CurrentStance is { PreferredSlotType: SlotPreference.Outer };

    /// <summary>Whether he has room enough to throw.</summary>
    internal bool Throws => IsThrower && !IsBeset;

    private bool IsBeset => _currentFoe != null && Maths.Level(_currentFoe.Position - Transform.Position).Length() <= NearestThrowMetres;

    internal float AttackRequestTimer
    {
        get => _attackRequestTimer;
        set => _attackRequestTimer = value;
    }

    /// <summary>The way that is left to where he is going.</summary>
    internal float WayLeft => _agent is { HasPath: true } ? _agent.RemainingDistance : 0f;

    internal bool MayStrike() => _enemies.MayStrike(this);

    internal void TellSwing()
    {
        if (CurrentState is State.Attacking or State.Throwing)
        {
            _enemies.TellSwing(this);
        }
    }

    /// <summary>Nobody throws before one has looked round. Whoever has only just come doesn't know yet what he carries.</summary>
    private void KeepHisThing() => _throwsFrom = Time.Now + Host.Chance.Between(SecondsBeforeThrow, SecondsBeforeThrow + 1f);

    /// <summary>It isn't his turn yet.</summary>
    internal void AskAgainLater()
    {
        _attackRequestTimer = RetrySeconds;
        _nextRequestAt = Time.Now + RetrySeconds;
    }

    /// <summary>He has seen the player. Whoever is busy with somebody else is met afterwards.</summary>
    internal void StartFight()
    {
        if (_fights.IsInCombatIntro || _players.PlayerManager is { IsHeldByOthers: true })
        {
            return;
        }

        if (!patrolSkipCombatIntro && !_fights.IsCombatModeEnabled && _players.PlayerTransform is { } player)
        {
            Run(_fights.StartCombatIntro(player.Object, this, null, repositionCharacters: true));
            return;
        }

        _fights.EnterCombatImmediate();
        EnterCombatModeFunction(false);
    }

    /// <summary>
    /// Gives up and goes back. Whoever was the last one ends the fight with it, unless that goes on until he is beaten: then he comes
    /// again, by a way that nobody has seen.
    /// </summary>
    internal void LoseTrack()
    {
        if (_fights.IsCombatModeForced() && _players.PlayerTransform is { } player)
        {
            if (!_sight.Sees(Transform.Position) && _sight.FindHidden(player.Position) is { } ground)
            {
                PutAt(ground, Maths.Yaw(player.Position - ground));
            }

            ForceReplan();
            TransitionToEnemyState(State.Circling);
            return;
        }

        ExitCombatMode();
        _enemies.EndFightIfOver();
    }

    /// <summary>Whether he stands there free, and fights with his hands.</summary>
    internal bool MayComeAlong => IsOrdinary && !IsThrower && _archetype is not { IsSupport: true } && CurrentState == State.Circling && Body.IsFree && !IsFleeing && !IsInCourtesyPause && CanSelfAttackAgain();

    /// <summary>Somebody beside him sets out, and he goes with him.</summary>
    internal void ComeAlong()
    {
        HasAttackToken = true;
        ChooseAttack();
        TransitionToEnemyState(State.Approaching);
    }

    internal void CountAttackTimers(float frame)
    {
        _attackRequestTimer -= frame;
        _attackCooldownTimer -= frame;
    }

    /// <summary>While he can't strike yet he steps round his man, now to one side, now to the other, in and out again, and stays within reach.</summary>
    internal void PaceAround(Transform target)
    {
        if (Time.Now < _nextPaceAt)
        {
            return;
        }

        _nextPaceAt = Time.Now + Host.ShowChance.Between(ShortestPace, LongestPace);
        _pace = -_pace;
        Vector3 from = Maths.Normalize(Maths.Level(Transform.Position - target.Position));
        Vector3 place = target.Position + Vector3.Transform(from, Maths.Turn(_pace)) * (AttackStartDistance * Host.ShowChance.Between(NearestPace, FarthestPace));
        if (Host.Navigation.Nearest(place, PaceRoom, out Vector3 ground) && Host.Navigation.IsStraight(Transform.Position, ground, out _))
        {
            GoTo(ground, PaceSpeed);
        }
    }

    /// <summary>Goes where the director wants him, or stays where he stands well.</summary>
    internal virtual void KeepPlace()
    {
        if (IsInDuel && _currentFoe != null)
        {
            KeepDuelDistance(_currentFoe.Position);
            return;
        }

        if (Lesson > FightLesson.Hit && _currentFoe is { } learner && Vector3.Distance(learner.Position, Transform.Position) < OutOfTheWayMetres)
        {
            PaceAround(learner);
        }
        else if (Lesson != FightLesson.None || _helper is { CurrentHealth: > 0, CurrentState: State.Circling })
        {
            StandStill();
        }
        else if (_patient is { } patient)
        {
            if (Vector3.Distance(patient.Transform.Position, Transform.Position) > PatientMetres)
            {
                GoTo(patient.Transform.Position, MoveSpeed);
            }
            else
            {
                StandStill();
            }
        }
        else if (_enemies.Places.WayFor(this, out Vector3 place, out float speed))
        {
            GoTo(place, MathF.Min(speed, MathF.Max(MoveSpeed, 1f)));
        }
        else
        {
            StandStill();
        }
    }

    internal virtual bool LeavesCorner() => _currentFoe != null && LeavesCorner(_currentFoe);

    internal bool WantsToAttack(float frame)
    {
        if (Lesson != FightLesson.None)
        {
            return WantsToShow;
        }

        if (_helper is { CurrentHealth: > 0, CurrentState: State.Circling })
        {
            CountAttackTimers(frame);
            return false;
        }

        if (_archetype is { IsSupport: true } && HasAliveNonSupportAllies())
        {
            _attackCooldownTimer -= frame;
            return false;
        }

        _besetFor = IsBeset ? _besetFor + frame : 0f;
        if (IsThrower && _besetFor < LongestBeset)
        {
            _attackCooldownTimer -= frame;
            return _attackCooldownTimer <= 0f && Time.Now >= _throwsFrom && _currentFoe != null && !IsBeset && Vector3.Distance(_currentFoe.Position, Transform.Position) < FarthestThrowMetres && MayStrike()
                && IsInPicture && HasClearAttackLine(_currentFoe);
        }

        if (!CanSelfAttackAgain() || IsThreatenedNow)
        {
            CountAttackTimers(frame);
            return false;
        }

        if ((HasPunishWindow || (IsOrdinary && _enemies.QuietAround(this) > LongestQuiet)) && Time.Now >= _nextRequestAt)
        {
            _attackRequestTimer = _attackCooldownTimer = 0f;
        }

        bool isReady = _attackRequestTimer <= 0f && _attackCooldownTimer <= 0f;
        CountAttackTimers(frame);
        return isReady;
    }
}
