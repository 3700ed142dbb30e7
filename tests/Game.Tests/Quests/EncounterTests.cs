/*
 * Plays quest objectives out against live enemies, escorted people, bystanders and spots the
 * player can use, and checks how fights begin, fill up, teach and end. In most tests Begin
 * installs a quest manager with one main quest, and Place then copies a template, binds it to a
 * quest by objective id and switches it on, so Begin has to come first. Time passes through Wait
 * and Frame on the shared _field. The outcome is read from the quest's status, the combat mode,
 * the spot on offer or the enemies that Standing finds.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Tests.Fighters;
using Corvane.Game.Town;
using static Corvane.Game.Tests.Quests.QuestCourse;

namespace Corvane.Game.Tests.Quests;

/// <summary>What quests do with real people on an open field.</summary>
public sealed class EncounterTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test and each row of a theory, so no enemy, timer or
    /// quest carries over from one to the next.
    /// </summary>
    private readonly EnemyCourse _field = new();

    private QuestManager Quests => _field.Host.Services.Resolve<QuestManager>()!;

    /// <summary>
    /// Looks up the id that Begin gives its main quest, so it is of use once Begin has run.
    /// </summary>
    private RuntimeQuest Quest => Quests.GetQuest("quest")!;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Somebody_under_protection_arrives_or_takes_the_quest_along()
    {
        Begin(Step(ObjectiveType.ProtectNPC, "bimo"));
        ProtectNpcObjectiveAgent bimo = Bring();
        // Bring sets him down at z -8, so his way to z 12 is 20 units long.
        bimo.SetDestination(new Vector3(0f, 0f, 12f));
        EnemyAI ipul = _field.Meet("ipul", 18f);
        _field.Wait(1f);
        // A blow as the field makes it does him no harm. The same 20 points with Ipul as the
        // attacker hurt him and slow him down.
        Assert.False(bimo.TakeDamage(_field.Blow(20f)));
        Assert.Equal(1f, bimo.Health);
        Assert.True(bimo.TakeDamage(_field.Blow(20f) with { Attacker = ipul.Transform }));
        Assert.InRange(bimo.Health, 0.7f, 0.85f);
        Assert.True(bimo.IsSlowed);
        bimo.TakeDamage(_field.Blow(9999f) with { Attacker = ipul.Transform });
        _field.Wait(2f);
        Assert.Equal(QuestStatus.Failed, Quest.status);

        // Whoever tries again finds him on his feet, and this time nobody is in the way.
        Quests.ResetAllActiveQuestProgress();
        ipul.Object.Destroy();
        _field.Frame();
        Assert.Equal(QuestStatus.Active, Quest.status);
        // The reset makes the quest active again but does not raise this agent, so the next try
        // needs a fresh copy of the template.
        Assert.False(bimo.IsAlive());
        bimo = Bring();
        bimo.SetDestination(new Vector3(0f, 0f, 12f));
        _field.Wait(5f);

        // Nobody is protected by somebody who has gone.
        Vector3 beside = _field.Player.Position;
        // At z 40 the player is too far off to count as an escort: 16 seconds there must neither
        // finish nor fail the quest. Once he is back, the rest of the way has to be done within
        // 14.
        _field.Player.Position = new Vector3(0f, 0f, 40f);
        _field.Wait(16f);
        Assert.Equal(QuestStatus.Active, Quest.status);
        _field.Player.Position = beside;
        _field.Wait(14f);
        Assert.Equal(QuestStatus.Completed, Quest.status);
    }

    [Fact]
    public void Others_come_for_those_who_fall_until_the_time_is_over()
    {
        ObjectiveConfig survive = Step(ObjectiveType.SurviveTime);
        // The loop below ends about 19 seconds in (1 + 18), when the quest must still be active.
        // Three more seconds pass the limit of 20.
        survive.timeLimitOverride = 20f;
        survive.survivalRadiusOverride = 15f;
        Begin(survive);
        // The countdown runs on this controller, so it is created before the fight tied to the
        // objective.
        BrawlController timer = _field.Host.World.Create("Timer").Add<BrawlController>();
        // Three are listed, at x -3, 0 and 3, but two at most may stand, so the third has to wait
        // for a free place.
        Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "SurviveTime",
            protectNpcEnemyAliveCount = 2,
            enemies = [.. new[] { "ipul", "wawan", "gembul" }.Select((name, i) => new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>(name), at = new Vector3(i * 3 - 3, 0f, 8f) })],
        });
        _field.Wait(1f);
        Assert.True(timer.IsSurvivalTimerActive);
        Assert.True(_field.Mode.IsCombatModeForced());
        var met = new HashSet<string>();
        for (double end = _field.Host.Time.Now + 18.0; _field.Host.Time.Now < end;)
        {
            // Healing in each frame keeps the player on his feet, since his defeat would end the
            // countdown early.
            _field.Stats.Heal(100f, false);
            EnemyAI[] standing = Standing();
            Assert.True(standing.Length <= 2);
            met.UnionWith(standing.Select(enemy => enemy.Name));
            if (standing.Length == 2)
            {
                // Felling one whenever two stand frees a place, so met can gather all three names
                // before the time is up.
                standing[0].TakeDamage(_field.Blow(9999f) with { IsUnblockable = true });
            }

            _field.Frame();
        }

        Assert.Equal(3, met.Count);
        Assert.Equal(QuestStatus.Active, Quest.status);
        _field.Wait(3f);
        Assert.Equal(QuestStatus.Completed, Quest.status);
        // When the time is up, those still standing have to go and combat must no longer be
        // forced.
        Assert.Empty(Standing());
        Assert.False(_field.Mode.IsCombatModeForced());
    }

    [Fact]
    public void Where_the_player_stands_already_his_next_opponent_comes_before_him()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 1));
        SceneObject fight = Place("quests/world/fight", new AdditionalQuestSpawn { tiedToObjectiveId = "KillEnemiesSchoolBullies", enemies = [new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("ipul") }] });
        // The enemy's offset is left at zero, so his place is the fight's own, 0.3 from the
        // player. He has to appear farther out, between 1.5 and 3 units away.
        _field.Player.Position = fight.Transform.Position + Vector3.UnitX * 0.3f;
        _field.Frame();
        Vector3 way = Assert.Single(Standing()).Transform.Position - _field.Player.Position;
        Assert.InRange(way.Length(), 1.5f, 3f);
        // A positive dot product means less than 90 degrees from where the player looks, so the
        // enemy does not appear behind him.
        Assert.True(Vector3.Dot(way, _field.Player.Forward) > 0f);
    }

    /// <summary>Three of four kinds come, nobody twice, each on a place of his own; another day others.</summary>
    [Fact]
    public void Who_comes_to_a_fight_can_change_from_day_to_day()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 3));
        var met = new HashSet<string>();
        for (int day = 1; day <= 6; day++)
        {
            _field.Host.Services.Resolve<TimeManager>()!.SetTimeAndDay(9f, day);
            string[] names = [.. Meet(), .. Meet()];
            // Two visits on one day have to give the same three in the same order, so the choice
            // must hang on the day and not on chance at each visit.
            Assert.Equal(names[..3], names[3..]);
            Assert.Equal(3, names.Distinct().Count());
            // Sorted, so that the same three in another order do not count as another line-up.
            // Four kinds taken three at a time allow four line-ups.
            met.Add(string.Join(' ', names[..3].Order()));
        }

        Assert.True(met.Count > 1);

        string[] Meet()
        {
            SceneObject fight = Place("quests/world/fight", new AdditionalQuestSpawn
            {
                tiedToObjectiveId = "KillEnemiesSchoolBullies", spawnRadius = 8f, minSpawnSpacing = 2f,
                dynamicEnemyTypes = [.. new[] { "ipul", "wawan", "gembul", "tarno" }.Select(name => _field.Host.Assets.Get<CharacterBaseStats>(name))],
            });
            _field.Frame();
            EnemyAI[] standing = Standing();
            // A frame has already run since they were placed, so the check allows 0.1 less than
            // the spacing of 2.
            Assert.All(standing, enemy => Assert.All(standing.Where(other => other != enemy), other => Assert.True(Vector3.Distance(enemy.Transform.Position, other.Transform.Position) > 1.9f)));
            string[] names = [.. standing.Select(enemy => enemy.Name)];
            // Destroying the fight has to take its people along, or the second visit would find
            // the first one's enemies as well.
            fight.Destroy();
            _field.Frame();
            Assert.Empty(Standing());
            return names;
        }
    }

    /// <summary>They stand farther off than anybody who waits for the player to come.</summary>
    [Fact]
    public void A_fight_can_begin_with_the_end_of_the_scene_before_it()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies"), "challenge");
        SceneObject fight = Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies", enemies = [new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("ipul") }],
        });
        fight.Transform.Position = new Vector3(0f, 0f, 18f);
        _field.Wait(1.5f);
        // The quest waits for the scene named in Begin, so the end of a scene with another name
        // must leave the fight asleep.
        Quests.OnCutsceneWatched("another");
        _field.Wait(1f);
        Assert.False(_field.Mode.IsCombatModeEnabled);
        Quests.OnCutsceneWatched("challenge");
        _field.Wait(1f);
        Assert.True(_field.Mode.IsInCombatIntro || _field.Mode.IsCombatModeEnabled);
    }

    /// <summary>He may have watched from the edge, and get up there.</summary>
    [Theory]
    [InlineData(8f, true)]
    [InlineData(14f, false)]
    public void A_fight_begins_before_whoever_is_to_be_fought_however_far_he_stands_from_its_place(float away, bool begins)
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies"));
        SceneObject fight = Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies", enemies = [new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("ipul"), at = new Vector3(0f, 0f, away - 26f) }],
        });
        // The place is at z 26 in both rows, and the offset takes the enemy away from it: 26 + (8
        // - 26) = 8, or 14 in the other row. As the place is the same and the outcomes differ,
        // what counts is the distance to the enemy himself.
        fight.Transform.Position = new Vector3(0f, 0f, 26f);
        _field.Wait(6f);
        Assert.Equal(begins, _field.Mode.IsInCombatIntro || _field.Mode.IsCombatModeEnabled);
    }

    [Fact]
    public void Whoever_comes_late_comes_in_his_time_or_when_nobody_stands()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 3));
        Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies",
            enemies = [.. new[] { ("ipul", 0f), ("wawan", 5f), ("gembul", 60f) }.Select(one => new QuestEnemySpawnEntry
            {
                characterStats = _field.Host.Assets.Get<CharacterBaseStats>(one.Item1), at = new Vector3(one.Item2 > 0f ? 4f : 0f, 0f, 7f), spawnDelay = one.Item2,
            })],
        });
        _field.Wait(0.5f);
        Assert.Equal(["Ipul"], Standing().Select(static enemy => enemy.Name));
        // The list pattern matches when exactly two stand, and both must be able to fight before
        // the test goes on.
        Wait(() => Standing() is [var first, var second] && first.CanPerformCombatActions() && second.CanPerformCombatActions(), 14f);
        _field.Wait(0.5f);
        foreach (EnemyAI enemy in Standing())
        {
            enemy.TakeDamage(_field.Blow(9999f) with { IsUnblockable = true });
        }

        // At most some 15 seconds have gone by, far from Gembul's delay of 60, so his coming
        // within 4 seconds must be due to the empty field.
        Wait(() => Standing() is [{ Name: "Gembul" }], 4f);
        _field.Wait(0.5f);
        Standing()[0].TakeDamage(_field.Blow(9999f) with { IsUnblockable = true });
        _field.Wait(3f);
        Assert.Equal(QuestStatus.Completed, Quest.status);

        // Runs frames until the condition holds and fails once the seconds are used up. Healing in
        // between keeps the player standing through a long wait.
        void Wait(Func<bool> condition, float seconds)
        {
            for (double end = _field.Host.Time.Now + seconds; !condition(); _field.Frame())
            {
                Assert.True(_field.Host.Time.Now < end);
                _field.Stats.Heal(100f, false);
            }
        }
    }

    /// <summary>Whoever only hammers gets nowhere, the others wait for their turn, and then all come.</summary>
    [Fact]
    public void Who_teaches_to_guard_stands_alone_until_the_player_has_guarded()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 2));
        Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies",
            enemies = [new() { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("wawan"), at = new Vector3(-4f, 0f, 9f) },
                new() { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("ipul"), at = new Vector3(0f, 0f, 6f), teaches = [FightLesson.Guard] }],
        });
        _field.Wait(8f);
        EnemyAI teacher = Standing().Single(enemy => enemy.Lesson == FightLesson.Guard), other = Standing().Single(enemy => enemy != teacher);
        // While the lesson lasts, the other can neither fight nor be hurt, and a plain blow does
        // nothing to the teacher either.
        Assert.False(other.CanPerformCombatActions());
        Assert.False(other.TakeDamage(_field.Blow(9999f)));
        Assert.False(teacher.TakeDamage(_field.Blow(9999f)));
        _field.Host.Devices.Set(Key.Q, true);
        // Q is held as the guard key until the other is let into the fight. If that does not
        // happen within 25 seconds, the loop ends and the assertion after it fails.
        for (double end = _field.Host.Time.Now + 25.0; _field.Host.Time.Now < end && !other.CanPerformCombatActions();)
        {
            _field.Frame();
        }

        _field.Host.Devices.Set(Key.Q, false);
        Assert.True(other.CanPerformCombatActions() && teacher.CanPerformCombatActions());
        Assert.InRange(_field.Stats.CurrentHealth, _field.Stats.MaxHealth * 0.8f, _field.Stats.MaxHealth);
        foreach (EnemyAI enemy in (EnemyAI[])[teacher, other])
        {
            enemy.TakeDamage(_field.Blow(9999f) with { IsUnblockable = true });
        }

        _field.Wait(3f);
        Assert.Equal(QuestStatus.Completed, Quest.status);
    }

    /// <summary>His blow comes soon and again, wherever one stands and whatever one does, and nobody gets between.</summary>
    [Theory]
    [InlineData(FightLesson.Guard, "wawan", true, 2f)]
    [InlineData(FightLesson.Guard, "ipul", false, 9f)]
    [InlineData(FightLesson.Dodge, "gembul", true, 6f)]
    [InlineData(FightLesson.Dodge, "gembul", false, 2f)]
    [InlineData(FightLesson.Parry, "wawan", true, 9f)]
    [InlineData(FightLesson.Parry, "wawan", false, 2f)]
    public void Who_teaches_comes_at_once_and_what_is_done_right_counts(FightLesson lesson, string who, bool isGood, float away)
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 3));
        Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies",
            enemies = [new() { characterStats = _field.Host.Assets.Get<CharacterBaseStats>(who), at = new Vector3(0f, 0f, 6f), teaches = [lesson] },
                .. ((string[])["ipul", "gembul"]).Select((other, i) => new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>(other), at = new Vector3(2f * i - 1f, 0f, 4f) })],
        });
        // Stays null if nobody with this lesson is ready to fight within 15 seconds, and the test
        // then fails where the player is placed.
        EnemyAI? teacher = null;
        for (double end = _field.Host.Time.Now + 15.0; teacher == null && _field.Host.Time.Now < end; _field.Frame())
        {
            teacher = Array.Find(Standing(), enemy => enemy.Lesson == lesson && enemy.CanPerformCombatActions());
        }

        _field.Player.Position = teacher!.Transform.Position + new Vector3(0f, 0f, -away);
        // Measures the pauses between blows: quiet is the last moment he was striking, signAt the
        // start of the present blow. If began is 10 and he strikes from 12.5 to 13.5 and again at
        // 15, the pauses are 2.5 and 1.5, and longest stays 2.5.
        double began = _field.Host.Time.Now, quiet = began, longest = 0.0, signAt = began;
        for (bool wasStriking = false; teacher.Lesson == lesson && _field.Host.Time.Now - began < 45.0; _field.Frame())
        {
            double now = _field.Host.Time.Now;
            if (teacher.IsBusyAttacking && !wasStriking)
            {
                (longest, signAt) = (Math.Max(longest, now - quiet), now);
            }

            wasStriking = teacher.IsBusyAttacking;
            quiet = wasStriking ? now : quiet;
            float left = teacher.SecondsToTouch;
            // The good learner presses in the last quarter second before the blow lands. The bad
            // one goes by its start, from 0.1 to 0.4 seconds after it, however long the blow still
            // takes.
            bool answers = wasStriking && (isGood ? left is > 0f and < 0.25f : now - signAt is > 0.1 and < 0.4);
            // Guard and parry share Q, while dodging uses left Shift. Input is set before the loop
            // runs its frame, so that frame already sees it.
            _field.Host.Devices.Set(Key.Q, answers && lesson != FightLesson.Dodge);
            _field.Host.Devices.Set(Key.LeftShift, answers && lesson == FightLesson.Dodge);
            // The bad learner also hammers between blows, holding the button for 0.1 of each 0.4
            // seconds.
            _field.Host.Devices.Set(MouseButton.Left, !isGood && !wasStriking && now % 0.4 < 0.1);
        }

        _field.Host.Devices.Set(Key.Q, false);
        _field.Host.Devices.Set(Key.LeftShift, false);
        // The lower bound catches a teacher for whom no pause before a blow was measured, as
        // longest then stays at 0.
        Assert.InRange(longest, 0.1, 3.5);
        // The loop gives up at 45 seconds, beyond both limits, so a lesson that does not end fails
        // here. Wrong answers may stretch it to 30 seconds but must not keep it from ending.
        Assert.InRange(_field.Host.Time.Now - began, 0.0, isGood ? 14.0 : 30.0);
        Assert.All(Standing().Where(enemy => enemy != teacher), enemy => Assert.True(Vector3.Distance(enemy.Transform.Position, _field.Player.Position) > 3f));
    }

    [Fact]
    public void Whoever_stands_about_steps_back_from_a_fight_and_returns()
    {
        Begin(Step(ObjectiveType.KillEnemies, "SchoolBullies", 2));
        Transform pupil = Place("quests/world/bystander", new AdditionalQuestSpawn { person = "pupil", tiedToObjectiveId = "KillEnemiesSchoolBullies" }).Transform;
        // Place puts a person at z -8, so he is moved to one unit beside the player, nearer than
        // the 2.5 to 3.5 he has to keep once combat is forced.
        pupil.Position = _field.Player.Position + new Vector3(1f, 0f, 0f);
        Vector3 place = pupil.Position;
        _field.Mode.ExitCombat();
        _field.Wait(1f);
        Assert.Equal(place, pupil.Position);
        _field.Mode.SetForceCombatMode(true);
        _field.Wait(2f);
        Assert.InRange(Vector3.Distance(pupil.Position, _field.Player.Position), 2.5f, 3.5f);
        _field.Mode.ResetCombat();
        _field.Wait(4f);
        Assert.InRange(Vector3.Distance(pupil.Position, place), 0f, 0.1f);
    }

    /// <summary>In a queue one stands before several people at once.</summary>
    [Fact]
    public void The_key_asks_whom_the_kite_hangs_over_and_his_neighbours_only_beside_them()
    {
        Begin(Step(ObjectiveType.ReachLocation));
        _field.Mode.ExitCombat();
        Vector3 here = _field.Player.Position;
        // Both lie within the reach of 3.2: nearer is 0.8 away, wanted about 1.28 (0.8 ahead and 1
        // aside). With no claim on either, the shorter distance wins.
        AskedSpot nearer = Ask("nearer", 0.8f, 0f), wanted = Ask("wanted", 0.8f, 1f);
        _field.Wait(1f);
        Assert.Equal(nearer, Offered());
        QuestDirectionIndicatorService kite = _field.Host.Services.Resolve<QuestDirectionIndicatorService>()!;
        kite.Claim(this, "quest", null, wanted.Transform, QuestDirectionIndicatorService.Local);
        // Makes sure that the claim is in force before the offer is judged by it.
        Assert.True(kite.TryGetTarget(out _));
        _field.Wait(0.1f);
        Assert.Equal(wanted, Offered());

        // With wanted withdrawn, nearer is the one that remains. From two units back it is 2.8
        // away, still within the reach of 3.2, yet IsAside keeps it from being offered until the
        // player is close again.
        wanted.Offer("");
        (nearer.IsAside, _field.Player.Position) = (true, here - Vector3.UnitZ * 2f);
        _field.Wait(0.1f);
        Assert.Null(Offered());
        _field.Player.Position = here;
        _field.Wait(0.1f);
        Assert.Equal(nearer, Offered());

        Interactable? Offered() => _field.Host.Services.Resolve<PlacesInReach>()!.Offered;

        AskedSpot Ask(string name, float ahead, float aside)
        {
            AskedSpot spot = Interactable.Place<AskedSpot>(_field.Host.World.Persistent, name, here + new Vector3(aside, 0f, ahead), 0f, reach: 3.2f);
            spot.Offer(name);
            return spot;
        }
    }

    /// <summary>The way to a goal is another matter: a door that leads there stands beside many a counter.</summary>
    [Theory]
    [InlineData(QuestDirectionIndicatorService.Local, 2f, false)]
    [InlineData(QuestDirectionIndicatorService.Local, 6f, true)]
    [InlineData(QuestDirectionIndicatorService.Portal, 2f, true)]
    public void A_bench_leaves_the_key_to_what_a_quest_wants_right_beside_it(int kind, float away, bool isOffered)
    {
        Begin(Step(ObjectiveType.ReachLocation));
        _field.Mode.ExitCombat();
        Vector3 here = _field.Player.Position;
        Seat bench = Seat.Place(_field.Host.World.Persistent, here + new Vector3(0f, 0f, 0.6f), 0f);
        PlacesInReach places = _field.Host.Services.Resolve<PlacesInReach>()!;
        _field.Wait(1f);
        Assert.Equal(bench, places.Offered);

        QuestDirectionIndicatorService kite = _field.Host.Services.Resolve<QuestDirectionIndicatorService>()!;
        // Nothing stands at the claimed point, so the claim alone decides. A local goal 2 units
        // away takes the key from the bench; one at 6 units does not, nor does a portal at 2.
        kite.ClaimPosition(this, "quest", null, here + new Vector3(away, 0f, 0f), kind);
        Assert.True(kite.TryGetTarget(out _));
        _field.Wait(0.1f);
        Assert.Equal(isOffered ? bench : null, places.Offered);
    }

    /// <summary>Nobody is knocked out twice on his way to something else; whoever wants to fight them can.</summary>
    [Fact]
    public void Whoever_has_won_on_the_way_lets_him_go_by_until_he_comes_for_the_fight()
    {
        Begin(Step(ObjectiveType.ReachLocation));
        // The fight belongs to this second quest, which the test does not track until its last
        // step.
        Quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(QuestCourse.Quest("daily", QuestType.Daily, Step(ObjectiveType.KillEnemies, "SchoolBullies", 1)), _field.Host.Texts));
        _field.Mode.ExitCombat();
        Place("quests/world/fight", new AdditionalQuestSpawn
        {
            tiedToObjectiveId = "KillEnemiesSchoolBullies", enemies = [new QuestEnemySpawnEntry { characterStats = _field.Host.Assets.Get<CharacterBaseStats>("ipul"), at = new Vector3(0f, 0f, 6f) }],
        }, "daily");
        _field.Wait(6f);
        Assert.True(_field.Mode.IsCombatModeEnabled);
        _field.Mode.ResetCombat();
        Quests.ResetAllActiveQuestProgress();
        Assert.Single(Standing()).Object.Destroy();
        // A new opponent has to take the place of the one destroyed, and then leave the player
        // alone for 12 seconds, twice the time in which the first had begun a fight.
        _field.Wait(12f);
        Assert.Single(Standing());
        Assert.False(_field.Mode.IsCombatModeEnabled);
        Quests.SetTrackedQuest("daily");
        _field.Wait(2f);
        Assert.True(_field.Mode.IsCombatModeEnabled);
    }

    /// <summary>The border asks for no strength, and who falls has not held out, however late.</summary>
    [Theory]
    [InlineData(false, 0f, 0f, "")]
    [InlineData(false, 9f, 20f, "left")]
    [InlineData(true, 9f, 4f, "over")]
    [InlineData(true, 0f, 0f, "over")]
    public void Time_and_border_end_in_one_way_only(bool survives, float runsTo, float staysThere, string expected)
    {
        BrawlController timer = _field.Host.World.Create("Timer").Add<BrawlController>();
        string ends = "";
        // Three seconds to hold out within 6 units of the origin. The callbacks append to ends, so
        // one that ran twice or at the wrong time would show in the text.
        timer.StartSurvivalTimer(3f, () => ends += "over", 6f, Vector3.Zero, () =>
        {
            ends += "left";
            timer.StopSurvivalTimer();
            _field.Stats.Defeat();
        });
        // While the survival timer runs, a location timer and a second border are both refused, so
        // other must not turn up in ends.
        Assert.False(timer.StartTimedLocationTimer(1f, () => ends += "other", this));
        Assert.False(timer.StartAreaBoundary(Vector3.Zero, 1f, () => ends += "other", this, false));
        _field.Wait(1.5f);
        _field.Player.Position = new Vector3(runsTo, 0f, 0f);
        _field.Wait(staysThere);
        if (survives)
        {
            // Nobody has lost by one step too many, nor held out where nobody was.
            Assert.Equal("", ends);
            _field.Player.Position = Vector3.Zero;
        }

        if (!survives && runsTo == 0f)
        {
            // He falls at 1.5 seconds inside the border, so the timer has to stop without a
            // callback, although three more seconds follow.
            _field.Stats.Defeat();
        }

        _field.Wait(3f);
        Assert.Equal(expected, ends);
        Assert.Equal(survives, _field.Stats.CurrentHealth > 0f);
        Assert.False(timer.IsSurvivalTimerActive || timer.IsAreaBoundaryActive);
    }

    /// <summary>
    /// Searches the world at each call and returns an array, so one taken earlier still lists those
    /// who have fallen since.
    /// </summary>
    private EnemyAI[] Standing()
    {
        var enemies = new List<EnemyAI>();
        _field.Host.World.FindAll(enemies);
        return [.. enemies.Where(enemy => !enemy.IsDead)];
    }

    /// <summary>
    /// The object stays inactive until the quest and the database are set, and Initialize comes
    /// last. With a scene name the quest waits until that cutscene has been watched; without one it
    /// does not wait.
    /// </summary>
    private void Begin(ObjectiveConfig step, string scene = "")
    {
        SceneObject home = _field.Host.World.Create("Quests", active: false);
        QuestManager manager = home.Add<QuestManager>();
        manager.firstQuest = QuestCourse.Quest("quest", QuestType.Main, step);
        (manager.firstQuest.cutsceneOpeningName, manager.firstQuest.startQuestAfterCutscene) = (scene, scene.Length > 0);
        manager.questDatabase = new QuestDatabaseSO { allQuests = [manager.firstQuest] };
        home.SetActive(true);
        manager.Initialize();
    }

    /// <summary>
    /// The objective id is the step's type followed by its target, so this fits a quest begun with
    /// ProtectNPC and bimo.
    /// </summary>
    private ProtectNpcObjectiveAgent Bring() =>
        Place("quests/world/escorted", new AdditionalQuestSpawn { person = "bimo", tiedToObjectiveId = "ProtectNPCbimo" }).Get<ProtectNpcObjectiveAgent>()!;

    /// <summary>
    /// The copy is bound to its quest and step while inactive, so that it already knows them when
    /// it is switched on. People start at z -8 and fights at the origin, and a caller who wants
    /// another place moves the copy afterwards.
    /// </summary>
    private SceneObject Place(string template, AdditionalQuestSpawn spawn, string quest = "quest")
    {
        SceneObject thing = _field.Host.World.Copy(_field.Host.Assets.Get<Template>(template)!, null, new Vector3(0f, 0f, spawn.person.Length > 0 ? -8f : 0f), Quaternion.Identity, false);
        thing.GetBelow<IQuestThing>(true)!.Bind(new QuestStep(_field.Host, quest, spawn));
        thing.SetActive(true);
        return thing;
    }
}
