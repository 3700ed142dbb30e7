using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A printed area whose dots grow in one direction: suns, stickers, the ground of a poster.</summary>
public sealed class Halftone : Graphic
{
    public Halftone() => Color = Palette.Yellow;

    public Color Lower { get; set; } = Color.Parse("F2A33A");

    public Color DotColor { get; set; } = Color.Parse("E8733A");

    public float Grid { get; set; } = 34f;

    /// <summary>How much the dots grow from left to right and from top to bottom.</summary>
    public Vector2 Growth { get; set; } = new(0f, 0.8f);

    /// <summary>How large they are where the growth begins.</summary>
    public float From { get; set; }

    /// <summary>Radius of the corners; a large one makes a disc.</summary>
    public float Corner { get; set; } = 10000f;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float corner = MathF.Min(Corner, MathF.Min(area.Width, area.Height) * 0.5f);
        if (Color.A > 0f)
        {
            painter.Box(area, Color, Lower.WithAlpha(Lower.A * Color.A), new Vector4(corner));
        }

        painter.Dots(area, DotColor, Grid, Growth, corner, From);
    }
}
