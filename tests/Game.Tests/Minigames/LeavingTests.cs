/*
 * Breaks off boxing matches and drum songs in several ways and checks that control, time, sound,
 * cursor and camera return to the player. The tests share a few steps: Enter brings the player
 * into a room, Begin starts what is played there and proves that it has taken hold, one of the
 * leaving helpers ends it, and Check looks at what must be restored. Other tests take away the
 * focus or the gamepad, follow a trip agreed on in a talk, and start games whose content is
 * broken.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Play;

namespace Corvane.Game.Tests.Minigames;

/// <summary>Whoever breaks off a game, or is torn out of it, has everything back that it took from him.</summary>
public sealed class LeavingTests
{
    /// <summary>
    /// These are scene names and serve as test data, too. Begin takes whatever is not Ring for the
    /// drums, so a third room needs a branch of its own there.
    /// </summary>
    private const string Ring = "Gym", Drums = "Music_Studio";

    [Theory]
    [InlineData(Ring)]
    [InlineData(Drums)]
    public void Whoever_leaves_in_the_middle_has_everything_back(string room)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        Enter(game, room);
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        Vector3 stood = player.Transform.Position;
        // The room is entered once for all four ways, so the first three must leave the player in
        // it for the next Begin. Travelling has to stay last, because it ends in another scene.
        foreach (Action leave in new[] { () => Press(game, Key.Escape), () => Click(game), () => Close(game), () => Travel(game, "House") })
        {
            Begin(game, room);
            leave();
            game.Until(() => game.IsPlayable);
            Check(game);
            // Both sides must agree: still in the room he stands within 0.1 m of his old place,
            // and after the journey he must not.
            Assert.Equal(game.Registry.CurrentScene!.sceneName == room, Vector3.Distance(stood, player.Transform.Position) < 0.1f);
        }

        // The last way out ended in the house, so the room is entered again before the game is
        // left for the main menu.
        Enter(game, room);
        Begin(game, room);
        game.Registry.ReturnToMainMenu();
        game.Until(() => game.IsInMenu);
        Assert.False(game.Host.Services.Resolve<TimeManager>()!.IsTimePaused);
        Assert.Empty(game.Errors);
    }

    /// <summary>Somebody else's window comes to the front, or the gamepad loses its cable.</summary>
    [Theory]
    [InlineData(Ring, false)]
    [InlineData(Drums, false)]
    [InlineData(Ring, true)]
    [InlineData(Drums, true)]
    [InlineData("", false)]
    [InlineData("", true)]
    public void Nothing_goes_on_while_the_player_is_called_away(string room, bool hasPad)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        if (room.Length > 0)
        {
            Enter(game, room);
            Begin(game, room);
        }

        Devices devices = game.Host.Devices;
        if (hasPad)
        {
            devices.SetPad(0, true);
            // The pad is in use when it goes, with a button still held down.
            devices.Set(0, PadButton.LeftShoulder, true);
            game.Seconds(0.1);
            devices.SetPad(0, false);
        }
        else
        {
            devices.HasFocus = false;
        }

        // The pause gets a moment to take hold before the two clocks are read, since the next
        // check allows the game's time no progress at all.
        game.Seconds(0.2);
        (double now, double heard) = (game.Host.Time.Now, game.Host.Sound.Clock);
        game.Seconds(5.0);
        Assert.Equal(now, game.Host.Time.Now);
        // Sound is only compared in a room. It may run on by 0.01 s, while game time must stand
        // exactly still.
        Assert.True(room.Length == 0 || game.Host.Sound.Clock - heard < 0.01);
        devices.HasFocus = true;
        game.Seconds(0.5);
        // A running game is resumed by Enter, the street by Escape. From the return of the focus
        // to the check 0.5 + 0.2 + 1.0 = 1.7 s pass, so the upper limit of 1.5 s fails if time
        // already runs before the key is pressed.
        Press(game, room.Length > 0 ? Key.Enter : Key.Escape);
        game.Seconds(1.0);
        Assert.InRange(game.Host.Time.Now - now, 0.5, 1.5);
        Assert.True(room.Length == 0 || game.Host.Sound.Clock - heard > 0.5);
        Assert.Equal(room.Length > 0, game.Registry.IsInMinigame);
    }

    /// <summary>Agreed on in a talk in the street: there, played, and back to where he stood in it.</summary>
    [Theory]
    [InlineData("games_song", Drums)]
    [InlineData("games_match", Ring)]
    [InlineData("games_cup", "Sportsroom")]
    public void A_trip_ends_where_it_began(string talk, string room)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        // He walks away from where the street put him, so that a return to that spot can be told
        // from a return to where he stood. The second after it lets him come to rest before his
        // position is kept.
        game.Host.Devices.Set(Key.W, true);
        game.Seconds(1.0);
        game.Host.Devices.Set(Key.W, false);
        game.Seconds(1.0);
        (Vector3 stood, SceneSO street) = (player.Transform.Position, game.Registry.CurrentScene!);
        game.Host.Services.Resolve<Talks>()!.Start(talk);
        // The limit of 100 pages ends the loop even if the talk never leads to a game.
        for (int pages = 0; pages < 100 && !game.Registry.IsInMinigame; pages++)
        {
            // At a reader's pace: whoever hammers turns no page that opens by itself.
            Press(game, Key.Enter);
            game.Seconds(0.6);
        }

        game.Until(() => game.Host.World.Find<RhythmGameManager>() is { IsPlaying: true } || game.Host.World.Find<BoxingArenaController>() is { IsRoundActive: true });
        Assert.Equal(room, game.Registry.CurrentScene!.sceneName);
        // Only one of the two games exists on a trip. For the missing one the ?. gives null, which
        // the pattern lets pass, so these two lines test just the game that was found.
        Assert.True(game.Host.World.Find<RhythmGameManager>()?.Config!.displayName is null or "Dua Roda");
        Assert.True(game.Host.World.Find<BoxingArenaController>()?.Enemy!.fighterName is null or "Reza" or "Dadang");
        Press(game, Key.Escape);
        game.Until(() => !game.Registry.IsInMinigame && game.IsPlayable);
        Assert.Same(street, game.Registry.CurrentScene);

        // Where two talk there is room for both, so he may have made a step aside.
        Assert.InRange(Vector3.Distance(stood, player.Transform.Position), 0f, 1.5f);
        Check(game);
        Assert.Empty(game.Errors);
    }

    /// <summary>A song without sound and a ring without an opponent are told, and nobody wins there.</summary>
    [Fact]
    public void What_is_broken_wins_nothing()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        Enter(game, Ring);
        BoxingArenaController ring = game.Host.World.Find<BoxingArenaController>()!;
        ring.opponentTemplates.Clear();
        // Null means that the callback was not called, and Assert.False rejects null as well. No
        // frame runs in between, so the answer has to come within EnterTournament itself.
        bool? hasWon = null;
        ring.EnterTournament(won => hasWon = won);
        Assert.False(hasWon);
        Assert.True(game.IsPlayable);
        Enter(game, Drums);
        RhythmGameSO song = game.Host.Assets.Get<RhythmGameSO>("rhythm/ombak")!;
        (SoundClip? own, song.song) = (song.song, game.Host.Assets.Get<SoundClip>("music/title"));
        game.Service<Screens>().Open(Screens.Songs, song.displayName);
        game.Seconds(3.0);
        Assert.False(game.Host.World.Find<RhythmGameManager>()!.IsPlaying);
        Assert.True(game.Host.World.Find<RhythmGameUI>()!.songSelectPanel!.IsActive);
        song.song = own;
        // The count covers both halves of the test, the ring and the song together.
        Assert.Equal(3, game.Errors.Length);
    }

    /// <summary>
    /// Waits for the scene's name as well, since being playable alone could still be true of the
    /// scene he is leaving.
    /// </summary>
    private static void Enter(OpenGame game, string room)
    {
        game.Registry.SwitchScene(game.Place(room), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == room);
    }

    /// <summary>
    /// Starts a match or a song without walking up to it. The two assertions at the end make sure
    /// that the game really holds time and movement; otherwise a later Check would pass without
    /// anything having been given back.
    /// </summary>
    private static void Begin(OpenGame game, string room)
    {
        if (room == Ring)
        {
            game.Host.World.Find<BoxingArenaController>()!.EnterSingle(game.Host.Assets.Get<Template>(BoxingArenaController.BoxersFolder + "dadang"), null);
        }
        else
        {
            game.Host.World.Find<RhythmGameTrigger>()!.BeginSit();
            game.Service<Screens>().Open(Screens.Songs, "ombak");
        }

        game.Seconds(4.0);
        Assert.True(game.Host.Services.Resolve<TimeManager>()!.IsTimePaused);
        Assert.False(game.Host.World.Find<PlayerManager>()!.IsMovementEnabled);
    }

    /// <summary>
    /// The key stays down for 0.1 s so that frames see it, and up for another 0.1 s so that a
    /// second press of the same key counts as a new one.
    /// </summary>
    private static void Press(OpenGame game, Key key)
    {
        game.Host.Devices.Set(key, true);
        game.Seconds(0.1);
        game.Host.Devices.Set(key, false);
        game.Seconds(0.1);
    }

    /// <summary>What stands on the screen can be clicked.</summary>
    private static void Click(OpenGame game)
    {
        var keys = new List<BoxingButton>();
        game.Host.World.FindAll(keys);
        // The ring's Back button comes first; where there is none, the song's stop button is
        // taken. With neither on the screen the next line throws, which fails the test.
        Transform? leave = keys.Find(static key => key.action == BoxingButton.Act.Back)?.Transform ?? game.Host.World.Find<RhythmGameUI>()?.StopButton?.Transform;
        game.Host.Devices.Pointer = ((Rectangle)leave!).ScreenArea.Center;
        // The pointer rests on the button for some frames before the mouse goes down.
        game.Seconds(0.1);
        game.Host.Devices.Set(MouseButton.Left, true);
        game.Seconds(0.1);
        game.Host.Devices.Set(MouseButton.Left, false);
        game.Seconds(0.3);
        if (game.Host.World.Find<RhythmGameManager>() != null)
        {
            // From the list, too.
            Press(game, Key.Escape);
        }
    }

    /// <summary>What is played in goes, as when its place is unloaded.</summary>
    private static void Close(OpenGame game)
    {
        game.Host.World.Find<BoxingArenaController>()?.Object.SetActive(false);
        game.Host.World.Find<RhythmGameManager>()?.Object.SetActive(false);
        game.Seconds(0.1);
        // The search must include inactive objects, because the controller has just been switched
        // off. It is switched on again since the next Begin looks for it in the same room.
        game.Host.World.Find<BoxingArenaController>(true)?.Object.SetActive(true);
        game.Service<Screens>().Close(Screens.Songs);
        game.Seconds(0.5);
    }

    /// <summary>
    /// Waits only for the end of loading; the caller waits until the game is playable.
    /// </summary>
    private static void Travel(OpenGame game, string place)
    {
        game.Registry.SwitchScene(game.Place(place), 0, true, false, null);
        game.Until(() => !game.Registry.IsLoading);
    }

    private static void Check(OpenGame game)
    {
        // Whatever is given back over several frames, such as the camera or the music, has a
        // second to arrive.
        game.Seconds(1.0);
        UserInterface screens = game.Host.Services.Resolve<UserInterface>()!;
        Assert.False(screens.IsCursorFree);
        Assert.False(screens.Actions["Boxing"].IsInUse || screens.Actions["Rhythm"].IsInUse);
        Assert.False(game.Host.Services.Resolve<TimeManager>()!.IsTimePaused);
        Assert.Equal(1f, game.Host.Time.Scale);
        Assert.True(game.Host.Services.Resolve<AudioManager>()!.IsMusicPlaying());
        Assert.True(game.Host.World.FindByName("PlayerCamera")!.Get<VirtualCamera>()!.IsLive);
        Assert.True(game.Host.World.Find<PlayerManager>()!.Object.GetBelow<Corvane.Engine.Graphics.Renderer>()!.Enabled);
    }
}
