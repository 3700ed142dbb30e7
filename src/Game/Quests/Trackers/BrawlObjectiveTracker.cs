using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class BrawlObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnBrawlWon() => CompleteFirst(ObjectiveType.WinBrawl, static _ => true);
}
