/*
 * Plays chosen talks in a running game and either lays their pictures with the spoken lines on a
 * PNG page per talk or, without a folder, only judges the pictures and prints their faults. Run
 * builds the tool; Draw starts the game once, then calls Remember, Travel and Dress for a talk
 * before playing it. Travel furnishes the place from the completed quests that Remember has
 * registered, so that order must stay. While a talk runs, Take photographs or judges, depending on
 * whether _window is null. The outcomes are joined into the exit code, 0 or 1.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Start;
using Corvane.Game.Steps;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things.Clothes;
using Raylib_cs;
using Color = Raylib_cs.Color;
using Font = Raylib_cs.Font;
using Image = Raylib_cs.Image;
using Rectangle = Raylib_cs.Rectangle;

namespace Corvane.Desktop.Sheets;

/// <summary>
/// The tool <c>--dev --storyboard TALKS FOLDER</c>: each picture of a talk with its line, taken in the real game where the talk belongs.
/// Without a folder it draws nothing, and lists what is wrong with which picture.
/// </summary>
internal sealed class StoryboardTool : IDisposable
{
    /// <summary>The scene to which all streets belong.</summary>
    private const string Town = "City";

    /// <summary>
    /// Pixels on the page. PlainShare cuts a picture of this size into squares of 15, and Save sets
    /// the words at fixed offsets within Caption, so a change here touches both.
    /// </summary>
    private const int Width = 480, Height = 270, Columns = 4, Caption = 74, Gap = 6;

    /// <summary>So many pictures it takes until everything is whole in a talk that has only just begun.</summary>
    private const int Closing = 8;

    /// <summary>How long after a cut a picture is taken: faces and hands have got there.</summary>
    private const double Settled = 0.6;

    /// <summary>A silent view that glides for longer than the first is looked at again so much later: lamps may go on in it.</summary>
    private const double Slow = 7.0, Later = 3.0;

    /// <summary>Whatever has only just opened takes no press, so that it is pressed again after so long; and when nobody gets on at all.</summary>
    private const double Again = 1.0, Stuck = 60.0;

    /// <summary>From that share of a picture on a plain wall spoils it.</summary>
    private const float Third = 1f / 3f;

    private readonly Host _host;
    /// <summary>
    /// Null when the tool only judges; then neither fonts nor pages are needed.
    /// </summary>
    private readonly GameWindow? _window;
    private readonly Font _font, _bold;
    /// <summary>
    /// Holds the game's saves and the shots before they are shrunk.
    /// </summary>
    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-storyboard-").FullName;
    private readonly List<SceneObject> _scenery = [];

    /// <summary>How many pictures show faces, how many of them a plain wall, and how many have another fault.</summary>
    private int _close, _bare, _faulty;

    private StoryboardTool(bool draws)
    {
        _host = CorvaneGame.Create(_saves, true, true, 1);
        _host.Log.Written += static line => Console.WriteLine(line.Text);
        _window = draws ? new GameWindow(_host, null) : null;
        CorvaneGame.Start(_host);
        if (!draws)
        {
            return;
        }

        // Code points 32 to 255 and five marks beyond them. Only these get a glyph in the fonts;
        // raylib draws a substitute for others.
        int[] letters = [.. Enumerable.Range(32, 224), '…', '’', '“', '”', '–'];
        string fonts = Path.Combine(_host.Options.ContentFolder, "fonts");
        _font = Raylib.LoadFontEx(Path.Combine(fonts, "Inter-Medium.ttf"), 19, letters, letters.Length);
        _bold = Raylib.LoadFontEx(Path.Combine(fonts, "Inter-Bold.ttf"), 19, letters, letters.Length);
    }

    public static int Run(IReadOnlyList<string> arguments)
    {
        if (arguments.Count is 0 or > 2)
        {
            throw new ArgumentException("usage: --dev --storyboard TALKS [FOLDER], where TALKS are the ids of talks, quests or friends, parted by commas: gate,M05,sinta");
        }

        // An empty folder stands for judging, and the next line makes no window for it.
        string folder = arguments.Count > 1 ? Directory.CreateDirectory(arguments[1]).FullName : "";
        using var tool = new StoryboardTool(folder.Length > 0);
        return tool.Draw(arguments[0].Split(','), folder) ? 0 : 1;
    }

    public void Dispose()
    {
        // The window was made from the host and goes before it; the folder goes last, after the
        // host whose saves lie in it.
        _window?.Dispose();
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    private T Service<T>() where T : class => _host.Services.Resolve<T>()!;

    private bool Draw(string[] wanted, string folder)
    {
        GameManager game = Service<GameManager>();
        Service<QuestActionHandler>().PlaysOpenings = false;

        // Each scene brings its own people.
        Service<QuestWorldSpawner>().Dispose();
        Service<TestSwitches>().Config?.disableTutorial = true;
        _host.Until(() => _host.World.Find<Game.UI.Menus.MainMenuUI>() != null && !game.IsLoading);
        game.StartGame();
        _host.Until(() => game.GetPlayer() != null && !game.IsLoading);
        bool isFine = true;
        // A word may be the id of a talk or of a quest, which brings in all its talks except
        // calls. The order is that of Talks.All, not of the words, and a talk matched by two words
        // is played once.
        foreach (TalkScript talk in Service<Talks>().All.Where(talk => talk.Kind != TalkKind.Calls && Array.Exists(wanted, word => talk.Id == word || talk.Quest == word)))
        {
            Remember(talk);
            Travel(talk);
            Dress(talk);
            // With &= a talk is drawn even after another has failed; && would skip it.
            isFine &= Draw(talk, Path.Combine(folder, talk.Id + ".png"));
        }

        if (_window == null)
        {
            Console.WriteLine($"{_close} pictures of faces, {_bare} of them filled by a wall; {_faulty} pictures with another fault");
        }

        return isFine;
    }

    /// <summary>Tells what is wrong with a picture: a wall that fills it, a face behind somebody, or a speaker who isn't there.</summary>
    private bool Judge(TalkScript talk, TalkStage stage, int number, bool asks)
    {
        // Without a stage there is no view to measure: the picture fails at once and enters none
        // of the three counts.
        if (!stage.IsOn)
        {
            Console.WriteLine($"{talk.Id} {number}: portraits");
            return false;
        }

        float wall = stage.LargestWall();
        string fault = stage.Fault > 10f ? $" hidden {stage.Fault:0}" : "";
        fault += !asks && (stage.MissesSpeaker || stage.ViewMissesSpeaker) ? " without whoever speaks" : "";
        fault += stage.LacksSet ? " without its own place" : "";
        fault += stage.WhoIsCovered() is { } covered ? $" {covered} is covered" : "";
        fault += stage.WhoIsCut is { } cut ? $" {cut} is cut" : "";
        // Only close views can be bare: there a wall of 0.4 is reported as 40%, while in other
        // views the same share goes unmentioned.
        bool isBare = stage.IsClose && wall > Third;
        _close += stage.IsClose ? 1 : 0;
        _bare += isBare ? 1 : 0;
        _faulty += fault.Length > 0 ? 1 : 0;
        if (isBare || fault.Length > 0)
        {
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{talk.Id} {number} {stage.Picture}:{fault}{(isBare ? $" wall {wall * 100f:0}%" : "")}"));
        }

        // A bare wall is printed and counted but doesn't fail the talk; only the text in fault
        // does.
        return fault.Length == 0;
    }

    /// <summary>Lets the story have come to this talk: its quest runs, with the darkness that belongs to it, and every question before it was given its first answer.</summary>
    private void Remember(TalkScript talk)
    {
        QuestManager quests = Service<QuestManager>();
        QuestSO[] story = [.. quests.questDatabase!.AllQuests.OfType<QuestSO>()];
        int now = Array.FindIndex(story, quest => quest.questId == talk.Quest);
        // A talk whose quest isn't in the database leaves quests and flags as the talk before it
        // left them.
        if (now < 0)
        {
            return;
        }

        quests.ClearAllQuests();
        foreach (QuestSO earlier in story.Take(now))
        {
            quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(earlier, _host.Texts), QuestStatus.Completed);
        }

        RuntimeQuest running = RuntimeQuest.FromDefinition(story[now], _host.Texts);
        string step = StepOf(talk);
        bool endsIt = story[now].cutsceneEndingName == talk.Id;
        // Three cases: the talk that ends the quest finds all objectives done; one tied to a step
        // finds those before it done, so with steps a, b, c and a talk at b only a is completed;
        // one tied to no step finds none done.
        foreach (QuestObjective done in running.objectives.TakeWhile(objective => endsIt || (step.Length > 0 && objective.objectiveId != step)))
        {
            done.Complete();
        }

        quests.RegisterQuestFromSave(running, QuestStatus.Active);
        bool isPast = true;
        foreach (TalkScript other in Service<Talks>().All)
        {
            // He wears and says what belongs to the hour: whoever has hung up his coat goes without it.
            isPast &= other != talk;
            // Flags are written as true or false, which also takes back what an earlier talk of
            // this run had set. With this quest at index 4, talks of quests 0 to 3 are seen, those
            // from 5 on unseen, and within quest 4 only those listed before this talk. Talks
            // outside the story are skipped.
            int told = Array.FindIndex(story, quest => quest.questId == other.Quest);
            if (told >= 0)
            {
                Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + other.Id, told < now || (told == now && isPast));
            }
        }

        // Here the position in Talks.All decides, not the index of the quest. Of the effects only
        // those with a flag are carried over, and they only switch it on.
        foreach (TalkEffect effect in Service<Talks>().All.TakeWhile(before => before != talk).Where(before => Array.Exists(story, quest => quest.questId == before.Quest))
            .SelectMany(static before => before.Rows).Where(static row => row is { Kind: TalkRowKind.Answer, Only: 1 }).SelectMany(static row => row.Effects))
        {
            if (effect.Flag.Length > 0)
            {
                Service<SaveSystemManager>().SetGameFlag(effect.Flag, true);
            }
        }
    }

    /// <summary>The step of its quest to which a talk belongs; empty for none.</summary>
    private string StepOf(TalkScript talk) => Service<QuestManager>().FindDefinition(talk.Quest)?.additionalSpawns.Find(spawn => spawn.talk == talk.Id)?.tiedToObjectiveId ?? "";

    private void Travel(TalkScript talk)
    {
        float? hour = talk.Time switch { "morning" => 8f, "noon" => 12f, "afternoon" => 15f, "evening" => 18f, "night" => 21f, _ => null };
        if (hour != null)
        {
            _host.World.Find<TimeManager>()?.SetTime(hour.Value);
        }

        GameManager game = Service<GameManager>();
        TalkPlace? place = Service<Talks>().PlaceOf(talk);
        // For an unknown place the talk's Quest is taken as the id of a friend. Otherwise the
        // first of the talk's people who has a spot in that scene decides; if nobody has one, the
        // coordinates of the place are used.
        QuestPlaces.Spot? spot = place == null ? MeetFriend(talk.Quest)
            : talk.People.Select(person => Service<QuestPlaces>().Find($"{place.Scene}/{person?.Person}")).FirstOrDefault(static found => found != null);
        // The first test makes sure that spot has a value wherever place is null, so spot!.Value
        // can be read. A scene without data falls back to the town. On failure the player stays
        // put and Furnish isn't reached.
        if ((place == null && spot == null) || (game.GetSceneData(place?.Scene ?? spot!.Value.Scene) ?? game.GetSceneData(Town)) is not { } scene)
        {
            Console.WriteLine($"{talk.Id}: talks/places.txt doesn't know '{talk.Place}'; taken where one stands");
            return;
        }

        if (!SceneSO.IsSame(game.CurrentScene, scene))
        {
            game.SwitchScene(scene, 0, true, false, null);
            _host.Until(() => !game.IsLoading);
        }

        PlayerManager player = Service<IPlayerService>().PlayerManager!;
        // The player is set one unit ahead of the spot, along its yaw, and turned by 180 degrees,
        // so that he looks back at whoever stands there.
        if (spot is { } known)
        {
            // Before whoever is always found there.
            player.Teleport(known.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(known.Yaw)), Maths.Turn(known.Yaw + 180f));
        }
        else if (place?.At is { } at)
        {
            // The place gives only X and Z. The player is lifted to 60, the game runs for a second
            // with him there, and then FindStreet finds the height.
            Vector3 above = new(at.X, 60f, at.Y);
            player.Teleport(above, player.Transform.Rotation);
            _host.Play(1.0);
            player.Teleport(above with { Y = FindStreet(above, scene.sceneArea == SpawnArea.RACE_TRACK) }, player.Transform.Rotation);
        }

        Furnish(talk);

        // The banner of the hour has gone by then, and the place has been drawn once.
        _host.Play(4.0);
        _window?.Draw();
        _window?.Draw();
    }

    /// <summary>Puts there what the quest has at that step only to be seen, like the stalls of the night market, and what earlier ones have left behind.</summary>
    private void Furnish(TalkScript talk)
    {
        _scenery.ForEach(static thing => thing.Destroy());
        _scenery.Clear();
        List<AdditionalQuestSpawn> there = Service<QuestManager>().FindDefinition(talk.Quest)?.additionalSpawns ?? [];
        string step = StepOf(talk);
        // Needs the completed quests that Remember registered. An entry that names needs counts
        // only when Talks.Holds agrees.
        IEnumerable<AdditionalQuestSpawn> left = Service<QuestManager>().GetCompletedQuests().SelectMany(static quest => quest.leavesBehind).Where(spawn => spawn.needs.Length == 0 || Service<Talks>().Holds(spawn.needs));
        // Spawns of persons are left out. A spawn tied to a step stands only at that step, so a
        // talk without one gets just the untied things.
        foreach (AdditionalQuestSpawn spawn in there.Concat(left).Where(spawn => spawn.person.Length == 0 && (spawn.tiedToObjectiveId.Length == 0 || spawn.tiedToObjectiveId == step)))
        {
            if (_host.Assets.Get(spawn.questObject) is { } template && Service<QuestPlaces>().Find(spawn.near, spawn.at, spawn.yaw) is { } spot && _host.World.GetScene(spot.Scene) is { } scene)
            {
                SceneObject thing = _host.World.Copy(template, null, spot.Position, Maths.Turn(spot.Yaw), false);
                if (thing.GetBelow<IQuestThing>(true) != null)
                {
                    // To be taken, carried or talked to.
                    thing.Destroy();
                    continue;
                }

                _host.World.MoveToScene(thing, scene);
                thing.SetActive(true);
                _scenery.Add(thing);
            }
        }
    }

    /// <summary>Where a friend is found first in his day, and at that hour.</summary>
    private QuestPlaces.Spot? MeetFriend(string friend)
    {
        if (_host.Assets.Get<NPCDataSO>($"friends/{friend}")?.schedule.FirstOrDefault() is not { } first)
        {
            return null;
        }

        // Runs after Travel has set the hour of the talk, so the time of day from the schedule is
        // set last.
        _host.World.Find<TimeManager>()?.SetTimeOfDay(first.timeOfDay);
        return Service<QuestPlaces>().Find(first.near, first.at, first.yaw);
    }

    /// <summary>With the hair that the story has left him by then: half of it, or a parting.</summary>
    private void Dress(TalkScript talk)
    {
        TalkRow? last = Service<Talks>().All.TakeWhile(before => before != talk).Where(before => before.File == talk.File)
            .SelectMany(before => before.Rows).LastOrDefault(row => row.Call == nameof(DressAction));
        SkinManager wardrobe = Service<SkinManager>();
        // Back to the default first, so that the costume of the talk drawn before doesn't linger.
        // It also remains when no costume is found.
        wardrobe.SetEquippedSkin(wardrobe.DefaultSkin);
        if (last?.Values?.TextOf("costume") is { } key && _host.Assets.Get<CostumeSO>(key) is { } costume)
        {
            wardrobe.Wear(costume);
        }
    }

    /// <summary>The lowest ground below a place: people talk in the street, not on the roof over it. Only a hill is hollow.</summary>
    private float FindStreet(Vector3 above, bool isHill)
    {
        // The next ray starts this far below the last hit, past the slab just found; ground closer
        // beneath it is passed over.
        const float Storey = 2.2f;
        float ground = 0f;
        // From 60 the ray may meet a roof at 9, so the next starts at 6.8; that one meets the
        // street at 0.1, the next start would be -2.1, and the loop ends with 0.1. A miss ends it
        // too and keeps the last hit, or 0 without any.
        for (Vector3 from = above; from.Y > 0f && _host.Physics.Ray(from, -Vector3.UnitY, above.Y + 20f, Layers.Ground, out Engine.Physics.Hit hit); from.Y = ground - Storey)
        {
            ground = hit.Point.Y;
            if (isHill)
            {
                break;
            }
        }

        return ground;
    }

    private bool Draw(TalkScript talk, string file)
    {
        var shots = new List<(Image Picture, string Who, string Line, string About)>();
        bool isOver = false, isFine = true;
        DialogueTreeController running = Service<Talks>().Start(talk.Id, _ => isOver = true);
        DialogueScreen screen = _host.World.Find<DialogueScreen>(true)!;
        TalkStage stage = _host.World.Find<TalkStage>()!;
        int taken = stage.PictureCount, answer = 0, judged = 0;
        double since = 0, pressesAt = Settled;
        DialogueNode? last = null;
        while (!isOver)
        {
            _host.Frame(PlayedFrames.Frame);
            since += PlayedFrames.Frame;
            // A new node or a cut starts the clock anew, so pictures wait for the latest change,
            // and Stuck measures standstill only.
            if (running.Tree?.Current != last || stage.PictureCount != taken)
            {
                (last, taken, since, pressesAt) = (running.Tree?.Current, stage.PictureCount, 0, Settled);
                continue;
            }

            if (since > Stuck)
            {
                throw new TimeoutException($"{talk.Id}: nobody gets past picture {shots.Count}.");
            }

            if (since < pressesAt || last is not (StatementNode or MultipleChoiceNode))
            {
                // Between two lines the picture may be dark, or somebody on his way.
                continue;
            }

            bool asks = last is MultipleChoiceNode;
            // True only before the first press, as pressesAt is at least 1.6 afterwards. So
            // repeated presses don't take the same picture again.
            if (pressesAt == Settled)
            {
                Take(last, asks);
                // Only when drawing, and for a line without words in a view of more than 7
                // seconds. The second shot stays if PictureChange sees a difference.
                if (_window != null && last is StatementNode { statement: var said } && said.In(_host.Texts).Text.Length == 0 && talk.Views.GetValueOrDefault(stage.Picture) is { Seconds: > (float)Slow })
                {
                    _host.Play(Later);
                    Take(last, asks);
                    if (!PictureChange.IsSeen(ShotFile(shots.Count - 2), ShotFile(shots.Count - 1)))
                    {
                        // The pixels lie in native memory, so removing the entry alone wouldn't
                        // free them. The next shot gets this index and overwrites the file.
                        Raylib.UnloadImage(shots[^1].Picture);
                        shots.RemoveAt(shots.Count - 1);
                    }
                }
            }

            pressesAt = since + Again;
            if (asks)
            {
                _host.Play(2.0);
                List<Button> buttons = screen.optionButtons;
                // The counter runs on through the talk, so a question that comes straight back
                // gets its next answer. With 3 choices, counts 0 to 4 press 0, 1, 2, 0, 1. Max
                // keeps the remainder from dividing by zero.
                buttons[answer++ % Math.Max(1, ((MultipleChoiceNode)last).choices.Count)].Click();
            }
            else if (talk.Kind == TalkKind.Scene)
            {
                // Completes the line, waits for a cut in it, and goes on.
                screen.nextDialogue();
                // A cut inside the line raises PictureCount during this tenth of a second. Then
                // the second press is left out, and the loop takes the new view first.
                _host.Play(0.1);
                if (stage.PictureCount == taken)
                {
                    screen.nextDialogue();
                }
            }
        }

        if (_window == null)
        {
            return isFine;
        }

        Save(file, shots);
        string hidden = Marked("HIDDEN"), speakerless = Marked("SPEAKS"), bare = Marked("BARE");
        Console.WriteLine($"{talk.Id}: {shots.Count} pictures{(hidden.Length > 0 ? $", somebody hidden in {hidden}" : "")}{(speakerless.Length > 0 ? $", without whoever speaks {speakerless}" : "")}{(bare.Length > 0 ? $", little but a plain wall in {bare}" : "")}, {file}");
        return isFine;

        void Take(DialogueNode node, bool asks)
        {
            if (_window is not { } window)
            {
                isFine &= Judge(talk, stage, ++judged, asks);
                return;
            }

            if (!asks)
            {
                screen.SetDialogueUIVisible(false);
            }

            // Over the player's shoulder things had opened for him. Now they close again.
            for (int i = 0; shots.Count == 0 && i < Closing; i++)
            {
                window.Draw();
            }

            string path = ShotFile(shots.Count);
            window.SavePicture(path);
            screen.SetDialogueUIVisible(true);
            Image picture = Raylib.LoadImage(path);
            Raylib.ImageResize(ref picture, Width, Height);
            float plain = stage.IsClose ? PlainShare(picture) : 0f;
            string who = node.actor is "" or DialogueTree.Nobody || asks ? "" : Service<Talks>().NameOf(node.actor);
            string line = node is StatementNode { statement: var said } ? said.In(_host.Texts).Text : "Your answer.";
            // Marked and Save search this note for HIDDEN, SPEAKS and BARE, so a change of these
            // words must be made there too.
            string about = stage.IsOn ? string.Create(CultureInfo.InvariantCulture, $"{shots.Count + 1} {stage.Picture} {_host.Cameras.Main!.FieldOfView:0}°{(stage.Fault > 10f ? $"  HIDDEN {stage.Fault:0}" : "")}{(stage.MissesSpeaker && !asks ? "  WHO SPEAKS?" : "")}{(plain > Third ? $"  BARE {plain * 100f:0}%" : "")}") : "portraits";
            // As in Judge, a bare wall is marked but doesn't fail the talk.
            isFine &= stage.IsOn && stage.Fault <= 10f && (asks || !stage.MissesSpeaker);
            shots.Add((picture, who, line, about));
        }

        string ShotFile(int index) => Path.Combine(_saves, $"shot{index}.png");

        string Marked(string word) => string.Join(", ", shots.Index().Where(shot => shot.Item.About.Contains(word)).Select(shot => shot.Index + 1));
    }

    private void Save(string file, List<(Image Picture, string Who, string Line, string About)> shots)
    {
        // Rounds up: 9 shots give (9 + 3) / 4 = 3 rows. Without shots one row remains.
        int rows = Math.Max(1, (shots.Count + Columns - 1) / Columns);
        Image page = Raylib.GenImageColor(Columns * (Width + Gap) + Gap, rows * (Height + Caption) + Gap, new Color(20, 24, 32, 255));
        for (int i = 0; i < shots.Count; i++)
        {
            (Image picture, string who, string line, string about) = shots[i];
            // Shot 5, counted from 0, lies in column 1 of row 1: x = 6 + 486 = 492, y = 6 + 344 =
            // 350.
            int x = Gap + i % Columns * (Width + Gap), y = Gap + i / Columns * (Height + Caption);
            Raylib.ImageDraw(ref page, picture, new Rectangle(0f, 0f, Width, Height), new Rectangle(x, y, Width, Height), Color.White);
            float left = x;
            if (who.Length > 0)
            {
                Write(ref page, _bold, who.ToUpperInvariant(), new Vector2(x, y + Height + 4), 19f, new Color(246, 195, 68, 255));
                left += Raylib.MeasureTextEx(_bold, who.ToUpperInvariant(), 19f, 0f).X + 8f;
            }

            float top = y + Height + 4;
            foreach (string word in line.Split(' '))
            {
                // Measured with the blank after it, which keeps words apart. Lines start 4 and 25
                // below the picture, and the note stands at 48.
                float width = Raylib.MeasureTextEx(_font, word + " ", 19f, 0f).X;
                if (left + width > x + Width)
                {
                    (left, top) = (x, top + 21f);
                }

                Write(ref page, _font, word, new Vector2(left, top), 19f, Color.RayWhite);
                left += width;
            }

            Write(ref page, _font, about, new Vector2(x, y + Height + 48), 16f, about.Contains("HIDDEN") || about.Contains("SPEAKS") || about.Contains("BARE") ? Color.Red : Color.Gray);
            Raylib.UnloadImage(picture);
        }

        bool isWritten = Raylib.ExportImage(page, file);
        Raylib.UnloadImage(page);
        if (!isWritten)
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }
    }

    /// <summary>The share of a picture above the words that the largest piece without any drawing in it takes: a bare wall, or the side of a bus.</summary>
    private static unsafe float PlainShare(Image picture)
    {
        // A grid of 32 by 13 squares, 416 in all: 270 * 3 / 4 is 202 and holds 13 whole squares,
        // so pixel rows from 195 on are ignored.
        const int Cell = 15, Across = Width / Cell, Down = Height * 3 / 4 / Cell;
        const float MostDrawn = 5.5f, MostStep = 15f;
        Raylib_cs.Color* pixels = Raylib.LoadImageColors(picture);
        var cells = new Vector3?[Across * Down];
        for (int i = 0; i < cells.Length; i++)
        {
            Vector3 sum = default, squares = default;
            for (int at = 0; at < Cell * Cell; at++)
            {
                // Square 33 is column 1 of row 1, and its pixel 16 lies one right and one down:
                // (15 + 1) * 480 + 15 + 1 = 7696.
                Color pixel = pixels[(i / Across * Cell + at / Cell) * Width + i % Across * Cell + at % Cell];
                Vector3 colour = new(pixel.R, pixel.G, pixel.B);
                (sum, squares) = (sum + colour, squares + colour * colour);
            }

            Vector3 mean = sum / (Cell * Cell), spread = squares / (Cell * Cell) - mean * mean;
            // Rounding can push the variance of an even square just below 0, whose root would be
            // NaN, hence Max. Null marks a square with drawing in it.
            cells[i] = MathF.Sqrt(MathF.Max(0f, (spread.X + spread.Y + spread.Z) / 3f)) < MostDrawn ? mean : null;
        }

        Raylib.UnloadImageColors(pixels);
        int largest = 0;
        var open = new Stack<int>();
        for (int i = 0; i < cells.Length; i++)
        {
            int count = 0;
            open.Push(i);
            while (open.TryPop(out int at))
            {
                // Drawn, or already counted: several neighbours may push a square before it is
                // popped.
                if (cells[at] is not { } colour)
                {
                    continue;
                }

                cells[at] = null;
                count++;
                // The column tests keep the fill from running over the edge into another row.
                // isBeside is asked before cells[next] is read, since that index may lie outside.
                foreach ((int next, bool isBeside) in (ReadOnlySpan<(int, bool)>)[(at - 1, at % Across > 0), (at + 1, at % Across < Across - 1), (at - Across, at >= Across), (at + Across, at + Across < cells.Length)])
                {
                    // Compares neighbours, not the first square, so a slow gradient still makes
                    // one piece.
                    if (isBeside && cells[next] is { } other && Vector3.Distance(colour, other) < MostStep)
                    {
                        open.Push(next);
                    }
                }
            }

            largest = Math.Max(largest, count);
        }

        // At least 139 of the 416 squares are needed to exceed Third.
        return largest / (float)cells.Length;
    }

    private static unsafe void Write(ref Image page, Font font, string text, Vector2 at, float size, Color color)
    {
        // raylib reads up to a zero byte, which GetBytes doesn't add; fixed keeps the array in
        // place during the call.
        fixed (byte* letters = Encoding.UTF8.GetBytes(text + '\0'))
        fixed (Image* image = &page)
        {
            Raylib.ImageDrawTextEx(image, font, (sbyte*)letters, at, size, 0f, color);
        }
    }
}
