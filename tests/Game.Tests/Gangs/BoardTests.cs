/*
 * Plays through the weekly gang board, the fighters' board, and the rewards, gang moods and
 * rank-locked quests that hang on them. The constructor builds a game on a temporary folder, gives
 * its calendar the clock in _now and syncs the week, so that a test starts from a known week.
 * Tests then act through the services or write straight into the save record, and in the latter
 * case mostly call NotifyReloadFromSave before they look. A week passes when _now is moved on and
 * the week is synced again. Expected ranks follow from the rivals' points for week 0, listed in
 * the first theory.
 */
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;
using Corvane.Game.Save.Records;
using Corvane.Game.Tests.Quests;
using Corvane.Game.Tests.Save;

namespace Corvane.Game.Tests.Gangs;

/// <summary>The town's two boards, week after week, in a game without scenes.</summary>
public sealed class BoardTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so each has its own folder and saves can't
    /// leak from one into another.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-boards-").FullName;
    private readonly QuestCourse _course;
    /// <summary>
    /// Moved on by whole weeks in the tests. The calendar reads this field through a lambda, so a
    /// change counts from the next reading.
    /// </summary>
    private DateTimeOffset _now = new(2026, 1, 5, 8, 0, 0, TimeSpan.Zero);

    public BoardTests()
    {
        // The gate at place 7 matters to the last test alone, which opens it with points.
        QuestSO gated = QuestCourse.Quest("GATED", QuestType.Side, QuestCourse.Step(ObjectiveType.TalkToNPC, "laras"));
        gated.requiredGangRank = 7;
        _course = new QuestCourse(_folder, [QuestCourse.Quest("M02", QuestType.Main, QuestCourse.Step(ObjectiveType.TalkToNPC, "intan"))], gated);
        // The source has to be set before SyncWeek, or the first week would be taken from another
        // clock than the one the tests move.
        Game.Host.Calendar.Source = () => _now;
        Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
    }

    private SavingGame Game => _course.Game;

    /// <summary>
    /// Fetched through the game at each use, so after StartNew or Load it gives the record that is
    /// current then. Don't keep it in a local across those calls.
    /// </summary>
    private SaveModule_Gangs Record => Game.Record.Gangs;

    private GangPointsServiceImpl Points => Get<GangPointsServiceImpl>();

    private GangLeaderboardServiceImpl Board => Get<GangLeaderboardServiceImpl>();

    private LeaderboardServiceImpl Fighters => Get<LeaderboardServiceImpl>();

    public void Dispose()
    {
        // The game goes first, because files it still held open could keep the folder from being
        // deleted.
        _course.Dispose();
        Directory.Delete(_folder, true);
    }

    /// <summary>
    /// Nine rivals' points from first to last, by week number. The test appends the 0 of the
    /// player's gang, which makes ten rows and place 10.
    /// </summary>
    [Theory]
    [InlineData(0, 4404, 3516, 3053, 2892, 2165, 2001, 1673, 1250, 1138)]
    [InlineData(12, 5534, 4714, 3680, 3203, 2843, 2455, 1963, 1542, 1306)]
    public void Each_week_has_its_numbers_and_the_own_gang_begins_last(int week, params int[] expected)
    {
        Record.gangLeaderboardWeekNum = week;
        // The week number was written past the services, so they are told to read the record again
        // before the board is asked.
        Game.Saves.NotifyReloadFromSave();
        Assert.Equal([.. expected, 0], Board.GetGangLeaderboard().Select(row => row.Gp));
        Assert.Equal(("The Shadows", "Corvane Army", 10), (Board.GetGangLeaderboard()[0].Gang.DisplayName, Board.GetGangLeaderboard()[^1].Gang.DisplayName, Board.PlayerRank));
    }

    [Fact]
    public void Points_move_the_gang_at_once_and_at_equal_points_it_stands_behind()
    {
        List<(int, int)> moves = [];
        Board.OnGangRankChanged += (before, now) => moves.Add((before, now));
        // Week 0 ends with 1250 and 1138. Exactly 1138 is a tie and moves nothing, 1139 gives
        // place 9, 1339 passes 1250 and gives place 8. Taking 5000 away stops at 0 and falls back
        // to place 10 in one move.
        Points.AddPoints(1138);
        Assert.Empty(moves);
        Points.AddPoints(1);
        Points.AddPoints(200);
        Points.AddPoints(-5000);
        Assert.Equal([(10, 9), (9, 8), (8, 10)], moves);
        Assert.Equal(0, Points.GetWeeklyTotal());
    }

    [Fact]
    public void Leaders_who_are_friends_lend_the_gang_their_name_week_after_week()
    {
        BefriendTwoLeaders();
        Points.AddPoints(100);
        // The two friendships are worth 1400 together: 100 + 1400 = 1500, which lies between 1673
        // and 1250 and so is place 8.
        Assert.Equal((1500, 8), (Points.GetWeeklyTotal(), Board.PlayerRank));
        // Wipes out the total before the week ends, so that the 1400 found afterwards can't be
        // left over from the old week.
        Points.AddPoints(-5000);
        _now += TimeSpan.FromDays(7);
        Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
        Assert.Equal((1400, 8), (Points.GetWeeklyTotal(), Board.PlayerRank));
    }

    [Fact]
    public void A_slot_has_its_own_town()
    {
        // 3100 lies just above the 3053 of week 0, which gives place 3 and the right to claim its
        // reward.
        Points.AddPoints(3100);
        Assert.NotNull(Get<LeaderboardRewards>().Claim(LeaderboardKind.Gang, 3));
        Fighters.RecordSparringResult("anton", SparringOutcome.Win);
        Get<FactionServiceImpl>().SetFactionState(CharacterFaction.Crown, FactionState.Allied, "");
        (int Points, int Rank, int Reputation, int Other, FactionState Crown, bool IsTaken) Town() => (Points.GetWeeklyTotal(), Board.PlayerRank, Fighters.GetPlayerRank().RepTotal,
            Fighters.GetIndividualRank("anton")!.RepTotal, Get<FactionServiceImpl>().GetFactionState(CharacterFaction.Crown), Get<LeaderboardRewards>().IsClaimed(LeaderboardKind.Gang, 3));
        // Taken before the second slot starts, because Town reads the live services and would show
        // the new game afterwards.
        var first = Town();
        Assert.True(Game.Save(1).IsSaved);
        Game.StartNew(2);
        // The new slot has to start clean in each value changed above. The 350 is anton's
        // reputation before anybody has sparred with him.
        Assert.Equal((0, 10, 0, 350, FactionState.Neutral, false), Town());
        Assert.True(Game.Save(2).IsSaved);
        Game.Load(1);
        Assert.Equal(first, Town());
    }

    [Fact]
    public void Whoever_is_played_has_the_players_line_and_no_other()
    {
        Assert.Equal("arga", Fighters.GetPlayerRank().Id);
        // anton stood on the board as a rival until now. His row must become the player's instead
        // of appearing twice, and arga, no longer played, loses his.
        Game.Characters.SetPlayerSelectedCharacter(Game.Host.Assets.Get<CharacterBaseStats>("anton")!);
        Assert.True(Assert.Single(Fighters.GetLeaderboard(), static row => row.Id == "anton").IsPlayer);
        Assert.DoesNotContain(Fighters.GetLeaderboard(), static row => row.Id == "arga");
    }

    [Fact]
    public void Clothes_in_an_envelope_come_once_and_then_it_is_money()
    {
        LeaderboardRewards rewards = Get<LeaderboardRewards>();
        Record.gangLeaderboardWeekNum = 2;
        // Far above the rivals' numbers, so that the first place is certain.
        Points.AddPoints(60_000);
        Assert.NotNull(rewards.Claim(LeaderboardKind.Gang, 1));
        Assert.Equal(("set_borderline", 0), (Assert.Single(Game.Record.Inventory.ownedSkins), Game.Money.Diamond));
        // Forgets the claim but not the clothes, so the same envelope can be opened again without
        // a new week.
        Record.claimedGangPlaces.Clear();
        Assert.NotNull(rewards.Claim(LeaderboardKind.Gang, 1));
        // The skin is already owned, so the count stays at 1 and 15 diamonds come in its stead.
        Assert.Equal((1, 15), (Game.Record.Inventory.ownedSkins.Count, Game.Money.Diamond));
    }

    [Fact]
    public void A_new_week_pays_what_nobody_took_and_wipes_the_board_once()
    {
        List<int> resets = [];
        Get<WeeklyLeaderboardServiceImpl>().OnResetComplete += resets.Add;
        LeaderboardRewards rewards = Get<LeaderboardRewards>();
        // 3600 lies between 4404 and 3516 in week 0, so the gang is second: the first place can't
        // be claimed, the second can, once.
        Points.AddPoints(3600);
        Assert.Null(rewards.Claim(LeaderboardKind.Gang, 1));
        Assert.Equal((CurrencyType.Diamond, 10), rewards.Claim(LeaderboardKind.Gang, 2) is { } paid ? (paid.type, paid.amount) : default);
        Assert.Null(rewards.Claim(LeaderboardKind.Gang, 2));
        Assert.Equal(10, Game.Money.Diamond);

        // Three weeks away are one: the third place is paid, the second was taken.
        _now += TimeSpan.FromDays(21);
        // Setting the game's clock is enough to bring the new week in; the test doesn't call
        // SyncWeek here.
        Game.Clock.SetTimeAndDay(13f, 2);
        Assert.Equal([5], resets);
        // 10 diamonds claimed by hand plus 5 for the third place make 15, and the 5 is also what
        // OnResetComplete reports. The week number rises by one although 21 days have passed.
        Assert.Equal((15, 0, 10, 1), (Game.Money.Diamond, Points.GetWeeklyTotal(), Board.PlayerRank, Record.gangLeaderboardWeekNum));
        Assert.False(rewards.IsClaimed(LeaderboardKind.Gang, 2));

        // A calendar that was wrong pays nothing, and the board doesn't wait for it.
        Record.lastResetWeekIndex += 4000;
        // The stored week now lies 4000 weeks ahead. This sync and the one a week later must
        // together give a single further reset, which pays 0.
        Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
        _now += TimeSpan.FromDays(7);
        Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
        Assert.Equal([5, 0], resets);
    }

    /// <summary>
    /// A Crown that is Neutral turns Active when bad luck of -800 costs it its place. Without the
    /// bad luck it stays Neutral, and an Allied one forgives the loss.
    /// </summary>
    [Theory]
    [InlineData(FactionState.Neutral, -800, FactionState.Active)]
    [InlineData(FactionState.Neutral, 0, FactionState.Neutral)]
    [InlineData(FactionState.Allied, -800, FactionState.Allied)]
    public void The_crown_takes_a_lost_place_badly(FactionState before, int luck, FactionState after)
    {
        FactionServiceImpl factions = Get<FactionServiceImpl>();
        factions.SetFactionState(CharacterFaction.Crown, before, "");
        // Setting the state may already have made an entry for this gang. It is removed first so
        // that one entry, with the wanted luck, is left.
        Record.gangs.RemoveAll(gang => gang.gangId == "crown");
        Record.gangs.Add(new SaveModule_Gangs.GangEntry { gangId = "crown", gpDelta = luck, factionState = (int)before });
        Game.Saves.NotifyReloadFromSave();
        _now += TimeSpan.FromDays(7);
        Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
        Assert.Equal(after, factions.GetFactionState(CharacterFaction.Crown));
    }

    [Fact]
    public void Rivals_fight_each_other_and_never_cost_the_player_his_place()
    {
        // One point above the rival with 2892, so a rival's smallest gain would cost the place if
        // the fights were allowed to take it.
        Points.AddPoints(2893);
        int[] before = [.. Board.GetGangLeaderboard().Select(row => row.Gp)];
        List<int> news = [];
        Get<LivingLeaderboardService>().OnGangWarNews += (_, _, place) => news.Add(place);
        for (int fight = 0; fight < 200; fight++)
        {
            // Read anew before each fight, since a rival's loss may move the player up. A smaller
            // number is a better place, so the rank may fall but not rise.
            int rank = Board.PlayerRank;
            Get<LivingLeaderboardService>().RunOneFight();
            Assert.True(Board.PlayerRank <= rank);
        }

        Assert.NotEqual(before, Board.GetGangLeaderboard().Select(row => row.Gp));
        Assert.NotEmpty(news);
        Assert.All(news, place => Assert.InRange(place, 1, 5));
        // However often a gang wins or loses, its luck stays within 800 either way.
        Assert.All(Record.gangs, gang => Assert.InRange(gang.gpDelta, -800, 800));
    }

    [Theory]
    [InlineData(SparringOutcome.Win, 0, "galih")]
    [InlineData(SparringOutcome.Loss, 300, "fajar")]
    [InlineData(SparringOutcome.Forfeit, 4, "fajar")]
    public void What_one_fighter_wins_the_other_loses(SparringOutcome outcome, int reputation, string opponent)
    {
        Record.repTotal = reputation;
        Game.Saves.NotifyReloadFromSave();
        int other = Fighters.GetIndividualRank(opponent)!.RepTotal;

        // Whoever ends the game now has lost.
        Fighters.BeginSparring(opponent);
        // The loss is booked in advance: 300 becomes 290, while 4 and 0 both end at 0.
        Assert.Equal(Math.Max(0, reputation - 10), Record.repTotal);
        Fighters.RecordSparringResult(opponent, outcome);
        // Measured from before BeginSparring, so a win has to give the advance back as well, and a
        // loss must not take it a second time.
        int change = Fighters.GetPlayerRank().RepTotal - reputation;
        Assert.Equal(outcome == SparringOutcome.Win, change > 50);
        // What the opponent gains is what the player really lost. From 300 that is 10, but from 4
        // it is 4, because the player stops at 0.
        Assert.Equal((other - change, Math.Max(0, reputation - 10)), (Fighters.GetIndividualRank(opponent)!.RepTotal, outcome == SparringOutcome.Win ? Math.Max(0, reputation - 10) : reputation + change));
    }

    [Fact]
    public void Six_wins_in_the_street_calm_a_hostile_gang()
    {
        FactionServiceImpl factions = Get<FactionServiceImpl>();
        factions.SetFactionState(CharacterFaction.TheStrays, FactionState.Hostile, "");
        List<FactionState> states = [];
        for (int win = 0; win < 6; win++)
        {
            factions.IncrementStreetBrawlWins(CharacterFaction.TheStrays);
            // The Crown isn't hostile here, and the same six calls leave its count at 0.
            factions.IncrementStreetBrawlWins(CharacterFaction.Crown);
            states.Add(factions.GetFactionState(CharacterFaction.TheStrays));
        }

        // The mood improves by one step at the third win and by another at the sixth.
        Assert.Equal([FactionState.Hostile, FactionState.Hostile, FactionState.Aware, FactionState.Aware, FactionState.Aware, FactionState.Neutral], states);
        Assert.Equal((6, 0), (factions.GetStreetBrawlWins(CharacterFaction.TheStrays), factions.GetStreetBrawlWins(CharacterFaction.Crown)));

        // A number that no game writes counts as none.
        Record.gangs.Find(gang => gang.gangId == "strays")!.factionState = 12;
        Assert.Equal(FactionState.Neutral, factions.GetFactionState(CharacterFaction.TheStrays));
    }

    /// <summary>How a gang stands to the player after each fight at its corner, before and after its leader has become his friend.</summary>
    [Theory]
    [InlineData(CharacterFaction.Crown, false, "Won", GangFeeling.Enemy)]
    [InlineData(CharacterFaction.Crown, false, "Won Won", GangFeeling.Enemy)]
    [InlineData(CharacterFaction.Crown, false, "Lost", GangFeeling.None)]
    [InlineData(CharacterFaction.Crown, true, "Won", GangFeeling.Friend)]
    [InlineData(CharacterFaction.Crown, true, "Lost", GangFeeling.Friend)]
    [InlineData(CharacterFaction.Crown, true, "Fled", GangFeeling.Enemy)]
    [InlineData(CharacterFaction.Crown, true, "Fled Won", GangFeeling.Friend)]
    [InlineData(CharacterFaction.TheStrays, true, "Fled Won", GangFeeling.Enemy)]
    [InlineData(CharacterFaction.TheStrays, true, "Fled Won Won Won", GangFeeling.None)]
    [InlineData(CharacterFaction.TheStrays, true, "Won Won Won Won Won Fled Won", GangFeeling.Friend)]
    [InlineData(CharacterFaction.TheShadows, false, "", GangFeeling.None)]
    public void A_gang_remembers_who_has_beaten_it_and_who_ran_away(CharacterFaction gang, bool isLeaderFriend, string fights, GangFeeling expected)
    {
        FactionServiceImpl factions = Get<FactionServiceImpl>();
        if (isLeaderFriend)
        {
            // The friendship comes before the fights, so the whole history is judged with the
            // leader already a friend.
            BefriendTwoLeaders();
        }

        // Fights count in the order written. An empty text gives no fights at all, which is how
        // the last row asks about a gang nobody has met; without RemoveEmptyEntries, Enum.Parse
        // would throw on it.
        foreach (string outcome in fights.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            factions.NoteBrawl(gang, Enum.Parse<FightOutcome>(outcome));
        }

        Assert.Equal(expected, factions.FeelingOf(gang));
    }

    [Fact]
    public void Whoever_joins_the_board_beat_nobody()
    {
        var moves = new List<(int Down, bool HasGrown)>();
        // HasGrown is read inside the handler because it describes the move being reported, and a
        // later move changes it.
        Fighters.OnRankChanged += (before, now) => moves.Add((now - before, Fighters.HasGrown));
        Assert.Null(Fighters.GetIndividualRank("joko"));
        _course.Quests.StartQuest("M02");
        _course.Quests.CompleteQuestById("M02");
        Assert.NotNull(Fighters.GetIndividualRank("joko"));
        // The player slips one place when joko joins, and the flag tells listeners that the board
        // grew and nobody overtook him.
        Assert.Equal([(1, true)], moves);
        // Puts the player level with joko, so that the win that follows changes their order
        // through a fight and the flag has to be cleared.
        Record.repTotal = Fighters.GetIndividualRank("joko")!.RepTotal;
        Fighters.RecordSparringResult("joko", SparringOutcome.Win);
        Assert.False(Fighters.HasGrown);
    }

    [Fact]
    public void A_quest_that_asks_for_a_place_says_so_and_opens_with_it()
    {
        _course.Quests.StartQuestsForArea(SpawnArea.CITY);
        // Single throws unless the gated quest is the one quest on offer.
        RuntimeQuest quest = _course.Quests.GetAvailableQuests().Single();
        Assert.Contains("7", _course.Quests.GetLockText(quest));
        Assert.NotNull(_course.Quests.GetLockHint(quest));
        int looks = 0;
        // Counts a reset when the place is already reached as it fires. An announcement that came
        // before the new rank was in force would leave the count at 0.
        _course.Quests.OnActiveQuestsReset += () => looks += _course.Quests.AreLeaderboardRankRequirementsMet(quest) ? 1 : 0;
        // 1700 just passes the 1673 of week 0 and gives place 7, exactly what the quest asks for.
        Points.AddPoints(1700);
        Assert.Equal(1, looks);
        Assert.Null(_course.Quests.GetLockText(quest));
    }

    /// <summary>
    /// Registers the two quests as completed without playing them; the leaders' friendship follows
    /// from that. Their definitions are built on the spot, without steps.
    /// </summary>
    private void BefriendTwoLeaders()
    {
        foreach (string quest in (string[])["M07", "M16"])
        {
            Get<QuestManager>().RegisterQuestFromSave(RuntimeQuest.FromDefinition(QuestCourse.Quest(quest, QuestType.Main), Game.Host.Texts), QuestStatus.Completed);
        }
    }

    /// <summary>
    /// The exclamation mark checks nothing: a service that isn't registered comes back as null and
    /// fails at its first use.
    /// </summary>
    private T Get<T>() where T : class => Game.Host.Services.Resolve<T>()!;
}
