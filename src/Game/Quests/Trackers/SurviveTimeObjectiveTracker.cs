using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class SurviveTimeObjectiveTracker(IQuestService quests, TimeRegistry time) : ObjectiveTracker(quests, time)
{
    public void OnSurvivalComplete(string objectiveId) => CompleteFirst(ObjectiveType.SurviveTime, step => step.objectiveId == objectiveId);
}
