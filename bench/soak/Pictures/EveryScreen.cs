/*
 * Plays one script of screens once for each window size, language and input device, and joins the
 * pictures into one sheet. Run gives each run a folder of its own and remembers the folders in
 * order; Lay then finds each picture by folder and name, and works out its width from the place of
 * the folder in that order.
 */
using Corvane.Engine.Localisation;
using Corvane.Play;
using Raylib_cs;

namespace Corvane.Soak.Pictures;

/// <summary>Opens every screen from the street with each thing one can have in one's hands, in each language, in a small and in a very wide window, and lays all pictures onto one sheet.</summary>
internal static class EveryScreen
{
    /// <summary>How high a picture is on the sheet.</summary>
    private const int Height = 270, Gap = 6;

    /// <summary>
    /// Has to be the outermost loop in Run, as Lay tells the window from the column's index.
    /// </summary>
    private static readonly (int Width, int Height)[] s_windows = [(960, 540), (2560, 1080)];

    public static int Run(string folder)
    {
        string[] script = File.ReadAllLines(Path.Combine(AppContext.BaseDirectory, "Scripts", "every-screen.play"));
        var columns = new List<string>();
        bool hasSucceeded = true;
        foreach ((int width, int height) in s_windows)
        {
            for (int language = 0; language < Texts.Languages.Count; language++)
            {
                foreach (string hand in (string[])["keys", "mouse", "gamepad"])
                {
                    string column = Path.Combine(folder, $"{width}x{height}-{Texts.Languages[language]}-{hand}");
                    columns.Add(column);
                    Console.WriteLine(column);
                    // Size, device and language are set by lines put before the script, so they
                    // hold from its first screen on.
                    PlayResult result = PlayScript.Play([$"resize {width} {height}", $"by {hand}", $"call Host.Texts.SetLanguage({language})", .. script],
                        new PlayOptions { HasWindow = true, DrawsOnlyPictures = true, PicturesFolder = column }, TextWriter.Null);
                    Console.WriteLine(result);
                    // A failed run does not stop the others; it only turns the result to 1.
                    hasSucceeded &= result.HasSucceeded;
                }
            }
        }

        Lay(script.Where(static line => line.StartsWith("picture ", StringComparison.Ordinal)).Select(static line => line["picture ".Length..]), columns, Path.Combine(folder, "sheet.png"));
        return hasSucceeded ? 0 : 1;
    }

    /// <summary>A row for each screen, a column for each run.</summary>
    private static void Lay(IEnumerable<string> screens, List<string> columns, string file)
    {
        // With three languages there are 18 columns: column 8 gives 8 * 2 / 18 = 0 and is 480
        // wide, column 9 gives 1 and is 640 wide.
        int[] widths = [.. columns.Select((_, i) => Height * s_windows[i * s_windows.Length / columns.Count].Width / s_windows[i * s_windows.Length / columns.Count].Height)];
        string[] rows = [.. screens];
        Image sheet = Raylib.GenImageColor(widths.Sum() + Gap * widths.Length, rows.Length * (Height + Gap), Color.Black);
        for (int row = 0; row < rows.Length; row++)
        {
            int x = 0;
            for (int column = 0; column < columns.Count; x += widths[column++] + Gap)
            {
                string path = Path.Combine(columns[column], rows[row] + ".png");
                // A picture that was not taken leaves its cell black, and the rest keep their
                // places.
                if (File.Exists(path))
                {
                    Image picture = Raylib.LoadImage(path);
                    Raylib.ImageDraw(ref sheet, picture, new Rectangle(0f, 0f, picture.Width, picture.Height), new Rectangle(x, row * (Height + Gap), widths[column], Height), Color.White);
                    Raylib.UnloadImage(picture);
                }
            }
        }

        Raylib.ExportImage(sheet, file);
        Raylib.UnloadImage(sheet);
        Console.WriteLine(file);
    }
}
