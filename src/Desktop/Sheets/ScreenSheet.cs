using Corvane.Desktop.Interface;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;

namespace Corvane.Desktop.Sheets;

/// <summary>Every screen of the game as it stands in its content file, in each language.</summary>
internal sealed class ScreenSheet : Sheet
{
    public override string Name => "screens";

    public override void Draw(string folder)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        using (Host host = CorvaneGame.Create(saves, true, true, 1))
        {
            host.Log.Written += line => Console.WriteLine(line.Text);
            using var painter = new InterfacePainter(host.Services.Resolve<UserInterface>()!, ContentFolder.Find()) { TakesAllStills = true };
            foreach (string file in Directory.EnumerateFiles(Path.Combine(host.Options.ContentFolder, "data", "ui"), "*.json").Order(StringComparer.Ordinal))
            {
                string name = Path.GetFileNameWithoutExtension(file);
                for (int language = 0; language < Texts.Languages.Count; language++)
                {
                    host.Texts.SetLanguage(language);
                    SceneObject screen = host.World.Copy(host.Assets.Get<Template>("ui/" + name)!, active: true);
                    for (int i = 0; i < 60; i++)
                    {
                        host.Frame(1.0 / 60.0);
                    }

                    InterfaceSheet.Save(painter, 1280, 720, Path.Combine(folder, $"{name}-{Texts.Languages[language]}.png"));
                    screen.Destroy();
                }
            }
        }

        Directory.Delete(saves, true);
    }
}
