using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Puts shapes into the draw list, in the space of the rectangle that is drawn just now.</summary>
public sealed class Painter
{
    private int _clip = -1;

    public DrawList List { get; } = new();

    /// <summary>From the current rectangle to its canvas.</summary>
    public Matrix3x2 Place { get; set; } = Matrix3x2.Identity;

    /// <summary>How visible the current branch is.</summary>
    public float Alpha { get; set; } = 1f;

    /// <summary>Seconds that also go on in a pause, for what moves by itself.</summary>
    public float Time { get; set; }

    public void Box(Area area, Color color, float corner = 0f) => Box(area, color, color, new Vector4(corner));

    public ref Shape Box(Area area, Color top, Color bottom, Vector4 corners, Color line = default, float lineWidth = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Box, area, top, bottom);
        shape.Corners = corners;
        shape.Line = Pack(line);
        shape.LineWidth = lineWidth;
        return ref shape;
    }

    /// <summary>Only a line along the inside of the border.</summary>
    public void Frame(Area area, Color line, float width, float corner) =>
        Box(area, line.WithAlpha(0f), line.WithAlpha(0f), new Vector4(corner), line, width);

    /// <summary>A gradient from left to right.</summary>
    public void Across(Area area, Color left, Color right) => Add(ShapeKind.Box, area, left, right).IsAcross = true;

    public void Shadow(Area area, float corner, float blur, Color color)
    {
        ref Shape shape = ref Add(ShapeKind.Shadow, area, color, color);
        shape.Corners = new Vector4(corner);
        shape.First = new Vector4(blur, 0f, 0f, 0f);
    }

    /// <summary>A picture, or the part of it that <paramref name="part"/> names in shares from its upper left corner.</summary>
    public ref Shape Picture(Picture picture, Area area, Color tint, Vector4 part, float corner = 0f, float grey = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Picture, area, tint, tint);
        shape.Corners = new Vector4(corner);
        shape.First = part;
        shape.Second = new Vector4(grey, 0f, 0f, 0f);
        shape.Reference = List.Pictures.Count;
        List.Pictures.Add(picture);
        return ref shape;
    }

    /// <summary>A text that was laid out before, its upper left corner at <paramref name="at"/>.</summary>
    public ref Shape Text(TextLayout text, Vector2 at, Color top, Color bottom, int visible = int.MaxValue)
    {
        ref Shape shape = ref Add(ShapeKind.Text, new Area(at.X, at.Y, text.Width, text.Height), top, bottom);
        shape.Second = new Vector4(Math.Min(visible, text.LetterCount), 0f, 0f, 0f);
        shape.Reference = List.Texts.Count;
        List.Texts.Add(text);
        return ref shape;
    }

    /// <summary>An icon around its middle.</summary>
    public void Icon(int glyph, Vector2 middle, float size, Color color)
    {
        if (glyph > 0)
        {
            ref Shape shape = ref Add(ShapeKind.Glyph, new Area(middle.X - size * 0.5f, middle.Y - size * 0.5f, size, size), color, color);
            shape.Reference = glyph;
            shape.First = new Vector4((int)TextFace.Icons, size, 0f, 0f);
        }
    }

    /// <summary>A drawn sign, such as an arrow or a mark, in colours from top to bottom.</summary>
    public ref Shape Sign(int sign, Vector2 middle, float size, Color top, Color bottom)
    {
        ref Shape shape = ref Add(ShapeKind.Glyph, new Area(middle.X - size * 0.5f, middle.Y - size * 0.5f, size, size), top, bottom);
        shape.Reference = sign;
        shape.First = new Vector4((int)TextFace.Signs, size, 0f, 0f);
        return ref shape;
    }

    /// <summary>A stroke of paint. Up to <paramref name="whole"/>, a share of its length, no hair shows: there stand words.</summary>
    public void Brush(Area area, Color color, float dryness, float seed = 1f, float painted = 1f, float drips = 0f, float whole = 0f)
    {
        if (painted > 0f)
        {
            ref Shape shape = ref Add(ShapeKind.Brush, area, color, color);
            shape.First = new Vector4(dryness, seed, painted, drips);
            shape.Second.X = whole;
        }
    }

    /// <summary>The kerb's white stones on black along a border; they wander with time.</summary>
    public ref Shape Kerb(Area area, float corner, float width, float stones = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Kerb, area, Color.White, Color.White);
        shape.Corners = new Vector4(corner);
        shape.First = new Vector4(width, stones, Time, 0f);
        return ref shape;
    }

    /// <summary>A part of a ring, beginning at the top and running with the clock; all in turns.</summary>
    public void Ring(Vector2 center, float radius, float width, float from, float length, Color color)
    {
        if (length > 0f)
        {
            Add(ShapeKind.Ring, new Area(center.X - radius, center.Y - radius, radius * 2f, radius * 2f), color, color)
                .First = new Vector4(from, MathF.Min(length, 1f), width, 0f);
        }
    }

    /// <summary>Printed dots on nothing, growing along a direction.</summary>
    public void Dots(Area area, Color color, float grid, Vector2 growth, float corner = 0f, float from = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Dots, area, color, color);
        shape.Corners = new Vector4(corner);
        shape.First = new Vector4(grid, from, growth.X, growth.Y);
    }

    public void Batik(Area area, Color color, float size, float corner = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Batik, area, color, color);
        shape.Corners = new Vector4(corner);
        shape.First = new Vector4(size, 0f, 0f, 0f);
    }

    public void Paper(Area area, Color top, Color bottom, float corner, float ruled = 0f, float margin = 0f, float torn = 1f, float teeth = 0f)
    {
        ref Shape shape = ref Add(ShapeKind.Paper, area, top, bottom);
        shape.Corners = new Vector4(corner);
        shape.First = new Vector4(ruled, margin, torn, teeth);
    }

    /// <summary>The game's last picture over the whole area, darkened by a colour.</summary>
    public void Backdrop(Area area, Color over) => Add(ShapeKind.Backdrop, area, over, over);

    /// <summary>The game's picture as it was when one with this number was first seen.</summary>
    public void Held(Area area, int number) => Add(ShapeKind.Held, area, Color.White, Color.White).Reference = number;

    /// <summary>Free triangles: three points each.</summary>
    public void Triangles(ReadOnlySpan<Point> points)
    {
        ref Shape shape = ref Add(ShapeKind.Triangles, default, Color.White, Color.White);
        shape.Reference = List.Points.Count;
        shape.Count = points.Length;
        foreach (Point point in points)
        {
            List.Points.Add(point);
        }
    }

    /// <summary>Leans everything that follows in this rectangle by shares of its height, until the next one.</summary>
    public void Lean(float share, float around)
    {
        Place = new Matrix3x2(1f, 0f, share, 1f, -share * around, 0f) * Place;
    }

    /// <summary>Turns and scales everything that follows in this rectangle around a point.</summary>
    public void Turn(float degrees, Vector2 around, float scale = 1f)
    {
        Place = Matrix3x2.CreateScale(scale, around) * Matrix3x2.CreateRotation(degrees * Maths.DegreesToRadians, around) * Place;
    }

    public void Move(float right, float up) => Place = Matrix3x2.CreateTranslation(right, up) * Place;

    public int EnterClip(Area onCanvas, float corner)
    {
        int before = _clip;
        if (before >= 0)
        {
            ClipArea outer = List.Clips[before];
            corner = corner > 0f ? corner : outer.Corner;
            onCanvas = onCanvas.Common(outer.Area);
        }

        _clip = List.Clips.Count;
        List.Clips.Add(new ClipArea(onCanvas, corner));
        return before;
    }

    public void LeaveClip(int before) => _clip = before;

    private ref Shape Add(ShapeKind kind, Area area, Color top, Color bottom)
    {
        ref Shape shape = ref List.Add();
        shape.Kind = kind;
        shape.Place = Place;
        shape.Area = area;
        shape.Top = Pack(top);
        shape.Bottom = Pack(bottom);
        shape.Clip = _clip;
        return ref shape;
    }

    /// <summary>A colour as shapes keep it, as visible as the current branch.</summary>
    public uint Pack(Color color) => color.WithAlpha(color.A * Alpha).Packed;
}
