using Corvane.Play;
using Corvane.Play.Meeting;

namespace Corvane.Soak.Story;

/// <summary>
/// Two weeks in town after the story, an evening on each day of the calendar, and how much of everything that content can name has
/// happened by then. The story's own run has kept its saved games and what it met in the folder.
/// </summary>
internal static class MetInTown
{
    private const double Enough = 0.9;
    private const string NextDay = "\nday\n";

    private static readonly DateTimeOffset s_first = new(2026, 1, 5, 18, 0, 0, TimeSpan.Zero);

    public static int Run(string folder)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-met-").FullName, file = Path.Combine(folder, WholeStory.MetFile);
        try
        {
            PlayedGame.CopySaves(Path.Combine(folder, "M21"), saves);
            string[] days = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "two-weeks.play")).Split(NextDay);
            for (int day = 1; day < days.Length; day++)
            {
                // What stands above the first day begins each of them.
                PlayResult result = PlayScript.Play((days[0] + days[day]).Split('\n'), new PlayOptions { SavesFolder = saves, MetFile = file, Today = s_first.AddDays(day) }, Console.Out);
                Console.WriteLine($"day {day}: {result}");
            }
        }
        finally
        {
            Directory.Delete(saves, true);
        }

        (int all, int met, IReadOnlyList<string> unmet) = MetParts.Tell(file);
        Console.WriteLine($"{met} of {all} have happened; not yet:\n{string.Join('\n', unmet)}");
        return met >= all * Enough ? 0 : 1;
    }
}
