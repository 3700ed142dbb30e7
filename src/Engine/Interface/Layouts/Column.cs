/*
 * Stacks children downwards, so their heights add up while the widest one sets the width.
 */
namespace Corvane.Engine.Interface;

/// <summary>One below the other, from the top.</summary>
public sealed class Column : LineLayout
{
    public override float ContentWidth => Widest(true) + Padding.Across;

    public override float ContentHeight(float width) => Along(false) + Padding.Upright;

    internal override void ArrangeAcross(Rectangle own) =>
        LayBeside(true, Padding.Left, own.Width - Padding.Across, Align.Share().X);

    /// <summary>
    /// Share counts from the bottom but LayAlong from the top, hence the reversal: Pin.Top gives 0.
    /// </summary>
    internal override void ArrangeUpright(Rectangle own) =>
        LayAlong(false, Padding.Top, own.Height - Padding.Upright, 1f - Align.Share().Y);
}
