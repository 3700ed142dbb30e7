using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Soak.Places;

/// <summary>
/// Somebody presses whatever he finds, everywhere, for hours. No input may end the program, raise an error, leave the
/// player stuck or let the game grow.
/// </summary>
internal static class RandomPlay
{
    private const double MostGrowth = 60.0;

    /// <summary>Every so many runs he begins with no saved games at all.</summary>
    private const int FreshStart = 3;

    /// <summary>Slow machines have other accidents than fast ones.</summary>
    private static readonly double[] s_frameSeconds = [1.0 / 30.0, 1.0 / 60.0, 1.0 / 30.0, 1.0 / 24.0];

    public static int Run(double hours, int seed)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        var chance = new Random(seed);
        var reached = new Reached();
        double left = hours * 3600.0, first = 0.0, last = 0.0;
        int errors = 0, stuck = 0, runs = 0;
        while (left > 0.0)
        {
            runs++;
            if (runs % FreshStart == 0)
            {
                Directory.Delete(saves, true);
                Directory.CreateDirectory(saves);
            }

            using Host host = CorvaneGame.Create(saves, false, isDeterministic: true, seed: (ulong)(seed + runs));
            RandomPlayer? player = null;
            host.Log.Written += line =>
            {
                if (line.Level == LogLevel.Error)
                {
                    errors++;
                    Console.WriteLine($"run {runs}, {host.Time.RealNow:0} s: {line.Text} ({player?.Lately})");
                }
            };
            CorvaneGame.Start(host);

            // Nobody listens, and mixing would take most of the time.
            host.Sound.Mixer.IsPaused = true;
            player = new RandomPlayer(host, chance, reached, s_frameSeconds[runs % s_frameSeconds.Length]);
            for (double end = Math.Min(left, 3600.0); host.Time.RealNow < end && !host.HasQuit;)
            {
                if (player.Play() is { } trouble)
                {
                    stuck++;
                    Console.WriteLine($"run {runs}, {host.Time.RealNow:0} s: {trouble}");
                }
            }

            left -= Math.Max(60.0, host.Time.RealNow);
            if (host.Time.RealNow > 600.0)
            {
                last = PlayedGame.UsedMegabytes();
                first = first == 0.0 ? last : first;
                Console.WriteLine($"{hours - left / 3600.0:0.0} hours: {last:0} MB, {errors} errors, {stuck} times stuck; {reached.Sum()}");
            }
        }

        Directory.Delete(saves, true);
        reached.Tell();
        Console.WriteLine($"{hours} hours in {runs} runs with seed {seed}: {errors} errors, {stuck} times stuck, {first:0} MB at first, {last:0} MB at last");
        return errors + stuck == 0 && last - first < MostGrowth ? 0 : 1;
    }
}
