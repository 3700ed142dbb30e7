using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

/// <summary>The game's look: colours from the palette, sizes from the measures, controls like painted boards.</summary>
public sealed class GameStyle : InterfaceStyle
{
    public override float FocusReach => Measures.FocusGap + Measures.FocusWidth;

    public override float Corner => Measures.ButtonCorner;

    public override TextSettings TextOf(TextStyle style) => Measures.Text(style);

    public override Color ColorOf(Tone tone) => Palette.Of(tone);

    public override PlateFace FaceOf(Plate plate) => new PaintedPlate(plate);

    public override void DrawFocus(Painter painter, Area area, float corner) =>
        painter.Kerb(area.Grow(Measures.FocusGap), corner + Measures.FocusGap, Measures.FocusWidth);
}
