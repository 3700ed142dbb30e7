using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class BrawlObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    /// <summary>Whether somebody has invited the player to one.</summary>
    public bool IsInvited => IsAskedFor(ObjectiveType.WinBrawl);

    public void OnBrawlWon() => CompleteFirst(ObjectiveType.WinBrawl, static _ => true);
}
