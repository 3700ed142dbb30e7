/*
 * Starts the real game in a temporary saves folder, puts the player on a fixed spot and
 * photographs things in his hands. Run checks the arguments and owns the tool; Draw brings the
 * game to a state where the player can be used, then lays out pages of eight things. For each
 * thing Show fills four cells: held and looked at, each from ahead and from the eyes. Pictures
 * pass through a file in the saves folder, which Dispose deletes at the end.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Start;
using Corvane.Game.Things;
using Raylib_cs;
using Color = Raylib_cs.Color;
using Image = Raylib_cs.Image;
using Rectangle = Raylib_cs.Rectangle;

namespace Corvane.Desktop.Sheets;

/// <summary>The tool <c>--dev --held THINGS FOLDER</c>: how things lie in somebody's hands, held before him and looked at, each from ahead and with his own eyes.</summary>
internal sealed class HeldTool : IDisposable
{
    private const int Width = 256, Height = 192, Views = 4, Rows = 8;

    /// <summary>A level place in the sun, with nobody about.</summary>
    private static readonly Vector3 s_place = new(-62f, 1.05f, 18f);

    /// <summary>
    /// A point in the space of the head's socket, from which the view with his own eyes is taken.
    /// </summary>
    private static readonly Vector3 s_beforeEyes = new(0f, 0.14f, 0.2f);

    private readonly Host _host;
    private readonly GameWindow _window;
    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-held-").FullName;

    private HeldTool()
    {
        _host = CorvaneGame.Create(_saves, true, true, 1);
        _window = new GameWindow(_host, null);
        CorvaneGame.Start(_host);
    }

    public static int Run(IReadOnlyList<string> arguments)
    {
        if (arguments.Count != 2)
        {
            throw new ArgumentException("usage: --dev --held THINGS FOLDER, where THINGS are names from content/props/things.txt, parted by commas: cup,ladle");
        }

        Directory.CreateDirectory(arguments[1]);
        using var tool = new HeldTool();
        tool.Draw(arguments[0].Split(','), arguments[1]);
        return 0;
    }

    /// <summary>
    /// The window was built on the host, so it goes first; the folder goes last, when both are done
    /// with it.
    /// </summary>
    public void Dispose()
    {
        _window.Dispose();
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    private void Draw(string[] things, string folder)
    {
        GameManager game = _host.Services.Resolve<GameManager>()!;
        // These switches are set before StartGame, so that openings, quest spawns and the tutorial
        // don't come into the pictures.
        _host.Services.Resolve<QuestActionHandler>()!.PlaysOpenings = false;
        _host.Services.Resolve<QuestWorldSpawner>()!.Dispose();
        _host.Services.Resolve<TestSwitches>()!.Config?.disableTutorial = true;
        // Two waits are needed: the game can be started once the menu is there and loading is
        // over, and the player exists only some time after that.
        _host.Until(() => _host.World.Find<Game.UI.Menus.MainMenuUI>() != null && !game.IsLoading);
        game.StartGame();
        _host.Until(() => game.GetPlayer() != null && !game.IsLoading);
        PlayerManager player = _host.Services.Resolve<IPlayerService>()!.PlayerManager!;
        player.Teleport(s_place, Quaternion.Identity);
        // Gives the game six seconds to settle after the jump.
        _host.Play(6.0);
        // The window is 1024 by 768, four times a cell each way. Show cuts out its middle half,
        // 512 by 384, and shrinks that into the cell.
        _window.Resize(Width * 4, Height * 4);
        _window.Draw();
        player.Object.GetBelow<PersonFigure>(true)!.StaysWhole = true;
        ClipPlayer clips = player.Object.GetBelow<ClipPlayer>(true)!;
        SceneCamera camera = _host.Cameras.Main!;
        // Show places the camera by hand, so its brain has to rest.
        camera.Get<CameraBrain>()!.Rest(this);
        for (int page = 0; page * Rows < things.Length; page++)
        {
            Image sheet = Raylib.GenImageColor(Width * Views, Height * Rows, Color.Black);
            for (int i = 0; i < Rows && page * Rows + i < things.Length; i++)
            {
                string thing = things[page * Rows + i];
                int y = i * Height;
                Show(ref sheet, clips, camera, thing, y);
                // The name is laid over the pictures, so it comes after Show. For an unknown thing
                // the row stays black with just its name.
                Raylib.ImageDrawRectangle(ref sheet, 0, y, Raylib.MeasureText(thing, 20) + 10, 22, new Color(0, 0, 0, 170));
                Raylib.ImageDrawText(ref sheet, thing, 5, y + 2, 20, Color.White);
            }

            Raylib.ExportImage(sheet, Path.Combine(folder, $"held-{page + 1:00}.png"));
            Raylib.UnloadImage(sheet);
        }
    }

    private void Show(ref Image sheet, ClipPlayer clips, SceneCamera camera, string thing, int y)
    {
        for (int way = 0; way < 2; way++)
        {
            if (HeldThing.Give(clips, thing) is not { } held)
            {
                Console.WriteLine($"There is no thing '{thing}'.");
                return;
            }

            // A thing that neither needs both hands nor fits one is held in one hand on the first
            // way and in both when looked at.
            bool isRead = way == 1;
            (held.InBothHands, held.IsLookedAt) = (held.NeedsBothHands || (isRead && !held.FitsOneHand), isRead);
            ClipLayer layer = clips.Layers[ClipPlayer.StoryLayer];
            layer.Parts = BodyParts.UpperBody;
            // IsLow decides before the number of hands does, so a low thing hangs even if it takes
            // both.
            clips.Play(_host.Animation.ClipOf(held.IsLow ? "gesture_hang" : held.InBothHands ? "gesture_read" : "gesture_hold"), 0f, ClipPlayer.StoryLayer);
            // Kept in a variable so that RemoveHook below gets the same delegate as AddHook.
            Action<BodyGoals> bring = held.BringHands;
            clips.AddHook(bring, 5);
            // Half a second lets clip and hook bring the hands into place before bounds and
            // sockets are read.
            _host.Play(0.5);
            Box bounds = held.Get<MeshRenderer>()!.Bounds;
            // With one hand the view centres between hand and thing, by 0.08 over the thing's size
            // but at most halfway: size 0.4 gives a fifth of the way, size 0.1 gives half. The
            // 0.01 keeps a thing without size from dividing by zero.
            Vector3 hand = clips.SocketOf(Bone.RightHand).Transform.Position, middle = held.InBothHands ? bounds.Center : Vector3.Lerp(hand, bounds.Center, MathF.Min(0.5f, 0.08f / MathF.Max(0.01f, bounds.Size.Length())));
            // In both hands the camera backs off with size, 1.32 for a size of 0.6, but never
            // comes nearer than 0.9.
            float away = held.InBothHands ? MathF.Max(0.9f, bounds.Size.Length() * 2.2f) : 0.8f;
            for (int side = 0; side < 2; side++)
            {
                Vector3 from = Vector3.Transform(new Vector3(-0.5f, 0.25f, 1f), clips.Transform.Rotation);
                Vector3 eye = side == 0 ? middle + Maths.Normalize(from) * away : clips.SocketOf(Bone.Head).Transform.PointToWorld(s_beforeEyes);
                camera.Transform.Place(eye, Maths.Look(middle - eye, Vector3.UnitY));
                camera.FieldOfView = 56f;
                string file = Path.Combine(_saves, "held.png");
                _window.SavePicture(file);
                Image picture = Raylib.LoadImage(file);
                // Two pixels less each way leave a black line between cells.
                Raylib.ImageDraw(ref sheet, picture, new Rectangle(picture.Width * 0.25f, picture.Height * 0.25f, picture.Width * 0.5f, picture.Height * 0.5f), new Rectangle((way * 2 + side) * Width, y, Width - 2, Height - 2), Color.White);
                Raylib.UnloadImage(picture);
            }

            // The hook calls into the held thing, so it is taken off before the thing is
            // destroyed, and the second way starts without it.
            clips.RemoveHook(bring);
            held.Object.Destroy();
        }
    }
}
