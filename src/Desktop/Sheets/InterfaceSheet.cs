/*
 * Paints the interface gallery without a window loop: once for each language and window size, then
 * a page of sample words at three scales. One host and one painter serve all pictures. Each round
 * sets the language, builds the gallery, runs a frame, saves and destroys the canvas again. Save
 * does the painting into a texture and the writing of the file.
 */
using System.Numerics;
using Corvane.Desktop.Interface;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Kit.Style;
using Corvane.Game.Start;
using Raylib_cs;
using Color = Raylib_cs.Color;
using Image = Raylib_cs.Image;
using Rectangle = Corvane.Engine.Interface.Rectangle;

namespace Corvane.Desktop.Sheets;

/// <summary>All widgets in all states, in each language and in windows of three shapes.</summary>
internal sealed class InterfaceSheet : Sheet
{
    private static readonly (int Width, int Height)[] s_windows = [(1280, 720), (2560, 1080), (1000, 1000)];

    public override string Name => "interface";

    public override void Draw(string folder)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        // The block closes painter and host before the saves folder is deleted below.
        using (Host host = CorvaneGame.Create(saves, true, true, 1))
        {
            UserInterface user = host.Services.Resolve<UserInterface>()!;
            using var painter = new InterfacePainter(user, ContentFolder.Find());
            for (int language = 0; language < Texts.Languages.Count; language++)
            {
                // Comes before Build, which reads the language for the chosen button and for texts
                // it fetches itself.
                host.Texts.SetLanguage(language);
                InterfaceGallery.Build(host.World);
                // The new widgets get one frame of the host before they are painted.
                host.Frame(1.0 / 60.0);
                foreach ((int width, int height) in s_windows)
                {
                    Save(painter, width, height, Path.Combine(folder, $"gallery-{Texts.Languages[language]}-{width}x{height}.png"));
                }

                // Without this the next language's page would share the world with the old one,
                // under the same name.
                host.World.FindByName("Gallery")!.Destroy();
            }

            AddLetters(host.World);
            host.Frame(1.0 / 60.0);
            Save(painter, 1280, 720, Path.Combine(folder, "letters.png"));
        }

        Directory.Delete(saves, true);
    }

    /// <summary>The same words at rest and enlarged: their edges have to be equally sharp.</summary>
    private static void AddLetters(World world)
    {
        Rectangle canvas = world.AddCanvas("Letters", CanvasOrder.Screens);
        float top = 20f;
        foreach (TextStyle style in (TextStyle[])[TextStyle.Name, TextStyle.Thing])
        {
            foreach (float scale in (float[])[0.5f, 1f, 3f])
            {
                Label label = canvas.AddText(style, Tone.Paper, "Illinois HITS 148");
                label.Put(60f, top, 600f, 60f);
                // With the pivot in the top left corner, scaling grows the words to the right and
                // down, so their left edges stay in line.
                label.Rectangle.Pivot = new Vector2(0f, 1f);
                label.Rectangle.Put(Pin.TopLeft, 60f, top, 600f, 60f);
                label.Rectangle.LocalScale = new Vector3(scale);
                // Small words still take a full line: the steps are 90, 90 and 270, so the first
                // style starts at 20, 110 and 200 and the second at 470.
                top += 90f * MathF.Max(1f, scale);
            }
        }
    }

    /// <summary>
    /// Expects a Raylib window to exist, since render textures need its graphics context.
    /// </summary>
    internal static void Save(InterfacePainter painter, int width, int height, string file)
    {
        RenderTexture2D target = Raylib.LoadRenderTexture(width, height);
        Raylib.BeginTextureMode(target);
        Raylib.ClearBackground(new Color(20, 24, 32, 255));
        painter.Draw(width, height);
        Raylib.EndTextureMode();
        Image image = Raylib.LoadImageFromTexture(target.Texture);
        // A render texture is stored from the bottom up, so the picture would stand on its head.
        Raylib.ImageFlipVertical(ref image);
        // The result is kept and looked at last, so that image and texture are released even if
        // writing fails.
        bool isWritten = Raylib.ExportImage(image, file);
        Raylib.UnloadImage(image);
        Raylib.UnloadRenderTexture(target);
        if (!isWritten)
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }
    }
}
