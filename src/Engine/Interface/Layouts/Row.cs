/*
 * Sets children side by side, so their widths add up while the tallest one sets the height.
 */
namespace Corvane.Engine.Interface;

/// <summary>Side by side, from the left.</summary>
public sealed class Row : LineLayout
{
    public override float ContentWidth => Along(true) + Padding.Across;

    public override float ContentHeight(float width) => Widest(false) + Padding.Upright;

    internal override void ArrangeAcross(Rectangle own) =>
        LayAlong(true, Padding.Left, own.Width - Padding.Across, Align.Share().X);

    /// <summary>
    /// LayBeside passes on places counted from the bottom, as Share does, so nothing is reversed.
    /// </summary>
    internal override void ArrangeUpright(Rectangle own) =>
        LayBeside(false, Padding.Bottom, own.Height - Padding.Upright, Align.Share().Y);
}
