/*
 * Reports game events to the quest system and checks which steps, quests, rewards and saved states
 * come of them. Most tests build small quests with Quest and Step, open a QuestCourse on them,
 * report events through its trackers or its quest manager, and then read ProgressOf, Ended, the
 * gold or the active quests. The table s_events pairs a kind of step with the call that reports
 * it; the test of single events and both random runs draw on it. The courses of one test write to
 * the same temporary folder, so a later course can load what an earlier one saved.
 */
using Corvane.Engine.Localisation;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Tests.Save;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Play;
using static Corvane.Game.Quests.ObjectiveType;
using static Corvane.Game.Tests.Quests.QuestCourse;

namespace Corvane.Game.Tests.Quests;

public sealed class QuestTests : IDisposable
{
    /// <summary>
    /// The test runner makes a new instance of this class for each test case, so no case finds the
    /// saved games of another.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-quests-").FullName;

    /// <summary>Every event that the game reports, with the kind of step that waits for it.</summary>
    private static readonly Dictionary<ObjectiveType, Action<QuestCourse, string>> s_events = new()
    {
        [KillEnemies] = (course, who) => course.Kills.OnEnemyKilled(who),
        [TalkToNPC] = (course, who) => course.Talks.OnNPCDialogue(who),
        [CollectItems] = (course, what) => course.Items.OnItemCollected(what),
        [GiftNPC] = (course, who) => course.Gifts.OnGiftGiven(who, "noodle"),
        [RaiseRelationship] = (course, who) => course.Friendships.OnRelationshipChanged(who, 60),
        [FindHiddenObject] = (course, what) => course.Hidden.OnHiddenObjectFound(what),
        [SurviveTime] = (course, who) =>
        {
            // A survival is reported by step id and quest id, not by a target, so it goes to each
            // active quest under the id that Step builds: the kind followed by the target, for
            // instance SurviveTimebimo.
            foreach (RuntimeQuest quest in course.Quests.GetActiveQuests())
            {
                course.Survivals.OnSurvivalComplete("SurviveTime" + who, quest.questId);
            }
        },
        [EscortNPC] = (course, who) => course.Escorts.OnEscortCompleted(who),
        [ProtectNPC] = (course, who) => course.Escorts.OnEscortCompleted(who),
        [PurchaseItem] = (course, what) => course.Quests.OnItemPurchased(what),
        [RecruitAlly] = (course, who) => course.Quests.OnAllyRecruited(who),
        [ReachRelationshipStage] = (course, who) => course.Quests.OnRelationshipStageReached(who, 2),
        [WatchCutscene] = (course, what) => course.Quests.OnCutsceneWatched(what),
        [WinBrawl] = (course, _) => course.Brawls.OnBrawlWon(),
        [CompleteExam] = (course, _) => course.Exams.OnExamCompleted(ExamGrade.C),
        [WinRunningRace] = (course, _) => course.Quests.OnRunningRaceWon(),
        [WinBoxing] = (course, _) => course.Quests.OnBoxingWon(),
        [WinBoxingTournament] = (course, _) => course.Quests.OnBoxingTournamentWon(),
        [WinMusic] = (course, _) => course.Quests.OnMusicWon(),
        [WinSparring] = (course, _) => course.Quests.OnSparringWon(),
        [CompleteJob] = (course, _) => course.Quests.OnCashierShiftWon(),
        [WinGangFight] = (course, _) => course.Quests.OnGangFightWon(),
    };

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void After_a_quest_with_somebody_else_the_player_is_whom_he_has_chosen()
    {
        // One talk with sinta is the whole quest, so a single event later ends it and lifts its
        // demand for bimo.
        QuestSO lent = Quest("lent", QuestType.Main, Step(TalkToNPC, "sinta"));
        (lent.requiredCharacter, lent.requiresCharacterEverywhere) = (new CharacterBaseStats { characterId = "bimo" }, true);
        using var course = new QuestCourse(_folder, [lent]);
        CharacterManager characters = course.Game.Characters;
        // The second available character is maya, as the last check shows; the quest's demand has
        // to win over this choice without erasing it.
        characters.SetPlayerSelectedCharacter(characters.GetAvailableCharacters()[1]);
        Assert.Equal("bimo", characters.GetActiveCharacter(SpawnArea.CITY)!.characterId);
        // This ends the quest, and nothing sets the selected character again: maya can only come
        // back because the choice was kept.
        course.Talks.OnNPCDialogue("sinta");
        Assert.Equal("maya", characters.GetActiveCharacter(SpawnArea.CITY)!.characterId);
    }

    /// <summary>The map brings him to school as well as the motorcycle that waits for him at the harbour.</summary>
    [Fact]
    public void Whoever_has_come_by_himself_needs_no_lift()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.CompleteQuests("M01", "M02", "M03");
        game.The<TimeManager>().SetTime(13f);
        QuestManager quests = game.Service<QuestManager>();
        quests.StartQuest("M04");
        // Everything up to the way back is ticked off by id, so that "back" is the step that is
        // left to watch.
        Array.ForEach(["joko", "parking", "lift", "bimo"], step => quests.SetObjectiveCompleted("M04", step));
        QuestObjective back = quests.GetQuest("M04")!.GetObjective("back")!;
        // Without this check the test would also pass if the step had been finished before the
        // school was loaded.
        Assert.False(back.isCompleted);
        game.Registry.LoadScene("Front_School");
        // Loading runs on over several frames, so the step may only be judged once the scene is
        // there and the game can be played.
        game.Until(() => !game.Registry.IsLoading && game.IsPlayable);
        Assert.True(back.isCompleted);
    }

    [Fact]
    public void Nobody_meets_himself_in_the_story()
    {
        QuestSO first = Quest("first", QuestType.Main, Step(TalkToNPC, "sinta")), meeting = Quest("meeting", QuestType.Main, Step(TalkToNPC, "maya"));
        first.nextQuestId = "meeting";
        // The second quest puts maya herself into the town, which is what must push her out of the
        // player's role.
        meeting.additionalSpawns = [new AdditionalQuestSpawn { person = "maya" }];
        using var course = new QuestCourse(_folder, [first, meeting]);
        CharacterManager characters = course.Game.Characters;
        characters.SetPlayerSelectedCharacter(characters.GetAvailableCharacters()[1]);
        characters.SetCurrentCharacter(characters.GetAvailableCharacters()[1]);
        // A function and not a variable, because the answer has to be asked for again after each
        // talk.
        string Played() => characters.GetActiveCharacter(SpawnArea.CITY)!.characterId;
        Assert.Equal("maya", Played());
        // Ends the first quest and starts "meeting" through nextQuestId. From here maya stands in
        // the street as somebody to talk to, so arga is played instead.
        course.Talks.OnNPCDialogue("sinta");
        Assert.Equal("arga", Played());
        // Ends the meeting too; with her spawn no longer needed the player is maya again, as he
        // had chosen.
        course.Talks.OnNPCDialogue("maya");
        Assert.Equal("maya", Played());
    }

    [Fact]
    public void Each_event_ends_the_step_that_waits_for_it_and_no_other()
    {
        // One quest holds a step for each kind in the table, all for bimo and without
        // prerequisites, so that they wait at the same time and an event that reaches too far
        // would show.
        using var course = new QuestCourse(_folder, [Quest("all", QuestType.Main, [.. s_events.Keys.Select(type => Step(type, "bimo"))])]);
        // Taken while the quest is active, and still read after the last report has ended it.
        RuntimeQuest quest = course.Quests.GetQuest("all")!;
        foreach ((ObjectiveType type, Action<QuestCourse, string> report) in s_events)
        {
            // Only for these kinds is a wrong name tried first. Others, such as WinBrawl, report
            // no name at all, so the same trial would finish their step.
            if (type is KillEnemies or TalkToNPC or CollectItems or GiftNPC or FindHiddenObject or PurchaseItem or WatchCutscene)
            {
                report(course, "somebody else");
                Assert.False(quest.GetObjective(type + "bimo")!.isCompleted, $"{type} counts what isn't meant");
            }

            // EscortNPC and ProtectNPC are reported by the same call with the same name. Comparing
            // the counts demands that one call ends one step; as the steps were made in the order
            // of the table, the first call has to take the escort and the second the protection.
            int before = quest.objectives.Count(step => step.isCompleted);
            report(course, "bimo");
            Assert.True(quest.GetObjective(type + "bimo")!.isCompleted, $"{type} is not done");
            Assert.Equal(before + 1, quest.objectives.Count(step => step.isCompleted));
        }

        // The quest may end once, with its last step, and not again through any of the reports
        // before.
        Assert.Equal(["all"], course.Ended);
    }

    [Fact]
    public void Steps_wait_for_each_other_and_for_their_time_of_day()
    {
        // Prerequisites are given as step ids, which Step puts together from kind and target. This
        // talk opens only after both strays have been beaten.
        ObjectiveConfig late = Step(TalkToNPC, "intan", 1, "KillEnemiesTheStrays");
        late.overrideTimeRequirement = true;
        late.timeRequirementOverride = QuestSO.QuestTimeRequirement.Evening;
        QuestSO next = Quest("second", QuestType.Main, Step(TalkToNPC, "joko"));
        QuestSO first = Quest("first", QuestType.Main, Step(TalkToNPC, "bondan"), Step(KillEnemies, "TheStrays", 2, "TalkToNPCbondan"), late);
        first.nextQuestId = "second";
        using var course = new QuestCourse(_folder, [first, next]);
        course.Game.Clock.SetTime(9f);
        // Comes too early: the fight is still locked behind the talk with bondan, so this blow is
        // lost and not saved up for later.
        course.Kills.OnEnemyKilled("TheStrays");
        Assert.Equal("0/1 0/2 0/1", course.ProgressOf("first"));
        course.Talks.OnNPCDialogue("bondan");
        course.Kills.OnEnemyKilled("TheStrays");
        // A kill may name the quest that it belongs to. One that names another quest doesn't count
        // here, so two blows bring 1/2; the earlier one named none and counted.
        course.Kills.OnEnemyKilled("TheStrays", "another quest");
        Assert.Equal("done 1/2 0/1", course.ProgressOf("first"));
        course.Kills.OnEnemyKilled("TheStrays", "first");
        // The strays are beaten and the step is open, but it is nine in the morning and the step
        // asks for the evening, so the talk is lost.
        course.Talks.OnNPCDialogue("intan");
        Assert.Equal("done done 0/1", course.ProgressOf("first"));
        // The gate text exists only while the hour holds the step back: there is one at nine and
        // none at eighteen.
        Assert.NotNull(course.Quests.GetTimeRequirementGateText(course.Quests.GetPriorityActiveQuest()));
        course.Game.Clock.SetTime(18f);
        Assert.Null(course.Quests.GetTimeRequirementGateText(course.Quests.GetPriorityActiveQuest()));
        course.Talks.OnNPCDialogue("intan");
        Assert.Equal(["first"], course.Ended);
        Assert.Equal("0/1", course.ProgressOf("second"));
        // A quest made by Quest pays ten. The first is paid, and the second has begun but not
        // ended.
        Assert.Equal(10, course.Game.Money.Gold);
    }

    [Fact]
    public void One_blow_ends_two_quests_and_pays_both()
    {
        // All four wait for the same enemy, so a blow that also reached the quests it has just
        // started would end those as well.
        QuestSO[] story = [Quest("one", QuestType.Main, Step(KillEnemies, "Bondan")), Quest("two", QuestType.Main, Step(KillEnemies, "Bondan")),
            Quest("after one", QuestType.Main, Step(KillEnemies, "Bondan")), Quest("after two", QuestType.Main, Step(KillEnemies, "Bondan"))];
        story[0].nextQuestId = "after one";
        story[1].nextQuestId = "after two";
        using var course = new QuestCourse(_folder, story);
        // "one" runs from the start as the first of the story. "two" has to be started by hand, so
        // that two main quests are open together.
        course.Quests.StartQuest("two");
        course.Kills.OnEnemyKilled("Bondan");
        Assert.Equal(["one", "two"], course.Ended);
        // Both successors must be active and untouched. This fails if a quest is skipped because
        // the active ones change while the blow is being handed round.
        Assert.Equal(["after one", "after two"], course.Quests.GetActiveQuests().Select(quest => quest.questId));
        Assert.Equal(20, course.Game.Money.Gold);
    }

    [Fact]
    public void A_side_quest_that_failed_is_offered_again_but_one_that_is_done_never()
    {
        QuestSO side = Quest("side", QuestType.Side, Step(ProtectNPC, "laras"));
        // This one has three steps and "last" has one. Their lengths decide how many are offered
        // on one day further down, so adding or dropping steps changes those checks.
        QuestSO follower = Quest("follower", QuestType.Side, Step(TalkToNPC, "laras"), Step(TalkToNPC, "intan"), Step(TalkToNPC, "joko"));
        QuestSO last = Quest("last", QuestType.Side, Step(TalkToNPC, "laras"));
        follower.unlockAfterQuestId = last.unlockAfterQuestId = "side";
        using var course = new QuestCourse(_folder, [Quest("story", QuestType.Main, Step(TalkToNPC, "joko"))], side, follower, last);
        course.Quests.StartQuestsForArea(SpawnArea.CITY);
        // The two others stay hidden, as they are unlocked only after "side" is done.
        Assert.Equal(["side"], course.Quests.GetAvailableQuests().Select(quest => quest.questId));
        course.Quests.StartSideQuest("side");
        // Losing the person under protection fails the whole quest: it counts as one defeat and
        // moves the quest to the failed ones.
        course.Escorts.OnEscortFailed("laras");
        Assert.Equal(1, course.Defeats);
        Assert.Single(course.Quests.GetFailedQuests());
        // A failed side quest isn't taken up again by itself; the area has to offer it before it
        // can be started a second time.
        course.Quests.StartQuestsForArea(SpawnArea.CITY);
        course.Quests.StartSideQuest("side");
        course.Escorts.OnEscortCompleted("laras");
        Assert.True(course.Quests.IsQuestCompleted("side"));
        // Success also takes the quest off the list of failed ones, so it can't be offered as a
        // failure later.
        Assert.Empty(course.Quests.GetFailedQuests());

        // What is new comes one a day, but a short one leaves room for another.
        course.Quests.StartQuestsForArea(SpawnArea.CITY);
        Assert.Equal(["follower"], course.Quests.GetAvailableQuests().Select(quest => quest.questId));
        // The second day brings "last" as well, while "follower", which nobody has accepted, stays
        // on offer.
        course.Game.Clock.SetTimeAndDay(8f, 2);
        course.Quests.StartQuestsForArea(SpawnArea.CITY);
        Assert.Equal(["follower", "last"], course.Quests.GetAvailableQuests().Select(quest => quest.questId));
        // Starting a quest that is done must do nothing. The gold stays at ten: the failed attempt
        // paid nothing and the success paid once.
        course.Quests.StartSideQuest("side");
        Assert.False(course.Quests.IsQuestActive("side"));
        Assert.Equal(10, course.Game.Money.Gold);
    }

    /// <summary>While the story waits for its hour the kite leads to what he has promised, and goes on with that once he has begun it.</summary>
    [Theory]
    [InlineData(false, "story")]
    [InlineData(true, "promise")]
    public void A_promise_fills_the_hours_in_which_the_story_waits(bool hasBegun, string inTheEvening)
    {
        // Its only step is closed until the evening, so at nine the story is active but can't go
        // on.
        ObjectiveConfig late = Step(TalkToNPC, "joko");
        (late.overrideTimeRequirement, late.timeRequirementOverride) = (true, QuestSO.QuestTimeRequirement.Evening);
        using var course = new QuestCourse(_folder, [Quest("story", QuestType.Main, late)], Quest("promise", QuestType.Side, Step(TalkToNPC, "laras"), Step(TalkToNPC, "intan")));
        course.Game.Clock.SetTime(9f);
        // With nothing else to do the waiting story still leads, rather than no quest at all.
        Assert.Equal("story", course.Quests.GetPriorityActiveQuest()?.questId);
        course.Quests.StartQuest("promise");
        Assert.Equal("promise", course.Quests.GetPriorityActiveQuest()?.questId);
        // One of the two steps is enough to count as begun. At eighteen both quests can go on, and
        // only this step decides whether the promise keeps the lead or gives it back to the story.
        if (hasBegun)
        {
            course.Talks.OnNPCDialogue("laras");
        }

        course.Game.Clock.SetTime(18f);
        Assert.Equal(inTheEvening, course.Quests.GetPriorityActiveQuest()?.questId);
        // In both cases the lead falls to the story once the promise is kept.
        course.Quests.CompleteQuestById("promise");
        Assert.Equal("story", course.Quests.GetPriorityActiveQuest()?.questId);
    }

    [Fact]
    public void A_followed_offer_waits_while_three_others_are_promised()
    {
        // "followed" is never started in this test: it is only an offer that the player has chosen
        // to follow. The daily quest is used further down.
        using var course = new QuestCourse(_folder, [Quest("story", QuestType.Main, Step(TalkToNPC, "joko"))],
            [.. new[] { "first", "second", "third", "followed" }.Select(static id => Quest(id, QuestType.Side, Step(TalkToNPC, "laras"))), Quest("daily", QuestType.Daily, Step(TalkToNPC, "laras"))]);
        course.Quests.StartQuestsForArea(SpawnArea.CITY);
        course.Quests.SetTrackedQuest("followed");
        Assert.Equal("followed", course.Quests.GetPriorityActiveQuest()?.questId);
        course.Quests.StartSideQuest("first");
        course.Quests.StartQuest("second");
        course.Quests.StartSideQuest("third");
        // Three side quests are running now. The offer is still there, but it no longer leads.
        Assert.Equal(["followed"], course.Quests.GetAvailableQuests().Select(quest => quest.questId));
        Assert.NotEqual("followed", course.Quests.GetPriorityActiveQuest()?.questId);
        // Two are left, so the offer leads again without being chosen anew: the choice was only
        // set aside.
        course.Quests.CompleteQuestById("second");
        Assert.True(course.Quests.IsQuestCompleted("second"));
        Assert.Equal("followed", course.Quests.GetPriorityActiveQuest()?.questId);

        // Somebody in danger goes before it, and then it is followed again.
        course.Quests.FollowMeanwhile("first");
        Assert.Equal("first", course.Quests.GetPriorityActiveQuest()?.questId);
        course.Quests.CompleteQuestById("first");
        Assert.Equal("followed", course.Quests.GetPriorityActiveQuest()?.questId);
        // The same detour with a daily quest, which this time is ended by the reset and not by
        // completing the quest.
        course.Quests.StartQuest("daily");
        course.Quests.FollowMeanwhile("daily");
        Assert.Equal("daily", course.Quests.GetPriorityActiveQuest()?.questId);
        course.Quests.ResetAllActiveQuestProgress();
        Assert.Equal("followed", course.Quests.GetPriorityActiveQuest()?.questId);
        // A new choice by the player beats the detour: "third" would lead here if SetTrackedQuest
        // left it in place.
        course.Quests.FollowMeanwhile("third");
        course.Quests.SetTrackedQuest("story");
        Assert.Equal("story", course.Quests.GetPriorityActiveQuest()?.questId);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_story_goes_on_after_somebody_under_protection_fell(bool leavesGame)
    {
        // The protection opens only after the talk with joko, so there is a finished step that the
        // failure must not undo.
        QuestSO[] story = [Quest("story", QuestType.Main, Step(TalkToNPC, "joko"), Step(ProtectNPC, "laras", 1, "TalkToNPCjoko"))];
        using (var course = new QuestCourse(_folder, story))
        {
            course.Talks.OnNPCDialogue("joko");
            course.Escorts.OnEscortFailed("laras");
            // The failed quest is no longer active, though it belongs to the story. Something has
            // to bring it back, or the story would stop here.
            Assert.Empty(course.Quests.GetActiveQuests());
            // There are two ways back: a reset within the same game, or saving now, with no quest
            // active, and loading in a new course.
            if (!leavesGame)
            {
                course.Quests.ResetAllActiveQuestProgress();
                Assert.Equal("done 0/1", course.ProgressOf("story"));
                return;
            }

            Assert.True(course.Game.Save(1).IsSaved);
        }

        // The first course has been disposed of by now, so the progress can only come from the
        // folder. The talk stays done, and the protection starts at zero.
        using var later = new QuestCourse(_folder, story);
        Assert.True(later.Game.Load(1));
        Assert.Equal("done 0/1", later.ProgressOf("story"));
    }

    [Fact]
    public void A_saved_game_brings_back_its_own_quests_only()
    {
        QuestSO[] story = [Quest("story", QuestType.Main, Step(KillEnemies, "TheStrays", 5), Step(CollectItems, "brick", 6), Step(WinMusic))];
        // The second step keeps this quest unfinished, so that it is saved as active with one step
        // done.
        QuestSO side = Quest("side", QuestType.Side, Step(WinBoxing), Step(TalkToNPC, "joko"));
        using (var course = new QuestCourse(_folder, story, side))
        {
            course.Kills.OnEnemyKilled("TheStrays");
            course.Items.OnItemCollected("brick", 2);
            course.Quests.OnMusicWon();
            course.Quests.StartSideQuest("side");
            course.Quests.OnBoxingWon();
            Assert.True(course.Game.Save(1).IsSaved);
            // A new game in the same course must begin with an untouched story and without the
            // side quest, whose progress is then an empty text.
            course.Game.StartNew(2);
            Assert.Equal("0/5 0/6 0/1", course.ProgressOf("story"));
            Assert.Equal("", course.ProgressOf("side"));
            course.Quests.StartQuestsForArea(SpawnArea.CITY);
            // The second save differs on purpose: "side" is offered and followed but not begun.
            // None of that may turn up when the first save is loaded.
            course.Quests.SetTrackedQuest("side");
            Assert.True(course.Game.Save(2).IsSaved);
        }

        using var later = new QuestCourse(_folder, story, side);
        // Puts an offer into the running game before loading, to see that loading clears what was
        // there and doesn't merge with it.
        later.Quests.StartQuestsForArea(SpawnArea.CITY);
        Assert.True(later.Game.Load(1));
        Assert.Equal("1/5 2/6 done", later.ProgressOf("story"));
        Assert.Equal("done 0/1", later.ProgressOf("side"));
        // The count has to come back along with the mark that the step is done; otherwise a
        // finished step could read 0/1.
        Assert.Equal("1/1", later.Quests.GetQuest("side")!.objectives[0].GetProgressText(later.Game.Host.Texts));
        Assert.Empty(later.Quests.GetAvailableQuests());
        Assert.False(later.Quests.IsTrackedQuest("side"));
    }

    [Fact]
    public void What_is_worn_already_counts_and_things_are_paid_too()
    {
        // Both costume steps are locked until vera has been spoken to, so what is put on before
        // that can't count at once.
        QuestSO dressed = Quest("dressed", QuestType.Main, Step(TalkToNPC, "vera"), Step(EquipCostume, "batik_shirt", 1, "TalkToNPCvera"), Step(EquipCostume, "gloves", 1, "TalkToNPCvera"));
        using var course = new QuestCourse(_folder, [dressed]);
        InventoryManager things = course.Game.Host.Services.Resolve<InventoryManager>()!;
        // The same thing twice in the list has to be paid as two pieces, as the last check counts.
        dressed.reward!.itemRewards.AddRange([things.Find("egg"), things.Find("egg")]);
        things.AddItem("batik_shirt", 1);
        course.Game.Host.Services.Resolve<SkinManager>()!.Wear((CostumeSO)things.Find("batik_shirt")!);
        Assert.Equal("0/1 0/1 0/1", course.ProgressOf("dressed"));
        // Opening a step looks at what is worn already. Without that the shirt would have to be
        // taken off and put on again.
        course.Talks.OnNPCDialogue("vera");
        Assert.Equal("done done 0/1", course.ProgressOf("dressed"));
        // Owning the gloves isn't enough; the quest ends only when they are put on.
        things.AddItem("gloves", 1);
        Assert.Empty(course.Ended);
        things.EquipItem(things.Find("gloves"));
        Assert.Equal(["dressed"], course.Ended);
        Assert.Equal(2, things.GetOwnedItems().Count(item => item.itemID == "egg"));
    }

    /// <summary>Ten hours of the game's clock with everything going on at once.</summary>
    [Fact]
    public void No_quest_is_lost_or_paid_twice_whatever_happens_in_whatever_order()
    {
        ObjectiveType[] types = [.. s_events.Keys];
        // The fixed seed gives the same course of events on each run, so that a failure can be
        // repeated.
        var chance = new Random(7);
        QuestSO[] story = [.. Enumerable.Range(0, 60).Select(number => Make("story" + number, QuestType.Main))];
        for (int i = 0; i < story.Length - 1; i++)
        {
            story[i].nextQuestId = story[i + 1].questId;
        }

        QuestSO[] beside = [.. Enumerable.Range(0, 60).Select(number => Make("side" + number, QuestType.Side))];
        using var course = new QuestCourse(_folder, story, beside);
        // Steps of a thousandth of an hour make about ten thousand rounds, each with one event and
        // perhaps one disturbance.
        for (float hour = 8f; hour < 18f; hour += 0.001f)
        {
            course.Game.Clock.SetTime(hour);
            // The steps made below are all for bimo, so reports about joko are mostly noise that
            // must change nothing; events without a name ignore both.
            s_events[types[chance.Next(types.Length)]](course, chance.Next(2) == 0 ? "bimo" : "joko");
            // Each of the first three cases comes up about once in forty rounds. Saving and
            // loading comes about once in eight hundred, because of the second draw.
            switch (chance.Next(40))
            {
                case 0:
                    course.Quests.StartQuestsForArea(SpawnArea.CITY);
                    break;
                case 1 when course.Quests.GetAvailableQuests() is { Count: > 0 } offered:
                    course.Quests.StartSideQuest(offered[chance.Next(offered.Count)].questId);
                    break;
                case 2:
                    // The reset follows at once, because a failed main quest would otherwise be
                    // left inactive and the story would stand still.
                    course.Escorts.OnEscortFailed("bimo");
                    course.Quests.ResetAllActiveQuestProgress();
                    break;
                case 3 when chance.Next(20) == 0:
                    Assert.True(course.Game.Save(1).IsSaved);
                    Assert.True(course.Game.Load(1));
                    break;
            }

            // Holds after each round: a quest whose steps are all done must have ended and may not
            // be left among the active ones.
            Assert.DoesNotContain(course.Quests.GetActiveQuests(), quest => quest.CheckObjectives());
        }

        // Guards against a run in which hardly anything happens and the checks below would pass
        // without meaning much.
        Assert.True(course.Ended.Count > 40, $"only {course.Ended.Count} quests ended");
        Assert.Equal(course.Ended.Count, course.Ended.Distinct().Count());
        Assert.Equal(course.Ended.Count * 10, course.Game.Money.Gold);
        // Either the whole chain has ended or one of its quests is still open. If neither holds, a
        // successor was lost on the way.
        Assert.True(course.Ended.Count(id => id.StartsWith("story")) == story.Length || course.Quests.GetActiveQuests().Any(quest => quest.questType == QuestType.Main));

        QuestSO Make(string id, QuestType type)
        {
            // Shuffles the kinds and takes one to four different ones. As all steps share one
            // target, a repeated kind would give two steps the same id.
            ObjectiveType[] kinds = [.. types.OrderBy(_ => chance.Next()).Take(1 + chance.Next(4))];
            // Each step waits for the one before it. Talk and then fight, for example, become
            // TalkToNPCbimo and KillEnemiesbimo, the latter with a count of three and locked
            // behind the former.
            return Quest(id, type, [.. kinds.Select((kind, i) => Step(kind, "bimo", kind == KillEnemies ? 3 : 1, i > 0 ? [kinds[i - 1] + "bimo"] : []))]);
        }
    }

    /// <summary>All that the game has, running at once for a day in which anything may happen.</summary>
    [Fact]
    public void Each_quest_of_the_game_ends_once_among_all_others()
    {
        using var content = new SavingGame(_folder);
        // Quests that ask for an individual or a gang rank are left out; the rest are the game's
        // own, read from its assets.
        QuestSO[] all = [.. content.Host.Assets.KeysOf<QuestSO>().Select(key => content.Host.Assets.Get<QuestSO>(key)!).Where(static quest => quest.requiredIndividualRank == 0 && quest.requiredGangRank == 0)];
        Assert.True(all.Length > 40);
        // The first is given as the story and the others as side quests, whatever their own type,
        // and then all are started, so that they compete for the same events.
        using var course = new QuestCourse(_folder, [all[0]], all[1..]);
        foreach (QuestSO quest in all[1..])
        {
            course.Quests.StartQuest(quest.questId);
        }

        Texts texts = course.Game.Host.Texts;
        var chance = new Random(11);
        // Three days, because a step may wait for the next afternoon.
        for (float hours = 0f; hours < 42f; hours += 0.001f)
        {
            // Keeps the clock between eight and twenty-two: after fifteen hours, for example, it
            // shows nine in the morning again.
            course.Game.Clock.SetTime(8f + hours % 14f);
            if (course.Quests.GetActiveQuests() is { Count: > 0 } active)
            {
                RuntimeQuest quest = active[chance.Next(active.Count)];
                // The step is picked blindly and may be locked, done or closed at this hour; the
                // quest system itself has to refuse it then.
                Happen(course, quest, quest.objectives[chance.Next(quest.objectives.Count)]);
            }

            switch (chance.Next(400))
            {
                case 0:
                    // Switches between languages 0 and 1. Titles of running quests must follow at
                    // once and not keep the text they were started with.
                    texts.SetLanguage(1 - texts.Language);
                    Assert.All(course.Quests.GetActiveQuests(), quest => Assert.Equal(texts.Get(quest.questId + "_TITLE", "Quest"), quest.title));
                    break;
                case 1:
                    course.Quests.ResetAllActiveQuestProgress();
                    break;
                case 2 when course.Quests.IsQuestActive("DRILL"):
                    // The failure takes the quest out of the active ones, so it is started again
                    // straight away; otherwise it could never end.
                    course.Escorts.OnEscortFailed("butini");
                    course.Quests.StartQuest("DRILL");
                    break;
            }

            Assert.DoesNotContain(course.Quests.GetActiveQuests(), quest => quest.CheckObjectives());
        }

        // Both lists are sorted and keep duplicates, so a quest that ended twice fails here just
        // as one that never ended.
        Assert.Equal(all.Select(quest => quest.questId).Order(), course.Ended.Order());
        Assert.Equal(all.Sum(quest => quest.reward!.gold), course.Game.Money.Gold);
    }

    /// <summary>
    /// Reports whatever the given step waits for, with the step's own names, through the same
    /// trackers that the other tests use.
    /// </summary>
    private static void Happen(QuestCourse course, RuntimeQuest quest, QuestObjective step)
    {
        // These kinds have no entry in s_events, so they are finished by id.
        if (step.type is ReachLocation or ReachWithTimeLimit or EquipCostume)
        {
            course.Quests.SetObjectiveCompleted(quest.questId, step.objectiveId);
        }
        else if (step.type == KillEnemies)
        {
            course.Kills.OnEnemyKilled(step.targetType, quest.questId);
        }
        else if (step.type == SurviveTime)
        {
            // The entry in s_events builds the step id from kind and target, which holds only for
            // steps made by Step. Here the real id is passed.
            course.Survivals.OnSurvivalComplete(step.objectiveId, quest.questId);
        }
        else
        {
            // The name lies in a different field for gifts and cutscenes. A kind without an entry
            // throws here, so a new kind of step in the assets needs one in the table or a branch
            // above.
            s_events[step.type](course, step.type is GiftNPC ? step.npcId : step.type is WatchCutscene ? step.cutsceneId : step.targetType);
        }
    }

    [Theory]
    [InlineData("a:,b:a", "")]
    [InlineData("a:,a:", "duplicate objective id 'a' — prerequisites can't resolve it unambiguously.")]
    [InlineData("a:c", "objective 'a' has unknown prerequisite id 'c'.")]
    [InlineData("a:a", "objective 'a' depends on itself.")]
    [InlineData("a:b,b:a", "cyclic prerequisite dependency detected involving objective 'a'.")]
    public void Steps_that_can_never_open_are_told(string steps, string expected)
    {
        // Each part reads as step id, colon, prerequisite: "a:c" is a step a that opens after c.
        // Nothing after the colon counts as no prerequisite, as the first case shows.
        List<ObjectiveConfig> configs = [.. steps.Split(',').Select(step => step.Split(':')).Select(step => new ObjectiveConfig
        {
            objectiveIdOverride = step[0],
            unlockAfterObjectiveIds = [step[1]],
        })];
        // Joining all complaints means that a second one fails the test too: the circle of a and b
        // has to be told once, for a alone.
        Assert.Equal(expected, string.Join("|", QuestSO.ValidateObjectiveGraph(configs)));
    }
}
