/*
 * Plays with simulated fingers and checks when the touch controls appear, what they do and when
 * they go. Touches are set on the host's devices under a number for each finger, and frames have
 * to run before PlayerInputs or the screens show the effect. The tests share the helpers Tap and
 * Middle, and each has its own game, opened in the menu. One theory needs no touch: it tells from
 * descriptions of devices whether a touch screen is the only way to play.
 */
using System.Numerics;
using Corvane.Desktop;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.UI.Menus;
using Corvane.Game.UI.Touch;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class TouchTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheMenu();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Fingers_walk_look_strike_and_pause()
    {
        GameManager manager = _game.The<GameManager>();
        manager.gameDebugConfig!.forceMobileUI = true;
        _game.InTheStreet();
        MobileCanvasController hands = _game.The<MobileCanvasController>();
        PlayerInputs inputs = _game.The<PlayerInputs>();

        // The first touch wakes the controls, and does nothing else.
        Vector2 jump = Middle(hands.jumpButton!);
        _game.Host.Devices.SetTouch(1, jump, true);
        _game.Frames();
        Assert.False(inputs.jump);
        _game.Host.Devices.SetTouch(1, jump, false);
        _game.Frames(2);

        // Finger 2 holds the stick and finger 3 turns the view, both at once. Each is first put
        // down and only then moved, in separate frames, so that there is a starting point to move
        // from.
        Vector2 stick = Middle(hands.mobileAnalogStick!), view = new(960f, 600f);
        Vector3 start = inputs.Transform.Position;
        _game.Host.Devices.SetTouch(2, stick, true);
        _game.Host.Devices.SetTouch(3, view, true);
        _game.Frames(2);
        _game.Host.Devices.SetTouch(2, stick + new Vector2(0f, 500f), true);
        _game.Host.Devices.SetTouch(3, view + new Vector2(30f, 0f), true);
        _game.Frames(2);
        // The finger is 500 above the stick, yet the move is exactly one unit long: pulling
        // further must not make the player faster.
        Assert.Equal((Vector2.UnitY, true), (inputs.move, inputs.look.X > 0f));
        _game.Host.Devices.SetTouch(3, view, false);
        _game.Seconds(0.5);
        // Lifting finger 3 ends the look, while finger 2 still holds the stick and the player
        // walks on.
        Assert.Equal(Vector2.Zero, inputs.look);
        Assert.True(Vector3.Distance(start, inputs.Transform.Position) > 1f);
        _game.Host.Devices.SetTouch(2, stick, false);
        _game.Frames(2);
        Assert.Equal(Vector2.Zero, inputs.move);

        // The button to strike is there only in combat, so it is looked at before and after
        // entering it.
        Assert.False(hands.fireButton!.IsActiveAndEnabled);
        _game.Service<ICombatModeService>().EnterCombatImmediate();
        _game.Frames(2);
        Assert.True(hands.fireButton.IsActiveAndEnabled);

        _game.Service<ICombatModeService>().ExitCombat();
        // Leaving combat takes a while; the pause button is tapped only once the state is normal
        // again.
        _game.Until(() => _game.Service<ICombatModeService>().GetCurrentCombatState() == CombatModeState.Normal);
        _game.Seconds(0.3);
        Tap(Middle(hands.pauseButton!));
        Assert.True(_game.The<PauseUI>().IsActiveAndEnabled);
        // With the pause open, a touch on the stick must not reach the player.
        Tap(stick);
        Assert.Equal(Vector2.Zero, inputs.move);
    }

    /// <summary>On a computer without keys the controls come by themselves, explain themselves once, and go with the first key.</summary>
    [Fact]
    public void Without_keys_the_first_touch_is_explained_and_the_first_key_ends_it()
    {
        _game.Host.Platform.HasOnlyFingers = true;
        _game.InTheStreet();
        UITutorialController spotlight = _game.Screens.GetTutorialController()!;
        // The explanation is let through before the first tap, as that tap is what sets it off.
        spotlight.IsSilent = false;
        MobileCanvasController hands = _game.The<MobileCanvasController>();
        Assert.True(hands.IsActiveAndEnabled);
        Tap(Middle(hands.jumpButton!));
        Assert.Equal((true, "touch"), (spotlight.IsActive, spotlight.CurrentTutorialId));
        _game.Seconds(0.9);
        // Two taps, each after a wait of 0.9 seconds, take the explanation to its end.
        Tap(new Vector2(960f, 600f));
        _game.Seconds(0.9);
        Tap(new Vector2(960f, 600f));
        _game.Seconds(0.9);
        Assert.False(spotlight.IsActive);
        // A single key is enough to put the controls away and to turn MobileUI off.
        _game.Press(Key.W);
        Assert.Equal((false, false), (hands.IsActiveAndEnabled, _game.Registry.MobileUI));
    }

    /// <summary>A tablet, the same with a keyboard, a notebook without a touch screen, and a pen's tablet.</summary>
    [Theory]
    [InlineData(true, "PROP=2|ABS=260800000000003|KEY=400 0 0 0 0 0", "PROP=0|KEY=10000000000000 0")]
    [InlineData(false, "PROP=2|ABS=260800000000003|KEY=400 0 0 0 0 0", "PROP=0|KEY=402000000 3803078f800d001 feffffdfffefffff fffffffffffffffe")]
    [InlineData(false, "PROP=0|KEY=10000000000000 0", "PROP=5|ABS=2e0800000000003|KEY=e520 10000 0 0 0 0")]
    [InlineData(false, "PROP=2|ABS=1000d000003|KEY=1c03 0 0 0 0 0")]
    public void A_tablet_is_known_by_what_is_connected(bool isAlone, params string[] devices) =>
        Assert.Equal(isAlone, TouchScreen.IsAloneAmong(string.Concat(devices.Select(static device => "N: Name=\"Some device\"\nB: " + device.Replace("|", "\nB: ", StringComparison.Ordinal) + "\n\n"))));

    [Fact]
    public void With_keys_there_is_nothing_to_touch()
    {
        _game.InTheStreet();
        Assert.False(_game.The<MobileCanvasController>().IsActiveAndEnabled);
        // The key is held and not pressed with Press, which lets go of it again before the move
        // could be read.
        _game.Host.Devices.Set(Key.W, true);
        _game.Frames(2);
        Assert.Equal(Vector2.UnitY, _game.The<PlayerInputs>().move);
    }

    /// <summary>
    /// Keeps the finger down for two frames and waits two more after lifting it, so that both are
    /// noticed before the caller goes on. Number 9 is used by no other touch here.
    /// </summary>
    private void Tap(Vector2 point)
    {
        _game.Host.Devices.SetTouch(9, point, true);
        _game.Frames(2);
        _game.Host.Devices.SetTouch(9, point, false);
        _game.Frames(2);
    }

    /// <summary>
    /// The part has to lie on a screen: the cast throws if its transform is not a Rectangle.
    /// </summary>
    private static Vector2 Middle(Engine.Component part) => ((Rectangle)part.Transform).ScreenArea.Center;
}
