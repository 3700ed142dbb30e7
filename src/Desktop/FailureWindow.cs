/*
 * Opens the game's window only to show a failure, then draws the headings and the given reason
 * until the player closes it or presses Escape or Enter. The fonts come from the first content
 * folder that has them, otherwise from raylib, and the reason is wrapped anew for each picture to
 * the width there is. The window has to be open before a font is loaded, since its letters become
 * a texture on the graphics card.
 */
using System.Numerics;
using System.Text;
using Raylib_cs;

namespace Corvane.Desktop;

/// <summary>Tells in a window why the game can't be played: whoever clicked on it sees no terminal.</summary>
internal static class FailureWindow
{
    private const float Title = 40f, Line = 22f, Border = 64f;

    /// <summary>Waits until it is closed. Where no window opens the terminal has to do.</summary>
    public static void Show(string reason)
    {
        try
        {
            GameWindow.Open();
        }
        catch (PlatformNotSupportedException)
        {
            return;
        }

        Font bold = FontOf("Inter-Bold.ttf"), plain = FontOf("Inter-Medium.ttf");
        while (!Raylib.WindowShouldClose() && !Raylib.IsKeyPressed(KeyboardKey.Escape) && !Raylib.IsKeyPressed(KeyboardKey.Enter))
        {
            Raylib.BeginDrawing();
            Raylib.ClearBackground(new Color((byte)21, (byte)24, (byte)31, (byte)255));
            Raylib.DrawTextEx(bold, "The game can't be played now", new Vector2(Border, Border), Title, SpaceOf(bold) * Title, new Color((byte)246, (byte)195, (byte)68, (byte)255));
            Raylib.DrawTextEx(plain, "Permainan tidak dapat dimainkan sekarang", new Vector2(Border, Border + Title * 1.2f), Line, SpaceOf(plain) * Line, Color.LightGray);
            Raylib.DrawTextEx(plain, Wrapped(reason, plain, Raylib.GetRenderWidth() - Border * 2f), new Vector2(Border, Border + Title * 2.6f), Line, SpaceOf(plain) * Line, Color.RayWhite);
            Rlgl.DrawRenderBatchActive();
            Raylib.SwapScreenBuffer();
            // The loop's condition sees a key or the closing of the window only through this call.
            Raylib.PollInputEvents();
            Thread.Sleep(30);
        }

        GameWindow.Close();
    }

    /// <summary>The game's own letters, where they are there.</summary>
    private static Font FontOf(string name)
    {
        string? file = Folders().Select(folder => Path.Combine(folder, "fonts", name)).FirstOrDefault(File.Exists);
        if (file == null)
        {
            return Raylib.GetFontDefault();
        }

        // Twice the title's size, 80 pixels, so that letters are only ever scaled down. Null and 0
        // load raylib's default characters alone.
        Font font = Raylib.LoadFontEx(file, (int)Title * 2, null, 0);
        Raylib.SetTextureFilter(font.Texture, TextureFilter.Bilinear);
        return font;
    }

    /// <summary>The plain letters that the library brings along touch each other.</summary>
    private static float SpaceOf(Font font) => font.Texture.Id == Raylib.GetFontDefault().Texture.Id ? 0.1f : 0f;

    private static IEnumerable<string> Folders()
    {
        yield return Path.Combine(AppContext.BaseDirectory, "content");
        // Climbs from the program's folder to the root, so a build deep inside a source tree finds
        // its artifacts.
        for (DirectoryInfo? at = new(AppContext.BaseDirectory); at != null; at = at.Parent)
        {
            yield return Path.Combine(at.FullName, "artifacts", "content");
        }
    }

    private static string Wrapped(string text, Font font, float width)
    {
        var all = new StringBuilder();
        foreach (string paragraph in text.Split('\n'))
        {
            string line = "";
            foreach (string word in paragraph.Split(' '))
            {
                string longer = line.Length > 0 ? line + " " + word : word;
                // A first word is never broken off: one wider than the window gets a line to
                // itself, without an empty one before it.
                if (line.Length > 0 && Raylib.MeasureTextEx(font, longer, Line, SpaceOf(font) * Line).X > width)
                {
                    all.AppendLine(line);
                    longer = word;
                }

                line = longer;
            }

            all.AppendLine(line);
        }

        // AppendLine ends lines as the platform does, but the drawing needs a bare \n.
        return all.ToString().ReplaceLineEndings("\n");
    }
}
