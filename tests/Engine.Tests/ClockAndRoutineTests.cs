/*
 * Checks the clock, the calendar and the routines of a game that is stepped by hand. Frames
 * without a length of their own last a sixtieth of a second, so the numbers of frames below
 * translate into exact times. Clock tests look at holds and freezes; routine tests note in lists
 * and counters when a step or a finally block has run. Repeater, at the end, is a component with a
 * restartable routine and an alarm for the tests of repetition.
 */
using System.Collections;

namespace Corvane.Engine.Tests;

public class ClockAndRoutineTests
{
    [Fact]
    public void A_repeatable_game_has_a_calendar_of_its_own()
    {
        using var game = new TestGame();
        using var next = new TestGame();
        game.Frames(60);
        // 'next' has never run a frame and so still shows the time at which both began; 60 frames
        // are one second.
        Assert.Equal(1.0, (game.Host.Calendar.UtcNow - next.Host.Calendar.UtcNow).TotalSeconds, 3);
        // Twelve hours later it is still the same day, so the calendar begins before noon.
        Assert.Equal(game.Host.Calendar.UtcNow.Date, game.Host.Calendar.UtcNow.AddHours(12).Date);
    }

    [Fact]
    public void Hit_stops_end_by_themselves_and_are_no_pause()
    {
        using var game = new TestGame();
        GameClock time = game.Host.Time;
        time.Freeze("blow", 0.12f);
        // A shorter freeze of the same name doesn't cut the longer one: after 6 frames, 0.1 s, the
        // 0.02 s would be over but the 0.12 s are not.
        time.Freeze("blow", 0.02f);
        Assert.Equal(0f, time.Scale);
        Assert.False(time.IsPaused);
        game.Frames(6);
        Assert.Equal(0f, time.Scale);
        time.TakeHold("menu");
        Assert.True(time.IsPaused);
        // The freeze runs out here although the hold keeps time standing; otherwise the scale
        // wouldn't be back at 1 once the hold is released.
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
        // Tied to the object: switching the menu off ends the hold without a ReleaseHold.
        game.Host.Time.TakeHold("menu", menu);
        int steps = 0;
        game.Host.On(FrameStep.Fixed, () => steps++);
        game.Frames(10);
        Assert.Equal(0, steps);
        menu.SetActive(false);
        game.Frames(60);
        // One second in steps of 0.02 s gives 50, or 49 when rounding leaves the last one just
        // short.
        Assert.InRange(steps, 49, 50);
        game.Host.Time.SlowMotion = 0.5f;
        // Half speed halves the step as well, from 0.02 to 0.01 s.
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
            // Read when Waiter takes its first step, so 'own' must have been assigned before
            // Waiter is run.
            yield return own;
            told.Add("goes on");
        }

        SceneObject owner = game.World.Create("owner");
        own = game.Host.Routines.Run(owner, Outer());
        game.Host.Routines.Run(null, Waiter());
        // Run takes the first step at once, and a nested routine that ends immediately costs no
        // frame: both entries are there before the first Frames.
        Assert.Equal(["quick", "inner"], told);
        game.Frames(4);
        Assert.Equal("later", told[^1]);
        owner.SetActive(false);
        // Switching the owner off closes the nested routines within the call, the inner one first,
        // as nested finally blocks would run.
        Assert.Equal(["inner closed", "outer closed"], told[3..]);
        // A routine that was broken off counts as ended for whoever waits for it, who goes on in
        // the next frame.
        game.Frames(1);
        Assert.Equal("goes on", told[^1]);
        Assert.Equal(0, game.Host.Routines.RunningCount);
    }

    /// <summary>
    /// Functions and not ready values, so that the failure arises inside the running routine: while
    /// it steps, in the task it waits for, or when its condition is asked.
    /// </summary>
    public static TheoryData<string, Func<object?>> Failures => new()
    {
        { "its own step", () => throw new InvalidOperationException("broken") },
        { "a task", () => Task.FromException(new InvalidOperationException("broken")) },
        { "a condition", () => Wait.Until(() => throw new InvalidOperationException("broken")) },
    };

    [Theory]
    [MemberData(nameof(Failures))]
    public void A_failing_routine_tells_why_cleans_up_and_counts_as_ended(string what, Func<object?> fail)
    {
        using var game = new TestGame();
        bool isClosed = false, wentOn = false;

        IEnumerator Failing()
        {
            try
            {
                yield return null;
                yield return fail();
                wentOn = true;
            }
            finally
            {
                isClosed = true;
            }
        }

        Routine routine = game.Host.Routines.Run(null, Failing());
        game.Frames(4);
        Assert.Equal((true, true, false), (routine.IsDone, isClosed, wentOn));
        // The list pattern demands exactly one error, so a failure must not be told twice.
        Assert.True(game.Errors is [var error] && error.Contains("broken"), what);
    }

    [Fact]
    public void A_call_sent_to_the_main_thread_brings_its_failure_back()
    {
        using var game = new TestGame();
        Exception? brought = null;
        var other = new Thread(() => brought = Record.Exception(() => game.Host.MainThread.Send(_ => throw new InvalidOperationException("broken"), null)));
        other.IsBackground = true;
        other.Start();
        // Send blocks the other thread until the main thread has done the call, so frames have to
        // go on here until that thread has ended.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            game.Frames(1);
            return !other.IsAlive;
        }, 60_000));
        Assert.Equal("broken", brought?.Message);
    }

    /// <summary>Blows and gestures happen by the thousand: the second one costs no memory, whether the first was finished or broken off.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_is_done_again_and_again_costs_no_memory(bool isFinished)
    {
        using var game = new TestGame();
        var fighter = game.World.Create("fighter").Add<Repeater>();
        void Do()
        {
            fighter.Blow.Start();
            fighter.Bell.Set(0.05f);
            // 12 frames, 0.2 s, outlast the swing of 0.04 s and the bell of 0.05 s. 2 frames,
            // 0.033 s, end before both, so the next Start breaks off a running blow and the next
            // Set puts off the bell.
            game.Frames(isFinished ? 12 : 2);
        }

        // Two rounds go first, so that what is made once, at the first start or the first restart,
        // isn't counted.
        Do();
        Do();
        int rung = 0, ended = 0;
        Assert.Equal(0, Allocation.Of(() =>
        {
            (rung, ended) = (fighter.Rung, fighter.Ended);
            Do();
        }));
        Assert.Equal(isFinished ? 1 : 0, fighter.Rung - rung);
        // One run ends in each round either way: its own when finished, else the one from the
        // round before, closed by Start.
        Assert.Equal(1, fighter.Ended - ended);
        Assert.Equal(!isFinished, fighter.Blow.IsRunning);
        fighter.Object.SetActive(false);
        game.Frames(12);
        Assert.False(fighter.Blow.IsRunning || fighter.Bell.IsSet);
        Assert.Equal(0, game.Host.Routines.RunningCount);
    }

    [Fact]
    public void A_step_may_begin_its_own_routine_anew()
    {
        using var game = new TestGame();
        var fighter = game.World.Create("fighter").Add<Repeater>();
        // Strike counts this down and starts Blow from within: 2 and 1 begin another run, 0
        // doesn't, so with the first run there are three.
        fighter.Again = 2;
        fighter.Blow.Start();
        game.Frames(20);
        Assert.Equal(3, fighter.Ended);
        Assert.Equal(0, game.Host.Routines.RunningCount);
    }

    private sealed class Repeater : Component
    {
        /// <summary>
        /// One wait serves each run, with its length set by For; a new object for each blow would
        /// cost the memory that is counted above.
        /// </summary>
        private readonly ChangingWait _swing = new();

        public Repeater() => (Blow, Bell) = (new RepeatedRoutine(this, Strike), new Alarm(this, () => Rung++));

        public RepeatedRoutine Blow { get; }

        public Alarm Bell { get; }

        public int Rung { get; private set; }

        public int Ended { get; private set; }

        public int Again { get; set; }

        /// <summary>
        /// An IEnumerable and not an IEnumerator, since an iterator can't be rewound and each start
        /// needs a fresh one.
        /// </summary>
        private IEnumerable Strike()
        {
            try
            {
                yield return _swing.For(0.04f);
                yield return null;
                if (Again-- > 0)
                {
                    Blow.Start();
                }
            }
            finally
            {
                Ended++;
            }
        }
    }
}
