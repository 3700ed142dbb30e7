/*
 * Polls raylib for the state of its window and passes it on as calls to the shared Devices object.
 * Connect is meant to run once, when the window is open, since it names the keys and hooks up
 * clipboard and vibration. After that, Read runs after each fetch of window events and hands on
 * pointer, wheel, keys, mouse buttons, text and gamepads in that order. Static tables pair
 * raylib's codes with the game's, and the loops walk them. Presses that began and ended between
 * two reads are replayed as extra changes, and each key or button then settles on its present
 * state.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine.Input;
using Raylib_cs;
using Key = Corvane.Engine.Input.Key;
using MouseButton = Corvane.Engine.Input.MouseButton;

namespace Corvane.Desktop;

/// <summary>Hands the window's keyboard, mouse and gamepads on to the game. Asked several times a frame, so no press is lost.</summary>
internal sealed class WindowDevices(Devices devices) : IDisposable
{
    private const int MostPads = 4;

    private static readonly (KeyboardKey Window, Key Game)[] s_keys = MapKeys();

    /// <summary>
    /// raylib names the face buttons by where they sit, so the lowest one is A. Its first triggers
    /// are the shoulder buttons here; the pulled triggers are axes and are handled in ReadPad.
    /// </summary>
    private static readonly (GamepadButton Window, PadButton Game)[] s_padButtons =
    [
        (GamepadButton.RightFaceDown, PadButton.A), (GamepadButton.RightFaceRight, PadButton.B),
        (GamepadButton.RightFaceLeft, PadButton.X), (GamepadButton.RightFaceUp, PadButton.Y),
        (GamepadButton.LeftFaceUp, PadButton.Up), (GamepadButton.LeftFaceDown, PadButton.Down),
        (GamepadButton.LeftFaceLeft, PadButton.Left), (GamepadButton.LeftFaceRight, PadButton.Right),
        (GamepadButton.LeftTrigger1, PadButton.LeftShoulder), (GamepadButton.RightTrigger1, PadButton.RightShoulder),
        (GamepadButton.LeftThumb, PadButton.LeftStick), (GamepadButton.RightThumb, PadButton.RightStick),
        (GamepadButton.MiddleRight, PadButton.Start), (GamepadButton.MiddleLeft, PadButton.Select), (GamepadButton.Middle, PadButton.Home),
    ];

    private static readonly (Raylib_cs.MouseButton Window, MouseButton Game)[] s_mouseButtons =
    [
        (Raylib_cs.MouseButton.Left, MouseButton.Left), (Raylib_cs.MouseButton.Right, MouseButton.Right),
        (Raylib_cs.MouseButton.Middle, MouseButton.Middle), (Raylib_cs.MouseButton.Side, MouseButton.Side), (Raylib_cs.MouseButton.Extra, MouseButton.Extra),
    ];

    private readonly QuickClicks _quickClicks = new();
    /// <summary>
    /// Set when the window used an Enter press itself, and kept until Enter is found released, so
    /// that a key still held doesn't reach the game on a later read.
    /// </summary>
    private bool _isEnterTaken;

    /// <summary>Lets the game read the clipboard and shake the gamepads.</summary>
    public void Connect()
    {
        // The key names come from GLFW, which answers after raylib has opened its window, so
        // Connect has to come later than that.
        NameKeys();
        devices.Clipboard = Raylib.GetClipboardText_;
        // The handler is added and not removed here; a second call of Connect would shake each
        // gamepad twice per rumble.
        devices.Trembling += rumble =>
        {
            for (int pad = 0; pad < MostPads; pad++)
            {
                if (devices.HasPad(pad))
                {
                    Raylib.SetGamepadVibration(pad, rumble.Strength, rumble.Strength, rumble.Seconds);
                }
            }
        };
    }

    /// <summary>Reads what happened since the last time the window's events were fetched.</summary>
    /// <param name="isEnterTaken">Whether Enter was pressed for the window just now; the game doesn't get it then.</param>
    public void Read(bool isEnterTaken = false)
    {
        // With Enter taken in one read and still held in the next, the old value keeps this true
        // although the parameter is false again. Once the key is up it turns false, and the next
        // press goes to the game.
        _isEnterTaken = (_isEnterTaken || isEnterTaken) && Raylib.IsKeyDown(KeyboardKey.Enter);
        devices.HasFocus = Raylib.IsWindowFocused();
        // The smaller ratio to a 1920 by 1080 picture sets the scale: a window of 1280 by 720
        // gives 0.667. The lower limit keeps the division below from dividing by zero when the
        // window has no size.
        float unit = Math.Max(0.01f, Math.Min(Raylib.GetScreenWidth() / 1920f, Raylib.GetScreenHeight() / 1080f));
        Vector2 pointer = Raylib.GetMousePosition();
        // raylib counts Y from the top, the game from the bottom. In a window of 1280 by 720,
        // (640, 180) becomes (640, 540) and, divided by 0.667, (960, 810).
        devices.Pointer = new Vector2(pointer.X, Raylib.GetScreenHeight() - pointer.Y) / unit;
        Vector2 moved = Raylib.GetMouseDelta();
        if (moved != Vector2.Zero)
        {
            // Y is turned round as for the pointer, but the way stays in window pixels and isn't
            // divided by the unit.
            devices.MoveMouse(moved with { Y = -moved.Y });
        }

        float wheel = Raylib.GetMouseWheelMove();
        if (wheel != 0f)
        {
            devices.TurnWheel(wheel);
        }

        // A key that went down and up while a slow picture was painted only stands in this list, each time it did.
        for (int pressed = Raylib.GetKeyPressed(); pressed > 0; pressed = Raylib.GetKeyPressed())
        {
            foreach ((KeyboardKey window, Key game) in s_keys)
            {
                // The queue holds new presses, so the parameter of this call decides about Enter,
                // not the field that remembers a held one.
                if ((int)window == pressed && !(isEnterTaken && window == KeyboardKey.Enter))
                {
                    // Letting go first makes the following press a change even if the game already
                    // holds the key as down.
                    devices.Set(game, false);
                    devices.Set(game, true);
                }
            }
        }

        foreach ((KeyboardKey window, Key game) in s_keys)
        {
            // Runs after the queue so that the true state has the last word: a key tapped between
            // two reads goes down above and up here.
            devices.Set(game, Raylib.IsKeyDown(window) && !(_isEnterTaken && window == KeyboardKey.Enter));
        }

        _quickClicks.Listen();
        foreach ((Raylib_cs.MouseButton window, MouseButton game) in s_mouseButtons)
        {
            bool isDown = Raylib.IsMouseButtonDown(window);
            devices.Set(game, isDown);
            // Each unseen click becomes a change away from the present state and back. With the
            // button up and one click unseen, the game gets up, down, up; with it down, it gets
            // down, up, down.
            for (int unseen = _quickClicks.Take(window); unseen > 0; unseen--)
            {
                devices.Set(game, !isDown);
                devices.Set(game, isDown);
            }
        }

        for (int letter = Raylib.GetCharPressed(); letter > 0; letter = Raylib.GetCharPressed())
        {
            // A larger code point doesn't fit into one char, and the cast would cut it to another
            // character: U+1F600 would arrive as U+F600.
            if (letter <= char.MaxValue)
            {
                devices.Type((char)letter);
            }
        }

        for (int pad = 0; pad < MostPads; pad++)
        {
            ReadPad(pad);
        }
    }

    public void Dispose() => _quickClicks.Dispose();

    /// <summary>Hints show what stands on the keys of this keyboard, where the window's library can tell.</summary>
    private static unsafe void NameKeys()
    {
        // Without the library or its export the keys keep the names they have.
        if (!NativeLibrary.TryLoad("raylib", typeof(Raylib).Assembly, null, out nint library) || !NativeLibrary.TryGetExport(library, "glfwGetKeyName", out nint found))
        {
            return;
        }

        // The signature must match GLFW's C function, which takes key and scancode and returns
        // UTF-8 text or null. raylib's key numbers are GLFW's, and the scancode is ignored for a
        // known key.
        var nameOf = (delegate* unmanaged<int, int, sbyte*>)found;
        foreach ((KeyboardKey window, Key game) in s_keys)
        {
            // Digits of a keypad have the names of the others, and only what is printed differs from country to country.
            if (game is (>= Key.A and <= Key.Z) or (>= Key.Apostrophe and <= Key.Grave) && nameOf((int)window, 0) is var name && name != null
                && Marshal.PtrToStringUTF8((nint)name) is { Length: > 0 } text)
            {
                Engine.Interface.KeyNames.Rename(game, text.ToUpperInvariant());
            }
        }
    }

    private void ReadPad(int pad)
    {
        bool isThere = Raylib.IsGamepadAvailable(pad);
        devices.SetPad(pad, isThere);
        if (!isThere)
        {
            return;
        }

        foreach ((GamepadButton window, PadButton game) in s_padButtons)
        {
            devices.Set(pad, game, Raylib.IsGamepadButtonDown(pad, window));
        }

        devices.Set(pad, PadAxis.LeftX, Raylib.GetGamepadAxisMovement(pad, GamepadAxis.LeftX));
        // Pushing a stick up gives a negative Y in raylib; the sign is turned so that up is
        // positive for the game.
        devices.Set(pad, PadAxis.LeftY, -Raylib.GetGamepadAxisMovement(pad, GamepadAxis.LeftY));
        devices.Set(pad, PadAxis.RightX, Raylib.GetGamepadAxisMovement(pad, GamepadAxis.RightX));
        devices.Set(pad, PadAxis.RightY, -Raylib.GetGamepadAxisMovement(pad, GamepadAxis.RightY));

        // The window tells triggers from -1 (free) to 1 (pulled).
        devices.Set(pad, PadAxis.LeftTrigger, (Raylib.GetGamepadAxisMovement(pad, GamepadAxis.LeftTrigger) + 1f) / 2f);
        devices.Set(pad, PadAxis.RightTrigger, (Raylib.GetGamepadAxisMovement(pad, GamepadAxis.RightTrigger) + 1f) / 2f);
    }

    private static (KeyboardKey Window, Key Game)[] MapKeys()
    {
        var keys = new List<(KeyboardKey, Key)>();
        // GetValues repeats a number for each name that shares it; Distinct keeps such a key from
        // being entered twice.
        foreach (KeyboardKey key in Enum.GetValues<KeyboardKey>().Distinct())
        {
            // Keys are matched by their names in both enums. One without a namesake is left out
            // silently, so renaming a member of Key can drop it from the table.
            if (Enum.TryParse(key.ToString(), out Key game) && game != Key.None)
            {
                keys.Add((key, game));
            }
        }

        return [.. keys];
    }
}
