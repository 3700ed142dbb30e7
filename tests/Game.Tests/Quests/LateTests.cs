/*
 * Plays the middle of quest M03: finding the door, ringing the bell, the break and the way into
 * school. InTheYard brings the wanderer to the point where "clapper" is the next step, and tests
 * that begin later mark further steps as completed themselves. Enter changes the scene and waits
 * until it is there. Several tests measure time, such as when help comes or how pulls are spaced,
 * so the seconds between their checks are part of what is tested. The grading of the exam is
 * checked by itself, without a game.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Bell;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Tests.Quests;

/// <summary>The search for the bell's tongue, and what happens when it is found.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class LateTests
{
    /// <summary>Nobody has to ask three pupils who sees the door himself; and whoever leaves the yard has had his break.</summary>
    [Fact]
    public void Whoever_finds_the_door_first_rings_the_bell_and_time_runs()
    {
        using FollowedKite wanderer = InTheYard();
        WedgedDoor door = wanderer.Game.The<WedgedDoor>();
        wanderer.Player.Teleport(door.Transform.Position - Vector3.UnitZ * 1.5f, Quaternion.Identity);
        wanderer.Game.Seconds(1);
        // Uses what is offered directly, without a key press, and must be accepted.
        Assert.True(wanderer.Game.Service<PlacesInReach>().Offered!.Interact(null));
        Assert.True(wanderer.Go(() => IsDone(wanderer, "clapper"), 30.0));
        // The door was found without the talk "three", so asking the pupils was not needed.
        Assert.False(wanderer.Game.Service<Talks>().WasHeard("three"));

        TimeManager clock = wanderer.Game.The<TimeManager>();
        // The clock stands while the bell is silent, and starts with the completed "ring" step.
        Assert.False(clock.IsTimeEnabled);
        Assert.True(wanderer.Go(() => IsDone(wanderer, "ring"), 90.0));
        Assert.True(clock.IsTimeEnabled);

        wanderer.Game.Seconds(2);
        // Ringing and waiting don't end the break; going into the school does.
        Assert.False(IsDone(wanderer, "tag"));
        Enter(wanderer, "School");
        Assert.True(IsDone(wanderer, "tag"));

        // Whoever comes late to the exam still has an afternoon for the fight.
        clock.SetTime(13f);
        Assert.True(wanderer.Go(() => wanderer.Quests.IsQuestCompleted("M03"), 200.0));
        // The exam and everything after it may take two hours of the day at most, counted from the
        // 13 set above.
        Assert.InRange(clock.CurrentTime, 13f, 15f);
    }

    /// <summary>
    /// The kite leads to everybody who knows something, and then leaves the player alone with it: the step says what he looks for,
    /// somebody calls from there after ten seconds, and after twenty the kite knows the way.
    /// </summary>
    [Fact]
    public void Whoever_has_heard_everything_may_think_before_he_is_helped()
    {
        using FollowedKite wanderer = InTheYard();
        Assert.True(wanderer.Kite.IsFlying);
        Rectangle onMap = Assert.IsType<Rectangle>(wanderer.Game.Service<MiniMapManager>().SmallMapIconContainer!.Find("Quest on the map"));
        Assert.True(onMap.Object.ActiveSelf);
        // Each clue is marked as heard by its flag in the saved game, which spares the walk to
        // everybody who knows something.
        foreach (AdditionalQuestSpawn clue in wanderer.Quests.GetQuest("M03")!.additionalSpawns.Where(static spawn => spawn.isClue))
        {
            wanderer.Game.Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + clue.talk, true);
        }

        Vector3 door = wanderer.Game.The<WedgedDoor>().Transform.Position;
        var heard = new List<Vector3>();
        Talks talks = wanderer.Game.Service<Talks>();
        // Keeps the places of lines spoken within 4 m of the door. Lines without a place are
        // ignored, and so is whatever is said elsewhere in the yard.
        talks.Said += _ => heard.AddRange(talks.SaidFrom is { } from && Vector3.Distance(from, door) < 4f ? [from] : []);
        // After about 2 seconds the kite is gone and nobody has called; after 12 there was exactly
        // one call and still no kite; after 22 it flies again. Each check lies about two seconds
        // behind the moment it tests, so a small delay does no harm.
        wanderer.Game.Seconds(2);
        Assert.False(wanderer.Kite.IsFlying);
        Assert.False(onMap.Object.ActiveSelf);
        Assert.Equal("M03_DOOR", wanderer.Quests.GetQuest("M03")!.GetObjective("clapper")!.Task);
        Assert.Empty(heard);
        wanderer.Game.Seconds(10);
        Assert.Single(heard);
        Assert.False(wanderer.Kite.IsFlying);
        wanderer.Game.Seconds(10);
        Assert.True(wanderer.Kite.IsFlying);
        Assert.True(Vector3.Distance(door, wanderer.Game.Service<QuestDirectionIndicatorService>().ActiveTarget!.Position) < 4f);

        // What is ticked is what he was to find, wherever he was to look for it last.
        QuestObjective search = wanderer.Quests.GetQuest("M03")!.GetObjective("clapper")!;
        Assert.Equal("Find the door that kept shutting", search.description);
        // While the step is open its description follows the present task; completing it brings
        // back the one it started with.
        search.Complete();
        Assert.Equal("Find the bell's clapper", search.description);
    }

    [Fact]
    public void The_bell_serves_from_every_side()
    {
        using FollowedKite wanderer = InTheYard();
        wanderer.Quests.SetObjectiveCompleted("M03", "clapper");
        // Rope and bell are not there at once after the step is completed, so both are waited for
        // before they are fetched.
        wanderer.Game.Until(() => wanderer.Host.World.Find<BellRope>() != null && wanderer.Host.World.Find<HangingBell>() != null);
        BellRope rope = wanderer.Game.The<BellRope>();
        // The middle of the frame at the height of the rope, so that the spots around it are not
        // up where the bell hangs.
        Vector3 frame = wanderer.Game.The<HangingBell>().Transform.Parent!.Position with { Y = rope.Transform.Position.Y };
        for (float yaw = 0f; yaw < 360f; yaw += 90f)
        {
            Quaternion away = Maths.Turn(yaw);
            // He stands 1.3 m out on each of the four sides with his back to the frame, and still
            // the rope must be offered.
            wanderer.Player.Teleport(frame + Vector3.Transform(Vector3.UnitZ, away) * 1.3f, away);
            wanderer.Game.Seconds(1);
            Assert.Same(rope.Object, wanderer.Game.Service<PlacesInReach>().Offered?.Object);
        }
    }

    /// <summary>The kite stays with one of them until he is caught. Afterwards the doors stand open, and whoever walks on is inside.</summary>
    [Fact]
    public void A_break_is_played_with_one_after_the_other_and_ends_at_an_open_door()
    {
        using FollowedKite wanderer = InTheYard();
        // The talk "rung" counts as heard and both earlier steps as done, so the test starts with
        // the break itself.
        wanderer.Game.Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "rung", true);
        wanderer.Quests.SetObjectiveCompleted("M03", "clapper");
        wanderer.Quests.SetObjectiveCompleted("M03", "ring");
        Recess recess = wanderer.Game.The<Recess>();
        recess.Begin();
        wanderer.Game.Until(() => recess.Target != null);
        Transform first = recess.Target!;
        // These jumps of 25 m change who is nearest to him, but the target has to stay the same.
        foreach (float aside in (float[])[-25f, 0f, 25f])
        {
            wanderer.Player.Teleport(recess.Transform.PointToWorld(new Vector3(aside, 0f, 20f)), Quaternion.Identity);
            wanderer.Game.Seconds(0.2);
            Assert.Same(first, recess.Target);
        }

        // Whoever runs into somebody who only stands there isn't caught.
        wanderer.Game.Seconds(1.5);
        int caught = wanderer.Quests.GetQuest("M03")!.GetObjective("tag")!.current;
        for (int i = 0; i < 30; i++)
        {
            // The pupil is put on the player, who doesn't move. Thirty frames of contact made this
            // way must leave the count as it was.
            first.Position = wanderer.Player.Transform.Position;
            wanderer.Game.Frames();
        }

        Assert.Equal(caught, wanderer.Quests.GetQuest("M03")!.GetObjective("tag")!.current);
        // Now it is the player who goes after the pupil, again and again, until the kite is given
        // somebody else, which is the sign that this one was caught.
        wanderer.Game.Until(() =>
        {
            wanderer.Player.Teleport(first.Position, Quaternion.Identity);
            wanderer.Game.Frames();
            return recess.Target != first;
        });
        // One is certain; the range leaves room for a second who was in the way.
        Assert.InRange(wanderer.Quests.GetQuest("M03")!.GetObjective("tag")!.current, 1, 2);

        wanderer.Quests.SetObjectiveCompleted("M03", "tag");
        wanderer.Player.Teleport(recess.Transform.PointToWorld(new Vector3(0.5f, 0f, 6f)), Maths.Turn(recess.Transform.Yaw + 180f));
        wanderer.Player.LookAhead();
        // The key stays down, so he walks straight on from here. No door is used by hand: the
        // loaded school is the proof that it stood open.
        wanderer.Host.Devices.Set(Key.W, true);
        wanderer.Game.Until(() => wanderer.Game.The<GameManager>() is { IsLoading: false, CurrentScene.sceneName: "School" });
    }

    /// <summary>Whoever waits for the bell needs three pulls, and whoever doesn't a few more.</summary>
    [Theory]
    [InlineData(0.0, 3)]
    [InlineData(0.3, 6)]
    [InlineData(0.9, 6)]
    [InlineData(1.7, 6)]
    public void A_bell_strikes_after_three_good_pulls(double secondsBetween, int most)
    {
        using FollowedKite wanderer = InTheYard();
        wanderer.Quests.SetObjectiveCompleted("M03", "clapper");
        wanderer.Game.Until(() => wanderer.Host.World.Find<BellRope>() != null && wanderer.Host.World.Find<HangingBell>() != null);
        BellRope rope = wanderer.Game.The<BellRope>();
        HangingBell bell = wanderer.Game.The<HangingBell>();
        wanderer.Player.Teleport(rope.Transform.Position, Quaternion.Identity);
        wanderer.Game.Seconds(1);
        // The first key press takes hold of the rope and isn't counted among the pulls. These
        // begin once the bell has its tongue.
        Assert.True(rope.OnKey());
        wanderer.Game.Until(() => bell.HasTongue);
        int pulls = 0;
        float reach = 0f;
        while (rope.Pulls < BellRope.Needed)
        {
            wanderer.Game.Seconds(secondsBetween);
            // A spacing of 0 stands for somebody who waits for the right moment. The other rows
            // pull in a fixed rhythm, whether it suits the bell or not.
            if (secondsBetween == 0.0)
            {
                wanderer.Game.Until(() => rope.IsRight);
            }

            int before = rope.Pulls;
            // Presses that the rope doesn't accept cost nothing. Accepted ones count here even
            // when they come at the wrong moment and leave rope.Pulls as it was.
            pulls += rope.OnKey() ? 1 : 0;
            if (rope.Pulls > before)
            {
                // Each good pull must swing the bell more than 5 degrees farther than the last
                // good one, so progress can be seen.
                Assert.True(bell.Reach > reach + 5f, $"pull {rope.Pulls} swung it {bell.Reach} degrees after {reach}");
                reach = bell.Reach;
            }
        }

        Assert.InRange(pulls, BellRope.Needed, most);
    }

    /// <summary>
    /// Three right of five in 5 seconds means two mistakes: from SS over S down to A. Time counts
    /// too, as five of five in 12 seconds give S and not SS. With nothing right it is F, however
    /// fast.
    /// </summary>
    [Theory]
    [InlineData(1, 1, 5.0, ExamGrade.SS)]
    [InlineData(0, 1, 5.0, ExamGrade.F)]
    [InlineData(5, 5, 12.0, ExamGrade.S)]
    [InlineData(3, 5, 5.0, ExamGrade.A)]
    [InlineData(1, 5, 70.0, ExamGrade.C)]
    [InlineData(0, 5, 1.0, ExamGrade.F)]
    public void Each_wrong_answer_on_a_paper_costs_a_mark(int rights, int questions, double seconds, ExamGrade grade) =>
        Assert.Equal(grade, SchoolExamController.CalculateGrade(rights, questions, seconds));

    /// <summary>
    /// The clock's required quest is set before M03 is started. Whoever calls this owns the
    /// wanderer and has to dispose of it.
    /// </summary>
    private static FollowedKite InTheYard()
    {
        var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Game.The<TimeManager>().requiredQuestId = "M03";
        wanderer.Quests.StartQuest("M03");
        wanderer.Quests.SetObjectiveCompleted("M03", "busari");
        Enter(wanderer, "Front_School");
        return wanderer;
    }

    private static void Enter(FollowedKite wanderer, string scene)
    {
        GameManager game = wanderer.Game.The<GameManager>();
        game.SwitchScene(wanderer.Host.Assets.Get<SceneSO>(scene)!, 0, true, false, null);
        // The name is checked as well, because the old scene may still be the current one before
        // loading begins. The two seconds afterwards let the new scene settle.
        wanderer.Game.Until(() => !game.IsLoading && game.CurrentScene?.sceneName == scene);
        wanderer.Game.Seconds(2);
    }

    private static bool IsDone(FollowedKite wanderer, string step) => wanderer.Quests.GetQuest("M03")!.GetObjective(step)!.isCompleted;
}
