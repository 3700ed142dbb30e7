/*
 * Puts a player at a chosen point of the story and plays a side quest or an errand from there. The
 * two data properties pair quests with moments; each test method begins the moment, hands the
 * quest over with what it needs, and leaves the rest to Play. Play tracks the quest and passes the
 * player a condition that also acts for him, since it reports purchases and moves the clock on
 * before it judges whether the quest is over.
 */
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Quests;

/// <summary>While the story waits, somebody does all the rest: each of it can be played to its end, or says what comes first.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class MeanwhileTests
{
    private static readonly string[] s_moments = ["M06", "M08", "M10", "M12", "M16"];

    /// <summary>Each side quest in each of these moments in which it is open.</summary>
    public static TheoryData<string, string> SideQuests
    {
        get
        {
            var open = new TheoryData<string, string>();
            foreach (string moment in s_moments)
            {
                foreach ((string quest, string after, string until) in ((string, string, string)[])
                    [("S01", "M10", ""), ("S02", "M07", ""), ("S03", "M06", ""), ("S04", "M07", ""), ("S05", "M10", ""), ("S06", "M08", ""), ("S07", "M09", ""), ("S08", "M10", ""), ("S09", "M08", ""), ("S10", "M12", "M15"), ("S11", "M06", ""), ("S12", "M13", "")])
                {
                    // The lower bound is exclusive and the upper one inclusive; an empty upper
                    // bound means no end. S01, after M10, gets rows for M12 and M16 only. Ordinal
                    // comparison gives story order because the ids are one letter and two padded
                    // digits.
                    if (string.CompareOrdinal(after, moment) < 0 && (until.Length == 0 || string.CompareOrdinal(moment, until) <= 0))
                    {
                        open.Add(moment, quest);
                    }
                }
            }

            return open;
        }
    }

    /// <summary>Each errand in one of these moments.</summary>
    public static TheoryData<string, string> Errands
    {
        get
        {
            var errands = new TheoryData<string, string>();
            foreach (var row in EveryStepTests.AllErrands)
            {
                // Count is read before the row is added, so the errands take the moments in turn:
                // the first gets M06, the fifth M16, the sixth M06 again. Each errand runs once,
                // not in all five moments.
                errands.Add(s_moments[errands.Count % s_moments.Length], (string)row[0]);
            }

            return errands;
        }
    }

    [Theory]
    [MemberData(nameof(SideQuests))]
    public void A_side_quest_can_be_played_while_the_story_waits(string moment, string questId)
    {
        using var player = new FollowedKite(tellsStory: true, picturesASecond: 30);
        StoryMoment.Begin(player, moment);
        player.Game.Service<SaveSystemManager>().SetGameFlag("horse", true);
        player.Quests.StartQuest(questId);
        Play(player, questId);
    }

    [Theory]
    [MemberData(nameof(Errands))]
    public void An_errand_can_be_done_while_the_story_waits(string moment, string questId)
    {
        using var player = new FollowedKite(tellsStory: true, picturesASecond: 30);
        StoryMoment.Begin(player, moment);
        QuestSO errand = player.Game.The<DailyQuestManager>().dailyQuestPool!.Find(questId)!;
        // An errand whose prerequisite quest isn't completed at this moment ends here, and its row
        // passes without being played.
        if (errand.unlockAfterQuestId.Length > 0 && !player.Quests.IsQuestCompleted(errand.unlockAfterQuestId))
        {
            return;
        }

        player.Game.The<DailyQuestManager>().Bring(questId, 1);
        player.Game.Service<MoneyManager>().AddCurrency(CurrencyType.Gold, 1000);
        InventoryManager things = player.Game.Service<InventoryManager>();
        things.AddItem(things.Find("tea")!);
        Play(player, questId);
    }

    private static void Play(FollowedKite player, string questId)
    {
        player.Quests.SetTrackedQuest(questId);
        RuntimeQuest quest = player.Quests.GetQuest(questId)!;
        TimeManager clock = player.Game.The<TimeManager>();
        Assert.True(player.Go(() =>
        {
            // Being in the scene that the step names is enough: the purchase is reported from
            // here, without a shop.
            if (quest.GetCurrentObjective(clock.CurrentTimeOfDay) is { type: ObjectiveType.PurchaseItem } step && player.Game.Registry.CurrentScene?.sceneName == step.locationName)
            {
                player.Quests.OnItemPurchased(step.targetType);
            }

            // He sleeps until the hour that it names.
            for (int hours = 0; hours < 24 * 7 && quest.status == QuestStatus.Active && player.Quests.GetTimeRequirementGateText(quest) != null; hours++)
            {
                // Both arguments are worked out from the old time, so 23.5 becomes 0.5 on the next
                // day. The bound of 168 hours keeps an hour that never comes from hanging the
                // test.
                clock.SetTimeAndDay((clock.CurrentTime + 1f) % 24f, clock.CurrentDay + (clock.CurrentTime >= 23f ? 1 : 0));
            }

            // A lock text alone doesn't end the run: the kite must have stopped flying as well.
            return quest.status == QuestStatus.Completed || (player.Quests.GetLockText(quest) != null && !player.Kite.IsFlying);
        }, 1500.0), $"{questId} stops at {quest.GetCurrentObjective(clock.CurrentTimeOfDay)?.objectiveId}: he stands at {player.Player.Transform.Position} in {player.Game.Registry.CurrentScene?.sceneName} at {clock.CurrentTime:0.0}, the kite {(player.Kite.IsFlying ? $"is at {player.Kite.Next}" : "doesn't fly")}.");
    }
}
