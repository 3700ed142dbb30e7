using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.Trackers;

namespace Corvane.Game.Quests.World;

/// <content>Fights that last until somebody is through, or until the time is over.</content>
public sealed partial class QuestObject
{
    /// <summary>Whoever has to stay within a border begins well inside it.</summary>
    private const float WellInside = 0.7f;

    [Inject] private SurviveTimeObjectiveTracker _surviveTimeTracker = null!;

    private BrawlController? _timer;
    private bool _hasBegun;
    private int _second;

    /// <summary>Nobody lowers his fists between two waves.</summary>
    private string ForceSource => "ProtectNpc:" + Step.QuestId;

    private void KeepUp(QuestObjective step, int standing)
    {
        if (_timer is { IsSurvivalTimerActive: true } timer && (int)(step.timeLimitSeconds - timer.TimeRemaining) is var second && second != _second)
        {
            _second = second;
            Call($"{second}s");
        }

        bool isDown = _players.PlayerManager is not { Stats.CurrentHealth: > 0f };
        if (!_hasBegun)
        {
            float near = step is { type: ObjectiveType.SurviveTime, survivalRadius: > 0f } ? MathF.Min(BeginsWithin, step.survivalRadius * WellInside) : BeginsWithin;
            if (!isDown && _players.PlayerManager is { IsHeldByOthers: false } && IsPlayerNear(near) && _quests.MayBegin(Step.QuestId))
            {
                BeginEncounter(step);
            }
        }
        else if (isDown)
        {
            EndEncounter(isOver: false);
        }
        else if (standing >= AtOnce || Step.Spawn.protectNpcEnemyAliveCount == 0)
        {
            _lastSeen = Time.Now;
        }
        else if (Time.Now - _lastSeen > SecondsToNext)
        {
            SpawnEnemies(AtOnce - standing);
            foreach (EnemyAI enemy in _spawnedEnemies)
            {
                enemy.EnterCombatModeFunction(false);
            }
        }
    }

    private void BeginEncounter(QuestObjective step)
    {
        // Nobody poses while the time runs.
        _hasBegun = _isShown = true;
        _lastSeen = Time.Now;
        _fights.SetForceCombatMode(true, ForceSource);
        StartQuest();
        if (step.type != ObjectiveType.SurviveTime)
        {
            return;
        }

        // Holding out is long enough without the last fight in one's bones.
        CatchBreath(1f);

        _timer = World.Find<BrawlController>();
        _timer?.StartSurvivalTimer(step.timeLimitSeconds, () => _surviveTimeTracker.OnSurvivalComplete(step.objectiveId, Step.QuestId), step.survivalRadius, Transform.Position, Lose);
    }

    /// <summary>Whoever runs away has lost, however strong he is.</summary>
    private void Lose()
    {
        EndEncounter(isOver: false);
        _players.GetComponent<PlayerStats>()?.Defeat();
    }

    /// <summary>After a defeat nobody is worn out, and everybody stands where he stood: they may have followed the player far.</summary>
    private protected override void OnInterrupted()
    {
        // The blows of the last second count too.
        NoteLeaders();
        if (_hasBegun)
        {
            EndEncounter(isOver: false);
            _fights.ExitCombat();
        }

        SendLatecomersHome();
        StopLesson();
        NoteBeaten();
        RememberBeaten(goesOn: false);
        if (CountExistingSpawnedEnemies() > 0)
        {
            _lessons.Clear();
            _spawnedEnemies.ForEach(static enemy =>
            {
                if (IsStanding(enemy))
                {
                    enemy.Object.Destroy();
                }
            });
            _spawnedEnemies.Clear();
            (_next, _round) = (0, 0);
            SpawnEnemies(AtOnce);
        }
    }

    /// <param name="isOver">Nobody needs to fight on. Otherwise the player lies there, and they have won.</param>
    private void EndEncounter(bool isOver)
    {
        if (!_hasBegun)
        {
            return;
        }

        _hasBegun = false;
        if (_timer.IsAlive())
        {
            _timer.StopSurvivalTimer();
        }

        _fights.SetForceCombatMode(false, ForceSource);
        if (!isOver)
        {
            return;
        }

        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            if (IsStanding(enemy))
            {
                enemy.GiveUp();
            }
        }

        _fights.ExitCombat();
    }
}
