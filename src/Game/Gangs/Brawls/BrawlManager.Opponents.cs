/*
 * Sends a brawl's opponents into the yard and checks, frame by frame, how many are left. Arrive
 * starts SpawnEnemies as a routine, and OnFrame calls Watch while the fight lasts; they share
 * _spawnedEnemies and the counters. Watch hands the outcome to OnBrawlWon or CallOff, and both
 * stop the routine through End. StartBrawl has to set _processedSpawnPointsCount to 0 beforehand,
 * since SpawnEnemies resets only the other two counters.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Gangs.Brawls;

/// <content>Who comes out, and who of them still stands.</content>
public sealed partial class BrawlManager
{
    /// <summary>When nobody stands any more, the next ones are there after so many seconds.</summary>
    private const float Breather = 1.5f;

    private readonly List<EnemyAI> _spawnedEnemies = [];
    private Routine? _waves;
    /// <summary>
    /// With 5 spawn points, 3 of them processed and 1 opponent standing, 1 + 5 - 3 = 3 remain.
    /// </summary>
    private int _processedSpawnPointsCount, _producedCount, _remaining;

    /// <summary>Those on their feet and those who are still to come.</summary>
    public int GetRemainingEnemyCount() => CountStanding() + (_config?.enemySpawnPoints.Count ?? 0) - _processedSpawnPointsCount;

    /// <summary>Each comes in his time, and sooner where nobody is left to fight.</summary>
    private IEnumerator SpawnEnemies(BrawlSO config)
    {
        _producedCount = 0;
        _remaining = config.enemySpawnPoints.Count;
        float time = 0f;
        foreach (BrawlSpawnPoint point in config.enemySpawnPoints.OrderBy(static point => point.spawnDelay))
        {
            while (time < point.spawnDelay)
            {
                if (CountStanding() == 0)
                {
                    // With 4 seconds gone and a delay of 20 the clock jumps to 18.5, so he comes
                    // 1.5 seconds later. Max keeps it from running backwards once it is past that
                    // point.
                    time = MathF.Max(time, point.spawnDelay - Breather);
                }

                time += Time.FrameTime;
                yield return null;
            }

            Produce(point);
            // Counted even if Produce found nobody, or the brawl would wait for him without end.
            _processedSpawnPointsCount++;
        }
    }

    private void Produce(BrawlSpawnPoint point)
    {
        if (_spawner.Database?.GetByCharacterStats(point.characterStats) is not { } row || _spawner.Spawn(row, point.spawnPosition, point.spawnRotation.Y) is not { } enemy)
        {
            Log.Error($"[BrawlManager] Spawn point '{point.spawnPointName}' has no valid enemy source!");
            return;
        }

        EnemyCame?.Invoke(row.characterStats!.characterId);
        enemy.EnterCombatModeFunction(false);
        _spawnedEnemies.Add(enemy);
        _producedCount++;
    }

    private void Watch()
    {
        // Returning before the count is compared means that a fallen player can't win, even if the
        // last opponent falls in the same frame.
        if (_players.PlayerManager is not { Stats.CurrentHealth: > 0f })
        {
            // Whoever lies there is held by nobody.
            _fights.SetForceCombatMode(false, Source);
            return;
        }

        int remaining = GetRemainingEnemyCount();
        if (remaining < _remaining)
        {
            EnemyDefeated?.Invoke();
        }

        _remaining = remaining;
        if (remaining > 0)
        {
            return;
        }

        if (_producedCount == 0)
        {
            CallOff();
        }
        else if (_config is { requireAllEnemiesDefeatedToWin: true })
        {
            OnBrawlWon(_config);
        }
    }

    private int CountStanding()
    {
        int count = 0;
        for (int i = 0; i < _spawnedEnemies.Count; i++)
        {
            count += _spawnedEnemies[i] is { IsDead: false } enemy && enemy.IsAlive() ? 1 : 0;
        }

        return count;
    }
}
