using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Tests.UI;
using Corvane.Game.Things;
using Corvane.Game.UI;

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

    /// <summary>At each step something else comes between: a night, a week, a defeat, a journey, a talk broken off, another evening with the saved game.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void The_first_chapter_ends_whatever_comes_between(int first)
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        OpenGame game = wanderer.Game;
        TimeManager clock = game.The<TimeManager>();
        string step = "";
        var way = new List<string>();
        for (int turn = first; !wanderer.Quests.IsQuestCompleted("M05"); turn++)
        {
            Assert.True(wanderer.Go(() => Now() != step, 900.0), $"{step} doesn't end; he stands at {wanderer.Player.Transform.Position} in {game.Registry.CurrentScene?.sceneName}, "
                + $"the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m, it is {clock.CurrentTime}. Before: {string.Join(", ", way)}");
            step = Now();
            if (step.Length == 0)
            {
                continue;
            }

            wanderer.Go(() => game.Registry.IsLoading, 3.0);
            game.Until(() => !game.Registry.IsLoading);
            way.Add($"{step} {(Trouble)(turn % 6)}");
            Come((Trouble)(turn % 6));
        }

        string Now() => wanderer.Quests.GetActiveQuests().FirstOrDefault(quest => quest.questType == QuestType.Main) is { } quest
            ? $"{quest.questId} {quest.GetCurrentObjective(clock.CurrentTimeOfDay)?.objectiveId}" : "";

        void Come(Trouble trouble)
        {
            switch (trouble)
            {
                case Trouble.Reload:
                    game.Registry.ReturnToMainMenu();
                    game.Until(() => game.Host.World.Find<MainMenuUI>() != null && !game.Registry.IsLoading);
                    game.InTheStreet();
                    break;
                case Trouble.Night:
                    clock.SetTimeAndDay(23f, clock.CurrentDay);
                    break;
                case Trouble.Week:
                    clock.SetTimeAndDay(clock.CurrentTime, clock.CurrentDay + 7);
                    break;
                case Trouble.Defeat:
                    wanderer.Player.Get<PlayerStats>()!.TakeDamage(new HitData { DamageAmount = 9999f, IsUnblockable = true, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" });
                    break;
                case Trouble.Journey:
                    game.Registry.SwitchScene(game.Registry.GetSceneData("House")!, 0, true, true, null);
                    break;
                case Trouble.Interruption:
                    wanderer.Go(() => game.Service<DialogueNotices>().Running != null, 40.0);
                    var talks = new List<DialogueTreeController>();
                    game.Host.World.FindAll(talks);
                    talks.ForEach(static talk => talk.Stop(false));
                    break;
            }
        }
    }

    private enum Trouble
    {
        Reload,
        Night,
        Week,
        Defeat,
        Journey,
        Interruption,
    }

    /// <summary>Those that bring their own people; for the others one goes shopping.</summary>
    [Fact]
    public void The_small_quests_of_a_day_can_be_done_by_following_the_kite()
    {
        using var wanderer = new FollowedKite();
        DailyQuestManager dailies = wanderer.Game.The<DailyQuestManager>();
        dailies.Enabled = false;
        foreach (string id in (string[])["D01", "D11", "D03"])
        {
            RuntimeQuest quest = RuntimeQuest.FromDefinition(dailies.dailyQuestPool!.Find(id)!, wanderer.Host.Texts);
            quest.status = QuestStatus.Active;
            wanderer.Quests.RegisterDailyQuest(quest);
            wanderer.Quests.SetTrackedQuest(id);
            Assert.True(wanderer.Go(() => quest.status == QuestStatus.Completed, 400.0), $"{id} doesn't end; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}");
        }
    }

    /// <summary>They open with later chapters; whoever is sent into them finds his way already.</summary>
    [Fact]
    public void The_promises_of_the_page_can_be_kept_by_following_the_kite()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        TimeManager clock = wanderer.Game.The<TimeManager>();
        wanderer.Game.The<DailyQuestManager>().Enabled = false;
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        for (int quest = 1; quest <= 5; quest++)
        {
            // Their people are free then.
            wanderer.Quests.CompleteQuestById($"M0{quest}");
            wanderer.Go(() => wanderer.Quests.IsQuestActive($"M0{quest + 1}"), 10.0);
        }

        wanderer.Game.Service<SaveRegistry>().SetGameFlag("horse", true);
        foreach (string id in (string[])["S02", "S03", "S08", "S10"])
        {
            wanderer.Quests.StartQuest(id);
            wanderer.Quests.SetTrackedQuest(id);
            Assert.True(wanderer.Go(() =>
            {
                QuestObjective? step = wanderer.Quests.GetQuest(id)!.GetCurrentObjective(clock.CurrentTimeOfDay);
                if (step is { type: ObjectiveType.PurchaseItem } && wanderer.Game.Registry.CurrentScene?.sceneName == step.locationName)
                {
                    wanderer.Quests.OnItemPurchased(step.targetType);
                }

                clock.SetTime(step is { timeRequirement: QuestSO.QuestTimeRequirement.Evening } ? 17.5f : 13f);
                return wanderer.Quests.IsQuestCompleted(id);
            }, 500.0), $"{id} doesn't end at {wanderer.Quests.GetQuest(id)!.GetCurrentObjective(clock.CurrentTimeOfDay)?.objectiveId}; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}");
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

                // What lies in the town for a step needs no place in the backpack.
                Need(step.type is ObjectiveType.CollectItems or ObjectiveType.PurchaseItem ? step.targetType : "",
                    id => game.Service<InventoryManager>().Find(id) != null || quest.additionalSpawns.Exists(spawn => spawn.tiedToObjectiveId == step.objectiveId));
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
