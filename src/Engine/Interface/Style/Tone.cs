namespace Corvane.Engine.Interface;

/// <summary>What a text's colour says. Paper, mute, yellow and sky are for dark ground; ink and the browns for sheets.</summary>
public enum Tone
{
    Paper,
    Mute,
    Faint,
    Ink,
    Brown,
    LightBrown,
    Yellow,
    Crimson,
    Sky,
    Warning,
    Better,
    BetterOnSheet,
    Worse,
    WorseOnSheet,
    Sticker,
    KeySide,
    PadButton,
    /// <summary>What the control it stands on wants in its state.</summary>
    OnPlate,
    OnPlateSecond,
}
