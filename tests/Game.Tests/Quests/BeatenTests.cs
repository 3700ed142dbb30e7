/*
 * Checks what is left of a fight once it is lost, won or abandoned: health, place, opponents,
 * rewards and the step of the quest. Most tests complete the steps before a fight by hand and let
 * Go play the rest. A defeat is brought about by damage, by LoseAndTryAgain or by resetting the
 * quest progress, and leaving by Leave followed by InTheStreet. People and stats are looked up
 * anew after such a change, since what was found before may no longer be the one in the world.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Navigation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;
using Corvane.Game.UI.Dialogs;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>A fight of a quest that is left, or lost.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class BeatenTests
{
    /// <summary>The man who trains in the street hits hard, but he is a friend.</summary>
    [Fact]
    public void Whoever_loses_a_friendly_round_stands_where_he_stood_with_all_he_had()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        PlayerManager player = game.Service<PlayerRegistry>().PlayerManager!;
        SparringPartner partner = game.The<SparringPartner>();
        // Two metres in front of him and turned by half a circle, so that the two face each other.
        player.Teleport(partner.Transform.Position + partner.Transform.Forward * 2f, Maths.Turn(partner.Transform.Yaw + 180f));
        game.Seconds(0.5);
        PlayerStats stats = player.Get<PlayerStats>()!;
        // Health and place are noted before the key starts the round, because both are compared
        // with what is left after it.
        float health = stats.CurrentHealth;
        Vector3 place = player.Transform.Position;
        game.Press(Key.Tab);
        game.Seconds(1.5);
        // The blow names the partner as its attacker and is far larger than any health, yet it has
        // to leave one point.
        stats.TakeDamage(new HitData { Attacker = partner.Transform, DamageAmount = 9999f, IsUnblockable = true, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" });
        Assert.Equal(1f, stats.CurrentHealth);
        // Gives the round time to end by itself: no game over, combat mode off, health back, and
        // the same scene.
        game.Seconds(6.0);
        Assert.Null(game.Host.World.Find<GameOverUI>());
        Assert.False(game.Service<ICombatModeService>().IsCombatModeEnabled);
        Assert.Equal((health, "City"), (stats.CurrentHealth, game.Registry.CurrentScene?.sceneName));
        Assert.True(Vector3.Distance(place, player.Transform.Position) < 4f);

        // Anybody else means it.
        stats.TakeDamage(9999, true);
        stats.TakeDamage(9999, true);
        Assert.True(stats.IsDead);
    }

    /// <summary>An errand's people who stroll about would else knock him out again each time he comes by on his way to something else.</summary>
    [Fact]
    public void Whoever_has_lost_an_errand_walks_past_its_people_until_he_comes_for_them()
    {
        using var wanderer = new FollowedKite();
        StoryMoment.Begin(wanderer, "M12");
        wanderer.Game.The<DailyQuestManager>().Bring("D38", 1);
        // With the asking done, the errand has come to its people.
        wanderer.Quests.SetObjectiveCompleted("D38", "ask");
        RuntimeQuest errand = wanderer.Quests.GetQuest("D38")!;
        // Set by hand in place of a real defeat; the story's quest is then tracked, so he is here
        // for something else.
        errand.LetsPass = true;
        wanderer.Quests.SetTrackedQuest("M12");
        QuestPlaces.Spot pond = wanderer.Game.Service<QuestPlaces>().Find("teratai", new Vector3(19f, 0f, -5f))!.Value;
        // Puts him on walkable ground within 4 metres of the pond, or on the spot itself if there
        // is none.
        wanderer.Player.Teleport(wanderer.Host.Navigation.Nearest(pond.Position, 4f, out Vector3 ground) ? ground : pond.Position, Quaternion.Identity);
        EnemyAIManager field = wanderer.Game.The<EnemyAIManager>();
        // They have to be there first, or the quiet of the next eight seconds would prove nothing.
        wanderer.Game.Until(() => field.GetActiveEnemies().Count >= 2);
        wanderer.Game.Seconds(8.0);
        Assert.False(field.IsFightOn);
        // Nothing else changes between the two checks, so it is the tracking that lets the fight
        // begin.
        wanderer.Quests.SetTrackedQuest("D38");
        wanderer.Game.Until(() => field.IsFightOn);
    }

    /// <summary>Nobody brings his last breath from one fight of the story to the next.</summary>
    [Fact]
    public void Whoever_has_won_gets_his_breath_back()
    {
        using var wanderer = new FollowedKite();
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M02");
        // Completes what comes before the guards, so that their fight is next.
        Array.ForEach(["girl", "bondan", "proofs", "total"], (string step) => wanderer.Quests.SetObjectiveCompleted("M02", step));
        PlayerStats stats = wanderer.Player.Get<PlayerStats>()!;
        // With 100 points of health, 70 are taken and 30 remain. At least 59 are demanded after
        // the fight, which he can't have without getting some back; the one point allows for
        // rounding.
        stats.TakeDamage((int)(stats.MaxHealth * 0.7f), true);
        Assert.True(stats.CurrentHealth < stats.MaxHealth * 0.5f);
        Assert.True(wanderer.Go(() => wanderer.Quests.GetQuest("M02")!.GetObjective("guards")!.isCompleted, 400.0));
        wanderer.Game.Seconds(0.5);
        Assert.True(wanderer.Player.Get<PlayerStats>()!.CurrentHealth >= stats.MaxHealth * 0.6f - 1f);
    }

    /// <summary>
    /// The leader's health and phase are kept through a reset of the quest and through leaving the
    /// game. He is wounded just far enough to enter his second phase, and that health is looked for
    /// again after both.
    /// </summary>
    [Fact]
    public void What_was_settled_with_Yoga_stays_settled_after_a_defeat_and_after_leaving()
    {
        using var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M08");
        foreach (string step in (string[])["laras", "shopping", "stall", "quorum", "glass", "vote", "tea", "chair"])
        {
            wanderer.Quests.SetObjectiveCompleted("M08", step);
        }

        // Waits until he can fight, not just until he exists, so that his full health is read from
        // a fight that is ready.
        Assert.True(wanderer.Go(() => Yoga() is { } one && one.CanPerformCombatActions(), 400.0), "he isn't there");
        Assert.Equal(Yoga()!.MaxEffectiveHealth, Yoga()!.CurrentHealth);

        // Nobody watches himself fight from his usual place.
        Assert.Null(wanderer.Host.World.Find<RoomPeople>()!.Find("yoga"));
        // The health at which the second phase begins. If that were 500 of 1000, the blow below
        // would take 501 from full health and leave 499, one point under the border.
        int left = (int)(Yoga()!.MaxEffectiveHealth * Yoga()!.ShareInPhase(2));
        Yoga()!.TakeDamage(new HitData { Attacker = wanderer.Player.Transform, DamageAmount = Yoga()!.CurrentHealth - left + 1, Power = HitPower.Light, IsUnblockable = true, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" });
        Assert.True(wanderer.Go(() => Yoga() is { CurrentPhase: 2 }, 30.0));

        // No blow of an attempt is in vain.
        wanderer.Game.Seconds(0.5);
        // Read again after the change of phase has settled, because this is the figure that has to
        // last, not the computed border.
        left = Yoga()!.CurrentHealth;
        wanderer.Quests.ResetAllActiveQuestProgress();
        wanderer.Game.Frames(2);
        // He may lose one point in being restored, but gain none.
        Assert.InRange(Yoga()!.CurrentHealth, left - 1, left);
        wanderer.Game.Leave();
        wanderer.Game.InTheStreet();
        // The world is built anew after leaving, so he has to be waited for before his health is
        // read.
        Assert.True(wanderer.Go(() => Yoga() != null, 100.0));
        Assert.InRange(Yoga()!.CurrentHealth, left - 1, left);

        // Looked up at each call, because a reset or a return may put another object in his place;
        // null while nobody is there.
        BossAI? Yoga() => wanderer.Host.World.Find<BossAI>();
    }

    /// <summary>
    /// After the fight the beaten leader is replaced by a person to talk to. The two must not be
    /// there together, and the person has to be within 1.5 metres of where the leader fell.
    /// </summary>
    [Fact]
    public void A_leader_who_has_lost_sits_there_once_and_is_talked_to_where_he_fell()
    {
        using var wanderer = new FollowedKite();
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M07");
        foreach (string step in (string[])["intan", "shine", "square", "dogs", "gangfight", "spoons", "rails", "door", "kitchen"])
        {
            wanderer.Quests.SetObjectiveCompleted("M07", step);
        }

        QuestWorldSpawner people = wanderer.Game.Service<QuestWorldSpawner>();
        Assert.True(wanderer.Go(() => wanderer.Quests.GetQuest("M07")!.GetObjective("anton")!.isCompleted, 400.0));
        // Has to be read now: the fighter is gone by the time the person appears.
        Vector3 fell = wanderer.Host.World.Find<BossAI>()!.Transform.Position;
        // Waits up to 20 seconds, in steps of a tenth, for the person to be put into the world.
        for (int i = 0; i < 200 && people.Find("anton") == null; i++)
        {
            wanderer.Game.Seconds(0.1);
        }

        Assert.Null(wanderer.Host.World.Find<BossAI>());
        Assert.InRange(Vector3.Distance(fell, people.Find("anton")!.Transform.Position), 0f, 1.5f);
    }

    /// <summary>An errand of the day sends him to fight Rizky's people where Rizky himself waits.</summary>
    [Fact]
    public void A_leader_stands_alone_and_whoever_has_lost_to_him_gets_up_nearby()
    {
        using var wanderer = new FollowedKite();
        wanderer.Game.Service<TimeManager>().SetTime(14f);
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M10");
        foreach (string step in (string[])["box", "chase", "plate", "pace", "parts", "torch", "citra", "lap", "ride", "window", "early"])
        {
            wanderer.Quests.SetObjectiveCompleted("M10", step);
        }

        // Brings the errand whose people belong to the same place; the story is tracked again
        // afterwards, so that the wanderer goes to the leader.
        wanderer.Game.The<DailyQuestManager>().Bring("D14", 1);
        wanderer.Quests.SetTrackedQuest("M10");

        Assert.True(wanderer.Go(() => Standing().Any(static one => one is BossAI && one.CanPerformCombatActions()), 400.0), "he isn't there");
        // The whole list is compared, so anyone of the errand standing near would make it too
        // long.
        Assert.Equal(["Rizky"], Standing().Select(static one => one.characterData?.characterName));
        wanderer.LoseAndTryAgain();
        Vector3 fight = wanderer.Game.Service<QuestPlaces>().Find("Parkir Neon")!.Value.Position;
        // Measured from the place of the quest: far enough not to be in the fight at once, near
        // enough to walk back.
        Assert.InRange(Vector3.Distance(fight, wanderer.Player.Transform.Position), 12f, 60f);

        List<EnemyAI> Standing()
        {
            var all = new List<EnemyAI>();
            wanderer.Host.World.FindAll(all);
            // Leaves out the dead and whoever is 40 metres or more from the player, so that
            // enemies elsewhere in town don't count.
            return all.FindAll(one => one.CurrentState != EnemyAI.State.Dead && Vector3.Distance(one.Transform.Position, wanderer.Player.Transform.Position) < 40f);
        }
    }

    /// <summary>The clock runs on while he looks for his way on foot.</summary>
    [Fact]
    public void Whoever_was_too_slow_begins_again_beside_the_motorcycle_that_he_got_off()
    {
        using var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M10");
        foreach (string step in (string[])["box", "chase", "plate", "pace", "parts", "torch", "citra", "lap"])
        {
            wanderer.Quests.SetObjectiveCompleted("M10", step);
        }

        MotorcycleManager ride = wanderer.Game.The<MotorcycleManager>();
        // Waits until he is really riding in a step with a time limit, so that he gets off in the
        // middle of it.
        Assert.True(wanderer.Go(() => ride is { IsMounted: true, Speed: > 4f } && wanderer.Quests.NextStepOf(wanderer.Quests.GetQuest("M10")!) is { type: ObjectiveType.ReachWithTimeLimit }, 400.0));
        ride.StopAndGetOff();
        // The place to begin again is measured from the parked motorcycle, which is there only
        // after he has got off.
        wanderer.Game.Until(() => ride.Parked != null);
        NextToFight.Arrival? arrival = wanderer.Game.Service<NextToFight>().Find(false);
        // If nothing is found, the origin of the world is taken instead, which is out of range
        // unless the motorcycle is parked there.
        Assert.InRange(Vector3.Distance(arrival?.Stands ?? Vector3.Zero, ride.Parked!.Position), 0f, 4f);
    }

    /// <summary>Nobody waits for him where he gets up, and he is back before he has forgotten what he wanted to do better.</summary>
    [Fact]
    public void From_where_one_gets_up_it_is_a_short_walk_to_every_fight_in_the_streets()
    {
        // Both in metres, but measured differently: the first in a straight line, the second along
        // the path on foot. A place 16 metres away that takes a walk of 50 fails.
        const float Unseen = 12f, ShortWalk = 45f;
        using var wanderer = new FollowedKite();
        QuestPlaces places = wanderer.Game.Service<QuestPlaces>();
        FreeSpots spots = wanderer.Game.Service<FreeSpots>();
        var way = new NavigationPath();
        // Gathers every bad place before the assertion, so that one run names them all.
        List<string> far = [];
        foreach (QuestSO? quest in wanderer.Host.Assets.Get<QuestDatabaseSO>("MainQuestDatabase")!.AllQuests)
        {
            foreach (AdditionalQuestSpawn fight in RuntimeQuest.FromDefinition(quest!, wanderer.Host.Texts).additionalSpawns.Where(static spawn => spawn.IsFight))
            {
                // Passes over fights that have no known place, lie outside the town or have no
                // walkable ground within 4 metres.
                if (places.Find(fight.near, fight.at) is not { } spot || !wanderer.Game.Service<TownScenes>().IsInTown(spot.Position) || !wanderer.Host.Navigation.Nearest(spot.Position, 4f, out Vector3 ground))
                {
                    continue;
                }

                Vector3? stands = spots.OnWayTo(ground, 16f)?.Place;
                // The order matters: the path is filled by FindPath, so its length can be judged
                // only after that has succeeded.
                if (stands is not { } there || Vector3.Distance(there, ground) < Unseen || !wanderer.Host.Navigation.FindPath(there, ground, way) || way.Length > ShortWalk)
                {
                    far.Add($"{quest!.questId} {fight.tiedToObjectiveId}: {stands}, {way.Length:0} m");
                }
            }
        }

        Assert.Empty(far);
    }

    /// <summary>
    /// Loses the same errand twice with an ally available who isn't with him. The hint about the
    /// ally may appear only from the second defeat on, and both times he must get up 5 to 60 metres
    /// from the fight.
    /// </summary>
    [Fact]
    public void Whoever_loses_an_errand_alone_gets_up_near_it_and_is_told_who_would_come_along()
    {
        using var wanderer = new FollowedKite();
        OpenGame game = wanderer.Game;
        game.Service<TimeManager>().SetTime(14f);
        wanderer.Quests.ClearAllQuests();
        game.Service<GangManager>().AddAvailableAlly(game.Host.Assets.Get<CharacterBaseStats>("damar")!);
        game.The<DailyQuestManager>().Bring("D01", 1);
        GameOverUI end = game.The<GameOverUI>();
        // Marks the talk after waking as already seen, before the first defeat could bring it up.
        game.Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + end.wakingTalk, true);
        Assert.True(wanderer.Go(() => game.Service<ICombatModeService>().IsCombatModeEnabled, 200.0), "nobody fights");
        // He is standing in the fight at this moment, so his own place serves as the fight's.
        Vector3 fight = wanderer.Player.Transform.Position;
        foreach (bool isSecond in (bool[])[false, true])
        {
            // Fetched again in each round, because the restart loads the scene anew.
            PlayerStats stats = wanderer.Player.Get<PlayerStats>()!;
            stats.TakeDamage(100000, true);
            stats.TakeDamage(100000, true);
            game.Until(() => end.IsActiveAndEnabled);
            Assert.Equal(isSecond, end.reasonText!.Text.Contains("Damar would come along", StringComparison.Ordinal));
            end.restartButton!.Click();
            // The loading has to be seen to begin first; otherwise the next wait could be over
            // before it has started.
            game.Until(() => game.Registry.IsLoading);
            game.Until(() => !game.Registry.IsLoading);
            Assert.InRange(Vector3.Distance(fight, wanderer.Player.Transform.Position), 5f, 60f);
        }
    }

    /// <summary>
    /// One of three guards is beaten before the game is left. He must still be down on return, and
    /// after a defeat he stands again but brings no experience a second time.
    /// </summary>
    [Fact]
    public void Whoever_has_fallen_stays_down_after_leaving_and_pays_once_whatever_comes()
    {
        using var wanderer = new FollowedKite();
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M02");
        foreach (string step in (string[])["girl", "bondan", "proofs", "total"])
        {
            wanderer.Quests.SetObjectiveCompleted("M02", step);
        }

        int paid = 0;
        Watch();
        Assert.True(wanderer.Go(() => Fight().current == 1, 200.0), "nobody falls");
        Assert.Equal(1, paid);
        wanderer.Game.Leave();
        wanderer.Game.InTheStreet();
        Assert.True(wanderer.Go(() => Standing() > 0, 100.0));
        // Two of three are left, and the count of the step still knows the one who fell.
        Assert.Equal((2, 1), (Standing(), Fight().current));

        // After a defeat all three stand there again, and only the two are worth anything.
        wanderer.Quests.ResetAllActiveQuestProgress();
        wanderer.Game.Frames(2);
        Assert.Equal((3, 0), (Standing(), Fight().current));
        // The player who came back has stats of his own, so the counter has to be attached to
        // them. On the same stats a second handler would count each gain twice.
        Watch();
        paid = 0;
        Assert.True(wanderer.Go(() => Fight().isCompleted, 200.0), "the fight doesn't end");
        // Three fall, but the first was paid before leaving, so two gains are left.
        Assert.Equal(2, paid);

        QuestObjective Fight() => wanderer.Quests.GetQuest("M02")!.GetObjective("guards")!;

        int Standing()
        {
            var all = new List<EnemyAI>();
            wanderer.Host.World.FindAll(all);
            return all.Count(static enemy => enemy.CurrentState != EnemyAI.State.Dead);
        }

        // Counts gains of experience, not their amount, on the stats that the player has at the
        // time of the call.
        void Watch() => wanderer.Player.Get<PlayerStats>()!.OnXpGained += (_, _) => paid++;
    }
}
