/*
 * Reads the game's own source and compiled types and fails when they drift from its conventions.
 * One test works out which top folders use which others, compares that with the table in the
 * README and holds the number of mutual pairs to a fixed count. The other looks by reflection at
 * injected fields and wants one name for each type and one type for each name. Keep is shared with
 * other tests that guard generated pages.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Game.Start;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Core;

/// <summary>What keeps the game's own code a house in which one finds one's way.</summary>
public sealed partial class HouseTests
{
    /// <summary>
    /// Set to 1, this environment variable lets Keep write pages before comparing them; any other
    /// value only compares.
    /// </summary>
    private const string Rewrite = "CORVANE_WRITE_PAGES";

    /// <summary>So many pairs of folders use each other both ways. It may only get smaller.</summary>
    private const int Circles = 39;

    /// <summary>Two faces of one service may share its name.</summary>
    private static readonly string[] s_faces = ["_fights", "_inventory"];

    [Fact]
    public void Its_page_tells_what_each_folder_uses()
    {
        string game = Path.Combine(MargaHarapanTests.Laid.Repository, "src", "Game"), page = Path.Combine(game, "README.md");
        // Every file counts for the first folder below src/Game, and every using for the first
        // name after Corvane.Game. A file in Core/Audio with "using Corvane.Game.Save.Settings;"
        // thus makes Core use Save. Uses within one folder are left out.
        Dictionary<string, string[]> uses = Directory.EnumerateFiles(game, "*.cs", SearchOption.AllDirectories)
            .Select(file => (Folder: Path.GetRelativePath(game, file).Split(Path.DirectorySeparatorChar)[0], file))
            .Where(static file => file.Folder is not ("obj" or "bin"))
            .GroupBy(static file => file.Folder, static file => file.file)
            .ToDictionary(static folder => folder.Key, static folder => folder.SelectMany(static file => Using().Matches(File.ReadAllText(file))).Select(static match => match.Groups[1].Value)
                .Where(other => other != folder.Key).Distinct().Order(StringComparer.Ordinal).ToArray());
        // Only the last column is made anew; the description is kept as written by hand. A row
        // whose folder is gone is replaced by nothing, and a new folder gets no row by itself.
        string text = File.ReadAllText(page), told = Row().Replace(text, row => uses.TryGetValue(row.Groups["folder"].Value, out string[]? others)
            ? $"| `{row.Groups["folder"].Value}` | {row.Groups["what"].Value} | {string.Join(", ", others)} |" : "");
        Keep(page, told);
        // Compares with the page as it was read, before any rewriting. A new folder therefore
        // needs its row added by hand, in ordinal order.
        Assert.Equal(uses.Keys.Order(StringComparer.Ordinal), Row().Matches(text).Select(static row => row.Groups["folder"].Value));
        // Each pair is counted once, from the side that sorts first: Core and Save using each
        // other add 1 at Core and 0 at Save.
        int circles = uses.Sum(folder => folder.Value.Count(other => string.CompareOrdinal(folder.Key, other) < 0 && uses.TryGetValue(other, out string[]? back) && back.Contains(folder.Key)));
        // Fewer pairs fail as well, so that the number is lowered and the gain cannot be lost
        // again unnoticed.
        Assert.True(circles == Circles, circles < Circles ? $"Only {circles} pairs of folders use each other both ways: lower the number here." : "Two more folders use each other both ways: let the lower one raise an event or ask an interface instead.");
    }

    /// <summary>A page that is made of the code says what the code says; whoever asks for it has it written anew.</summary>
    internal static void Keep(string page, string text)
    {
        if (Environment.GetEnvironmentVariable(Rewrite) == "1")
        {
            File.WriteAllText(page, text);
        }

        Assert.Equal(text, File.ReadAllText(page));
    }

    [Fact]
    public void One_service_has_one_name()
    {
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        FieldInfo[] given = [.. typeof(GameInstaller).Assembly.GetTypes().SelectMany(static type => type.GetFields(own)).Where(static field => field.IsDefined(typeof(InjectAttribute)))];
        // Lists types that are injected under several names. The next check turns it round and
        // lists names that stand for several types, except those in s_faces.
        Assert.Empty(given.GroupBy(static field => field.FieldType, static field => field.Name).Where(static type => type.Distinct().Count() > 1).Select(static type => $"{type.Key.Name}: {string.Join(", ", type.Distinct())}"));
        Assert.Empty(given.GroupBy(static field => field.Name, static field => field.FieldType.Name).Where(static name => !s_faces.Contains(name.Key) && name.Distinct().Count() > 1)
            .Select(static name => $"{name.Key}: {string.Join(", ", name.Distinct())}"));
    }

    /// <summary>
    /// Also takes "using static" and aliases, but only at the start of a line; a full name written
    /// inside the code does not count as a use.
    /// </summary>
    [GeneratedRegex(@"^using (?:static )?(?:\w+ = )?Corvane\.Game\.(\w+)", RegexOptions.Multiline)]
    private static partial Regex Using();

    /// <summary>
    /// The folder must stand in backticks, which keeps the table's heading and divider from
    /// matching.
    /// </summary>
    [GeneratedRegex(@"^\| `(?<folder>\w+)` \| (?<what>[^|]*) \| (?<uses>[^|]*) \|$", RegexOptions.Multiline)]
    private static partial Regex Row();
}
