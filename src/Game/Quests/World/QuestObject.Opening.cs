using System.Collections;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Quests.World;

/// <content>How a leader comes in: the talk that bears his name, the first time.</content>
public sealed partial class QuestObject
{
    private const string Boss = "boss_";

    /// <summary>Whoever comes straight from a brawl has got so much of his health back by the time the leader has spoken.</summary>
    private const float Breath = 0.75f;

    private static readonly string[] s_openings = ["fight_", Boss];

    private IEnumerator ComeIn(EnemyAI leader)
    {
        string who = leader.characterData?.characterId ?? "";
        if (Array.Find(s_openings, kind => IsDue(kind + who)) is not { } opening)
        {
            yield break;
        }

        bool isOver = false;
        leader.AwaitFight();
        _talks.Start(opening + who, _ => isOver = true, new Dictionary<string, Transform> { [who] = leader.Transform });
        while (!isOver)
        {
            yield return null;
        }

        if (opening == Boss && _player.PlayerManager?.Get<PlayerStats>() is { } stats)
        {
            stats.Heal(MathF.Max(0f, (stats.MaxHealth * Breath) - stats.CurrentHealth), false);
        }
    }

    private bool IsDue(string talk) => _talks.Find(talk)?.Quest == Step.QuestId && _talks.MayPlay(talk) && !_talks.WasHeard(talk);
}
