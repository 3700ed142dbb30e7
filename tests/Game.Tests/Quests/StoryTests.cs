using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Tests.UI;
using Corvane.Game.Things;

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

    /// <summary>Those that bring their own people; for the others one goes shopping.</summary>
    [Fact]
    public void The_small_quests_of_a_day_can_be_done_by_following_the_kite()
    {
        using var wanderer = new FollowedKite();
        DailyQuestManager dailies = wanderer.Game.The<DailyQuestManager>();
        dailies.Enabled = false;
        GameDebugConfig.OneHitKill = true;
        foreach (string id in (string[])["D01", "D11", "D03", "D13", "D14", "D26", "D27"])
        {
            RuntimeQuest quest = RuntimeQuest.FromDefinition(dailies.dailyQuestPool!.Find(id)!, wanderer.Host.Texts);
            quest.status = QuestStatus.Active;
            wanderer.Quests.RegisterDailyQuest(quest);
            wanderer.Quests.SetTrackedQuest(id);
            Assert.True(wanderer.Go(() => quest.status == QuestStatus.Completed, 400.0), $"{id} doesn't end; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}");
        }
    }

    /// <summary>The build sees a wrong name of a step or a character; it can't know the town, its rooms and the talks.</summary>
    [Fact]
    public void Whoever_and_whatever_a_quest_names_exists()
    {
        using var game = new OpenGame();
        QuestManager manager = game.The<QuestManager>();
        QuestSO[] quests = [.. manager.questDatabase!.allQuests.Concat(manager.sideQuestDatabase!.allQuests)
            .Concat(game.The<DailyQuestManager>().dailyQuestPool!.entries.Select(entry => entry.quest)).OfType<QuestSO>()];
        Talks talks = game.Service<Talks>();
        var wrong = new List<string>();
        foreach (QuestSO quest in quests.Where(quest => !quest.comingSoon))
        {
            Need(quest.nextQuestId, id => manager.questDatabase!.GetQuestById(id) != null);
            Need(quest.cutsceneOpeningName, id => talks.Find(id) != null);
            Need(quest.cutsceneEndingName, id => talks.Find(id) != null);
            foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns.Concat(quest.leavesBehind).Append(quest.questObject).OfType<AdditionalQuestSpawn>())
            {
                Need(spawn.near, name => game.Service<QuestPlaces>().Find(name) != null);
                Need(spawn.person, talks.People.ContainsKey);
                Need(spawn.talk, id => talks.Find(id) != null);
                Need(spawn.call.Split('/')[0], id => talks.Find(id) != null);
                Assert.All(spawn.enemies, enemy => Assert.NotNull(game.Service<EnemySpawner>().Database!.GetByCharacterStats(enemy.characterStats)));
            }

            foreach (QuestObjective step in RuntimeQuest.FromDefinition(quest, game.Host.Texts).objectives)
            {
                Need(step.locationName, name => game.Registry.GetSceneData(name) != null);
                Need(step.type is ObjectiveType.CollectItems or ObjectiveType.PurchaseItem ? step.targetType : "", id => game.Service<InventoryManager>().Find(id) != null);
            }

            void Need(string name, Predicate<string> exists)
            {
                if (name.Length > 0 && !exists(name))
                {
                    wrong.Add($"{quest.questId}: {name}");
                }
            }
        }

        Assert.Empty(wrong);
    }
}
