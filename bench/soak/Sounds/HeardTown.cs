using Corvane.Play;

namespace Corvane.Soak.Sounds;

/// <summary>Plays through the town, records it, and tells what was seen and not heard.</summary>
internal static class HeardTown
{
    private const string LastTable = "limiter", Figures = "talk:";

    /// <summary>Two places of each district, between which somebody walks.</summary>
    private static readonly (string District, string First, string Second)[] s_districts =
    [
        ("old market", "GARAGE_OUTSIDE", "CORNER_HERITAGE_ATAP"), ("school road", "TUTORIAL", "HOUSE_OUTSIDE"), ("square", "BARBER_SHOP_OUTSIDE", "CORNER_CROWN_PANGGUNG"),
        ("screen street", "DINGDONG_OUTSIDE", "CORNER_BORDERLINE_PUJASERA"), ("harbour", "RESTAURANT_OUTSIDE", "HARBOR_OUTSIDE"),
    ];

    private static readonly int[] s_hours = [7, 13, 20];

    /// <summary>What one hears in a quarter of an hour, and below it what comes only a few times in a whole game.</summary>
    public static int Run(string folder) => Play("town", folder) | Play("rare", Path.Combine(folder, "rare"));

    private static int Play(string script, string folder)
    {
        PlayResult result = PlayScript.PlayFile(Path.Combine(AppContext.BaseDirectory, "Sounds", script + ".play"), new PlayOptions { SoundsFolder = folder }, Console.Out);
        foreach (string line in File.ReadLines(Path.Combine(folder, "heard.txt")).TakeWhile(static line => !line.StartsWith(LastTable, StringComparison.Ordinal)))
        {
            Console.WriteLine(line);
        }

        Console.WriteLine($"the recording and each sound with its time: {Path.GetFullPath(folder)}");
        return result.HasSucceeded ? 0 : 1;
    }

    /// <summary>Ten minutes in each of five districts at three hours, or in one of them, or at one hour.</summary>
    public static int RunDistricts(string folder, string only = "", int? onlyHour = null)
    {
        string script = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Sounds", "ten-minutes.play"));
        bool hasSucceeded = true;
        foreach ((string district, string first, string second) in s_districts.Where(one => one.District.Contains(only, StringComparison.Ordinal)))
        {
            foreach (int hour in s_hours.Where(hour => onlyHour is null || hour == onlyHour))
            {
                Console.WriteLine($"{district} from {hour}:00");
                string target = Path.Combine(folder, $"{district} {hour}");
                string[] lines = script.Replace("FIRST", first, StringComparison.Ordinal).Replace("SECOND", second, StringComparison.Ordinal).Replace("HOUR", $"{hour}", StringComparison.Ordinal).Split('\n');
                hasSucceeded &= PlayScript.Play(lines, new PlayOptions { SoundsFolder = target }, Console.Out).HasSucceeded;
                Console.WriteLine(File.ReadLines(Path.Combine(target, "heard.txt")).First(static line => line.StartsWith(Figures, StringComparison.Ordinal)));
            }
        }

        return hasSucceeded ? 0 : 1;
    }
}
