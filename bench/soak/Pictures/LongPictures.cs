using Corvane.Play;

namespace Corvane.Soak.Pictures;

/// <summary>Plays through everything in a window, and tells which pictures took long, and why.</summary>
internal static class LongPictures
{
    public static int Run(string? script)
    {
        PlayResult result = PlayScript.PlayFile(script ?? Path.Combine(AppContext.BaseDirectory, "everywhere.play"),
            new PlayOptions { HasWindow = true, TimesPictures = true, FrameSeconds = 1.0 / 30.0 }, Console.Out);
        Console.WriteLine(result);
        return result is { HasSucceeded: true, Pictures.AreShort: true } ? 0 : 1;
    }
}
