/*
 * Holds the shared colours as static fields, each parsed once from its hex string when the type is
 * initialised, and maps a Tone to one of them. Drawing code such as Surface and Portrait reads the
 * fields directly, while code that carries only a Tone goes through Of. Several places share a
 * field, so a new value here recolours all of them.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

/// <summary>The colours of every screen. No screen names a colour of its own.</summary>
public static class Palette
{
    public static readonly Color Ink = Color.Parse("15181F");
    public static readonly Color BoardTop = Color.Parse("1B1F29");
    public static readonly Color BoardBottom = Color.Parse("12141A");
    public static readonly Color Row = Color.Parse("262C37");
    public static readonly Color Slot = Color.Parse("2B313D");
    public static readonly Color Paper = Color.Parse("F4F1EA");
    public static readonly Color Mute = Color.Parse("B9B4A8");
    public static readonly Color Faint = Color.Parse("7C7F88");
    public static readonly Color SheetTop = Color.Parse("FAF2DF");
    public static readonly Color SheetBottom = Color.Parse("F0E3C6");
    public static readonly Color Brown = Color.Parse("5A4A3C");
    public static readonly Color LightBrown = Color.Parse("6B5B4B");
    public static readonly Color Crimson = Color.Parse("C8323C");
    public static readonly Color CrimsonBlock = Color.Parse("7E1B2B");
    public static readonly Color Yellow = Color.Parse("F6C344");
    public static readonly Color YellowBlock = Color.Parse("B07A14");
    public static readonly Color Warning = Color.Parse("F0B429");
    public static readonly Color Better = Color.Parse("5FBF7A");
    /// <summary>
    /// Darker than Better, 196B36 against 5FBF7A, to stand out on the pale sheet colours;
    /// WorseOnSheet is to Worse as this is to Better.
    /// </summary>
    public static readonly Color BetterOnSheet = Color.Parse("196B36");
    public static readonly Color Worse = Color.Parse("E8473F");
    public static readonly Color WorseOnSheet = Color.Parse("B3242F");
    public static readonly Color Teal = Color.Parse("2FA8B5");
    public static readonly Color Sky = Color.Parse("7CCBD3");
    public static readonly Color Sticker = Color.Parse("FFFDF6");
    public static readonly Color Off = Color.Parse("474D5A");
    public static readonly Color OffBlock = Color.Parse("363B46");

    /// <summary>
    /// A tone without an arm falls to Paper, so a newly added one shows as Paper until it gets its
    /// own. KeySide and PadButton have no field and are parsed again at each call.
    /// </summary>
    public static Color Of(Tone tone) => tone switch
    {
        Tone.Mute => Mute,
        Tone.Faint => Faint,
        Tone.Ink => Ink,
        Tone.Brown => Brown,
        Tone.LightBrown => LightBrown,
        Tone.Yellow => Yellow,
        Tone.Crimson => Crimson,
        Tone.Sky => Sky,
        Tone.Warning => Warning,
        Tone.Better => Better,
        Tone.BetterOnSheet => BetterOnSheet,
        Tone.Worse => Worse,
        Tone.WorseOnSheet => WorseOnSheet,
        Tone.Sticker => Sticker,
        Tone.KeySide => Color.Parse("BDB6A8"),
        Tone.PadButton => Color.Parse("3A404C"),
        _ => Paper,
    };
}
