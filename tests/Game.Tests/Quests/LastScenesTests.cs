/*
 * Follows the scenes that quests end with through crashes, leaving and coming back. The first test
 * completes every quest that has such a scene and breaks the game off at several moments: before
 * the scene, in its middle and right after it. What counts is whether the scene is running and
 * whether Talks has it as heard. The second test takes the one quiet ending of M20 and reads the
 * news on the screen over time.
 */
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.UI;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>What a quest ends with is seen once by everybody, whenever he closes the game.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class LastScenesTests
{
    [Fact]
    public void A_last_scene_comes_until_it_was_seen_to_its_end_and_never_again()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        OpenGame game = wanderer.Game;
        SaveSystemManager saves = game.Service<SaveSystemManager>();
        // Story and side quests together, without those that are still announced as coming.
        // NotEmpty keeps the loop from passing with nothing to do.
        QuestSO[] quests = [.. wanderer.Quests.questDatabase!.AllQuests.Concat(wanderer.Quests.sideQuestDatabase!.AllQuests).OfType<QuestSO>().Where(static quest => quest.endingCutscene && !quest.comingSoon)];
        Assert.NotEmpty(quests);
        foreach (QuestSO quest in quests)
        {
            string scene = quest.cutsceneEndingName;
            wanderer.Quests.ClearAllQuests();
            wanderer.Quests.StartQuest(quest.questId);
            // Completes the quest without playing its steps, since what follows it is what matters
            // here.
            wanderer.Quests.CompleteQuestById(quest.questId);

            // The program ends on the page that tells what it paid, or before the scene has begun.
            game.Seconds(1.0);
            // The reward is in the saved data before the scene was seen. The sum is compared again
            // after two restarts, so it may not be paid twice.
            int gold = saves.GetSaveData()!.Profile.playerMoney;
            // An ending that isn't quiet must show its page first; for a quiet one the page isn't
            // asked for here.
            Assert.True(quest.endsQuietly || game.Host.World.Find<VictoryScreenUI>() != null);
            game.Crash();

            // He leaves in the middle of the scene.
            game.Until(() => IsPlaying(scene));
            // The condition never holds, so this just lets one second of the scene go by; the
            // result is of no interest.
            wanderer.Go(() => false, 1.0);
            game.Leave();
            game.InTheStreet();
            // Having been broken off, the scene must start again by itself and still count as
            // unheard.
            game.Until(() => IsPlaying(scene));
            Assert.False(game.Service<Talks>().WasHeard(scene));
            Assert.True(wanderer.Go(() => game.Service<Talks>().WasHeard(scene), 200.0), $"{quest.questId}: {scene} doesn't end");
            Assert.Equal(gold, saves.GetSaveData()!.Profile.playerMoney);

            // What was seen is saved at once.
            game.Seconds(1.0);
            game.Crash();
            // Time enough for a scene that was wrongly kept to begin.
            game.Seconds(3.0);
            Assert.False(IsPlaying(scene), $"{quest.questId}: {scene} comes again");
        }

        // Without a running talk the name is null, which equals no scene.
        bool IsPlaying(string scene) => game.Service<DialogueNotices>().Running?.Name == scene;
    }

    [Fact]
    public void After_a_quiet_ending_nobody_announces_anything_for_a_while_and_then_one_thing_after_the_other()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        OpenGame game = wanderer.Game;
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M20");
        wanderer.Quests.CompleteQuestById("M20");
        Assert.True(wanderer.Go(() => game.Service<Talks>().WasHeard("credits"), 200.0));
        Assert.Equal(TimeOfDay.Morning, game.The<TimeManager>().CurrentTimeOfDay);
        // Nine seconds after the credits there is still no news, and the panels are still
        // invisible.
        game.Seconds(9.0);
        Assert.Equal("", News());
        Assert.All(game.The<QuietDisplay>().panels, static panel => Assert.Equal(0f, panel.Alpha));

        // That he has grown, and what the quest has paid, without a page in the middle of the picture.
        HashSet<string> told = [];
        // Looks every half second for 15 seconds. The set keeps each text once, however long it
        // stays.
        for (int i = 0; i < 30; i++)
        {
            game.Seconds(0.5);
            told.Add(News());
            Assert.Null(game.Host.World.Find<VictoryScreenUI>());
        }

        Assert.Contains(told, text => text.Contains(wanderer.Quests.GetQuest("M20")!.title, StringComparison.Ordinal));
        // A moment without news adds the empty text, so three texts mean two announcements and the
        // silence around them.
        Assert.Equal(3, told.Count);
        Assert.All(game.The<QuietDisplay>().panels, static panel => Assert.Equal(1f, panel.Alpha));

        // News that is missing or faded to half or less reads as empty, so a text counts from when
        // it can be seen.
        string News() => game.The<UIManager>().Transform.Children.FirstOrDefault(static child => child.Object.Name == "RankingNews")?.Object is { } news && news.GetBelow<Group>() is { Alpha: > 0.5f }
            ? news.GetBelow<Label>()!.Text : "";
    }
}
