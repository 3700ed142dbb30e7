using System.Globalization;
using System.Numerics;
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
    private static readonly (string Screen, string Path, string Text)[] s_examples =
    [
        ("heads-up", "Player/HealthText", "<b>279</b> / 340"), ("heads-up", "Player/Health", "0.82"), ("heads-up", "Player/Experience", "0.45"),
        ("heads-up", "Player/Level/Text", "12"), ("heads-up", "Quest/Title", "The Noodle Debt"),
        ("heads-up", "Quest/Steps", "<color=#5FBF7A><sprite name=\"tick\"></color>  Ask Joko what happened\n<sprite name=\"box\">  <b>Buy instant noodles at Koko Halim’s  <color=#F6C344>1 / 3</color></b>\n<sprite name=\"box\">  Bring them to Intan before 21:00"),
        ("heads-up", "Day/Clock", "8:30"), ("heads-up", "Day/Weekday", "Monday morning"), ("heads-up", "Day/Gold", "<sprite name=\"Money\"> 4,850"),
        ("heads-up", "Map/Place", "City · bus stop"), ("heads-up", "Prompt", "<sprite name=\"Interact\">  Talk to <b>Intan</b>"),
        ("loading", "Page/Place/Text", "Town square"), ("loading", "Page/Hint", "A parry just before the blow lands costs no strength."), ("loading", "Page/Percent", "62%"),
        ("dialogue", "Page/Sheet/Name/Text", "Sinta"), ("dialogue", "Page/Sheet/Role", "Running team, captain"),
        ("dialogue", "Page/Sheet/Text", "You ran after that motorcycle? On foot? Arga, you’re either very brave or very bad at maths. Did you at least see the number plate?"),
        ("dialogue", "Page/Left", "talk-sinta"), ("dialogue", "Page/Right", "listen-arga"),
        ("question", "Paper/Text", "Go back to the title? What was not saved is lost."), ("message", "Paper/Text", "Game Saved!"),
    ];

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
                    SceneObject behind = host.World.AddCanvas("Behind", -1).Object;
                    Skyline day = ((Rectangle)behind.Transform).Add<Skyline>("Day");
                    (day.Sky, day.Horizon, day.Near) = (Color.Parse("3E8FC4"), Color.Parse("CBE7EF"), Color.Parse("5E6B70"));
                    SceneObject screen = host.World.Copy(host.Assets.Get<Template>("ui/" + name)!, active: true);
                    FillIn(screen, name);
                    for (int i = 0; i < 60; i++)
                    {
                        host.Frame(1.0 / 60.0);
                    }

                    InterfaceSheet.Save(painter, 1280, 720, Path.Combine(folder, $"{name}-{Texts.Languages[language]}.png"));
                    screen.Destroy();
                    behind.Destroy();
                }
            }
        }

        Directory.Delete(saves, true);
    }

    /// <summary>Writes into a screen what the game would, so that its places are seen in use.</summary>
    private static void FillIn(SceneObject screen, string name)
    {
        if (screen.Transform.Find("Page/Answers") is { } answers)
        {
            string[] texts = ["I saw it. B 2741 KR.", "I was busy not dying.", "Bad at maths. Obviously."];
            for (int i = 0; i < texts.Length; i++)
            {
                SceneObject answer = screen.World.Copy(screen.World.Host.Assets.Get<Template>("ui/parts/answer")!, answers);
                answer.Transform.Find("Text")!.Object.Get<Label>()!.Text = texts[i];
                answer.Transform.Find("Number")!.Object.Get<Label>()!.Text = $"{i + 1}";
                ((Rectangle)answer.Transform).Offset = new Vector2(18f * i, 0f);
            }
        }

        foreach ((string screenName, string path, string text) in s_examples)
        {
            if (screenName == name && screen.Transform.Find(path)?.Object is { } thing)
            {
                thing.SetActive(true);
                if (thing.Get<Label>() is { } label)
                {
                    label.Text = text;
                }

                if (thing.Get<Image>() is { Picture: null } image && thing.Get<Label>() == null)
                {
                    image.PictureName = text;
                }

                if (thing.Get<Bar>() is { } bar)
                {
                    bar.SetSilently(float.Parse(text, CultureInfo.InvariantCulture));
                }
            }
        }
    }
}
