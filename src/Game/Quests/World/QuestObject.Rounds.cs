using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.Trackers;

namespace Corvane.Game.Quests.World;

/// <content>A fight in rounds: those of the next one look on, and some have lost their place in it before it began.</content>
public sealed partial class QuestObject
{
    private const double SecondsBetweenRounds = 2.5;

    /// <summary>Whoever is next comes within so many seconds, or the player lowers his fists after all.</summary>
    private const double LongestBreath = 8.0;

    [Inject] private KillObjectiveTracker _killTracker = null!;

    private readonly Dictionary<EnemyAI, QuestEnemySpawnEntry> _entries = [];
    private int _round;
    private double _roundOverAt, _lastOn = double.NegativeInfinity;
    private bool _keepsFistsUp;

    /// <summary>Whoever comes next gives the last ones time to fall.</summary>
    private bool IsBetweenRounds => Time.Now - _roundOverAt < SecondsBetweenRounds;

    private int RoundOf(EnemyAI enemy) => _entries.GetValueOrDefault(enemy)?.round ?? 0;

    /// <summary>Told of each look at those who stand: whether a round has just ended.</summary>
    private void WatchRounds()
    {
        int next = int.MaxValue;
        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            next = IsStanding(enemy) ? Math.Min(next, RoundOf(enemy)) : next;
        }

        if (next != _round && next != int.MaxValue)
        {
            (_round, _roundOverAt) = (next, Time.Now);
            Call($"round{next}");
        }
    }

    private string RoundSource => "Rounds:" + Step.QuestId;

    /// <summary>A fight in rounds stays one: nobody lowers his fists while those of the next round only wait for the last ones to fall.</summary>
    private void KeepFistsUp()
    {
        bool isOn = IsOn;
        _lastOn = isOn ? Time.Now : _lastOn;
        KeepFistsUp(!isOn && Time.Now - _lastOn < LongestBreath && Step.IsOpen && _players.PlayerManager is { Stats.CurrentHealth: > 0f }
            && IsPlayerNear(NextComesWithin) && _spawnedEnemies.Exists(static enemy => enemy.IsLookingOn && IsStanding(enemy)));
    }

    private void KeepFistsUp(bool keeps)
    {
        if (keeps == _keepsFistsUp)
        {
            return;
        }

        _keepsFistsUp = keeps;
        _fights.SetForceCombatMode(keeps, RoundSource);
        if (!keeps)
        {
            _enemies.EndFightIfOver();
        }
    }

    private List<EnemyAI> ChooseRound(List<EnemyAI> standing)
    {
        foreach (EnemyAI enemy in standing)
        {
            enemy.LookOn(RoundOf(enemy) != _round);
        }

        List<EnemyAI> turn = standing.FindAll(enemy => RoundOf(enemy) == _round);
        foreach (EnemyAI enemy in turn)
        {
            if (_entries.GetValueOrDefault(enemy) is { sitsOutAfter.Length: > 0 } entry && _saves.GetGameFlag(entry.sitsOutAfter))
            {
                // He sits down by himself, and counts like everybody who lies there.
                Call("out_" + entry.characterStats!.characterId);
                enemy.SitOut();
                _killTracker.OnEnemyKilled(_spawner.Database?.GetByCharacterStats(entry.characterStats)?.enemyType ?? "", Step.QuestId);
            }
        }

        return turn.FindAll(IsStanding);
    }
}
