
namespace Corvane.Game.Tests.Quests;

public sealed class StoryTests
{
    /// <summary>From the bus on, by nothing but the kite, the interact key and fists.</summary>
    [Fact]
    public void The_first_chapter_can_be_played_to_its_end()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        foreach (string quest in (string[])["M01", "M02", "M03", "M04", "M05"])
        {
            Assert.True(wanderer.Go(() => wanderer.Quests.IsQuestCompleted(quest), 600.0), $"{quest} doesn't end: "
                + string.Join(", ", wanderer.Quests.GetActiveQuests().Select(active => active.questId + " " + active.GetCurrentObjective(0)?.objectiveId))
                + $"; he stands at {wanderer.Player.Transform.Position} in {wanderer.Game.Registry.CurrentScene?.sceneName}, the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m");
        }
    }
}
