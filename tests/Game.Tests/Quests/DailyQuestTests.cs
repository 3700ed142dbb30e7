/*
 * Checks how three daily quests are drawn from a pool of seven, paid, swapped and renewed when the
 * calendar or the game's own clock passes midnight. A test calls Open, which starts a game whose
 * calendar reads _now, then moves _now or the game clock and runs a frame or loads, since the new
 * day is taken up there. Tests that leave and come back dispose one course and open another on the
 * same _folder, so slot 1 carries the state across. Ids and DoAll read and finish the current
 * three.
 */
using Corvane.Engine;
using Corvane.Game.Economy;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using static Corvane.Game.Quests.ObjectiveType;
using static Corvane.Game.Tests.Quests.QuestCourse;

namespace Corvane.Game.Tests.Quests;

public sealed class DailyQuestTests : IDisposable
{
    /// <summary>
    /// xUnit builds a new instance of the class for each test, so each has a save folder of its
    /// own, which Dispose deletes together with the saves.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-dailies-").FullName;
    /// <summary>
    /// Two hours before midnight: AddHours(2.5) gives 00:30 on the 7th, a new calendar day after
    /// little time.
    /// </summary>
    private DateTimeOffset _now = new(2030, 5, 6, 22, 0, 0, TimeSpan.Zero);

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void A_new_day_brings_three_others_and_all_three_pay_one_bonus()
    {
        string[] yesterday;
        using (QuestCourse course = Open(out DailyQuestManager dailies))
        {
            yesterday = Ids(dailies);
            Assert.Equal(3, yesterday.Distinct().Count());
            DoAll(course, dailies);
            // Three quests at 10 gold and the bonus of 5000 make 5030, and the bonus also brings
            // the one token.
            Assert.Equal((3, 1, 3 * 10 + 5000), (dailies.DailyCompletionCount, dailies.DailyTokens, course.Game.Money.Gold));

            // Whatever else is called daily pays no second bonus.
            course.Quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(Quest("gift", QuestType.Daily, Step(WinMusic)), course.Game.Host.Texts));
            course.Quests.OnMusicWon();
            Assert.Equal((3, 1), (dailies.DailyCompletionCount, dailies.DailyTokens));
            Assert.True(course.Game.Save(1).IsSaved);
        }

        using QuestCourse later = Open(out DailyQuestManager again);
        Assert.True(later.Game.Load(1));
        Assert.Equal(yesterday, Ids(again));
        Assert.All(again.ActiveDailyQuests, quest => Assert.Equal(QuestStatus.Completed, quest.status));
        DoAll(later, again);
        // The last 10 came from gift before the save. The three were loaded as completed, so
        // talking to their people again adds nothing.
        Assert.Equal(3 * 10 + 5000 + 10, later.Game.Money.Gold);
        _now = _now.AddHours(2.5);
        later.Game.Frame();
        // The count starts again at 0 with the new day, while tokens are a balance and stay.
        Assert.Equal((0, 1), (again.DailyCompletionCount, again.DailyTokens));
        Assert.Equal(3, Ids(again).Except(yesterday).Count());
        // The quest manager has to hold the same three in the same order, with yesterday's quests
        // and gift gone from its active list.
        Assert.Equal(Ids(again), later.Quests.GetActiveQuests().Where(quest => quest.questType == QuestType.Daily).Select(quest => quest.questId));
    }

    /// <summary>Whoever goes to bed three times an evening isn't paid three times.</summary>
    [Fact]
    public void A_night_in_the_game_brings_others_but_their_bonus_comes_once_a_calendar_day()
    {
        using QuestCourse course = Open(out DailyQuestManager dailies);
        string[] before = Ids(dailies);
        DoAll(course, dailies);
        // Going from 20:00 to 7:00 passes midnight in the game while _now keeps its date, so the
        // quests change but the calendar day does not.
        course.Game.Clock.SetTime(20f);
        course.Game.Clock.SetTime(7f);
        course.Game.Frame();
        Assert.Equal(3, Ids(dailies).Except(before).Count());
        // Six ids are now seen, so the pool of seven has one left for the third set, whose other
        // two places go to repeats.
        before = [.. before, .. Ids(dailies)];
        DoAll(course, dailies);
        Assert.Equal((1, 6 * 10 + 5000), (dailies.DailyTokens, course.Game.Money.Gold));
        _now = _now.AddHours(2.5);
        course.Game.Frame();

        // The seventh, which neither day had, is there on the third.
        Assert.Single(Ids(dailies).Except(before));
        DoAll(course, dailies);
        Assert.Equal((2, 9 * 10 + 2 * 5000), (dailies.DailyTokens, course.Game.Money.Gold));
    }

    [Fact]
    public void Whoever_comes_back_on_another_day_finds_what_his_story_has_opened()
    {
        using (QuestCourse course = Open(out DailyQuestManager dailies))
        {
            course.Talks.OnNPCDialogue("joko");
            Assert.True(course.Game.Save(1).IsSaved);
        }

        _now = _now.AddDays(1);
        using QuestCourse later = Open(out DailyQuestManager again);
        // Set after Open has drawn its three, so the condition applies to the draw that Load
        // makes. If that draw ran before the finished story was restored, no entry would be open.
        again.dailyQuestPool!.entries.ForEach(static entry => entry.quest!.unlockAfterQuestId = "story");
        Assert.True(later.Game.Load(1));
        Assert.Equal(3, Ids(again).Length);
    }

    /// <summary>Midnight waits for the end of a fight, and the player may leave in the middle of it.</summary>
    [Fact]
    public void A_midnight_of_the_game_before_changes_nothing_in_the_next()
    {
        using QuestCourse course = Open(out DailyQuestManager dailies);
        string[] today = Ids(dailies);
        Assert.True(course.Game.Save(1).IsSaved);
        course.Game.Clock.SetTime(20f);
        course.Game.Clock.SetTime(7f);
        // No frame runs between the change of clock and the load, so that midnight is still
        // pending. Loading has to drop it, or the next frame would replace the saved three.
        Assert.True(course.Game.Load(1));
        course.Game.Frame();
        Assert.Equal(today, Ids(dailies));
    }

    /// <summary>Whoever sets the clock of his computer back has had those days.</summary>
    [Fact]
    public void A_clock_that_is_set_back_brings_nothing_new()
    {
        string[] today;
        using (QuestCourse course = Open(out DailyQuestManager dailies))
        {
            today = Ids(dailies);
            DoAll(course, dailies);
            Assert.True(course.Game.Save(1).IsSaved);
        }

        // The offsets add up with the half day in the loop: counted from the start, the clock
        // stands at -1 and -0.5 days, then -10.5 and -10, then -0.5 and 0. It ends at the moment
        // of the save without passing it, so nothing new is due, although the first pass crosses a
        // midnight.
        foreach (double days in (double[])[-1.0, -10.0, 9.5])
        {
            _now = _now.AddDays(days);
            using QuestCourse later = Open(out DailyQuestManager dailies);
            Assert.True(later.Game.Load(1));
            _now = _now.AddDays(0.5);
            later.Game.Frame();
            DoAll(later, dailies);
            Assert.Equal(today, Ids(dailies));
            Assert.Equal(3 * 10 + 5000, later.Game.Money.Gold);
        }
    }

    /// <summary>In the middle of the game the town knows only four.</summary>
    [Fact]
    public void A_day_that_others_do_not_fill_brings_some_of_yesterdays_again()
    {
        using QuestCourse course = Open(out DailyQuestManager dailies);
        string[] yesterday = Ids(dailies);
        string other = dailies.dailyQuestPool!.entries.Select(entry => entry.quest!.questId).Except(yesterday).First();
        // Leaves four entries, the first day's three and one other. The next draw has to include
        // the other and fill two places with repeats.
        dailies.dailyQuestPool.entries.RemoveAll(entry => !yesterday.Append(other).Contains(entry.quest!.questId));
        _now = _now.AddHours(2.5);
        course.Game.Frame();
        Assert.Contains(other, Ids(dailies));
        Assert.Equal(3, Ids(dailies).Distinct().Count());
        DoAll(course, dailies);
        Assert.Equal((3, 1), (dailies.DailyCompletionCount, dailies.DailyTokens));
    }

    [Fact]
    public void The_first_other_quest_is_free_and_nothing_is_paid_when_none_is_left()
    {
        using QuestCourse course = Open(out DailyQuestManager dailies);
        course.Game.Money.SetCurrency(CurrencyType.Diamond, 60);
        string first = Ids(dailies)[0];
        Assert.True(dailies.RerollDailyQuest(0, course.Game.Money));
        Assert.NotEqual(first, Ids(dailies)[0]);
        Assert.False(course.Quests.IsQuestActive(first));
        Assert.Equal(60, course.Game.Money.Diamond);
        // The second swap costs 50: 60 falls to 10, which does not cover a third.
        Assert.True(dailies.RerollDailyQuest(1, course.Game.Money));
        Assert.Equal(10, course.Game.Money.Diamond);
        Assert.False(dailies.RerollDailyQuest(1, course.Game.Money));
        // With just the active three left in the pool there is nothing to swap to. The 60 diamonds
        // would cover the price, so the refusal shows that a replacement is found before money is
        // taken.
        dailies.dailyQuestPool!.entries.RemoveAll(entry => !Ids(dailies).Contains(entry.quest!.questId));
        course.Game.Money.SetCurrency(CurrencyType.Diamond, 60);
        Assert.False(dailies.RerollDailyQuest(1, course.Game.Money));
        Assert.Equal(60, course.Game.Money.Diamond);
    }

    [Fact]
    public void Tokens_are_paid_only_for_what_is_handed_out()
    {
        using QuestCourse course = Open(out DailyQuestManager dailies);
        InventoryManager things = course.Game.Host.Services.Resolve<InventoryManager>()!;
        var exchange = new DailyTokenShopManager(dailies, things, course.Game.Host.Services.Resolve<SkinManager>()!, course.Game.Host.Services.Resolve<MoneyManager>()!, course.Game.Registry);
        var pills = new DailyTokenShopItem { itemId = "medicine", tokenCost = 2, itemReward = things.Find("pills") };
        dailies.DailyTokens = 1;
        Assert.False(exchange.TryPurchase(pills));
        dailies.DailyTokens = 4;
        Assert.False(exchange.TryPurchase(new DailyTokenShopItem { itemId = "nothing" }));
        Assert.False(exchange.TryPurchase(new DailyTokenShopItem { itemId = "uniform", itemReward = things.Find("set_school") }));
        Assert.Equal(4, dailies.DailyTokens);
        Assert.True(exchange.TryPurchase(pills));
        Assert.True(exchange.TryPurchase(new DailyTokenShopItem { itemId = "wage", currencyAmount = 30 }));
        // 4 tokens less 2 for the pills and 1 for the wage, whose cost is left at its default,
        // make 1.
        Assert.Equal((1, 1, 30), (dailies.DailyTokens, things.GetOwnedItems().Count, course.Game.Money.Gold));
    }

    private static string[] Ids(DailyQuestManager dailies) => [.. dailies.ActiveDailyQuests.Select(quest => quest.questId)];

    /// <summary>
    /// Quest D3 asks for a talk with an NPC also called D3, so a dialogue reported under the
    /// quest's id completes it. The loop runs over the array from Ids and not over the manager's
    /// own list, which may change as quests finish.
    /// </summary>
    private static void DoAll(QuestCourse course, DailyQuestManager dailies)
    {
        foreach (string id in Ids(dailies))
        {
            course.Talks.OnNPCDialogue(id);
        }
    }

    private QuestCourse Open(out DailyQuestManager dailies)
    {
        var course = new QuestCourse(_folder, [Quest("story", QuestType.Main, Step(TalkToNPC, "joko"))]);
        // The lambda reads the field at each call, so moving _now also reaches a course that is
        // already open.
        course.Game.Host.Calendar.Source = () => _now;
        // Created inactive so that config and pool are set before the manager is switched on.
        // StartNew comes after that, when there is a pool to draw from.
        SceneObject home = course.Game.Host.World.Create("Dailies", scene: course.Game.Host.World.Persistent, active: false);
        dailies = home.Add<DailyQuestManager>();
        dailies.config = new DailyQuestConfig();
        dailies.dailyQuestPool = new DailyQuestPoolSO
        {
            entries = [.. Enumerable.Range(0, 7).Select(number => new DailyQuestEntry { quest = Quest("D" + number, QuestType.Daily, Step(TalkToNPC, "D" + number)) })],
        };
        home.SetActive(true);
        course.Game.StartNew(1);
        return course;
    }
}
