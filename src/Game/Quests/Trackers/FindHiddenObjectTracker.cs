/*
 * Completes the first waiting FindHiddenObject step whose targetType equals the found id; further
 * matches stay open.
 */
using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class FindHiddenObjectTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnHiddenObjectFound(string hiddenObjectId) => CompleteFirst(ObjectiveType.FindHiddenObject, step => step.targetType == hiddenObjectId);
}
