using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class BrawlObjectiveTracker(IQuestService quests, TimeRegistry time) : ObjectiveTracker(quests, time)
{
    public void OnBrawlWon() => CompleteFirst(ObjectiveType.WinBrawl, static _ => true);
}
