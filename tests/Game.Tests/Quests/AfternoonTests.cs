/*
 * Plays the steps of quest M04 that lead up to its fight with the leader, and that fight's own
 * rules. The clapping game is driven directly on a ClapRow, without a world; the other tests take
 * a FollowedKite from AtStep, which opens the quest at a named step. From there Go lets the
 * wanderer play until a condition holds or the given seconds run out, and the conditions often
 * collect figures as they are polled. Handlers are therefore attached before the Go whose events
 * they have to count.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Minigames.Clapping;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Fighting;
using Corvane.Game.Quests.Signs;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Game.Tests.Quests;

/// <summary>What there is to play before the fight at four.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class AfternoonTests
{
    private static readonly string[] s_wall = ["guard", "guard2", "bondan", "bimo", "joko", "arga"];

    /// <summary>Whoever listens wins against everybody; whoever always claps, or never, is soon out.</summary>
    [Theory]
    [InlineData(null, true)]
    [InlineData(true, false)]
    [InlineData(false, false)]
    public void The_clapping_game_is_won_by_listening(bool? claps, bool wins)
    {
        // Nothing here needs a clock: each pass of the loop is one beat, answered either by the
        // row or by the player.
        var row = new ClapRow(s_wall, "arga", "bondan");
        int beats = 0;
        while (!row.IsOver)
        {
            // Turns a game without end into a failure: at most 119 beats are played.
            Assert.True(++beats < 120, "nobody wins");
            // On the player's turn null means listening, so he claps unless it is forbidden, while
            // true or false is given whatever the beat. On the others' turns the row's own answer
            // is handed back to it.
            if (row.IsRight(row.IsPlayersTurn ? claps ?? !row.IsForbidden : row.Claps))
            {
                row.GoOn();
            }
            else
            {
                row.Restart(isOut: true);
            }
        }

        Assert.Equal(wins, row.HasWon);
    }

    /// <summary>
    /// Whoever rolls away from each whistle hears four; whoever never rolls is shown the key, and has paid for the month after
    /// eight tickets; whoever rolls all the time never hears one, and pays longer than the game takes.
    /// </summary>
    [Theory]
    [InlineData("listens", 4)]
    [InlineData("stands", 8)]
    [InlineData("rolls", 0)]
    public void No_parking_is_won_by_listening(string manner, int signs)
    {
        using FollowedKite wanderer = AtStep("parking");
        Assert.True(wanderer.Go(() => wanderer.Host.World.Find<Practice>() is { IsPlaying: true }, 120.0));
        Practice game = wanderer.Host.World.Find<Practice>()!;
        var said = new List<string>();
        // Attached once the game is running, so what was said on the way there is not in the list.
        wanderer.Game.Service<Talks>().Said += line => said.Add(line.When);
        double begun = wanderer.Host.Time.Now;
        if (manner == "listens")
        {
            // The result can be ignored, because the comparison below also demands that the game
            // is over.
            wanderer.Go(() => !game.IsPlaying, 120.0);
        }
        else if (manner == "stands")
        {
            LessonsUI lessons = wanderer.Host.World.Find<LessonsUI>()!;
            // The lesson is looked for on the screen, so the tutorial has to be allowed to speak.
            // Nothing is pressed from here on.
            wanderer.Host.World.Find<UITutorialController>()!.IsSilent = false;
            wanderer.Game.Until(() => lessons.Shown == "dodge");
            wanderer.Game.Until(() => !game.IsPlaying);
            wanderer.Game.Until(() => lessons.Shown != "dodge");
        }
        else
        {
            // Rolls every 0.9 seconds; the limit of 120 seconds keeps a game that doesn't end from
            // hanging the test.
            while (game.IsPlaying && wanderer.Host.Time.Now - begun < 120.0)
            {
                wanderer.Game.Press(Key.LeftShift);
                wanderer.Game.Seconds(0.9);
            }

            Assert.True(wanderer.Host.Time.Now - begun > 40.0, "It is over too soon.");
        }

        // Standing still earns neither line: "won" belongs to listening and "early" to rolling.
        Assert.Equal((false, signs, manner == "listens", manner == "rolls"), (game.IsPlaying, game.Signs, said.Contains("won"), said.Contains("early")));
        // The step is completed whatever the manner, so a lost game doesn't hold up the quest.
        Assert.True(wanderer.Go(() => wanderer.Quests.GetQuest("M04")!.GetObjective("parking")!.isCompleted, 60.0));
    }

    /// <summary>Who was fed, and who has lost at clapping, lies down when it is his turn; the others fight one round after the other.</summary>
    [Theory]
    [InlineData(false, 4)]
    [InlineData(true, 2)]
    public void The_brawl_comes_in_rounds_and_kindness_shortens_it(bool isKind, int fought)
    {
        using FollowedKite wanderer = AtStep("guards");
        // Each of the two flags spares one man, which leaves two of the four to be fought.
        wanderer.Game.Service<SaveSystemManager>().SetGameFlag("gembul_fed", isKind);
        wanderer.Game.Service<SaveSystemManager>().SetGameFlag("clap_won", isKind);
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        int most = 0, pauses = 0;
        EnemyAIManager field = wanderer.Game.The<EnemyAIManager>();
        // Counts how often combat mode ends while the step is still open. Zero means that the
        // rounds follow one another without a pause.
        wanderer.Game.Service<ICombatModeService>().OnCombatDisabled += () => pauses += wanderer.Quests.GetQuest("M04")!.GetObjective("guards")!.isCompleted ? 0 : 1;
        Assert.True(wanderer.Go(() =>
        {
            // The condition is polled during play, so it also keeps the highest number of men able
            // to fight at once.
            most = Math.Max(most, field.GetActiveEnemies().Count(static enemy => !enemy.IsDead && enemy.CanPerformCombatActions()));
            return wanderer.Quests.GetQuest("M04")!.GetObjective("guards")!.isCompleted;
        }, 240.0));
        Assert.Equal((2, fought, 0), (most, field.DefeatedCount, pauses));
    }

    /// <summary>A defeat is followed by something new to know, and what somebody knows stops the leader for a moment.</summary>
    [Fact]
    public void After_each_defeat_one_more_cries_what_the_leader_can_not_ignore()
    {
        using FollowedKite wanderer = AtStep("bondan");
        wanderer.Game.Service<SaveSystemManager>().SetGameFlag("ask_count", true);
        var row = new List<Heckler>();
        // Knowing has to be called first, since it fills the row that is counted after it.
        Assert.True(wanderer.Go(() => Knowing() == 1 && row.Count == 3, 60.0));
        bool hasCried = false;
        wanderer.Game.Service<Talks>().Said += line => hasCried |= line.Who == "pupil1";
        Assert.True(wanderer.Go(() => hasCried, 90.0));
        // Looked at directly after the cry, because the recovery lasts only a moment.
        Assert.True(wanderer.Host.World.Find<BossAI>()!.IsInAttackRecovery);
        // The reset stands for a defeat: one knows at first, then two, then all three.
        for (int known = 2; known <= 3; known++)
        {
            wanderer.Quests.ResetAllActiveQuestProgress();
            wanderer.Game.Frames(2);
            Assert.Equal(known, Knowing());
        }

        int Knowing()
        {
            row.Clear();
            wanderer.Host.World.FindAll(row);
            return row.Count(static person => person.Knows);
        }
    }

    /// <summary>
    /// The fight's place is noted before the defeat, and the player must then get up 8 to 28 metres
    /// from it. A dot product above 0.7 means that he faces it to within about 45 degrees.
    /// </summary>
    [Fact]
    public void Whoever_has_lost_to_the_leader_gets_up_not_far_from_him_and_sees_him()
    {
        using FollowedKite wanderer = AtStep("bondan");
        Assert.True(wanderer.Go(() => wanderer.Host.World.Find<BossAI>() is { } boss && boss.CanPerformCombatActions(), 120.0));
        Vector3 fight = wanderer.Host.World.Find<BossAI>()!.Transform.Position;
        wanderer.LoseAndTryAgain();
        Transform player = wanderer.Player.Transform;
        Assert.InRange(Vector3.Distance(fight, player.Position), 8f, 28f);
        Assert.True(Vector3.Dot(player.Forward, Maths.Normalize(Maths.Level(fight - player.Position))) > 0.7f, "he looks away");
    }

    /// <summary>
    /// Starts M04 as the sole quest, at four o'clock, with every objective listed before the step
    /// completed. The order of the quest's list decides, and a step that isn't in it would leave
    /// all of them completed. The caller disposes of the wanderer.
    /// </summary>
    private static FollowedKite AtStep(string step)
    {
        var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M04");
        wanderer.Game.The<TimeManager>().SetTimeAndDay(16f, 1);
        foreach (QuestObjective before in wanderer.Quests.GetQuest("M04")!.objectives.TakeWhile(objective => objective.objectiveId != step))
        {
            wanderer.Quests.SetObjectiveCompleted("M04", before.objectiveId);
        }

        return wanderer;
    }
}
