/*
 * Travels through all scenes but the main menu in turn, and checks after each load that one player
 * stands in the scene asked for. It compares memory after the first full round with memory after
 * the last one. Run returns 0 only if no arrival was wrong, no error was logged and memory grew by
 * at most five percent.
 */
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Soak.Places;

/// <summary>Goes from place to place, and looks each time whether exactly one player has arrived.</summary>
internal static class SceneSwitches
{
    private const double MostGrowth = 0.05;

    public static int Run(int switches)
    {
        using var game = new PlayedGame();
        game.InTheStreet();
        // Taking the times empties the list, so the start of the game doesn't count in the figures
        // of the switches.
        game.TakeFrameTimes();
        SceneSO[] places = [.. game.Registry.sceneDatabase!.allScenes.OfType<SceneSO>().Where(place => !place.IsMainMenu)];
        var players = new List<PlayerManager>();
        double early = 0.0, late = 0.0;
        int wrong = 0;
        for (int i = 1; i <= switches; i++)
        {
            SceneSO place = places[i % places.Length];
            game.Registry.SwitchScene(place, 0, true, false, null);
            game.Until(() => !game.Registry.IsLoading);
            players.Clear();
            game.Host.World.FindAll(players, true);
            if (players.Count != 1 || game.Registry.CurrentScene != place)
            {
                Console.WriteLine($"switch {i}: {players.Count} players in {game.Registry.CurrentScene?.sceneName} instead of one in {place.sceneName}");
                wrong++;
            }

            // The same place each time, so that the same things are there to be counted.
            if (i == places.Length || (i + places.Length) > switches && i % places.Length == 0)
            {
                late = PlayedGame.UsedMegabytes();
                // The first round's reading serves as both values. With 8 places and 56 switches
                // memory is read at 8 and at 56, both times in places[0].
                early = i == places.Length ? late : early;
            }
        }

        (double mean, double worst) = game.TakeFrameTimes();
        Console.WriteLine($"{switches} switches: mean {mean:0.00} ms, worst {worst:0.0} ms, memory {early:0.0} then {late:0.0} MB, {wrong} wrong, {game.ErrorCount} errors");
        return wrong == 0 && game.ErrorCount == 0 && late <= early * (1.0 + MostGrowth) ? 0 : 1;
    }
}
