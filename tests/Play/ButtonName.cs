/*
 * Turns a button's name into one of four kinds (key, mouse button, pad button or pad trigger) and
 * passes its state on to the input devices. Read fills just one of them and leaves Key at None for
 * the other three; Set relies on that when it tests them in turn and falls back to the key.
 */
using Corvane.Engine.Input;

namespace Corvane.Play;

/// <summary>A key or button as scripts write it: E, Space, Esc, MouseLeft, PadA, PadLeftTrigger.</summary>
internal readonly record struct ButtonName(Key Key, MouseButton? Mouse, PadButton? Pad, PadAxis? Trigger = null)
{
    private static readonly Dictionary<string, Key> s_shortNames = new(StringComparer.OrdinalIgnoreCase)
    {
        ["Esc"] = Key.Escape, ["Ctrl"] = Key.LeftControl, ["Shift"] = Key.LeftShift, ["Alt"] = Key.LeftAlt, ["Return"] = Key.Enter,
        ["0"] = Key.Zero, ["1"] = Key.One, ["2"] = Key.Two, ["3"] = Key.Three, ["4"] = Key.Four,
        ["5"] = Key.Five, ["6"] = Key.Six, ["7"] = Key.Seven, ["8"] = Key.Eight, ["9"] = Key.Nine,
    };

    public static ButtonName Read(string name)
    {
        if (name.StartsWith("Mouse", StringComparison.OrdinalIgnoreCase) && Enum.TryParse(name[5..], true, out MouseButton mouse))
        {
            return new ButtonName(Key.None, mouse, null);
        }

        if (name.StartsWith("Pad", StringComparison.OrdinalIgnoreCase) && Enum.TryParse(name[3..], true, out PadButton pad))
        {
            return new ButtonName(Key.None, null, pad);
        }

        // Axes that come before LeftTrigger in the enumeration are refused here and go on to the
        // key lookup, since Set writes only 1 or 0.
        if (name.StartsWith("Pad", StringComparison.OrdinalIgnoreCase) && Enum.TryParse(name[3..], true, out PadAxis trigger) && trigger >= PadAxis.LeftTrigger)
        {
            return new ButtonName(Key.None, null, null, trigger);
        }

        // Enum.TryParse also takes numerals, so the digit test refuses a name like "65", while "5"
        // is found in the short names first. An empty name fails the parse before name[0] is read.
        return s_shortNames.TryGetValue(name, out Key key) || (Enum.TryParse(name, true, out key) && key != Key.None && !char.IsDigit(name[0]))
            ? new ButtonName(key, null, null)
            : throw new FormatException($"there is no key or button '{name}'");
    }

    public void Set(Devices devices, bool isDown)
    {
        if (Mouse is { } mouse)
        {
            devices.Set(mouse, isDown);
        }
        else if (Pad is { } pad)
        {
            devices.SetPad(0, true);
            devices.Set(0, pad, isDown);
        }
        else if (Trigger is { } trigger)
        {
            devices.SetPad(0, true);
            devices.Set(0, trigger, isDown ? 1f : 0f);
        }
        else
        {
            devices.Set(Key, isDown);
        }
    }
}
