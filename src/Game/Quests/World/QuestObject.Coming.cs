using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

/// <content>Who comes to a fight when it isn't the same people each time, and who comes late.</content>
public sealed partial class QuestObject
{
    /// <summary>When nobody stands any more, the next one is there after so many seconds.</summary>
    private const float Breather = 1.5f;
    private const int TriesForPlace = 10;
    private const float PlaceSearch = 2f;

    [Inject] private TimeManager _time = null!;

    private List<QuestEnemySpawnEntry>? _drawn;
    private Routine? _latecomers;

    /// <summary>Whoever fights here today.</summary>
    private List<QuestEnemySpawnEntry> Enemies => Step.Spawn.dynamicEnemyTypes.Count > 0 ? _drawn ??= Draw() : Step.Spawn.enemies;

    /// <summary>
    /// As many as the step asks for, on free places around. On one day it is always the same people, wherever a saved game goes
    /// on, and nobody comes twice as long as there are others.
    /// </summary>
    private List<QuestEnemySpawnEntry> Draw()
    {
        AdditionalQuestSpawn spawn = Step.Spawn;
        ulong seed = (ulong)_time.CurrentDay;
        foreach (char letter in Step.QuestId + spawn.tiedToObjectiveId)
        {
            seed = seed * 31 + letter;
        }

        var chance = new Chance(seed);
        int count = Step.Progress is { required: > 0 } step ? step.required : spawn.dynamicEnemyTypes.Count;
        var left = new List<CharacterBaseStats?>();
        var drawn = new List<QuestEnemySpawnEntry>();
        for (int tries = count * TriesForPlace; tries > 0 && drawn.Count < count; tries--)
        {
            Vector2 aside = chance.InDisc() * spawn.spawnRadius;
            Vector3 wanted = Transform.Position + new Vector3(aside.X, 0f, aside.Y);
            if (!Host.Navigation.Nearest(wanted, PlaceSearch, out Vector3 place) || drawn.Exists(other => Vector3.Distance(PlaceOf(other), place) < spawn.minSpawnSpacing))
            {
                continue;
            }

            if (left.Count == 0)
            {
                left.AddRange(spawn.dynamicEnemyTypes);
            }

            CharacterBaseStats? who = chance.Pick(left);
            left.Remove(who);
            drawn.Add(new QuestEnemySpawnEntry { characterStats = who, at = Vector3.Transform(place - Transform.Position, Quaternion.Conjugate(Transform.Rotation)), yaw = chance.Between(0f, 360f) });
        }

        if (drawn.Count < count)
        {
            Log.Warning($"[QuestObject] There is room for {drawn.Count} of {count} at the fight of '{Step.QuestId}'.");
        }

        return drawn;
    }

    private Vector3 PlaceOf(QuestEnemySpawnEntry entry) => Transform.Position + Vector3.Transform(entry.at, Transform.Rotation);

    /// <summary>Whether others begin without him. In a fight that was half done they may lie there already; then he is the first.</summary>
    private bool IsStillToCome(QuestEnemySpawnEntry entry) => entry.spawnDelay > 0f && _latecomers == null
        && Enemies.Exists(other => other.spawnDelay <= 0f && Find(Enemies.IndexOf(other)) is not { isDown: true });

    /// <summary>Those who come late come into the fight, each in his time, and sooner where nobody is left.</summary>
    private void CallLatecomers()
    {
        if (_latecomers == null && Enemies.Exists(static entry => entry.spawnDelay > 0f))
        {
            _latecomers = Run(BringLatecomers());
        }
    }

    private IEnumerator BringLatecomers()
    {
        float time = 0f;
        foreach (QuestEnemySpawnEntry entry in Enemies.Where(static entry => entry.spawnDelay > 0f).OrderBy(static entry => entry.spawnDelay))
        {
            int number = Enemies.IndexOf(entry);
            if (Find(number) is { isDown: true } || _entries.ContainsValue(entry))
            {
                continue;
            }

            while (time < entry.spawnDelay)
            {
                if (CountExistingSpawnedEnemies() == 0)
                {
                    time = MathF.Max(time, entry.spawnDelay - Breather);
                }

                time += _fights.IsInCombatIntro ? 0f : Time.FrameTime;
                yield return null;
            }

            int before = _spawnedEnemies.Count;
            Spawn(entry, number);
            if (_spawnedEnemies.Count > before)
            {
                _spawnedEnemies[^1].EnterCombatModeFunction(false);
                _fights.EnterCombatImmediate();
            }
        }
    }

    private void SendLatecomersHome()
    {
        _latecomers?.Stop();
        _latecomers = null;
    }
}
