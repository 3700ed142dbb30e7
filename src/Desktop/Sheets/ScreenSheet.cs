/*
 * Runs the real game host without a player and takes a picture of each screen template in each
 * language. Draw goes through the JSON files of the ui folder, copies the template of the same
 * name into the world, lets FillIn put sample content into it, runs sixty frames and saves the
 * picture. The screen and its backdrop are destroyed before the next language, so each picture
 * starts from a new copy. FillIn finds places by path and passes over most that a screen lacks, so
 * one routine serves them all.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Desktop.Interface;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Kit.Style;
using Corvane.Game.Start;

namespace Corvane.Desktop.Sheets;

/// <summary>Every screen of the game as it stands in its content file, in each language.</summary>
internal sealed class ScreenSheet : Sheet
{
    /// <summary>
    /// How a text is used depends on what sits at the path: a label shows it, an image without a
    /// picture takes it as a picture name, and a bar reads it as a number. An entry whose path
    /// isn't found is passed over without a word, so renaming an object in a content file quietly
    /// drops its example.
    /// </summary>
    private static readonly (string Screen, string Path, string Text)[] s_examples =
    [
        ("heads-up", "Player/HealthText", "<b>279</b> / 340"), ("heads-up", "Player/Health", "0.82"), ("heads-up", "Player/Experience", "0.45"),
        ("heads-up", "Player/Level/Text", "12"), ("heads-up", "Quest", ""), ("heads-up", "Quest/Title", "The Noodle Debt"),
        ("heads-up", "Quest/Steps", "<color=#5FBF7A><sprite name=\"tick\"></color>  Ask Joko what happened\n<sprite name=\"box\">  <b>Buy instant noodles at Koko Halim’s  <color=#F6C344>1 / 3</color></b>\n<sprite name=\"box\">  Bring them to Intan before 21:00"),
        ("heads-up", "Day/Gold", "<sprite name=\"Money\"> 4,850"),
        ("heads-up", "Map/Place", "City · bus stop"), ("heads-up", "Prompt", "<sprite name=\"Interact\">  Talk to <b>Intan</b>"),
        ("loading", "Page/Place/Text", "Town square"), ("loading", "Page/Hint", "A parry just before the blow lands costs no strength."), ("loading", "Page/Percent", "62%"),
        ("dialogue", "Page/Sheet/Name/Text", "Sinta"), ("dialogue", "Page/Sheet/Role", "Running team, captain"),
        ("dialogue", "Page/Sheet/Text", "You ran after that motorcycle? On foot? Arga, you’re either very brave or very bad at maths. Did you at least see the number plate?"),
        ("dialogue", "Page/Left", "talk-sinta"), ("dialogue", "Page/Right", "listen-arga"),
        ("backpack", "Page/Money", "<sprite name=\"Money\"> 4,850   <sprite name=\"Gem\"> 120"), ("backpack", "Page/Sheet/Picture", "gloves"), ("backpack", "Page/Sheet/Name", "Old boxing gloves"),
        ("backpack", "Page/Sheet/About", "Mang Ujang wore these in his last fight. He lost, but the gloves didn’t."),
        ("shop", "Page/Money", "<sprite name=\"Money\"> 4,850   <sprite name=\"Gem\"> 120"), ("shop", "Page/Awning/Name", "Koko Halim"), ("shop", "Page/Receipt/Picture", "jamu"),
        ("shop", "Page/Receipt/Name", "Turmeric tonic"), ("shop", "Page/Receipt/About", "Bitter, yellow, and it works. Strength +8 for 45 seconds."),
        ("fight", "Boss/Title/Name", "Yudha"), ("fight", "Boss/Title/Second", "Fist of the Crown"), ("fight", "Boss/Health", "0.7"), ("fight", "Boss/Posture", "0.8"),
        ("fight", "Guard", "0.6"), ("fight", "Combo/Count", "14"), ("fight", "Combo/Word", "Fierce!"), ("fight", "Combo/Time", "0.6"), ("fight", "Warning", ""),
        ("fight", "Rivals", "rivals left  <b>4</b>"), ("fight", "Special/Name", "<sprite name=\"SpecialAttack\">  Crow dive"),
        ("victory", "Page/Sheet/Quest", "The Noodle Debt"), ("day-banner", "Page/Day", "Friday"), ("day-banner", "Page/Time", "Evening"),
        ("victory", "Page/Sheet/Steps", "<color=#196B36><sprite name=\"tick\"></color>  Ask Joko what happened\n<color=#196B36><sprite name=\"tick\"></color>  Buy instant noodles at Koko Halim’s\n<color=#196B36><sprite name=\"tick\"></color>  Bring them to Intan before 21:00"),
        ("quests", "Page/Book/Name", "The Noodle Debt"), ("quests", "Page/Book/From", "Chapter 2 · from Joko"),
        ("quests", "Page/Book/Reader/Text/About", "Joko ate three bowls on credit and told Intan that you would pay. He says it was a compliment."),
        ("quests", "Page/Book/Reader/Text/Steps", "<color=#196B36><sprite name=\"tick\"></color>  <s>Ask Joko what happened</s>\n<sprite name=\"box\">  <b>Buy instant noodles at Koko Halim’s</b>\n<sprite name=\"box\">  Bring them to Intan before 21:00"),
        ("saves", "Page/Books/Book1/Paper/Name", "Arga"), ("saves", "Page/Books/Book1/Paper/Lines", "Level 12\nChapter 2\nWeek 3, Monday"),
        ("saves", "Page/Books/Book2/Paper/Name", "Sinta"), ("saves", "Page/Books/Book2/Paper/Lines", "Level 31\nChapter 4\nWeek 9, Thursday"), ("saves", "Page/Books/Book3/Paper/Name", "New game"),
        ("phone", "Page/Shell/Status", "18:42"), ("phone", "Page/Shell/Home/Clock", "18:42"), ("phone", "Page/Shell/Home/Day", "Friday evening · Week 3"),
        ("phone", "Page/Shell/Home/Message/Name", "Sinta"), ("phone", "Page/Shell/Home/Message/Text", "So. Training at six?"),
        ("question", "Paper/Text", "Go back to the title? What was not saved is lost."), ("message", "Paper/Text", "Game Saved!"),
    ];

    public override string Name => "screens";

    public override void Draw(string folder)
    {
        // The host gets a fresh temporary folder, which is deleted at the end, once the block has
        // disposed the host.
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        using (Host host = CorvaneGame.Create(saves, true, true, 1))
        {
            host.Log.Written += line => Console.WriteLine(line.Text);
            using var painter = new InterfacePainter(host.Services.Resolve<UserInterface>()!, ContentFolder.Find()) { TakesAllStills = true };
            // Sorted by ordinal, so that the order doesn't hang on the file system.
            foreach (string file in Directory.EnumerateFiles(Path.Combine(host.Options.ContentFolder, "data", "ui"), "*.json").Order(StringComparer.Ordinal))
            {
                string name = Path.GetFileNameWithoutExtension(file);
                for (int language = 0; language < Texts.Languages.Count; language++)
                {
                    // Set before the screen is copied, so that the copy is made, filled and run in
                    // this language.
                    host.Texts.SetLanguage(language);
                    // The backdrop is an object of its own beside the screen, which is why it has
                    // to be destroyed separately below.
                    SceneObject behind = host.World.AddCanvas("Behind", -1).Object;
                    Skyline day = ((Rectangle)behind.Transform).Add<Skyline>("Day");
                    (day.Sky, day.Horizon, day.Near) = (Color.Parse("3E8FC4"), Color.Parse("CBE7EF"), Color.Parse("5E6B70"));
                    SceneObject screen = host.World.Copy(host.Assets.Get<Template>("ui/" + name)!, active: true);
                    FillIn(screen, name);
                    // One second of game time passes before the picture, so that whatever the
                    // screen does over its first frames has had time to happen.
                    for (int i = 0; i < 60; i++)
                    {
                        host.Frame(1.0 / 60.0);
                    }

                    InterfaceSheet.Save(painter, 1280, 720, Path.Combine(folder, $"{name}-{Texts.Languages[language]}.png"));
                    // Without these two calls the screens and backdrops of earlier rounds would
                    // still be in the world for the next picture.
                    screen.Destroy();
                    behind.Destroy();
                }
            }
        }

        Directory.Delete(saves, true);
    }

    /// <summary>Lays some things into a grid.</summary>
    private static void Fill(SceneObject screen, string path, string part, int count)
    {
        // A screen without this grid is left alone, which lets FillIn call this for each screen
        // without asking which one it is.
        if (screen.Transform.Find(path) is not { } grid)
        {
            return;
        }

        // Eleven pictures: when more places are asked for, those from index 11 on get an empty
        // picture name, so a grid of 18 ends in seven of them.
        string[] things = ["jamu", "rice", "tea", "noodle", "coffee", "gum", "gloves", "bracelet", "shoes", "pills", "bandage"];
        for (int i = 0; i < count; i++)
        {
            SceneObject copy = screen.World.Copy(screen.World.Host.Assets.Get<Template>(part)!, grid);
            Plate plate = copy.Get<Plate>()!;
            plate.Picture = i < things.Length ? things[i] : "";
            // Runs through 0, 2, 4, 1, 3 and over again, so that zero, one and several all occur.
            plate.Count = i * 7 % 5;
            // Index 6 is the chosen one and index 9 the new one; a grid of eight therefore has a
            // chosen place but no new one.
            copy.Get<Button>()!.IsChosen = i == 6;
            copy.Get<Button>()!.IsNew = i == 9;
            // Only parts with a Name label get a name and a price. A part that has the one must
            // have the other too, since Price is used without a check.
            if (copy.Transform.Find("Name")?.Object.Get<Label>() is { } name)
            {
                name.Text = i == 0 ? "Turmeric tonic" : plate.Picture;
                // The remainder applies to i * 12 alone, so prices lie from 15 to 94: index 1
                // costs 27, and index 7 costs 15 + 84 % 80 = 19.
                copy.Transform.Find("Price")!.Object.Get<Label>()!.Text = $"<sprite name=\"Money\"> {15 + i * 12 % 80}";
            }
        }
    }

    /// <summary>Writes into a screen what the game would, so that its places are seen in use.</summary>
    private static void FillIn(SceneObject screen, string name)
    {
        // What only fades in while one plays stands there in full.
        var groups = new List<Group>();
        // Gathered before any sample parts are added below, so only the groups of the screen
        // itself are set; those inside the added copies keep their own alpha.
        screen.GetAllBelow(groups, true);
        foreach (Group group in groups)
        {
            group.Alpha = 1f;
        }

        // The path decides here, not the name of the screen: any screen with such a place gets the
        // three answers.
        if (screen.Transform.Find("Page/Answers") is { } answers)
        {
            string[] texts = ["I saw it. B 2741 KR.", "I was busy not dying.", "Bad at maths. Obviously."];
            // Each answer is shifted 18 further along x than the one before: 0, 18, 36. The number
            // shown counts from 1.
            for (int i = 0; i < texts.Length; i++)
            {
                SceneObject answer = screen.World.Copy(screen.World.Host.Assets.Get<Template>("ui/parts/answer")!, answers);
                answer.Transform.Find("Text")!.Object.Get<Label>()!.Text = texts[i];
                answer.Transform.Find("Number")!.Object.Get<Label>()!.Text = $"{i + 1}";
                ((Rectangle)answer.Transform).Offset = new Vector2(18f * i, 0f);
            }
        }

        // The parts for effects and friends are added by the name of the screen, unlike the other
        // blocks, which look for a path.
        if (name == "fight")
        {
            foreach (string thing in (string[])["jamu", "coffee", "gum"])
            {
                SceneObject effect = screen.World.Copy(screen.World.Host.Assets.Get<Template>("ui/parts/effect")!, screen.Transform.Find("Effects"));
                Dial dial = effect.GetBelow<Dial>()!;
                (dial.Thing, dial.Value) = (thing, 0.7f);
                effect.GetBelow<Label>()!.Text = "18";
            }

            SceneObject friend = screen.World.Copy(screen.World.Host.Assets.Get<Template>("ui/parts/friend")!, screen.Transform.Find("Friends"));
            friend.GetBelow<Portrait>()!.Person = "bimo";
            friend.GetBelow<Label>()!.Text = "Bimo";
        }

        if (screen.GetBelow<Stamp>() is { } stamp)
        {
            stamp.Word = "Active";
        }

        // The five rows show different states: the first is chosen, one is locked with a reason,
        // one has an empty second line, and the others are plain.
        if (screen.Transform.Find("Page/Board/List/Rows") is { } rows)
        {
            foreach ((string person, string text, string second) in ((string, string, string)[])
                [("joko", "The Noodle Debt", "Intan’s warung · 12 m"), ("citra", "A Wall of Our Own", "Back of the school · 240 m"), ("damar", "The Quiet Boxer", ""), ("sinta", "Captain’s Orders", "Reach rank 5 first"), ("bimo", "Broken Amplifier", "Music studio · 310 m")])
            {
                SceneObject row = screen.World.Copy(screen.World.Host.Assets.Get<Template>("ui/parts/list-row")!, rows);
                row.GetBelow<Portrait>()!.Person = person;
                row.Transform.Find("Text")!.Object.Get<Label>()!.Text = text;
                row.Transform.Find("Second")!.Object.Get<Label>()!.Text = second;
                // Both properties are set on each row, so that whatever the template holds is
                // overwritten; a null reason stands for a row that isn't locked.
                row.Get<Button>()!.IsChosen = person == "joko";
                row.Get<Button>()!.LockReason = person == "damar" ? "Talk to him in the evening" : null;
            }
        }

        // 18 slots are more than the eleven pictures, so empty slots are seen as well; the eight
        // cards all have one.
        Fill(screen, "Page/Board/Slots/Things", "ui/parts/slot", 18);
        Fill(screen, "Page/Board/Goods/Cards", "ui/parts/card", 8);
        // The whole table is walked for each screen, and only entries with its name take effect.
        foreach ((string screenName, string path, string text) in s_examples)
        {
            if (screenName == name && screen.Transform.Find(path)?.Object is { } thing)
            {
                // Places that are switched off in the content file would otherwise not be in the
                // picture.
                thing.SetActive(true);
                if (thing.Get<Label>() is { } label)
                {
                    label.Text = text;
                }

                // A picture that is already set is kept, and an object that also has a label takes
                // the text as words only.
                if (thing.Get<Image>() is { Picture: null } image && thing.Get<Label>() == null)
                {
                    image.PictureName = text;
                }

                // The text for a bar has to be a number, or parsing throws. The invariant culture
                // reads "0.82" with a point whatever the system's language is.
                if (thing.Get<Bar>() is { } bar)
                {
                    bar.SetSilently(float.Parse(text, CultureInfo.InvariantCulture));
                }
            }
        }
    }
}
