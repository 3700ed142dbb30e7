/*
 * Simulates a computer whose drawing time depends on DrawnShare.Now and checks that the share
 * settles where pictures are in time. Play closes the loop: each picture's time follows from the
 * current share, and Note may change the share for the next one.
 */
using Corvane.Desktop.Drawing;

namespace Corvane.Game.Tests.Drawing;

public sealed class DrawnShareTests
{
    /// <summary>
    /// Milliseconds that one picture may take at 60 a second, about 16.67.
    /// </summary>
    private const double Time = 1000.0 / 60.0;

    /// <summary>A computer that takes so long for what it draws whole, and so long for the rest.</summary>
    [Theory]
    [InlineData(8.0, 4.0, 1f, 1f, 1f)]
    [InlineData(13.0, 6.0, 1f, 0.86f, 0.92f)]
    [InlineData(20.0, 12.0, 1.4f, DrawnShare.Least, DrawnShare.Least)]
    [InlineData(6.0, 4.0, 1.4f, 1.3f, 1.38f)]
    [InlineData(3.0, 2.0, 1.4f, 1.4f, 1.4f)]
    public void It_gets_as_coarse_or_fine_as_the_work_allows_and_then_keeps_still(double pixels, double rest, float finest, float least, float most)
    {
        var share = new DrawnShare { Most = finest };
        var chance = new Random(1);
        Play(share, pixels, rest, chance, 600);
        Assert.InRange(share.Now, least - 0.001f, most + 0.001f);
        float settled = share.Now;
        // Once settled, the share may move by about 0.02 at most, or the picture would visibly
        // change its sharpness all the time.
        for (int i = 0; i < 1200; i++)
        {
            Play(share, pixels, rest, chance, 1);
            Assert.InRange(share.Now, settled - 0.021f, settled + 0.021f);
        }
    }

    [Fact]
    public void Single_long_pictures_count_for_nothing_and_calm_brings_everything_back()
    {
        var share = new DrawnShare();
        for (int i = 0; i < 600; i++)
        {
            // The average is (90 + 3 × 9) / 4 = 29.25 ms, far over the limit, yet the share must
            // stay at 1: three of four pictures are in time.
            share.Note(i % 4 == 0 ? 90.0 : 9.0, Time);
        }

        Assert.Equal(1f, share.Now);
        Play(share, 30.0, 5.0, new Random(2), 300);
        float before = share.Now;
        for (int i = 0; i < 600; i++)
        {
            Play(share, 6.0, 4.0, new Random(i), 1);
            // The way back goes only upwards and in small steps, so that nobody sees it jump.
            Assert.True(share.Now >= before && share.Now - before < 0.021f);
            before = share.Now;
        }

        Assert.Equal(1f, share.Now);
    }

    [Fact]
    public void When_a_fight_breaks_out_pictures_are_in_time_again_within_seconds_and_another_window_has_its_own_limit()
    {
        var share = new DrawnShare { Most = 1.4f };
        Play(share, 3.0, 2.0, new Random(3), 400);
        Play(share, 20.0, 4.0, new Random(4), 200);
        // 200 pictures have to suffice: at 0.75 one takes 20 × 0.5625 + 4 = 15.25 ms, at 0.82
        // about 17.4, so the limit lies between.
        Assert.InRange(share.Now, 0.75f, 0.82f);
        Play(share, 3.0, 2.0, new Random(5), 400);
        share.Most = 1f;
        Play(share, 3.0, 2.0, new Random(6), 300);
        Assert.Equal(1f, share.Now);
    }

    private static void Play(DrawnShare share, double pixels, double rest, Random chance, int pictures)
    {
        for (int i = 0; i < pictures; i++)
        {
            // The share applies to width and height, so the drawing time goes with its square: 13
            // and 6 ms at 0.9 give 13 × 0.81 + 6 = 16.5 ms. The random factor adds up to 5 percent
            // either way.
            share.Note((pixels * share.Now * share.Now + rest) * (0.95 + 0.1 * chance.NextDouble()), Time);
        }
    }
}
