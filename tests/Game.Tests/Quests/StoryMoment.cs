using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.UI.Testers;

namespace Corvane.Game.Tests.Quests;

/// <summary>Puts a game before a quest of the story, as the testers' panel does.</summary>
internal static class StoryMoment
{
    /// <summary>For a game in which the story is over.</summary>
    public const string After = "after";

    /// <param name="quest">The one that begins, by its id, or <see cref="After"/>.</param>
    public static void Begin(FollowedKite player, string quest)
    {
        QuestManager quests = player.Quests;
        player.Game.The<DailyQuestManager>().Enabled = false;
        QuestSO[] story = [.. quests.questDatabase!.AllQuests.OfType<QuestSO>().Where(static one => !one.comingSoon)];
        player.Game.The<TesterCheatPanel>().ApplyQuestProgress(quest == After ? story[^1] : quests.FindDefinition(quest)!);
        if (quest == After)
        {
            quests.ClearAllQuests();
            Array.ForEach(story, one => quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(one, player.Host.Texts), QuestStatus.Completed));
        }

        // This is about what can be done, not about who fights for it alone.
        player.Game.Service<TestSwitches>().Config = new GameDebugConfig { unlimitedHealth = true };
        player.Game.Service<TestSwitches>().OneHitKill = true;
        player.Game.Frames(5);
    }
}
