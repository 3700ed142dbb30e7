/*
 * Checks that the log gathers repeated lines into a count and that a failing listener stops
 * neither the caller nor the other listeners.
 */
namespace Corvane.Engine.Tests;

public class LogTests
{
    [Fact]
    public void What_comes_every_frame_is_written_once_with_a_count()
    {
        using var game = new TestGame();
        game.Host.On(FrameStep.Tweens, () =>
        {
            if (game.Host.Time.FrameNumber <= 10)
            {
                game.Host.Log.Warning("<color=red>no path</color>");
                game.Host.Log.Warning("<color=red>no path</color>");
            }
        });
        game.Frames(130);
        // Ten frames with two warnings make 20. Two stand as lines, without their colour tags, and
        // the other 18 become one count.
        Assert.Equal(["no path", "no path", "no path (18 times more)"], game.Host.Log.Lines.Select(line => line.Text));
    }

    [Fact]
    public void A_listener_that_fails_harms_neither_who_logs_nor_who_listens()
    {
        using var game = new TestGame();
        var heard = new List<string>();
        // The failing listener is added first, so the second hears the line only if the failure is
        // caught between them.
        game.Host.Log.Written += _ => throw new IOException("disk full");
        game.Host.Log.Written += line => heard.Add(line.Text);
        game.Host.Log.Error("not saved");
        Assert.Equal(["not saved"], heard);
        Assert.Equal(["not saved"], game.Errors);
    }
}
