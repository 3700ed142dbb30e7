using System.Diagnostics;
using System.Globalization;
using Corvane.Desktop;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Start;
using Corvane.Game.UI.Menus;
using Corvane.Play;

namespace Corvane.Soak.Pace;

/// <summary>
/// How soon the menu is there, and how long frames take. Everything is done several times, each in a program of its own, and the
/// best of each moment counts: whatever else the computer does meanwhile never strikes the same frame every time.
/// </summary>
internal static class Paces
{
    private const double LatestMenu = 4.0, LongestFrame = 16.0, MeanFrame = 8.0;

    public static int Run(int times)
    {
        double menu = 0.0;
        if (Environment.GetEnvironmentVariable("DISPLAY") != null || !OperatingSystem.IsLinux())
        {
            menu = Enumerable.Range(0, times).Min(_ => Ask("pace-menu").Single());
            Console.WriteLine(FormattableString.Invariant($"menu after {menu:0.00} s"));
        }
        else
        {
            Console.WriteLine("menu: needs a display, such as xvfb-run gives");
        }

        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        bool isSmooth = true;
        foreach (string script in new[] { "first-walk", "first-walk-again", "way-to-class" })
        {
            double[][] walks = [.. Enumerable.Range(0, times).Select(_ => Ask("pace-frames", script, saves))];
            double[] frames = [.. Enumerable.Range(0, walks.Min(walk => walk.Length)).Select(frame => walks.Min(walk => walk[frame]))];
            int[] slowest = [.. Enumerable.Range(0, frames.Length).OrderByDescending(frame => frames[frame]).Take(5)];
            Console.WriteLine(FormattableString.Invariant($"{script}: mean {frames.Average():0.00} ms, slowest ")
                + string.Join(", ", slowest.Select(frame => FormattableString.Invariant($"{frames[frame]:0.0} ms (frame {frame + 1})"))));
            isSmooth &= frames.Average() <= MeanFrame && frames[slowest[0]] <= LongestFrame;
        }

        Directory.Delete(saves, true);
        return isSmooth && menu <= LatestMenu ? 0 : 1;
    }

    /// <summary>Plays a script and tells how many milliseconds each frame took.</summary>
    public static int TellFrames(string script, string saves)
    {
        // What a walk saves, the next one goes on with; every other one begins anew.
        string? kept = script.StartsWith("first-walk", StringComparison.Ordinal) ? saves : null;
        if (script == "first-walk")
        {
            Directory.Delete(saves, true);
        }

        PlayResult result = PlayScript.PlayFile(Path.Combine(AppContext.BaseDirectory, "Scripts", script + ".play"), new PlayOptions { SavesFolder = kept }, TextWriter.Null);
        Console.WriteLine(string.Join(' ', result.FrameMilliseconds.Select(time => time.ToString("0.00", CultureInfo.InvariantCulture))));
        return result.HasSucceeded ? 0 : 1;
    }

    /// <summary>Opens the game in its window and tells how many seconds after the program's start the menu could be used.</summary>
    public static int TellMenu()
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        using (Host host = CorvaneGame.Create(saves, false))
        {
            CorvaneGame.Prepare(host);
            using var window = new GameWindow(host, host.Devices);
            CorvaneGame.Start(host);
            GameInitializer start = host.World.Find<GameInitializer>()!;
            int pictures = 0;
            host.On(FrameStep.Input, () =>
            {
                bool isUsable = host.World.Find<MainMenuUI>() != null && host.World.Find<GameManager>() is { IsLoading: false } && start.splashScreen is { IsActive: false };
                pictures = isUsable ? pictures + 1 : 0;
                if (pictures == 2)
                {
                    Console.WriteLine((DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds.ToString(CultureInfo.InvariantCulture));
                    host.Quit();
                }
            });
            window.Run(60.0);
        }

        Directory.Delete(saves, true);
        return 0;
    }

    private static double[] Ask(params string[] words)
    {
        using Process game = Process.Start(new ProcessStartInfo("dotnet", ["exec", typeof(Paces).Assembly.Location, .. words]) { RedirectStandardOutput = true })!;
        string told = game.StandardOutput.ReadToEnd();
        game.WaitForExit();
        return game.ExitCode == 0 ? [.. told.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Select(word => double.Parse(word, CultureInfo.InvariantCulture))]
            : throw new InvalidOperationException($"'{string.Join(' ', words)}' failed.");
    }
}
