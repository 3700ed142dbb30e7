/*
 * Completes the first waiting GiftNPC step for this person, where an empty targetType accepts
 * whatever item is given.
 */
using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class GiftObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnGiftGiven(string npcId, string itemId) =>
        CompleteFirst(ObjectiveType.GiftNPC, step => step.npcId == npcId && (step.targetType.Length == 0 || step.targetType == itemId));
}
