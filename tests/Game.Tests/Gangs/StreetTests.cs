/*
 * Drives a running game through street fights, ambushes, small finds and gang schedules, and
 * checks what they leave in purse, record and quests. xUnit builds a new instance for each case,
 * so each has its own game in the street and closes it in Dispose. A test sets clock, quests or
 * points, then teleports the player or starts a fight, and lets game time pass with Seconds or
 * Until where something has to unfold. The fight helpers belong in an order: Bring places enemies,
 * WaitUntilTheyFight waits for them, Beat knocks down whoever is active.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Gangs.Encounters;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Tests.Quests;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Play;

namespace Corvane.Game.Tests.Gangs;

/// <summary>What happens in the street of its own accord: fights that belong to no quest, and what they leave.</summary>
public sealed class StreetTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    /// <summary>
    /// Looked up anew at each use, so after a reload it reads the save data then in force and not
    /// an object fetched before.
    /// </summary>
    private SaveModule_Gangs Record => _game.Service<SaveSystemManager>().GetSaveData()!.Gangs;

    private GangPointsServiceImpl Points => _game.Service<GangPointsServiceImpl>();

    private StreetFight Fight => _game.Service<StreetFight>();

    private PlayerManager Player => _game.Service<PlayerRegistry>().PlayerManager!;

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData("won", FightOutcome.Won)]
    [InlineData("ran away", FightOutcome.Fled)]
    [InlineData("knocked out", FightOutcome.Lost)]
    [InlineData("another game", null)]
    public void However_a_fight_ends_the_street_is_as_it_was(string how, FightOutcome? expected)
    {
        // A list and not a single value, so that an outcome reported twice fails as surely as one
        // not reported.
        List<FightOutcome> outcomes = [];
        // The hunt wants three and only two are brought, so it stays active after a victory and
        // its count can still be read.
        RuntimeQuest hunt = RuntimeQuest.FromDefinition(QuestCourse.Quest("HUNT", QuestType.Side, QuestCourse.Step(ObjectiveType.KillEnemies, "TheStrays", 3)), _game.Host.Texts);
        _game.Service<QuestManager>().RegisterQuestFromSave(hunt, QuestStatus.Active);
        Assert.True(Fight.Begin(CharacterFaction.TheStrays, GangRankDifficultyMap.StreetKey, Bring("udin", "mince"), outcomes.Add));
        WaitUntilTheyFight();
        Assert.True(_game.Service<ICombatModeService>().IsCombatModeForced());
        // None of these ways tells the StreetFight itself that it is over; it has to notice by
        // itself.
        switch (how)
        {
            case "won":
                Beat();
                break;
            case "ran away":
                Player.Teleport(Player.Transform.Position + new Vector3(0f, 0f, 62f), Quaternion.Identity);
                break;
            case "knocked out":
                _game.The<PlayerStats>().Defeat();
                _game.Until(() => _game.The<GameOverUI>().IsActiveAndEnabled);
                _game.The<GameOverUI>().restartButton!.Click();
                break;
            default:
                _game.Service<SaveSystemManager>().NotifyReloadFromSave();
                break;
        }

        _game.Until(() => !Fight.IsOn && !_game.Registry.IsLoading);
        // The fight is already over here. The further seconds give a late second outcome or a
        // leftover enemy time to show up.
        _game.Seconds(6.0);
        // Without an expected outcome the list must be empty: a reload ends the fight but reports
        // nothing to whoever began it.
        Assert.Equal(expected is { } outcome ? [outcome] : [], outcomes);
        // Both beaten enemies count for the hunt; in the other three cases nobody was beaten, and
        // the count stays at 0.
        Assert.Equal(how == "won" ? 2 : 0, hunt.objectives[0].current);
        Assert.DoesNotContain(_game.The<EnemyAIManager>().GetActiveEnemies(), static enemy => enemy.characterData?.characterId is "udin" or "mince");
        Assert.Equal((CombatModeState.Normal, false, false), (_game.Service<ICombatModeService>().GetCurrentCombatState(), _game.Service<ICombatModeService>().IsCombatModeForced(), _game.The<TimeManager>().IsTimePaused));
    }

    [Theory]
    [InlineData(500, true, 60)]
    [InlineData(500, false, -15)]
    [InlineData(9000, true, 20)]
    [InlineData(9000, false, -40)]
    public void An_ambush_moves_the_gang_by_its_place_and_whoever_ends_the_game_has_lost_it(int points, bool isWon, int expected)
    {
        Points.AddPoints(points);
        var ambush = new RivalAmbushEncounter();
        var context = new EncounterContext(_game.Host, new TownPlaces.Zone { name = "cats" }, TimeOfDay.Evening, 3);
        Assert.True(ambush.Begin(context));
        // What a defeat would cost is owed from the moment the ambush begins: 15 at 500 points and
        // 40 at 9000. The lost rows carry it as their negative result; the won rows are told apart
        // by their gain, where 60 means the 500 points row.
        Assert.Equal(isWon ? expected == 60 ? 15 : 40 : -expected, Record.owedGp);
        WaitUntilTheyFight();
        if (isWon)
        {
            Beat();
            _game.Until(() => !Fight.IsOn);
        }
        else
        {
            // The next one who opens this game finds it unfinished.
            _game.Service<SaveSystemManager>().NotifyReloadFromSave();
            _game.Seconds(1.0);
        }

        // The debt is settled either way. From 500 points a victory leads to 560 and an abandoned
        // fight to 485; from 9000 they lead to 9020 and 8960.
        Assert.Equal((points + expected, 0), (Points.GetWeeklyTotal(), Record.owedGp));
    }

    [Fact]
    public void Something_happens_once_a_day_and_at_each_place_once_a_week()
    {
        EncounterManager street = _game.The<EncounterManager>();
        (street.triggerChance, street.requiredQuestId) = (1f, "");
        // One coin for a find makes the growth of the purse the number of finds.
        street.environmentFind.goldAmount = 1;
        TimeManager clock = _game.The<TimeManager>();
        int before = _game.The<MoneyManager>().Gold;
        List<int> found = [];
        // Day 2 gives one at the swing, and the garden on the same day nothing more. On day 3 the
        // swing has had its find this week, so the garden gives the second. Day 9 is seven days
        // after day 2, and the swing gives the third.
        foreach ((int day, string zone) in new[] { (2, "swing"), (2, "garden"), (3, "swing"), (3, "garden"), (9, "swing") })
        {
            clock.SetTimeAndDay(9f, day);
            Visit(zone);
            found.Add(_game.The<MoneyManager>().Gold - before);
        }

        Assert.Equal([1, 1, 1, 2, 3], found);

        // Whoever has nothing to expect at one place may still find something at the next, without having been away.
        List<TownPlaces.Zone> places = _game.Service<TownScenes>().Places.zones;
        // The wreck is moved to 12 units beside the swing, so one visit touches both. The swing
        // gave its find on day 9 and is spent on day 10; the fourth coin can therefore only come
        // from the wreck.
        TownPlaces.Zone wreck = places.Find(static zone => zone.name == "wreck")!, swing = places.Find(static zone => zone.name == "swing")!;
        (Vector3 home, wreck.position) = (wreck.position, swing.position + new Vector3(12f, 0f, 0f));
        clock.SetTimeAndDay(9f, 10);
        Visit("swing");
        wreck.position = home;
        Assert.Equal(4, _game.The<MoneyManager>().Gold - before);
    }

    /// <summary>Who sneaks, chases or rides for a quest has enough to do; who only walks to its next step may be waylaid.</summary>
    [Theory]
    [InlineData("M06", "joko", false)]
    [InlineData("M10", "lap", false)]
    [InlineData("M06", "till", true)]
    public void Nobody_is_waylaid_in_the_middle_of_a_quests_own_game(string id, string step, bool mayHappen)
    {
        QuestManager quests = _game.Service<QuestManager>();
        quests.ClearAllQuests();
        quests.StartQuest(id);
        RuntimeQuest quest = quests.GetQuest(id)!;
        // Completes what comes before the named step, so that this step is the one in hand. The
        // array is taken before the first Complete, so changes to the quest cannot disturb the
        // loop.
        foreach (QuestObjective earlier in quest.objectives.TakeWhile(one => one.objectiveId != step).ToArray())
        {
            earlier.Complete();
        }

        _game.The<TimeManager>().SetTime(9f);
        AdditionalQuestSpawn goal = quest.GetSpawnOf(step)!;
        // Twelve units short of the goal he is still on his way and has not set off what waits
        // there.
        Player.Teleport(_game.Service<QuestPlaces>().Find(goal.near, goal.at)!.Value.Position + new Vector3(0f, 0.1f, -12f), Quaternion.Identity);
        _game.Seconds(3.0);
        // Asks whether an ambush is permitted instead of waiting for one, so chance has no part in
        // the answer.
        Assert.Equal(mayHappen, _game.The<EncounterManager>().MayHappen(EncounterKind.RivalAmbush));
    }

    /// <summary>The kite of somebody who is to win a corner leads to no gang that waits for him in the story.</summary>
    [Fact]
    public void Whoever_has_a_fight_in_the_story_sits_at_no_corner()
    {
        GangHangoutManager corners = _game.Service<GangHangoutManager>();
        TownPlaces.Ground depot = corners.Find("strays_depo")!;
        QuestManager quests = _game.Service<QuestManager>();
        quests.ClearAllQuests();
        _game.CompleteQuests("M07");
        _game.The<TimeManager>().SetTimeAndDay(14f, 3);
        Assert.Equal(depot, corners.NearestNow(depot.position));
        // The same hour and place as before; only the active main quest against TheStrays is new,
        // so it alone can change which corner is nearest.
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(QuestCourse.Quest("HUNT", QuestType.Main, QuestCourse.Step(ObjectiveType.KillEnemies, "TheStrays", 3)), _game.Host.Texts), QuestStatus.Active);
        // Another gang's corner must still be found: with none at all the lookup would give null
        // and the test would fail here.
        Assert.NotEqual("strays", corners.NearestNow(depot.position)!.gang);
    }

    [Fact]
    public void A_beaten_gang_is_away_until_the_next_part_of_the_day_in_this_game_only()
    {
        GangHangoutManager corners = _game.Service<GangHangoutManager>();
        TownPlaces.Ground home = corners.Find("strays_depo")!;
        _game.CompleteQuests("M07");
        TimeManager clock = _game.The<TimeManager>();
        clock.SetTimeAndDay(14f, 3);
        Assert.True(corners.IsLocationActiveNow(home));
        corners.DriveAway(home);
        Assert.False(corners.IsLocationActiveNow(home));
        clock.SetTimeAndDay(19f, 3);
        Assert.False(corners.IsLocationActiveNow(home));
        // Being driven from the depot does not close the gang's other corner, which is open at
        // this very hour.
        Assert.True(corners.IsLocationActiveNow(corners.Find("strays_stasiun")!));
        clock.SetTimeAndDay(22f, 3);
        Assert.True(corners.IsLocationActiveNow(home));
        clock.SetTimeAndDay(14f, 4);
        Assert.True(corners.IsLocationActiveNow(home));
    }

    /// <summary>Whoever goes where the phone says finds somebody to fight, for every gang and every part of the day.</summary>
    [Fact]
    public void Every_gang_is_where_the_schedule_says()
    {
        GangHangoutManager corners = _game.Service<GangHangoutManager>();
        _game.Service<QuestManager>().ClearAllQuests();
        // Before the quests are completed no gang but "corvane" is to be met anywhere; the
        // CompleteQuests below is what fills the corners.
        Assert.DoesNotContain(_game.Service<TownScenes>().Places.gangs, ground => ground.gang != "corvane" && corners.IsAnybodyAt(ground));
        _game.CompleteQuests("M06", "M07", "M08");
        List<string> missing = [];
        HashSet<string> met = [];
        foreach ((int day, float hour) in new[] { (3, 9f), (4, 14f), (5, 18f), (6, 22f) })
        {
            _game.The<TimeManager>().SetTimeAndDay(hour, day);
            // The filter runs as the loop goes on, so each ground is asked about the schedule only
            // when its turn comes, after the seconds spent at the ones before.
            foreach (TownPlaces.Ground ground in _game.Service<TownScenes>().Places.gangs.Where(ground => ground.gang != "corvane" && corners.IsAnybodyAt(ground)))
            {
                Vector3 arrival = corners.FindArrival(ground);
                Player.Teleport(arrival + Vector3.UnitY * 0.1f, Quaternion.Identity);
                _game.Seconds(4.0);
                List<TerritoryHangoutSpawner> spawners = [];
                _game.Host.World.FindAll(spawners);
                // A ground with an id has a spawner in the world that answers for it. One without
                // an id is kept by the sparring challenge, whose challenger has a name as soon as
                // somebody stands there.
                bool isThere = ground.id.Length > 0 ? spawners.Exists(corner => corner.Ground == ground && corner.IsSomebodyHere) : _game.The<SparringChallengeOrchestrator>().Challenger.Length > 0;
                // He must arrive between 6 and 13 units from the middle of the ground. Failures
                // are gathered rather than asserted at once, so one run names each bad corner.
                if (!isThere || Vector3.Distance(arrival, corners.MiddleOf(ground)) is < 6f or > 13f)
                {
                    missing.Add($"{ground.title} at {hour}: {(isThere ? "somebody" : "nobody")}, seen from {arrival}");
                }

                // A set of titles, so a ground open on several of the four days counts once
                // towards the 17.
                met.Add(ground.title);
            }
        }

        Assert.Empty(missing);
        Assert.Equal(17, met.Count);
    }

    /// <summary>
    /// Puts the named enemies side by side, 4 units ahead of the player and one unit apart. The
    /// collection expression runs at once, so they all stand there before StreetFight.Begin is
    /// called. Each name must be in the enemy table.
    /// </summary>
    private IEnumerable<EnemyAI> Bring(params string[] names)
    {
        Transform player = Player.Transform;
        EnemyDatabase table = _game.Service<EnemySpawner>().Database!;
        return [.. names.Select((name, index) => Fight.Bring(table.entries.Find(row => row.characterStats!.characterId == name)!, player.Position + player.Forward * 4f + player.Right * index, 180f)!)];
    }

    private void WaitUntilTheyFight() => _game.Until(() => _game.The<EnemyAIManager>().IsFightOn && _game.Service<ICombatModeService>().IsCombatModeForced());

    private void Beat()
    {
        // Copied first, because enemies may drop out of the active list while the loop is still
        // striking them.
        foreach (EnemyAI enemy in _game.The<EnemyAIManager>().GetActiveEnemies().ToArray())
        {
            enemy.TakeDamage(new HitData { DamageAmount = 99999f, Power = HitPower.Strong, IsUnblockable = true, Attacker = Player.Transform, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" });
        }
    }

    private void Visit(string zone)
    {
        Vector3 place = _game.Service<TownScenes>().Places.zones.Find(one => one.name == zone)!.position;
        // He comes from 70 units away to 20, so that he is seen to enter the place; set down in
        // its middle he would not have approached it.
        foreach (float aside in (float[])[70f, 20f])
        {
            Player.Teleport(place + new Vector3(aside, 1f, 0f), Quaternion.Identity);
            _game.Seconds(0.6);
        }

        // Walks onto the money if some was found, which is how it gets into the purse; otherwise
        // he goes to the middle of the place.
        Player.Teleport(_game.Host.World.FindByName("Found money")?.Transform.Position ?? place, Quaternion.Identity);
        _game.Seconds(0.6);
    }
}
