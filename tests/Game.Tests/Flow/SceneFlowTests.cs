/*
 * Runs the game through its scene changes and checks that it comes out playable: with a manager
 * missing, with mishaps on the way, on leaving a place and on starting twice. The tests drive an
 * OpenGame, which passes time by Seconds, Until or single frames of its host. A scene change needs
 * frames to happen, so a test asks for it first, then lets time pass, and only then looks at
 * scene, player and log.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Play;

namespace Corvane.Game.Tests.Flow;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class SceneFlowTests
{
    /// <summary>
    /// With true the street has to be reached and stay playable without that object. With false
    /// five seconds have to pass, and no more is asked.
    /// </summary>
    [Theory]
    [InlineData("GameInitializer", false)]
    [InlineData("SettingManager", true)]
    [InlineData("SaveSystemManager", true)]
    [InlineData("AudioManager", true)]
    [InlineData("AmbienceController", true)]
    [InlineData("Ears", true)]
    [InlineData("GameManager", false)]
    [InlineData("WorldStreamController", true)]
    [InlineData("TimeManager", true)]
    [InlineData("MoneyManager", true)]
    [InlineData("MiniMapManager", true)]
    [InlineData("CharacterManager", false)]
    public void Without_any_one_manager_the_game_goes_on(string missing, bool hasPlayer)
    {
        using var game = new OpenGame(missing: missing);
        if (hasPlayer)
        {
            game.InTheStreet();
            game.Seconds(1.0);
            Assert.True(game.IsPlayable);
        }
        else
        {
            game.Seconds(5.0);
        }

        // Other errors may be logged here; what may not appear is one that mentions an exception.
        Assert.DoesNotContain(game.Errors, error => error.Contains("Exception", StringComparison.Ordinal));
    }

    [Fact]
    public void A_new_game_begins_without_a_warning()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Seconds(5.0);
        Assert.Empty(game.Host.Log.Lines.Where(static line => line.Level is LogLevel.Warning or LogLevel.Error).Select(static line => line.Text));
    }

    [Fact]
    public void An_hour_passes_in_six_minutes_of_play()
    {
        using OpenGame game = new OpenGame(picturesASecond: 20).InTheStreet();
        // At 20 pictures a second the six minutes take 7200 frames, where 60 a second would take
        // 21600.
        TimeManager clock = game.Host.World.Find<TimeManager>()!;
        clock.SetTime(8f);
        // 360 seconds for 60 minutes is six seconds to the minute. The 30 seconds after the pause
        // would otherwise bring the clock to 09:05.
        game.Seconds(360.0);
        Assert.Equal("09:00", clock.GetFormattedTime());
        clock.SetTimePaused("test", true);
        game.Seconds(30.0);
        Assert.Equal("09:00", clock.GetFormattedTime());
    }

    /// <summary>What goes wrong on the way, where the player then is, and what the log says about it.</summary>
    public static TheoryData<string, Action<GameManager, Func<string, SceneSO>>, string, string?> Mishaps => new()
    {
        { "an unknown scene", (game, _) => game.SwitchScene(new SceneSO { sceneName = "Atlantis", spawnPos = [SpawnPosition.TUTORIAL] }, 0, true, false, null), "City", "Atlantis" },
        { "a scene without arrival points", (game, _) => game.SwitchScene(new SceneSO { sceneName = "House" }, 0, true, false, null), "City", "no spawn positions" },
        { "an unknown place by name", (game, _) => game.LoadScene("Atlantis"), "City", "Atlantis" },
        { "a switch during a switch", (game, place) =>
            {
                // No frame lies between the two calls. The first switch holds, the second is
                // dropped, and no error is logged.
                game.SwitchScene(place("House"), 0, true, false, null);
                game.SwitchScene(place("Barber_Shop"), 0, true, false, null);
            }, "House", null },
        { "a start during a switch", (game, place) =>
            {
                // A start is stronger than a switch: it takes over from the one under way, and the
                // player ends in the Barber_Shop.
                game.SwitchScene(place("House"), 0, true, false, null);
                game.StartGame(place("Barber_Shop"), "people/arga", true, false);
            }, "Barber_Shop", null },
        { "a subscriber that fails at the switch", (game, place) =>
            {
                // The failure has to reach the log, yet it may not keep the player from arriving.
                game.OnSwitchScene += () => throw new InvalidOperationException("no hands");
                game.SwitchScene(place("House"), 0, true, false, null);
            }, "House", "no hands" },
        { "a subscriber that fails on arrival", (game, place) =>
            {
                game.OnLoadingComplete += () => throw new InvalidOperationException("no feet");
                game.SwitchScene(place("House"), 0, true, false, null);
            }, "House", "no feet" },
    };

    [Theory]
    [MemberData(nameof(Mishaps))]
    public void Whatever_goes_wrong_the_player_stands_in_a_place(string mishap, Action<GameManager, Func<string, SceneSO>> happen, string place, string? told)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        happen(game.Registry, game.Place);
        // Lets the change get under way first. Until would return at once if the game still
        // counted as playable from before.
        game.Seconds(0.2);
        game.Until(() => game.IsPlayable);
        Assert.True(game.Registry.CurrentScene?.sceneName == place, $"After {mishap} the player is in {game.Registry.CurrentScene?.sceneName}.");
        // The whole list of errors is compared: none when nothing should be told, otherwise
        // exactly one that contains the text. A second error fails the test as well.
        Assert.Equal(told == null ? [] : [true], game.Errors.Select(error => error.Contains(told!, StringComparison.Ordinal)));

        // And goes on from there.
        game.Registry.SwitchScene(game.Place("City_Central"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "City_Central");
    }

    [Theory]
    [InlineData("City")]
    [InlineData("House")]
    [InlineData("Dingdong")]
    public void Whoever_leaves_walks_out_of_the_last_picture_and_is_nowhere_else_in_the_world(string place)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        if (place != "City")
        {
            game.Registry.SwitchScene(game.Place(place), 0, true, false, null);
            game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == place);
        }

        PlayerManager player = game.The<PlayerManager>();
        // Has to be read before the switch, because the player is moved for the last picture and
        // this is where he must be found afterwards.
        Vector3 before = player.Transform.Position;
        game.Registry.SwitchScene(game.Place("Barber_Shop"), 0, true, false, null, isWalk: true);
        game.Host.Frame(1.0 / 60.0);

        SceneCamera camera = game.Host.Cameras.Main!;
        Vector3 feet = player.Transform.Position, head = feet + 1.7f * Vector3.UnitY, toLens = camera.Transform.Position - head;
        // Feet and head, taken as 1.7 m above them, have to lie between 10 and 90 percent of the
        // picture both ways and more than 1 in front of the lens.
        Assert.All([camera.WorldToShare(feet), camera.WorldToShare(head)], static at => Assert.True(at is { X: > 0.1f and < 0.9f, Y: > 0.1f and < 0.9f, Z: > 1f }, $"{at}"));
        // A positive product means that he faces the side where the camera is, and the ray then
        // checks that nothing closed stands between his head and the lens.
        Assert.True(Vector3.Dot(player.Transform.Forward, toLens) > 0f);
        Assert.False(game.Host.Physics.Ray(head, toLens, toLens.Length(), Layers.Closed, out _));

        // One frame later he has to be back within 0.1 m of his old place, so the shift lasts for
        // a single picture.
        game.Host.Frame(1.0 / 60.0);
        Assert.InRange(Vector3.Distance(before, player.Transform.Position), 0f, 0.1f);
    }

    [Fact]
    public void Two_presses_of_the_start_button_are_one_game()
    {
        using var game = new OpenGame();
        game.Until(() => game.IsInMenu);
        // Both calls come before any frame, so the second meets a start that has only just been
        // asked for. The three seconds further down give a doubled start time to show itself.
        game.Registry.StartGame();
        game.Registry.StartGame();
        game.Until(() => game.IsPlayable);
        game.Seconds(3.0);
        Assert.True(game.IsPlayable);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void A_manager_that_fails_is_named_and_the_others_begin()
    {
        using var game = new OpenGame();
        // Broken before the game is run on to the menu. The menu has to be reached all the same,
        // with one error that names the manager.
        game.Host.World.Find<Corvane.Game.Characters.CharacterManager>()!.database = new() { entries = null! };
        game.Until(() => game.IsInMenu);
        Assert.Contains("CharacterManager", Assert.Single(game.Errors), StringComparison.Ordinal);
    }
}
