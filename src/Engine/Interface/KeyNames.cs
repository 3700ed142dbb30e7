/*
 * Turns keys, mouse buttons, pad buttons and triggers into short labels. One table, filled once,
 * holds them: Of reads it, Rename replaces a key's entry, and Directions makes a single label for
 * a set of keys. While the table is filled, later steps overwrite the plain enum names set first,
 * so their order matters.
 */
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

/// <summary>What stands on keys and buttons.</summary>
public static class KeyNames
{
    /// <summary>
    /// Boxed enum values are equal only if their types match too, so a Key and a MouseButton with
    /// the same number keep separate entries.
    /// </summary>
    private static readonly Dictionary<object, string> s_names = MakeNames();

    public static string Of(object button) => s_names.GetValueOrDefault(button, "?");

    /// <summary>Keyboards of other countries have other letters in the same place.</summary>
    public static void Rename(Key key, string name) => s_names[key] = name;

    /// <summary>
    /// Needs at least one key. The first alone picks a fixed label, which Rename doesn't change;
    /// otherwise the current names of up to four keys are joined.
    /// </summary>
    public static string Directions(Key[] keys) => keys[0] switch
    {
        Key.Up => "↑ ↓ ← →",
        Key.PageUp => "Page ↑↓",
        _ => string.Join(' ', keys.Take(4).Select(static key => Of(key))),
    };

    private static Dictionary<object, string> MakeNames()
    {
        var names = new Dictionary<object, string>();
        foreach (Key key in Enum.GetValues<Key>())
        {
            names[key] = key.ToString();
        }

        for (int i = 0; i <= 9; i++)
        {
            // Counts on the digits following one another in Key: i = 3 names both Zero + 3 and Kp0
            // + 3 "3".
            names[Key.Zero + i] = names[Key.Kp0 + i] = i.ToString();
        }

        foreach ((Key key, string name) in new[]
        {
            (Key.Escape, "Esc"), (Key.LeftShift, "Shift"), (Key.RightShift, "Shift"), (Key.LeftControl, "Ctrl"), (Key.RightControl, "Ctrl"),
            (Key.LeftAlt, "Alt"), (Key.RightAlt, "Alt"), (Key.Up, "↑"), (Key.Down, "↓"), (Key.Left, "←"), (Key.Right, "→"),
            (Key.PageUp, "Page up"), (Key.PageDown, "Page down"), (Key.KpEnter, "Enter"), (Key.Minus, "-"), (Key.Equal, "="), (Key.Comma, ","),
            (Key.Period, "."), (Key.Slash, "/"), (Key.Semicolon, ";"), (Key.Apostrophe, "'"), (Key.LeftBracket, "["), (Key.RightBracket, "]"),
        })
        {
            names[key] = name;
        }

        foreach (MouseButton button in Enum.GetValues<MouseButton>())
        {
            names[button] = "Mouse " + button;
        }

        foreach (PadButton button in Enum.GetValues<PadButton>())
        {
            // The switch binds tighter than the plus, so PadButton.Up becomes "Pad ↑".
            names[button] = "Pad " + button switch
            {
                PadButton.Up => "↑",
                PadButton.Down => "↓",
                PadButton.Left => "←",
                PadButton.Right => "→",
                PadButton.LeftShoulder => "LB",
                PadButton.RightShoulder => "RB",
                PadButton.LeftStick => "LS",
                PadButton.RightStick => "RS",
                _ => button.ToString(),
            };
        }

        names[PadAxis.LeftTrigger] = "Pad LT";
        names[PadAxis.RightTrigger] = "Pad RT";
        return names;
    }
}
