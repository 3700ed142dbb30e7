using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The kerb that lies around whatever is meant.</summary>
public sealed class KerbFrame : Graphic
{
    protected override void Draw(Painter painter) => painter.Kerb(Rectangle.Area, Measures.ButtonCorner, Measures.FocusWidth);
}
