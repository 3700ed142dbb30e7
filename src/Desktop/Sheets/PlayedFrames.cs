using Corvane.Engine;

namespace Corvane.Desktop.Sheets;

/// <summary>Lets a game go on without anybody who plays it.</summary>
internal static class PlayedFrames
{
    public const double Frame = 1.0 / 60.0;

    /// <summary>Two minutes: whatever hasn't come by then doesn't come.</summary>
    private const int Most = 7200;

    public static void Play(this Host host, double seconds)
    {
        for (double played = 0; played < seconds; played += Frame)
        {
            host.Frame(Frame);
        }
    }

    public static void Until(this Host host, Func<bool> holds)
    {
        for (int i = 0; i < Most && !holds(); i++)
        {
            host.Frame(Frame);
        }
    }
}
