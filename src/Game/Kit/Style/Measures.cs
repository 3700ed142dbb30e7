/*
 * Holds the fixed sizes and times that plates, focus rings and texts share, so that they fit each
 * other. Text picks a face and a size for each TextStyle and passes them to Type or Lettering,
 * which work out the line height from the size. Nothing here keeps state, so the methods can be
 * called in any order.
 */
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

/// <summary>The sizes of texts and parts, in interface units, and the times of their movements in seconds.</summary>
public static class Measures
{
    public const float LineHeight = 1.42f;
    public const float LetteringLineHeight = 1.3f;

    public const float Gap = 16f;
    public const float Padding = 34f;

    public const float SheetCorner = 7f;
    public const float ButtonCorner = 11f;
    public const float BoardCorner = 14f;

    /// <summary>How deep the block under a button is, and how far its thin line lies inside.</summary>
    public const float Block = 7f;
    public const float InnerLine = 6f;

    /// <summary>
    /// The ring starts 11 units outside the control and is 7.5 wide, so GameStyle reports a reach
    /// of 18.5.
    /// </summary>
    public const float FocusGap = 11f;
    public const float FocusWidth = 7.5f;

    public const float HoverLift = 2f;
    public const float HoverLight = 0.14f;

    /// <summary>
    /// PaintedPlate divides the time since a press by these two, so neither may be zero.
    /// </summary>
    public const float PressDown = 0.05f;
    public const float PressBack = 0.11f;

    /// <summary>
    /// Speech swaps its computed line height of 48.28 for 54. A style not listed gets the medium
    /// face at 27, with a line of 38.34.
    /// </summary>
    public static TextSettings Text(TextStyle style) => style switch
    {
        TextStyle.Small => Type(TextFace.Medium, 21f),
        TextStyle.Note => Type(TextFace.Medium, 24f),
        TextStyle.Large => Type(TextFace.Medium, 30f),
        TextStyle.Speech => Type(TextFace.Medium, 34f) with { LineHeight = 54f },
        TextStyle.SmallName => Type(TextFace.SemiBold, 24f),
        TextStyle.Name => Type(TextFace.SemiBold, 27f),
        TextStyle.LargeName => Type(TextFace.SemiBold, 30f),
        TextStyle.SmallNumber => Type(TextFace.Bold, 21f),
        TextStyle.Number => Type(TextFace.Bold, 27f),
        TextStyle.LargeNumber => Type(TextFace.Bold, 40f),
        TextStyle.SmallHeading => Lettering(26f),
        TextStyle.Thing => Lettering(34f),
        TextStyle.Heading => Lettering(46f),
        TextStyle.Place => Lettering(60f),
        TextStyle.Person => Lettering(75f),
        TextStyle.Banner => Lettering(100f),
        TextStyle.Title => Lettering(160f),
        _ => Type(TextFace.Medium, 27f),
    };

    public static TextSettings Type(TextFace face, float size) => new(face, size, size * LineHeight);

    public static TextSettings Lettering(float capitals) => new(TextFace.Lettering, capitals, capitals * LetteringLineHeight);
}
