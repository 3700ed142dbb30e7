using Corvane.Play;

namespace Corvane.Soak.Sounds;

/// <summary>Plays through the town, records it, and tells what was seen and not heard.</summary>
internal static class HeardTown
{
    private const string LastTable = "limiter";

    public static int Run(string folder)
    {
        PlayResult result = PlayScript.PlayFile(Path.Combine(AppContext.BaseDirectory, "Sounds", "town.play"), new PlayOptions { SoundsFolder = folder }, Console.Out);
        foreach (string line in File.ReadLines(Path.Combine(folder, "heard.txt")).TakeWhile(static line => !line.StartsWith(LastTable, StringComparison.Ordinal)))
        {
            Console.WriteLine(line);
        }

        Console.WriteLine($"the recording and each sound with its time: {Path.GetFullPath(folder)}");
        return result.HasSucceeded ? 0 : 1;
    }
}
