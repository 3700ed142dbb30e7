/*
 * Runs the program from start options to exit code. Content that is missing is made first; then
 * either a maker's tool takes over and its result is returned, or host, log, window and sound are
 * set up and the game runs. Failures of the game are logged and give 1, but a
 * PlatformNotSupportedException goes on to the caller.
 */
using Corvane.Desktop.Growing;
using Corvane.Desktop.Sound;
using Corvane.Engine;
using Corvane.Game.Start;

namespace Corvane.Desktop;

/// <summary>The program: the game with a window around it, or one of its makers' tools.</summary>
public static class DesktopGame
{
    public static int Run(StartOptions options)
    {
        using ContentMaker? maker = ContentMaker.Start(isWhole: options.Tool != null);
        if (!MakeContent(maker, options))
        {
            // The player chose not to wait, which is no failure.
            return 0;
        }

        maker?.MakeRest();

        if (options.Tool != null)
        {
            return MakerTools.Run(options.Tool, options.ToolArguments);
        }

        using Host host = CorvaneGame.Create(options.SavesFolder, options.IsDeveloper);
        using var log = new LogFile(host.Log, Path.Combine(options.SavesFolder, "logs"));
        // Both handlers are in place before the game is prepared, so failures on other threads
        // during loading reach the log too.
        AppDomain.CurrentDomain.UnhandledException += (_, end) => host.Log.Error($"[DesktopGame] The game broke off on another thread: {end.ExceptionObject}");
        TaskScheduler.UnobservedTaskException += (_, work) => host.Log.Error($"[DesktopGame] Something that nobody waited for failed: {work.Exception}");
        try
        {
            CorvaneGame.Prepare(host);
            using var window = new GameWindow(host, host.Devices);
            using var card = new SoundCard(host);
            using Interlude? interlude = maker == null ? null : new Interlude(window, () => new GrowingTown(maker, new GrowingWords(maker.Repository, options.SavesFolder), tellsTime: false));
            CorvaneGame.Start(host);
            window.Run(options.Seconds);
            if (options.LastPicture != null)
            {
                window.SavePicture(options.LastPicture);
            }
        }
        catch (Exception failure) when (failure is not PlatformNotSupportedException)
        {
            // What waits to be written still is, on the way out.
            host.Log.Error($"[DesktopGame] The game broke off: {failure}");
            // Leaving the try block has already disposed the window and the sound card, while host
            // and log still live. The message therefore appears after the game's window is gone.
            if (options.IsForPlayer)
            {
                FailureWindow.Show($"It broke off: {failure.Message}\n\nWhat happened before stands in the newest file of {Path.Combine(options.SavesFolder, "logs")}");
            }

            return 1;
        }

        // Logged errors count only in a run with a time limit: three errors give 1 there, but 0
        // when the player simply quits.
        return host.Log.ErrorCount == 0 || options.Seconds == null ? 0 : 1;
    }

    /// <summary>Sees to it that the game's content is there. False when the player didn't want to wait for it.</summary>
    private static bool MakeContent(ContentMaker? maker, StartOptions options)
    {
        // Returns before a window is opened, so a start with nothing to make shows no waiting
        // picture.
        if (maker == null || !maker.HasWork())
        {
            return true;
        }

        GameWindow.Open();
        using var town = new GrowingTown(maker, new GrowingWords(maker.Repository, options.SavesFolder));
        if (!town.Show())
        {
            GameWindow.Close();
            return false;
        }

        // Reached only when the town was shown to its end; the window stays open for what comes
        // next.
        maker.Finish();
        return true;
    }
}
