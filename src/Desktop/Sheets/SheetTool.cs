/*
 * Picks a sheet by name and lets it draw into a folder while a window is open. Run takes the name
 * and the folder, creates the folder, and closes the window again even when drawing throws.
 */
namespace Corvane.Desktop.Sheets;

/// <summary>The tool <c>--dev --sheet NAME FOLDER</c>.</summary>
internal static class SheetTool
{
    /// <summary>
    /// A sheet can be asked for only if it stands here; the usage text is made from the same list.
    /// </summary>
    private static readonly Sheet[] s_sheets =
    [
        new PeopleSheet("people", "named"),
        new PeopleSheet("townsfolk", "townsfolk"),
        new PeopleSheet("gangs", "gang"),
        new AnimalSheet(),
        new FaceSheet(),
        new HeadSheet(),
        new MeetingSheet(),
        new CloseUpSheet(),
        new WardrobeSheet("wardrobe", true),
        new WardrobeSheet("outfits", false),
        new PairsSheet(),
        new PoseSheet(),
        new ClipSheet(),
        new WalkSheet(),
        new TownSheet(),
        new InterfaceSheet(),
        new ScreenSheet(),
        new SkiesSheet(),
        new EffectsSheet(),
        new VehicleSheet(),
    ];

    public static int Run(IReadOnlyList<string> arguments)
    {
        // Fewer than two arguments and an unknown name both end in the usage error, before any
        // folder or window is made. Names must match exactly, capitals included.
        Sheet? sheet = arguments.Count > 1 ? Array.Find(s_sheets, s => s.Name == arguments[0]) : null;
        if (sheet == null)
        {
            throw new ArgumentException($"usage: --dev --sheet NAME FOLDER, where NAME is one of {string.Join(", ", s_sheets.Select(s => s.Name))}.");
        }

        Directory.CreateDirectory(arguments[1]);
        GameWindow.Open();
        try
        {
            sheet.Draw(Path.GetFullPath(arguments[1]));
        }
        finally
        {
            GameWindow.Close();
        }

        return 0;
    }
}
