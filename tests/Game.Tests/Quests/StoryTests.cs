/*
 * Plays the quests of the story, some of the day and some of the page in a whole game, and fails
 * with the place, the step and the kite when one doesn't end in its time. A test builds a
 * FollowedKite, brings it to a chapter with Begin and lets Go play until a condition holds. Two of
 * the theories walk through the kinds of Trouble in turn and let Come bring each into the running
 * game; a third uses Come only to reload. What counts as the middle of something stands in
 * s_underWay, whose order has to be that of play.
 */
using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Animals;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.Fighting;
using Corvane.Game.Quests.Gate;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Signs;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.Washing;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI.Menus;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>
/// The trait lets a run of the tests pick or leave out the whole class, which plays entire chapters
/// and gives single waits limits of up to 900 seconds.
/// </summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class StoryTests
{
    /// <summary>From the bus on, by nothing but the kite, the interact key and fists.</summary>
    [Fact]
    public void The_first_chapter_can_be_played_to_its_end()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        // All five are played in one game, so each chapter starts from what the one before it left
        // behind. Nothing is completed by command here, as Begin would do it, and the ids must
        // therefore stand in the order of the story.
        foreach (string quest in (string[])["M01", "M02", "M03", "M04", "M05"])
        {
            // The message is put together even when the quest has ended, so whatever it reads has
            // to bear a missing objective or scene; that is what the ?. are for.
            Assert.True(wanderer.Go(() => wanderer.Quests.IsQuestCompleted(quest), 600.0), $"{quest} doesn't end: "
                + string.Join(", ", wanderer.Quests.GetActiveQuests().Select(active => active.questId + " " + active.GetCurrentObjective(0)?.objectiveId))
                + $"; he stands at {wanderer.Player.Transform.Position} in {wanderer.Game.Registry.CurrentScene?.sceneName}, the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m");
        }
    }

    /// <summary>At each step something else comes between: a night, a week, a defeat, a journey, a talk broken off, another evening with the saved game.</summary>
    [Theory]
    [InlineData("M01", "M05", 0)]
    [InlineData("M01", "M05", 3)]
    [InlineData("M06", "M06", 0)]
    [InlineData("M06", "M06", 3)]
    [InlineData("M07", "M07", 1)]
    public void The_story_goes_on_whatever_comes_between(string from, string to, int first)
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        Begin(wanderer, from);
        OpenGame game = wanderer.Game;
        TimeManager clock = game.The<TimeManager>();
        string step = "";
        var way = new List<string>();
        // The turn picks the trouble, and first only shifts where the row begins: with 3 the steps
        // meet Defeat, Journey, Interruption, Reload and so on. Two rows for the same chapters
        // thus bring different troubles to the same step.
        for (int turn = first; !wanderer.Quests.IsQuestCompleted(to); turn++)
        {
            // Waits for a step other than the last one, so a trouble that leaves him at the same
            // step has to be overcome before the loop goes on. In the first round it waits for a
            // main quest to be there at all.
            Assert.True(wanderer.Go(() => Now() != step, 900.0), $"{step} doesn't end; he stands at {wanderer.Player.Transform.Position} in {game.Registry.CurrentScene?.sceneName}, "
                + $"the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m, it is {clock.CurrentTime}. Before: {string.Join(", ", way)}");
            step = Now();
            // Between two chapters no main quest is active and there is nothing to disturb. The
            // turn still goes up, so such a pause uses up one kind of trouble.
            if (step.Length == 0)
            {
                continue;
            }

            // A new step may bring a change of scene that starts a little later. It gets 3 seconds
            // to begin, and none beginning is fine, so the result isn't looked at; then the load
            // has to be over before trouble comes.
            wanderer.Go(() => game.Registry.IsLoading, 3.0);
            game.Until(() => !game.Registry.IsLoading);
            // Noted before the trouble comes, so that a failure in the next round names the one
            // that led to it as the last of the list.
            way.Add($"{step} {(Trouble)(turn % 6)}");
            Come(wanderer, (Trouble)(turn % 6));
        }

        // Only main quests count, or a daily or side quest would pass for a step. An active quest
        // without a current objective still gives its id, "M01 " for example, and so is a step of
        // its own that gets its trouble.
        string Now() => wanderer.Quests.GetActiveQuests().FirstOrDefault(quest => quest.questType == QuestType.Main) is { } quest
            ? $"{quest.questId} {quest.GetCurrentObjective(clock.CurrentTimeOfDay)?.objectiveId}" : "";
    }

    /// <summary>The same in the middle of things: with full hands, in a match, before a half-washed wall.</summary>
    [Theory]
    [InlineData("M01", 0)]
    [InlineData("M02", 1)]
    [InlineData("M03", 2)]
    [InlineData("M04", 3)]
    [InlineData("M05", 3)]
    [InlineData("M06", 5)]
    [InlineData("M07", 0)]
    [InlineData("M08", 0)]
    [InlineData("M08", 3)]
    [InlineData("M09", 1)]
    [InlineData("M09", 4)]
    [InlineData("M10", 2)]
    [InlineData("M11", 5)]
    public void What_is_under_way_can_be_broken_off(string questId, int first)
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        Begin(wanderer, questId);
        var way = new List<string>();
        int turn = first;
        // The moments of this quest are awaited one after the other as the table lists them. One
        // listed before another that comes earlier in play would let the earlier one go by unseen.
        foreach ((string _, string what, Predicate<FollowedKite> isUnderWay) in s_underWay.Where(moment => moment.Quest == questId))
        {
            string step = "";
            // Each moment is broken off up to twice, with two kinds of trouble. M01 with first 0
            // gives the orange Reload and Night, the glass Week and Defeat, the dog Journey and
            // Interruption, as long as each moment comes back.
            for (int times = 0; times < 2; times++)
            {
                // Whoever waited for something that is over would run past all that comes after it.
                Assert.True(wanderer.Go(() => isUnderWay(wanderer) || (times > 0 && wanderer.Quests.GetQuest(questId)?.GetObjective(step) is not { isCompleted: false }), 600.0) || times > 0,
                    $"{what} never comes; {Where(wanderer)}. Before: {string.Join(", ", way)}");
                // This can only be so the second time, since the first must come or the test
                // fails. Either the step was finished in spite of the trouble, or the quest is
                // gone, or the time ran out; then the next moment has its turn, and the turn isn't
                // raised.
                if (!isUnderWay(wanderer))
                {
                    break;
                }

                // The step that is next while the moment lasts. The second wait asks whether it is
                // completed, to know that the moment needn't come again.
                step = wanderer.Quests.GetQuest(questId)?.GetCurrentObjective(wanderer.Game.The<TimeManager>().CurrentTimeOfDay)?.objectiveId ?? "";
                // Counted on across the moments, not begun anew for each, so that a quest with
                // three moments can meet all six kinds.
                var trouble = (Trouble)(turn++ % 6);
                way.Add($"{what} {trouble}");
                Come(wanderer, trouble);
                // Journey and Reload change the scene, and a defeat may do so too. The next look
                // at the moment should fall into a loaded scene, not into the one that is being
                // left.
                wanderer.Go(() => wanderer.Game.Registry.IsLoading, 3.0);
                wanderer.Game.Until(() => !wanderer.Game.Registry.IsLoading);
            }
        }

        // A second moment that stays away is let pass above, so this is what proves that the quest
        // has survived all its interruptions.
        Assert.True(wanderer.Go(() => wanderer.Quests.IsQuestCompleted(questId), 900.0), $"{questId} doesn't end; {Where(wanderer)}. Before: {string.Join(", ", way)}");
    }

    /// <summary>Games that were left when the quests had fewer steps.</summary>
    [Theory]
    [InlineData("M01", "bus butini intan")]
    [InlineData("M02", "bondan")]
    [InlineData("M02", "bondan guards")]
    [InlineData("M03", "busari clapper")]
    [InlineData("M04", "joko wall")]
    [InlineData("M05", "joko soap buckets")]
    public void A_game_from_before_a_quest_had_new_steps_can_be_finished(string questId, string done)
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        Begin(wanderer, questId);
        // The ids in done are parted by single spaces, and each must name a step of the quest as
        // it is now, or the ! gives a null reference here.
        foreach (string step in done.Split(' '))
        {
            // Not in order: the steps that came in between weren't there.
            wanderer.Quests.GetQuest(questId)!.GetObjective(step)!.Restore(0, true);
        }

        // Through the main menu and back, so that the uneven marks have to come through a load
        // before he plays on.
        Come(wanderer, Trouble.Reload);
        // The quest is looked up again by its id for each step, not held from before the load, so
        // that the marks are read from what the game has now.
        Assert.All(done.Split(' '), step => Assert.True(wanderer.Quests.GetQuest(questId)!.GetObjective(step)!.isCompleted));
        Assert.True(wanderer.Go(() => wanderer.Quests.IsQuestCompleted(questId), 900.0), $"{questId} doesn't end; {Where(wanderer)}");
    }

    /// <summary>
    /// Within a quest the order is that of play, because the test waits for one after the other. Go
    /// asks a predicate again and again, so it may only look and change nothing; a thing that isn't
    /// in the world gives null, which fails the pattern and means not yet. The cash box, for
    /// example, counts only while "share" is the next step and Left is above 0 and below 120. The
    /// middle name serves the messages alone.
    /// </summary>
    private static readonly (string Quest, string What, Predicate<FollowedKite> IsUnderWay)[] s_underWay =
    [
        ("M01", "an orange", game => StepOf(game, "M01", "orange") is { current: 1 }),
        ("M01", "a glass", game => StepOf(game, "M01", "serve") != null && game.Game.Service<Hands>().Thing.Length > 0),
        ("M01", "the dog", game => StepOf(game, "M01", "fifty") != null && game.Host.World.Find<Dog>() is { Follows: false }),
        ("M02", "a ticket", game => game.Host.World.Find<TicketCheck>() is { InHand.Length: > 0 }),
        ("M02", "a lesson", game => StepOf(game, "M02", "guards") is { } && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M02", "the cash box", game => game.Host.World.Find<CashBox>() is { Left: < 120 and > 0 } && StepOf(game, "M02", "share") != null),
        ("M03", "a ladle", game => game.Game.Service<Hands>().Thing == "ladle"),
        ("M03", "the break", game => StepOf(game, "M03", "tag") is { current: >= 2 }),
        ("M04", "practice", game => game.Host.World.Find<Practice>() is { IsPlaying: true, Signs: > 1 }),
        ("M04", "tempeh", game => game.Game.Service<Hands>().Thing == "tempeh"),
        ("M04", "a match", game => game.Game.Service<SparringController>().State == SparringState.Active),
        ("M04", "clapping", game => game.Host.World.Find<DialogueScreen>() is { WantsPress: true }),
        ("M05", "badminton", game => game.Host.World.Find<Rally>() is { IsPlaying: true }),
        ("M05", "a bucket", game => game.Host.World.Find<WaterPump>() is { Bucket.IsCarried: true }),
        ("M05", "the wall", game => StepOf(game, "M05", "wash") != null && IsWorking(game, 0.4f)),
        ("M05", "the suds", game => StepOf(game, "M05", "rinse") != null && IsWorking(game, 0.2f)),
        ("M05", "the red", game => StepOf(game, "M05", "bimo") != null && IsWorking(game, 0.2f)),
        ("M05", "steps behind him", game => game.Host.World.Find<SilentFollowers>() is { AreThere: true }),
        ("M06", "the counter", game => game.Host.World.Find<Lookout>() is { IsNear: true }),
        ("M06", "a bowl", game => StepOf(game, "M06", "lunch") != null && game.Game.Service<Hands>().Thing.Length > 0),
        ("M06", "the till", game => game.Host.World.Find<CashierMiniGameUI>() is { Shift.Served: > 0 }),
        ("M06", "a toothbrush", game => game.Game.Service<Hands>().Thing == "toothbrush"),
        ("M06", "coins", game => StepOf(game, "M06", "coins") is { current: 1 }),
        ("M06", "soup", game => game.Game.Service<Hands>().IsCarryingFull),
        ("M06", "the washed bowl", game => StepOf(game, "M06", "washed") != null),
        ("M07", "dogs", game => StepOf(game, "M07", "dogs") is { current: > 4 }),
        ("M07", "the square", game => StepOf(game, "M07", "gangfight") is { current: 1 }),
        ("M07", "the rails", game => game.Host.World.Find<RunsAhead>() is { Stop: 2 }),
        ("M07", "Anton", game => StepOf(game, "M07", "anton") != null && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M07", "bowls", game => StepOf(game, "M07", "ladle") is { current: 4 }),
        ("M08", "shopping", game => game.Host.World.Find<RunsAhead>() is { Stop: 2 }),
        ("M08", "a member", game => StepOf(game, "M08", "quorum") is { current: 1 }),
        ("M08", "a glass of tea", game => StepOf(game, "M08", "glass") != null && game.Game.Service<Hands>().IsCarryingFull),
        ("M08", "the vote", game => StepOf(game, "M08", "vote") != null && game.Host.World.Find<Practice>() is { IsPlaying: true, Signs: > 1 }),
        ("M08", "the brawl", game => StepOf(game, "M08", "tea") is { current: > 0 } && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M08", "Yoga", game => StepOf(game, "M08", "yoga") != null && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M08", "Laras' match", game => game.Game.Service<SparringController>().State == SparringState.Active),
        ("M09", "price tags", game => StepOf(game, "M09", "tags") is { current: 2 }),
        ("M09", "a dog on the paper", game => StepOf(game, "M09", "paper") != null && game.Host.World.Find<Pack>() != null),
        ("M09", "page two", game => StepOf(game, "M09", "light") != null && IsWorking(game, 0.4f)),
        ("M09", "the alley", game => StepOf(game, "M09", "morning_shift") is { current: 1 }),
        ("M09", "the queue", game => StepOf(game, "M09", "wages") != null && game.Host.World.Find<Payday>() != null),
        ("M09", "Kevin", game => StepOf(game, "M09", "kevin") != null && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M10", "the thief", game => game.Host.World.Find<RidesAhead>() is { Stop: 2 }),
        ("M10", "something that he has lost", game => game.Host.World.Find<LosesLunch>() is { Rolling: not null }),
        ("M10", "the lamp", game => StepOf(game, "M10", "torch") != null && IsWorking(game, 0.3f)),
        ("M10", "a mirror in the road", game => game.Host.World.Find<LosesParts>() is { Part: not null }),
        ("M10", "the tail light", game => StepOf(game, "M10", "ride") != null && game.Host.World.Find<RidesAhead>() is { Stop: 2 }),
        ("M10", "Rizky", game => StepOf(game, "M10", "rizky") != null && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
        ("M11", "faces", game => StepOf(game, "M11", "faces") is { current: 2 }),
        ("M11", "an evening that is over", game => game.Host.World.Find<PastEvening>() != null),
        ("M11", "the bench", game => StepOf(game, "M11", "crown") != null && game.Game.Service<ICombatModeService>().IsCombatModeEnabled),
    ];

    /// <summary>A step while it is the next one.</summary>
    private static QuestObjective? StepOf(FollowedKite wanderer, string questId, string step) =>
        wanderer.Quests.GetQuest(questId) is { status: QuestStatus.Active } quest && quest.GetCurrentObjective(wanderer.Game.The<TimeManager>().CurrentTimeOfDay) is { } next && next.objectiveId == step ? next : null;

    /// <summary>
    /// True when any one of the works in the world is being worked on and is further than share.
    /// The bound itself isn't enough: with 0.4 a share of exactly 0.4 is still too little.
    /// </summary>
    private static bool IsWorking(FollowedKite wanderer, float share)
    {
        // FindAll fills a list that is handed to it, and with no such work in the world the list
        // stays empty and the answer is false.
        var works = new List<Scrubbing>();
        wanderer.Host.World.FindAll(works);
        return works.Exists(work => work.IsWorking && work.Share > share);
    }

    /// <summary>
    /// Tells for a failure message all that can hold him up: the step, the place, what he carries,
    /// who holds him, the kite and the hour. It is called even when the assertion passes, so it has
    /// to work after the end of a quest too.
    /// </summary>
    private static string Where(FollowedKite wanderer) => $"he is at {string.Join(", ", wanderer.Quests.GetActiveQuests().Select(quest => $"{quest.questId} {quest.GetCurrentObjective(wanderer.Game.The<TimeManager>().CurrentTimeOfDay)?.objectiveId}"))} "
        + $"and stands at {wanderer.Player.Transform.Position} in {wanderer.Game.Registry.CurrentScene?.sceneName}, with '{wanderer.Game.Service<Hands>().Thing}' in his hands and held by '{wanderer.Player.HeldBy}', the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m, it is {wanderer.Game.The<TimeManager>().CurrentTime}";

    /// <summary>
    /// Completes the chapters before questId by command, without playing them. For "M03" these are
    /// M01 and M02; for "M01" the loop doesn't run. The id must be M with two digits, since the
    /// loop ends only when its own count spells the same.
    /// </summary>
    private static void Begin(FollowedKite wanderer, string questId)
    {
        for (int quest = 1; $"M{quest:00}" != questId; quest++)
        {
            wanderer.Quests.CompleteQuestById($"M{quest:00}");

            // After some of them it is quiet for a while.
            wanderer.Go(() => wanderer.Quests.IsQuestActive($"M{quest + 1:00}"), 40.0);
        }
    }

    /// <summary>
    /// Brings one trouble into the running game and doesn't wait for all that follows from it. A
    /// caller that wants to look at the game right afterwards first lets a load begin and end.
    /// </summary>
    private static void Come(FollowedKite wanderer, Trouble trouble)
    {
        OpenGame game = wanderer.Game;
        TimeManager clock = game.The<TimeManager>();
        switch (trouble)
        {
            case Trouble.Reload:
                game.Registry.ReturnToMainMenu();
                // Both are needed: the menu has to be there and its load over before the way back
                // into the street can begin.
                game.Until(() => game.Host.World.Find<MainMenuUI>() != null && !game.Registry.IsLoading);
                game.InTheStreet();
                break;
            case Trouble.Night:
                // Only the hour changes, the day stays; so steps with a time of day are hit
                // without a day going by.
                clock.SetTimeAndDay(23f, clock.CurrentDay);
                break;
            case Trouble.Week:
                // The other way round: the same hour, seven days later.
                clock.SetTimeAndDay(clock.CurrentTime, clock.CurrentDay + 7);
                break;
            case Trouble.Defeat:
                // So much damage that it is meant to fell him at once, and unblockable, so that a
                // raised guard doesn't turn the defeat into a parried blow.
                wanderer.Player.Get<PlayerStats>()!.TakeDamage(new HitData { DamageAmount = 9999f, IsUnblockable = true, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" });
                break;
            case Trouble.Journey:
                game.Registry.SwitchScene(game.Registry.GetSceneData("House")!, 0, true, true, null);
                break;
            case Trouble.Interruption:
                // There has to be a talk before one can be broken off, so he plays on for up to 40
                // seconds until one runs. If none comes that is no failure; whatever controllers
                // are found are stopped all the same.
                wanderer.Go(() => game.Service<DialogueNotices>().Running != null, 40.0);
                var talks = new List<DialogueTreeController>();
                game.Host.World.FindAll(talks);
                talks.ForEach(static talk => talk.Stop(false));
                break;
        }
    }

    /// <summary>
    /// The order counts: the tests cast turn % 6 to it, and the numbers in their InlineData are
    /// places in this row, 3 being Defeat. A new member needs the 6 changed in both tests, and one
    /// put in between shifts what every row meets.
    /// </summary>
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
        // Switched off before the quests are put in by hand, so that this test alone decides which
        // ones there are.
        dailies.Enabled = false;

        // They come to whoever has fought for five levels.
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        foreach (string id in (string[])["D01", "D11", "D03"])
        {
            // Made from the definition in the pool as the game has it, so an id that is no longer
            // there fails at the ! and not later in play.
            RuntimeQuest quest = RuntimeQuest.FromDefinition(dailies.dailyQuestPool!.Find(id)!, wanderer.Host.Texts);
            quest.status = QuestStatus.Active;
            // The quest is registered already active, and before it is tracked, because
            // SetTrackedQuest gets nothing but the id. The wait below then watches this very
            // object, so the game has to complete the instance it was given.
            wanderer.Quests.RegisterDailyQuest(quest);
            wanderer.Quests.SetTrackedQuest(id);
            // Three against one isn't always won at the first try.
            Assert.True(wanderer.Go(() => quest.status == QuestStatus.Completed, 900.0), $"{id} doesn't end; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}");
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
        // Five chapters are completed by command, each followed by up to 10 seconds for the next
        // to become active. That wait isn't asserted: a next chapter that is late doesn't matter
        // here.
        for (int quest = 1; quest <= 5; quest++)
        {
            // Their people are free then.
            wanderer.Quests.CompleteQuestById($"M0{quest}");
            wanderer.Go(() => wanderer.Quests.IsQuestActive($"M0{quest + 1}"), 10.0);
        }

        wanderer.Game.Service<SaveSystemManager>().SetGameFlag("horse", true);
        foreach (string id in (string[])["S02", "S03", "S08", "S10"])
        {
            wanderer.Quests.StartQuest(id);
            wanderer.Quests.SetTrackedQuest(id);
            // The step for which the clock was last set. Without it the hour would be put back at
            // each look, and time would stand still for the whole step.
            string? begun = "";
            Assert.True(wanderer.Go(() =>
            {
                QuestObjective? step = wanderer.Quests.GetQuest(id)!.GetCurrentObjective(clock.CurrentTimeOfDay);
                // Following the kite leads into the shop but buys nothing, so the purchase is
                // reported as soon as he is in the scene that the step names.
                if (step is { type: ObjectiveType.PurchaseItem } && wanderer.Game.Registry.CurrentScene?.sceneName == step.locationName)
                {
                    wanderer.Quests.OnItemPurchased(step.targetType);
                }

                if (step?.objectiveId != begun)
                {
                    begun = step?.objectiveId;
                    // Puts the clock into the hours that the step asks for, so that he needn't
                    // wait for them: 9 for the morning, 17.5 for the evening, and 13 for any other
                    // step or none.
                    clock.SetTime(step?.timeRequirement switch { QuestSO.QuestTimeRequirement.Morning => 9f, QuestSO.QuestTimeRequirement.Evening => 17.5f, _ => 13f });
                }

                // Asked last, so that a purchase reported just above can end the quest within the
                // same look.
                return wanderer.Quests.IsQuestCompleted(id);
            }, 500.0), $"{id} doesn't end at {wanderer.Quests.GetQuest(id)!.GetCurrentObjective(clock.CurrentTimeOfDay)?.objectiveId}; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}");
        }
    }
}
