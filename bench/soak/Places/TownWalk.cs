/*
 * Sends a walking player back and forth between the largest chunk of the town and the one farthest
 * from it, so that the largest is unloaded and loaded on each journey. It measures load time,
 * frame times and memory. Run returns 0 only if they stay within the limits and no error was
 * logged.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Soak.Places;

/// <summary>Loads and unloads the largest part of the town again and again, while the player walks.</summary>
internal static class TownWalk
{
    private const double LongestLoad = 1.0;
    private const double LongestFrame = 30.0;
    private const double MostGrowth = 0.05;

    public static int Run(int journeys)
    {
        using var game = new PlayedGame();
        game.InTheStreet();
        (double mean, double worst) = game.TakeFrameTimes();
        Console.WriteLine($"start to street: mean {mean:0.00} ms, worst {worst:0.0} ms");

        WorldStreamController stream = game.Host.World.Find<WorldStreamController>()!;
        WorldStreamController.Chunk largest = stream.chunks.MaxBy(chunk => SizeOf(game.Host, chunk))!;
        WorldStreamController.Chunk farthest = stream.chunks.MaxBy(chunk => (chunk.bounds.Center - largest.bounds.Center).Length())!;
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        game.Host.Devices.Set(Key.W, true);
        double early = 0.0, late = 0.0, slowest = 0.0;
        for (int journey = 1; journey <= journeys; journey++)
        {
            Go(player, farthest);
            // The largest chunk must be gone before the clock starts, or the second wait would end
            // at once and measure nothing.
            game.Until(() => game.Host.World.GetScene(largest.SceneName) == null, 10.0);
            game.Seconds(0.5);
            double start = game.Host.Time.RealNow;
            Go(player, largest);
            game.Until(() => game.Host.World.GetScene(largest.SceneName) != null, 10.0);
            slowest = Math.Max(slowest, game.Host.Time.RealNow - start);
            game.Seconds(0.5);
            // Needs five journeys or more, as early is first set at the fifth and the growth is
            // reckoned from it. From 400 MB, up to 420 MB pass at the end.
            if (journey is 5 || journey == journeys)
            {
                (early, late) = (journey is 5 ? PlayedGame.UsedMegabytes() : early, PlayedGame.UsedMegabytes());
            }
        }

        (mean, worst) = game.TakeFrameTimes();
        Console.WriteLine($"{journeys} times '{largest.SceneName}': mean {mean:0.00} ms, worst {worst:0.0} ms, longest load {slowest:0.00} s, memory {early:0.0} then {late:0.0} MB, {game.ErrorCount} errors");
        return worst <= LongestFrame && slowest <= LongestLoad && late <= early * (1.0 + MostGrowth) && game.ErrorCount == 0 ? 0 : 1;
    }

    /// <summary>
    /// Adds up the files directly in the chunk's folder. A chunk without a folder counts as 0
    /// bytes.
    /// </summary>
    private static long SizeOf(Host host, WorldStreamController.Chunk chunk)
    {
        string folder = Path.Combine(host.Options.ContentFolder, "town", "world", chunk.SceneName);
        return Directory.Exists(folder) ? Directory.GetFiles(folder).Sum(file => new FileInfo(file).Length) : 0;
    }

    private static void Go(PlayerManager player, WorldStreamController.Chunk chunk)
    {
        // The centre of the bounds needn't be a spot to stand on, so the nearest ground to it is
        // taken.
        if (!player.Host.Navigation.Nearest(chunk.bounds.Center, 100f, out Vector3 ground))
        {
            throw new InvalidDataException($"Nobody can stand in '{chunk.SceneName}'.");
        }

        player.Teleport(ground, Quaternion.Identity);
    }
}
