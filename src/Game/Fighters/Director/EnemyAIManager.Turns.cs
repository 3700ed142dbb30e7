using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <content>Whose turn it is. Nobody strikes up close without a token, and a token is given only so often.</content>
public sealed partial class EnemyAIManager
{
    /// <summary>From here on somebody counts as near enough to the places around his target.</summary>
    private const float CandidateMargin = 2f, PriorityMargin = 1.5f;

    /// <summary>Seconds between the end of one turn and the next, and when the player ended it himself.</summary>
    private const float Breath = 0.3f, LongBreath = 0.6f;

    /// <summary>For so long only those may come who stand near the line of the last fight, in seconds and degrees.</summary>
    private const float PatienceForNear = 0.6f, NearAngle = 40f;

    /// <summary>Each one more who stands there makes the pause between two blows so much shorter, down to a share of it.</summary>
    private const float ShorterForEach = 0.12f, ShortestPause = 0.7f, BesideLeader = 1.45f;

    /// <summary>So many may be on their way together as soon as as many wait.</summary>
    private const int Pair = 2;

    private const double LongestPeace = 8.0;

    /// <summary>Since when it has been nobody's turn.</summary>
    private double _peaceSince;

    private static readonly LastAttack s_never = new(-999.0, null, -999.0, Vector3.Zero);

    private readonly Dictionary<EnemyAI, Transform> _tokens = [];
    private readonly Dictionary<Transform, LastAttack> _lastAttacks = [];
    private readonly Dictionary<Transform, double> _lastSwings = [];

    /// <summary>The rules that hold while no difficulty is set.</summary>
    private readonly DifficultySettings _unset = new()
    {
        maxSimultaneousAttackers = 3, globalAttackCooldown = 1f, repeatAttackerBlockWindow = 2f, priorityDistanceThreshold = 5f, EnableBlindsideAttacks = true,
    };

    /// <summary>Others who wait for their turn on the same target.</summary>
    public int CountAttackCandidates(Transform? target, EnemyAI? exclude)
    {
        int count = 0;
        for (int i = 0; target != null && i < _activeEnemies.Count; i++)
        {
            EnemyAI enemy = _activeEnemies[i];
            count += enemy != exclude && GetAssignedTarget(enemy) == target && CanTakeAttackTurn(enemy) && Distance(enemy, target) <= outerSlotRadius + CandidateMargin ? 1 : 0;
        }

        return count;
    }

    /// <summary>Asks for a turn. Whoever asks loses the one he had, also when he is refused.</summary>
    public bool RequestAttackToken(EnemyAI? requester)
    {
        if (!requester.IsAlive())
        {
            return false;
        }

        ReleaseAttackToken(requester);
        if (_fights.IsGlobalFinisherActive || _fights.IsInCombatIntro)
        {
            return false;
        }

        Transform? target = GetAssignedTarget(requester);
        target = IsTargetEligibleForEnemy(requester, target) ? target : GetOrAssignTarget(requester);
        DifficultySettings rules = _difficulty.GetCurrentDifficulty() ?? _unset;
        if (target == null || CountTokensOnTarget(target) >= MostOn(target, requester, rules) || !IsHisTurn(requester, target, rules))
        {
            return false;
        }

        Grant(requester, target);
        TakeAlong(requester, target);
        return true;
    }

    /// <summary>A turn out of turn, for somebody who has just turned a blow aside: only while nobody else is at it.</summary>
    public bool RequestCounter(EnemyAI requester)
    {
        if (GetAssignedTarget(requester) is not { } target || CountTokensOnTarget(target) > 0 || !MayStrike(requester))
        {
            return false;
        }

        Grant(requester, target);
        return requester.HasAttackToken = true;
    }

    /// <summary>A turn for somebody who has had enough: beside one other, and he strikes as soon as it is fair.</summary>
    public bool RequestAnswer(EnemyAI requester)
    {
        if (GetAssignedTarget(requester) is not { } target || CountTokensOnTarget(target) >= Pair || _fights.IsGlobalFinisherActive)
        {
            return false;
        }

        Grant(requester, target);
        return requester.HasAttackToken = true;
    }

    /// <summary>
    /// Whether the last blow against his target is long enough ago; ways are of different length. Whoever lies or rolls is left
    /// in peace.
    /// </summary>
    public bool MayStrike(EnemyAI enemy)
    {
        if (GetAssignedTarget(enemy) is not { } target)
        {
            return true;
        }

        bool isOff = enemy.IsOrdinary && target == Player && _players.PlayerManager?.Stats is { MayBeStruck: false };
        return !isOff && (!_lastSwings.TryGetValue(target, out double last)
            || Time.Now - last >= enemy.CooldownBefore(PauseOn(target, enemy, _difficulty.GetCurrentDifficulty() ?? _unset)));
    }

    /// <summary>For how many seconds nobody has struck at his target; 0 before the first blow.</summary>
    public double QuietAround(EnemyAI enemy) => GetAssignedTarget(enemy) is { } target && _lastSwings.TryGetValue(target, out double last) ? Time.Now - last : 0.0;

    public void TellSwing(EnemyAI enemy)
    {
        if (GetAssignedTarget(enemy) is { } target)
        {
            _lastSwings[target] = Time.Now;
            _swings += target == Player ? 1 : 0;
            _guarded = target == Player && enemy.ComesBeyondGuard ? GuardedBlows : _guarded;
        }
    }

    /// <param name="wasBroken">The player took the turn from him: the others need a moment to believe it.</param>
    public void ReleaseAttackToken(EnemyAI? enemy, bool wasBroken = false)
    {
        if (enemy == null)
        {
            return;
        }

        enemy.HasAttackToken = false;
        if (_tokens.Remove(enemy, out Transform? target) && _lastAttacks.TryGetValue(target, out LastAttack last) && last.By == enemy)
        {
            _lastAttacks[target] = last with { NextAt = Time.Now + (wasBroken ? LongBreath : Breath) };
        }
    }

    private bool IsHisTurn(EnemyAI requester, Transform target, DifficultySettings rules)
    {
        LastAttack last = _lastAttacks.GetValueOrDefault(target, s_never);
        double since = Time.Now - last.At;
        float pause = PauseOn(target, requester, rules);

        // Somebody else may be on his way already; when he strikes is another question.
        bool isBusy = last.NextAt == double.MaxValue, isAlone = MostOn(target, requester, rules) <= 1;
        if (since < requester.CooldownBefore(pause) * 0.5f || (isBusy ? isAlone : Time.Now < last.NextAt))
        {
            return false;
        }

        if (target == Player && Daring <= 0f && Time.Now < (isBusy ? last.At + pause * 0.5f : last.NextAt) + PatienceForNear && !IsNearLastFight(requester, target, last))
        {
            return false;
        }

        bool isRepeated = last.By == requester && requester.rank != EnemyRank.Boss && rules.repeatAttackerBlockWindow > 0f
            && since < rules.repeatAttackerBlockWindow + rules.globalAttackCooldown;
        if ((isRepeated && CountAttackCandidates(target, requester) > 0) || (!rules.EnableBlindsideAttacks && !requester.IsOrdinary && !IsSeen(requester)))
        {
            return false;
        }

        if (target != Player || requester.CurrentStance is { PreferredSlotType: SlotPreference.Outer })
        {
            return true;
        }

        if (Distance(requester, target) <= MathF.Max(rules.priorityDistanceThreshold, outerSlotRadius + PriorityMargin))
        {
            return true;
        }

        return rules.allowNonPriorityAttack && !(GetClosestEnemyToPlayer() is { } closest && closest != requester && Distance(closest, target) <= rules.priorityDistanceThreshold);
    }

    /// <summary>Whoever fights a leader has to look at him.</summary>
    private bool IsLeaderAt(Transform target)
    {
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            if (_activeEnemies[i].rank == EnemyRank.Boss && IsReady(_activeEnemies[i]) && GetAssignedTarget(_activeEnemies[i]) == target)
            {
                return true;
            }
        }

        return false;
    }

    private void Grant(EnemyAI requester, Transform target)
    {
        _tokens[requester] = target;
        _lastAttacks[target] = new LastAttack(Time.Now, requester, double.MaxValue, Maths.Level(requester.Transform.Position - target.Position));
    }

    private int MostOn(Transform target, EnemyAI requester, DifficultySettings rules) => requester.IsOrdinary && target == Player && IsBeginning ? 1
        : requester.IsOrdinary && CountAttackCandidates(target, null) >= Pair && !IsLeaderAt(target) ? Math.Max(Pair, rules.maxSimultaneousAttackers) : rules.maxSimultaneousAttackers;

    /// <summary>Under pressure those who have fallen press on like those who stand: a fight doesn't run out.</summary>
    private float PauseOn(Transform target, EnemyAI enemy, DifficultySettings rules)
    {
        if (IsLeaderAt(target))
        {
            return rules.globalAttackCooldown * BesideLeader;
        }

        bool isPlayer = target == Player && enemy.IsOrdinary;
        float others = CountAssignedEnemies(target, enemy) + (isPlayer ? Pressure * _fallen : 0f);
        float pause = MathF.Max(rules.globalAttackCooldown * ShortestPause, rules.globalAttackCooldown - ShorterForEach * others);
        return isPlayer ? PaceOf(pause) : pause;
    }

    /// <summary>
    /// Nobody comes from behind the lens, unless it has been quiet for long: those whom the player sees may all be helpers, or
    /// have no way to him. The camera turns to whoever comes.
    /// </summary>
    private bool IsSeen(EnemyAI requester) => Time.Now - _peaceSince > LongestPeace || requester.IsVisibleToCamera(Host.Cameras.Main);

    /// <summary>At first those are asked who stand where the last one came from: the picture needn't swing.</summary>
    private static bool IsNearLastFight(EnemyAI requester, Transform target, in LastAttack last) =>
        last.Way == Vector3.Zero || Maths.Angle(Maths.Level(requester.Transform.Position - target.Position), last.Way) < NearAngle;

    private EnemyAI? GetClosestEnemyToPlayer()
    {
        Transform? player = Player;
        EnemyAI? closest = null;
        float least = float.MaxValue;
        for (int i = 0; player != null && i < _activeEnemies.Count; i++)
        {
            EnemyAI enemy = _activeEnemies[i];
            if (GetAssignedTarget(enemy) == player && CanTakeAttackTurn(enemy) && Distance(enemy, player) is var distance && distance < least)
            {
                (closest, least) = (enemy, distance);
            }
        }

        return closest;
    }

    private Transform? TokenTargetOf(EnemyAI enemy) => _tokens.GetValueOrDefault(enemy);

    private int CountTokensOnTarget(Transform target)
    {
        int count = 0;
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            EnemyAI enemy = _activeEnemies[i];
            if (TokenTargetOf(enemy) is not { } on)
            {
                continue;
            }

            if (!IsStanding(enemy))
            {
                ReleaseAttackToken(enemy);
            }
            else if (on == target)
            {
                count++;
            }
        }

        return count;
    }

    /// <param name="At">When the last turn was given.</param>
    /// <param name="NextAt">Nobody else begins before; known once the turn is over.</param>
    /// <param name="Way">From the target to where he came from.</param>
    private readonly record struct LastAttack(double At, EnemyAI? By, double NextAt, Vector3 Way);
}
