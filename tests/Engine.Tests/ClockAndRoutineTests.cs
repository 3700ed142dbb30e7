using System.Collections;

namespace Corvane.Engine.Tests;

public class ClockAndRoutineTests
{
    [Fact]
    public void Hit_stops_end_by_themselves_and_are_no_pause()
    {
        using var game = new TestGame();
        GameClock time = game.Host.Time;
        time.Freeze("blow", 0.12f);
        Assert.Equal(0f, time.Scale);
        Assert.False(time.IsPaused);
        game.Frames(6);
        time.TakeHold("menu");
        Assert.True(time.IsPaused);
        game.Frames(10);
        Assert.Equal(0f, time.Scale);
        time.ReleaseHold("menu");
        time.ReleaseHold("unknown");
        Assert.Equal(1f, time.Scale);
    }

    [Fact]
    public void A_hold_ends_with_its_owner_and_fixed_steps_rest_while_paused()
    {
        using var game = new TestGame();
        SceneObject menu = game.World.Create("menu");
        game.Host.Time.TakeHold("menu", menu);
        int steps = 0;
        game.Host.On(FrameStep.Fixed, () => steps++);
        game.Frames(10);
        Assert.Equal(0, steps);
        menu.SetActive(false);
        game.Frames(60);
        Assert.InRange(steps, 49, 50);
        game.Host.Time.SlowMotion = 0.5f;
        Assert.Equal(0.01f, game.Host.Time.FixedStepTime, 5);
    }

    [Fact]
    public void Routines_wait_nest_and_clean_up()
    {
        using var game = new TestGame();
        var told = new List<string>();
        Routine? own = null;

        IEnumerator Inner()
        {
            try
            {
                told.Add("inner");
                yield return Wait.Seconds(0.05f);
                told.Add("later");
                yield return Wait.Seconds(10f);
            }
            finally
            {
                told.Add("inner closed");
            }
        }

        IEnumerator Quick()
        {
            told.Add("quick");
            yield break;
        }

        IEnumerator Outer()
        {
            try
            {
                yield return Quick();
                yield return Inner();
            }
            finally
            {
                told.Add("outer closed");
            }
        }

        IEnumerator Waiter()
        {
            yield return own;
            told.Add("goes on");
        }

        SceneObject owner = game.World.Create("owner");
        own = game.Host.Routines.Run(owner, Outer());
        game.Host.Routines.Run(null, Waiter());
        Assert.Equal(["quick", "inner"], told);
        game.Frames(4);
        Assert.Equal("later", told[^1]);
        owner.SetActive(false);
        Assert.Equal(["inner closed", "outer closed"], told[3..]);
        game.Frames(1);
        Assert.Equal("goes on", told[^1]);
        Assert.Equal(0, game.Host.Routines.RunningCount);
    }

    [Fact]
    public void A_failing_routine_counts_as_ended()
    {
        using var game = new TestGame();

        static IEnumerator Failing()
        {
            yield return null;
            throw new InvalidOperationException("broken");
        }

        Routine routine = game.Host.Routines.Run(null, Failing());
        game.Frames(2);
        Assert.True(routine.IsDone);
        Assert.Contains(game.Host.Log.Lines, line => line.Text.Contains("broken"));
    }
}
