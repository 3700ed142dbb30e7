/*
 * Looks a tool's word up in a fixed table, runs the method found there and returns its number
 * unchanged.
 */
namespace Corvane.Desktop;

/// <summary>The tools behind --dev, by the word that asks for them.</summary>
internal static class MakerTools
{
    /// <summary>
    /// Words stand here without dashes and match by exact case: "sheet" is found, "Sheet" or
    /// "--sheet" isn't.
    /// </summary>
    private static readonly Dictionary<string, Func<IReadOnlyList<string>, int>> s_tools = new()
    {
        ["sheet"] = Sheets.SheetTool.Run,
        ["gallery"] = Sheets.InterfaceGallery.Run,
        ["view"] = Drawing.ViewTool.Run,
        ["speed"] = Drawing.SpeedTool.Run,
        ["storyboard"] = Sheets.StoryboardTool.Run,
        ["held"] = Sheets.HeldTool.Run,
        ["course"] = Courses.CourseTool.Run,
        ["sounds"] = Sound.SoundSheet.Run,
    };

    /// <summary>
    /// An unknown word throws before any tool runs; the message builds its list from the table's
    /// keys, so new entries appear in it by themselves.
    /// </summary>
    public static int Run(string name, IReadOnlyList<string> arguments) => s_tools.TryGetValue(name, out Func<IReadOnlyList<string>, int>? tool)
        ? tool(arguments)
        : throw new ArgumentException($"There is no tool '--{name}'. There are: {string.Join(", ", s_tools.Keys.Select(key => "--" + key))}.");
}
