using Corvane.Desktop.Interface;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Raylib_cs;
using Color = Raylib_cs.Color;
using Image = Raylib_cs.Image;

namespace Corvane.Desktop.Sheets;

/// <summary>All widgets in all states, in each language and in windows of three shapes.</summary>
internal sealed class InterfaceSheet : Sheet
{
    private static readonly (int Width, int Height)[] s_windows = [(1280, 720), (2560, 1080), (1000, 1000)];

    public override string Name => "interface";

    public override void Draw(string folder)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        using (Host host = CorvaneGame.Create(saves, true, true, 1))
        {
            UserInterface user = host.Services.Resolve<UserInterface>()!;
            using var painter = new InterfacePainter(user, ContentFolder.Find());
            for (int language = 0; language < Texts.Languages.Count; language++)
            {
                host.Texts.SetLanguage(language);
                InterfaceGallery.Build(host.World);
                host.Frame(1.0 / 60.0);
                foreach ((int width, int height) in s_windows)
                {
                    Save(painter, width, height, Path.Combine(folder, $"gallery-{Texts.Languages[language]}-{width}x{height}.png"));
                }

                host.World.FindByName("Gallery")!.Destroy();
            }
        }

        Directory.Delete(saves, true);
    }

    internal static void Save(InterfacePainter painter, int width, int height, string file)
    {
        RenderTexture2D target = Raylib.LoadRenderTexture(width, height);
        Raylib.BeginTextureMode(target);
        Raylib.ClearBackground(new Color(20, 24, 32, 255));
        painter.Draw(width, height);
        Raylib.EndTextureMode();
        Image image = Raylib.LoadImageFromTexture(target.Texture);
        Raylib.ImageFlipVertical(ref image);
        bool isWritten = Raylib.ExportImage(image, file);
        Raylib.UnloadImage(image);
        Raylib.UnloadRenderTexture(target);
        if (!isWritten)
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }
    }
}
