/*
 * Holds back a fight's intro while its leader has his talk: the coroutine takes the first due talk
 * that bears his id, starts it and waits frame by frame until its callback reports the end.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Quests.World;

/// <content>How a leader comes in: the talk that bears his name, the first time.</content>
public sealed partial class QuestObject
{
    /// <summary>
    /// Order matters: with both talks due, only "fight_" plays.
    /// </summary>
    private static readonly string[] s_openings = ["fight_", "boss_"];

    private IEnumerator ComeIn(EnemyAI leader)
    {
        string who = leader.characterData?.characterId ?? "";
        if (Array.Find(s_openings, kind => IsDue(kind + who)) is not { } opening)
        {
            // Without a due talk the waiting caller goes straight on to the intro.
            yield break;
        }

        bool isOver = false;
        leader.AwaitFight();
        _talks.Start(opening + who, _ => isOver = true, new Dictionary<string, Transform> { [who] = leader.Transform });
        while (!isOver)
        {
            yield return null;
        }
    }

    private bool IsDue(string talk) => _talks.Find(talk)?.Quest == Step.QuestId && _talks.MayPlay(talk) && !_talks.WasHeard(talk);
}
