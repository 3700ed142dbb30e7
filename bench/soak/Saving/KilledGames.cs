/*
 * Works with two processes: Run starts this same program as a child in SaveUntilKilled, which
 * counts up in the slot and prints each count once it is saved. KillOnce reads those lines, kills
 * the child after a random delay and returns the highest count it saw; Read then opens the slot
 * and tells what it holds. One temporary folder serves all rounds, so the count goes on from kill
 * to kill.
 */
using System.Diagnostics;
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Start;

namespace Corvane.Soak.Saving;

/// <summary>
/// Ends the real game by force at random moments while it saves. Every time the slot must load, with the last or last but one
/// state, and the quest under way must be as far as everything else.
/// </summary>
internal static class KilledGames
{
    private const string CountKey = "soak_count";

    public static int Run(int kills)
    {
        string folder = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        var chance = new Random(1);
        int failures = 0;
        int last = 0;
        for (int kill = 1; kill <= kills; kill++)
        {
            last = KillOnce(folder, chance.Next(300));
            int found = Read(folder);
            // A count is printed after its save, so the slot may be ahead of the lines but not
            // behind them. After 40, the values 40 to 42 pass; 39 fails, and so does the -1 that
            // Read gives for a mismatch.
            if (found < last || found > last + 2)
            {
                Console.WriteLine($"kill {kill}: {last} was written, the slot holds {found}");
                failures++;
            }
        }

        Directory.Delete(folder, true);
        Console.WriteLine($"{kills} kills, {last} saves, {failures} failures");
        return failures == 0 ? 0 : 1;
    }

    /// <summary>Counts in a saved value, saving as often as it can, and says what is on the disk.</summary>
    public static int SaveUntilKilled(string folder)
    {
        using Host host = CorvaneGame.Create(folder, false);
        CorvaneGame.Start(host);
        host.Frame(0.01);
        SaveSystemManager saves = host.World.Find<SaveSystemManager>()!;
        bool isLoaded = saves.HasSave(1);
        if (isLoaded)
        {
            saves.LoadGame(1);
        }
        else
        {
            saves.ResetForNewGame(1);
        }

        while (true)
        {
            int count = saves.GetIntValue(CountKey) + 1;
            saves.SetIntValue(CountKey, count);
            // The same count goes into a quest objective, which is kept in another module, so Read
            // can tell whether both come from the same save.
            host.Services.Resolve<QuestManager>()!.GetActiveQuests()[0].objectives[0].Restore(count, false);
            Task<SaveResult> save = saves.SaveGameAsync(1);
            while (!save.IsCompleted)
            {
                host.Frame(0.01);
            }

            if (!save.Result.IsSaved)
            {
                return 1;
            }

            Console.WriteLine($"{CountKey} {count}");
        }
    }

    private static int KillOnce(string folder, int afterMilliseconds)
    {
        using Process game = Process.Start(new ProcessStartInfo("dotnet", ["exec", typeof(KilledGames).Assembly.Location, "save-until-killed", folder])
        {
            RedirectStandardOutput = true,
        })!;
        int written = 0;
        var watch = new Stopwatch();
        while (game.StandardOutput.ReadLine() is { } line)
        {
            if (line.StartsWith(CountKey))
            {
                written = int.Parse(line[CountKey.Length..]);
                watch.Start();
            }

            // Checked only when a line arrives, as ReadLine waits for one. The watch starts with
            // the first count, so the child's start isn't part of the delay.
            if (watch.ElapsedMilliseconds >= afterMilliseconds && written > 0)
            {
                game.Kill();
                break;
            }
        }

        // Lines printed before the kill may still wait in the pipe, and without them the result
        // would be too low.
        string rest = game.StandardOutput.ReadToEnd();
        game.WaitForExit();

        // The very last line may be cut off.
        string[] lines = rest[..(rest.LastIndexOf('\n') + 1)].Split('\n', StringSplitOptions.RemoveEmptyEntries);
        // The count from the loop is added so that Max has a value even if nothing was left in the
        // pipe.
        return lines.Where(line => line.StartsWith(CountKey)).Select(line => int.Parse(line[CountKey.Length..])).Append(written).Max();
    }

    private static int Read(string folder)
    {
        using var host = new Host(new HostOptions { SavesFolder = folder, ContentFolder = folder });
        string file = SaveSystemManager.GetFileNameForSlot(1);
        host.Saves.Load<SaveModule_Profile>(file, "Profile");
        int count = host.Saves.Load<SaveModule_GameState>(file, "GameState")!.gameIntValuesSerialized.ToDictionary()[CountKey];
        int quest = host.Saves.Load<SaveModule_Quests>(file, "Quests")!.activeQuestsProgress[0].objectiveProgress[0].current;
        return quest == count ? count : -1;
    }
}
