using System.Runtime.CompilerServices;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Start;

namespace Corvane.Soak.Places;

/// <summary>
/// Somebody presses whatever he finds, everywhere, for hours. No input may end the program, raise an error, leave the
/// player stuck or let the game grow.
/// </summary>
internal static class RandomPlay
{
    private const double MostGrowth = 60.0, LongEnough = 600.0;

    /// <summary>Every so many runs he begins with no saved games at all.</summary>
    private const int FreshStart = 3;

    /// <summary>Slow machines have other accidents than fast ones.</summary>
    private static readonly double[] s_frameSeconds = [1.0 / 30.0, 1.0 / 60.0, 1.0 / 30.0, 1.0 / 24.0];

    public static int Run(double hours, int seed)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        var chance = new Random(seed);
        var tally = new Tally();
        double left = hours * 3600.0;
        var held = new List<double>();
        while (left > 0.0)
        {
            tally.Runs++;
            if (tally.Runs % FreshStart == 0)
            {
                Directory.Delete(saves, true);
                Directory.CreateDirectory(saves);
            }

            (double seconds, double megabytes) = PlayOnce(saves, seed, Math.Min(left, 3600.0), chance, tally);
            left -= Math.Max(60.0, seconds);
            if (megabytes > 0.0)
            {
                held.Add(megabytes);
                Console.WriteLine($"{hours - left / 3600.0:0.0} hours: {megabytes:0} MB, {tally.Errors} errors, {tally.Stuck} times stuck; {tally.Reached.Sum()}");
            }
        }

        Directory.Delete(saves, true);
        tally.Reached.Tell();

        // What is kept ready differs from game to game; only the least shows what is never given back.
        double first = held.Take((held.Count + 1) / 2).DefaultIfEmpty().Min(), last = held.Skip(held.Count / 2).DefaultIfEmpty().Min();
        Console.WriteLine($"{hours} hours in {tally.Runs} runs with seed {seed}: {tally.Errors} errors, {tally.Stuck} times stuck, at least {first:0} MB in the first half, {last:0} MB in the second");
        return tally.Errors + tally.Stuck == 0 && last - first < MostGrowth ? 0 : 1;
    }

    /// <summary>From the start of the program to its end. In a method of its own, so that nothing here keeps the last game alive.</summary>
    /// <returns>How long it was, and what it held in the end if it was long enough to tell.</returns>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static (double Seconds, double Megabytes) PlayOnce(string saves, int seed, double longest, Random chance, Tally tally)
    {
        using Host host = CorvaneGame.Create(saves, false, isDeterministic: true, seed: (ulong)(seed + tally.Runs));
        RandomPlayer? player = null;
        host.Log.Written += line =>
        {
            if (line.Level == LogLevel.Error)
            {
                tally.Errors++;
                Console.WriteLine($"run {tally.Runs}, {host.Time.RealNow:0} s: {line.Text} ({player?.Lately})");
            }
        };
        CorvaneGame.Start(host);

        // Nobody listens, and mixing would take most of the time.
        host.Sound.Mixer.IsPaused = true;
        player = new RandomPlayer(host, chance, tally.Reached, s_frameSeconds[tally.Runs % s_frameSeconds.Length]);
        while (host.Time.RealNow < longest && !host.HasQuit)
        {
            if (player.Play() is { } trouble)
            {
                tally.Stuck++;
                Console.WriteLine($"run {tally.Runs}, {host.Time.RealNow:0} s: {trouble}");
            }
        }

        double seconds = host.Time.RealNow;
        return (seconds, seconds > LongEnough ? MegabytesInMenu(host) : 0.0);
    }

    /// <summary>A street holds more than a room; only the menu tells what was left behind.</summary>
    private static double MegabytesInMenu(Host host)
    {
        GameManager game = host.World.Find<GameManager>()!;
        for (double end = host.Time.RealNow + 10.0; host.Time.RealNow < end && !host.HasQuit;)
        {
            if (game is { IsLoading: false, CurrentScene.IsMainMenu: false })
            {
                game.ReturnToMainMenu();
            }

            host.Frame(s_frameSeconds[0]);
        }

        return PlayedGame.UsedMegabytes();
    }

    private sealed class Tally
    {
        public Reached Reached { get; } = new();

        public int Runs, Errors, Stuck;
    }
}
