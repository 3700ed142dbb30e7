using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>A picture on a rectangle; without one, the rectangle in its colour.</summary>
public sealed class Image : Graphic
{
    public Image() => TakesClicks = true;

    public Picture? Picture { get; set; }

    /// <summary>The name of a drawn picture; one that is not there is shown to makers.</summary>
    public string PictureName
    {
        get => Picture?.Name ?? "";
        set => Picture = Interface?.Picture(value);
    }

    /// <summary>Whether nothing is seen, instead of a plain rectangle, until it has a picture.</summary>
    public bool NeedsPicture { get; set; }

    public ImageFill Fill { get; set; }

    /// <summary>How much is filled, 0 to 1.</summary>
    public float Filled { get; set; } = 1f;

    public bool KeepsAspect { get; set; }

    public float Corner { get; set; }

    /// <summary>How grey it is, 0 to 1.</summary>
    public float Grey { get; set; }

    public float Outline { get; set; }

    public Color OutlineColor { get; set; } = InterfaceStyle.Current.ColorOf(Tone.Ink);

    /// <summary>Which part of the picture is shown: left, top, width, height in shares. Beyond the border its edge goes on.</summary>
    public Vector4 Part { get; set; } = new(0f, 0f, 1f, 1f);

    protected internal override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        if ((Color.A <= 0f && Outline <= 0f) || (NeedsPicture && Picture == null))
        {
            return;
        }

        Vector4 part = Part;
        if (Picture != null && KeepsAspect)
        {
            float scale = MathF.Min(area.Width / Picture.Width, area.Height / Picture.Height);
            var size = new Vector2(Picture.Width, Picture.Height) * scale;
            area = new Area(area.Center.X - size.X * 0.5f, area.Center.Y - size.Y * 0.5f, size.X, size.Y);
        }

        if (Outline > 0f)
        {
            painter.Box(area.Grow(Outline), OutlineColor, Corner > 0f ? Corner + Outline : 0f);
        }

        if (Fill == ImageFill.FromLeft)
        {
            float filled = Maths.Clamp01(Filled);
            area = area with { Width = area.Width * filled };
            part.Z *= filled;
        }

        if (area.Width <= 0f || area.Height <= 0f)
        {
            return;
        }

        if (Picture == null && Fill != ImageFill.Radial)
        {
            painter.Box(area, Color, Corner);
            return;
        }

        ref Shape shape = ref painter.Picture(Picture ?? Picture.Blank, area, Color, part, Corner, Grey);
        shape.Second.Y = Fill == ImageFill.Radial ? 1f - Maths.Clamp01(Filled) : 0f;
    }
}
