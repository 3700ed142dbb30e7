using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class BrawlObjectiveTracker(IQuestService quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnBrawlWon() => CompleteFirst(ObjectiveType.WinBrawl, static _ => true);
}
