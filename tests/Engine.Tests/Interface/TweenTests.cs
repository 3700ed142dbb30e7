/*
 * Checks tweens and sequences by running a test game frame by frame and looking at where things
 * are and which callbacks were told. Each test opens its own game, so no tween or clock is shared
 * between them. A tween starts without a further call once it is made, and moves on in Frames,
 * whose step is a sixtieth of a second unless another is given. Banner builds one long sequence,
 * which is run at three frame rates.
 */
using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class TweenTests
{
    /// <summary>A banner as the day's change shows it: in from both sides, a hold, and out.</summary>
    private static Sequence Banner(ScreenGame game, Rectangle day, Rectangle hour, Rectangle bar, Group group, Action end)
    {
        // Places and alpha are set before the tweens are made, since the slides lead to zero and
        // need somewhere else to come from.
        day.Offset = new Vector2(-1600f, 0f);
        hour.Offset = bar.Offset = new Vector2(1600f, 0f);
        group.Alpha = 0f;
        // The way in lasts 0.68 seconds, as the hour starts at 0.23 and takes 0.45. The wait then
        // reaches to 2.28, and the way out of 0.3 ends at 2.58, where end is called.
        return (Sequence)game.Host.Tweens.Sequence()
            .Append(group.FadeTo(1f, 0.15f))
            .Join(bar.SlideTo(Vector2.Zero, 0.45f).WithEase(EaseKind.OutExpo))
            .Join(day.SlideTo(Vector2.Zero, 0.45f).WithEase(EaseKind.OutBack))
            .Insert(0.23f, hour.SlideTo(Vector2.Zero, 0.45f).WithEase(EaseKind.OutCubic))
            .Wait(1.6f)
            .Append(day.SlideTo(new Vector2(1600f, 0f), 0.3f).WithEase(EaseKind.InBack))
            .Join(bar.SlideTo(new Vector2(-1600f, 0f), 0.3f).WithEase(EaseKind.InCubic))
            .Join(group.FadeTo(0f, 0.3f))
            .Then(end);
    }

    /// <summary>What trembles at every blow trembles by the same tween, and sets out from where things are by then.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(40)]
    public void A_movement_plays_again_without_a_new_one(int framesBetween)
    {
        using var game = new ScreenGame();
        Group group = game.Canvas().Object.Add<Group>();
        group.Alpha = 0f;
        Tween fade = group.FadeTo(1f, 0.2f), shake = group.Transform.Shake(3f, 0.2f);
        // Two frames leave both tweens of 0.2 seconds running, while after forty, about 0.67
        // seconds, they are over.
        game.Frames(framesBetween);
        group.Alpha = 0.5f;
        (bool wasOver, int count) = (!fade.IsRunning, game.Host.Tweens.Count);
        fade.Again();
        shake.Again();
        // Tweens that were over are taken up again, which makes two. Those still running must not
        // be counted a second time.
        Assert.Equal(wasOver ? 2 : count, game.Host.Tweens.Count);
        game.Frames(2);
        // Two frames on, alpha lies above the 0.5 set just before Again, so the replay did not go
        // back to the 0 of the first run.
        Assert.InRange(group.Alpha, 0.5f, 0.99f);
        game.Frames(30);
        Assert.Equal(1f, group.Alpha);
        Assert.Equal(0, game.Host.Tweens.Count);
        Assert.True(group.Transform.Sway is null or { Move: { X: 0f, Y: 0f } });
    }

    [Fact]
    public void A_banner_takes_its_time_at_any_frame_rate_and_in_a_pause()
    {
        float[] places = [.. new[] { 20, 60, 240 }.Select(rate =>
        {
            using var game = new ScreenGame();
            Rectangle canvas = game.Canvas();
            Rectangle day = canvas.Add("Day").Put(Pin.Center, 0f, 0f, 400f, 100f);
            // The hold is taken before the banner starts and is not released, so the banner has to
            // run while the game's time is held.
            game.Host.Time.TakeHold("pause");
            game.Frames();
            bool hasEnded = false;
            Banner(game, day, canvas.Add("Hour"), canvas.Add("Bar"), canvas.Object.Add<Group>(), () => hasEnded = true);
            // This is 0.4 seconds at each rate, as 8, 24 or 96 frames, when the day is still on
            // its way in of 0.45 seconds.
            game.Frames(rate * 2 / 5, 1.0 / rate);
            float place = day.Offset.X;
            int frames = rate * 2 / 5;
            // The limit of four seconds ends the loop even if the banner never does.
            while (!hasEnded && frames < rate * 4)
            {
                game.Frames(1, 1.0 / rate);
                frames++;
            }

            // The end may come late by the rest of a frame, but not early. At 20 frames a second
            // 2.58 seconds are 51.6 frames, so it comes with the 52nd, at 2.6.
            Assert.InRange(frames / (double)rate, 2.58 - 1e-6, 2.58 + 1.01 / rate);
            return place;
        })];
        Assert.Equal(places[0], places[1], 1f);
        Assert.Equal(places[0], places[2], 1f);
    }

    [Fact]
    public void What_is_shaken_again_and_again_moves_and_rests_where_it_was()
    {
        using var game = new ScreenGame();
        Rectangle place = game.Canvas().Add("Bar").Put(100f, 100f, 200f, 20f);
        float rest = place.ScreenArea.Left;
        float most = 0f;
        for (int hit = 0; hit < 20; hit++)
        {
            // A new shake comes every 6 frames, or 0.1 seconds, while the last one of 0.18 still
            // runs. If it took the displaced place for the place of rest, the bar would wander
            // off.
            place.Shake(8f, 0.18f, 40f);
            for (int i = 0; i < 6; i++)
            {
                game.Frames();
                most = MathF.Max(most, MathF.Abs(place.ScreenArea.Left - rest));
            }
        }

        Assert.InRange(most, 2f, 20f);
        game.Frames(30);
        Assert.Equal(rest, place.ScreenArea.Left, 0.01f);
    }

    [Fact]
    public void A_bar_given_a_new_movement_each_frame_still_fills()
    {
        using var game = new ScreenGame();
        Image bar = game.Canvas().Add<Image>("Bar");
        bar.Filled = 0f;
        for (int i = 0; i < 60; i++)
        {
            // Each call sets out from the present fill and takes a whole second. At an even pace a
            // frame would close a sixtieth of the gap, which gives 1 - (59/60)^60, about 0.64,
            // after 60 frames.
            bar.FillTo(1f, 1f);
            game.Frames();
        }

        Assert.InRange(bar.Filled, 0.5f, 1f);
        game.Frames(70);
        Assert.Equal(1f, bar.Filled);
        Assert.Equal(0, game.Host.Tweens.Count);
    }

    [Fact]
    public void Killing_leaves_finishing_completes_and_a_sequence_goes_on_without_the_killed()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas();
        Rectangle first = canvas.Add("First"), second = canvas.Add("Second");
        var told = new List<string>();
        Tween killed = first.SlideTo(new Vector2(100f, 0f), 1f).WithEase(EaseKind.Linear).Then(() => told.Add("completed")).Finally(() => told.Add("ended"));
        game.Frames(31);
        killed.Kill();
        game.Frames(60);
        Assert.Equal(50f, first.Offset.X, 2f);
        // Kill leaves the bar about half way and tells only what was given to Finally, not what
        // was given to Then.
        Assert.Equal(["ended"], told);

        first.SlideTo(new Vector2(100f, 0f), 1f).Then(() => told.Add("finished")).Finish();
        Assert.Equal((100f, "finished"), (first.Offset.X, told[^1]));

        game.Host.Tweens.Sequence()
            .Append(first.SlideTo(new Vector2(200f, 0f), 0.5f)).Join(second.SlideTo(new Vector2(200f, 0f), 0.5f))
            .Call(() => told.Add("called")).Append(second.SlideTo(Vector2.Zero, 0.5f)).Then(() => told.Add("sequence"));
        game.Frames(10);
        // Ten frames in, only the first slide is killed. The sequence keeps its full second, so 60
        // more frames take the other to its end.
        first.KillTweens();
        float left = first.Offset.X;
        game.Frames(60);
        Assert.Equal((left, 0f), (first.Offset.X, second.Offset.X));
        Assert.Equal(["called", "sequence"], told[^2..]);
    }

    [Fact]
    public void In_a_long_frame_nothing_of_a_sequence_is_left_out()
    {
        using var game = new ScreenGame();
        var told = new List<string>();
        game.Host.Tweens.Sequence().Wait(0.01f).Call(() => told.Add("a")).Wait(0.01f).Call(() => told.Add("b")).Wait(0.005f).Call(() => told.Add("c"))
            .Repeat(2).Then(() => told.Add("end"));
        // One round takes 0.025 seconds and both take 0.05, so a single frame of 0.1 spans them
        // all and must still call in order.
        game.Frames(2, 0.1);
        Assert.Equal(["a", "b", "c", "a", "b", "c", "end"], told);
    }

    [Fact]
    public void What_a_sequence_ends_with_is_done_also_where_the_frames_add_up_to_just_its_length()
    {
        using var game = new ScreenGame();
        int calls = 0;
        // The lengths run from 0.1 to 4 seconds, and 250 frames are about 4.17. Sums of 0.1f and
        // of frame times can differ in their last digits, which must not cost the call at the very
        // end.
        for (int tenths = 1; tenths <= 40; tenths++)
        {
            Sequence sequence = game.Host.Tweens.Sequence();
            for (int i = 0; i < tenths; i++)
            {
                sequence.Wait(0.1f);
            }

            sequence.Call(() => calls++);
        }

        game.Frames(250);
        Assert.Equal(40, calls);
    }

    [Fact]
    public void Back_and_forth_passes_the_same_places()
    {
        using var game = new ScreenGame();
        Rectangle place = game.Canvas().Add("Place");
        int calls = 0;
        game.Host.Tweens.Sequence()
            .Append(place.SlideTo(new Vector2(100f, 0f), 0.5f).WithEase(EaseKind.Linear).Then(() => calls++))
            .Append(place.SlideTo(new Vector2(100f, 60f), 0.5f).WithEase(EaseKind.Linear))
            .Repeat(-1, true);
        var way = new List<Vector2>();
        for (int i = 0; i < 8; i++)
        {
            game.Frames(15);
            way.Add(Vector2.Round(place.Offset));
        }

        // Samples come every quarter of a second: four on the way out, four on the way back
        // through the same places.
        Assert.Equal([new(50f, 0f), new(100f, 0f), new(100f, 30f), new(100f, 60f), new(100f, 30f), new(100f, 0f), new(50f, 0f), new(0f, 0f)], way);
        // The way back passes the end of the first slide again, but its callback is told only
        // going forward.
        Assert.Equal(1, calls);
    }
}
