/*
 * Builds the text of content/quests/parts.md and hands it to HouseTests.Keep together with the
 * page's path. Summaries are read from the source files under src/Game by pattern, while the list
 * of parts comes from the compiled assembly; the class name joins the two. Plain then turns a
 * summary into one line of the page.
 */
using System.Text.RegularExpressions;
using System.Text;
using Corvane.Game.Quests.World;
using Corvane.Game.Tests.Core;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Content;

/// <summary>The page that tells writers what can be played in a step is made of what its classes say of themselves.</summary>
public sealed partial class PartsPageTests
{
    /// <summary>
    /// The two empty lines at the end leave one blank line between this text and the first entry.
    /// </summary>
    private const string Head = """
        # What can be played in a quest's step

        Each is a component beside whoever or whatever it is played with; [quests](README.md#what-can-be-played-in-a-step) tells how it is used. This page is made of the
        classes' own summaries: `CORVANE_WRITE_PAGES=1 dotnet test tests/Game.Tests --filter PartsPageTests` writes it anew.


        """;

    [Fact]
    public void It_tells_of_every_part_in_its_own_words()
    {
        string root = MargaHarapanTests.Laid.Repository, page = Path.Combine(root, "content", "quests", "parts.md");
        // Two classes may share a name in different namespaces or a partial class may have two
        // summaries; grouping keeps the first found, where ToDictionary alone would throw on the
        // second.
        Dictionary<string, string> summaries = Directory.EnumerateFiles(Path.Combine(root, "src", "Game"), "*.cs", SearchOption.AllDirectories)
            .SelectMany(static file => Summary().Matches(File.ReadAllText(file)))
            .GroupBy(static match => match.Groups["name"].Value, static match => match.Groups["text"].Value)
            .ToDictionary(static group => group.Key, static group => group.First());
        var text = new StringBuilder(Head);
        // Sorted by ordinal value, so the page comes out the same whatever the machine's language.
        foreach (Type part in typeof(StepPart).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(StepPart)) && !type.IsAbstract).OrderBy(static type => type.Name, StringComparer.Ordinal))
        {
            Assert.True(summaries.TryGetValue(part.Name, out string? summary), $"{part.Name} says nothing of itself.");
            text.Append($"- **`{part.Name}`**: {Plain(summary!)}\n");
        }

        HouseTests.Keep(page, text.ToString());
    }

    /// <summary>Without the marks of a comment.</summary>
    private static string Plain(string summary) =>
        Spaces().Replace(Link().Replace(summary.Replace("///", "", StringComparison.Ordinal), static link => $"`{link.Groups[1].Value}`"), " ").Trim();

    /// <summary>
    /// Begins at the left margin, so nested, indented classes aren't found. The text ends at the
    /// first closing mark; further comment lines and attributes may stand between it and the class
    /// line, where words such as public sealed are skipped.
    /// </summary>
    [GeneratedRegex(@"^/// <summary>(?<text>(?:(?!</summary>)[\s\S])*)</summary>(?:\r?\n(?:///|\[)[^\n]*)*\r?\n(?:\w+ )*class (?<name>\w+)", RegexOptions.Multiline)]
    private static partial Regex Summary();

    /// <summary>
    /// Keeps only the last part of a dotted name: a reference to World.StepPart becomes StepPart.
    /// </summary>
    [GeneratedRegex(@"<see cref=""(?:\w+\.)*(\w+)""\s*/>")]
    private static partial Regex Link();

    /// <summary>
    /// Used last in Plain, where it joins a summary of several lines into one.
    /// </summary>
    [GeneratedRegex(@"\s+")]
    private static partial Regex Spaces();
}
