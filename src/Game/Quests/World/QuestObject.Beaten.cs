using Corvane.Engine;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Quests.World;

/// <content>Whoever has fallen stays down when the player leaves the game or the place, and pays once, however often he is beaten.</content>
public sealed partial class QuestObject
{
    /// <summary>Those who had paid before this attempt. In one attempt somebody may come several times.</summary>
    private readonly HashSet<int> _paid = [];

    /// <summary>Nobody comes to a fight that is over with one blow.</summary>
    private const float LeastAtFirst = 0.2f;

    private bool _goesOn;

    private List<BeatenOpponent> Beaten => _saves.GetSaveData()?.Quests.beatenOpponents ?? [];

    private bool IsOfThisFight(BeatenOpponent one) => one.questId == Step.QuestId && one.objectiveId == Step.Spawn.tiedToObjectiveId;

    private BeatenOpponent? Find(int number) => Beaten.Find(one => one.number == number && IsOfThisFight(one));

    /// <summary>Only a fight that was half done goes on; any other begins with everybody.</summary>
    private void RememberBeaten(bool goesOn)
    {
        _paid.Clear();
        foreach (BeatenOpponent one in Beaten)
        {
            if (IsOfThisFight(one))
            {
                if (one.phase == 0)
                {
                    _paid.Add(one.number);
                }

                one.isDown &= goesOn;
            }
        }
    }

    private void NoteBeaten()
    {
        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            if (enemy.IsAlive() && !IsStanding(enemy) && _entries.Remove(enemy, out QuestEnemySpawnEntry? entry))
            {
                BeatenOpponent one = Note(Enemies.IndexOf(entry));
                (one.isDown, one.phase) = (true, 0);
            }
        }
    }

    private BeatenOpponent Note(int number)
    {
        if (Find(number) is not { } one)
        {
            Beaten.Add(one = new BeatenOpponent { questId = Step.QuestId, objectiveId = Step.Spawn.tiedToObjectiveId, number = number });
        }

        return one;
    }

    /// <summary>Where the last attempt has brought a leader, he begins: no blow of it was in vain.</summary>
    private void GoOn(BossAI leader, QuestEnemySpawnEntry entry, int number)
    {
        if (!entry.goesOn || _paid.Contains(number))
        {
            return;
        }

        if (Find(number) is { phase: > 0 } before)
        {
            float left = before.health > 0f ? MathF.Max(before.health, LeastAtFirst) : 1f;
            leader.BeginWith(MathF.Min(left, leader.ShareInPhase(before.phase)));
            leader.Spent = before.spent;
            _goesOn = before.phase > 1 || before.spent > 0;
        }
    }

    /// <summary>Remembers how far he is with a leader, for the next attempt.</summary>
    private void NoteLeaders()
    {
        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            if (enemy is BossAI leader && IsStanding(leader) && leader.CanPerformCombatActions() && _entries.GetValueOrDefault(leader) is { goesOn: true } entry
                && Enemies.IndexOf(entry) is var number && !_paid.Contains(number))
            {
                BeatenOpponent now = Note(number);
                (now.phase, now.spent, now.health) = (leader.CurrentPhase, leader.Spent, leader.CurrentHpFraction);
            }
        }
    }
}
