using System.Numerics;
using Corvane.Engine.Interface;
using Corvane.Engine;

namespace Corvane.Game.Kit.Style;

/// <summary>A head on a disc in a colour. It rises above the rim and is cut round only below.</summary>
public sealed class Portrait : Graphic
{
    private const float Rise = 1.26f;

    private string _person = "";
    private Picture? _picture;

    /// <summary>Whose portrait it is: the id of a person.</summary>
    public string Person
    {
        get => _person;
        set
        {
            _person = value;
            _picture = value.Length > 0 ? Interface?.Picture("portrait-" + value) : null;
        }
    }

    public Color Backing { get; set; } = Palette.Crimson;

    /// <summary>How grey he is: knocked out, or not known yet.</summary>
    public float Grey { get; set; }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float size = MathF.Min(area.Width, area.Height);
        var disc = new Area(area.Center.X - size * 0.5f, area.Center.Y - size * 0.5f, size, size);
        float rim = size * 0.05f;
        painter.Shadow(disc with { Bottom = disc.Bottom - 4f }, size * 0.5f, 16f, Color.Black.WithAlpha(0.4f));
        painter.Box(disc, Palette.Sticker, size * 0.5f);
        Area inside = disc.Grow(-rim);
        Color ground = Grey > 0f ? Color.Lerp(Backing, Palette.Off, Grey) : Backing;
        painter.Box(inside, Color.Lerp(ground, Color.White, 0.72f), inside.Width * 0.5f);
        painter.Dots(inside, ground, size * 0.085f, new Vector2(0f, 0.7f), inside.Width * 0.5f, 0.18f);
        if (_picture == null)
        {
            return;
        }

        float height = inside.Height * Rise;
        float side = (height - inside.Width) * 0.5f;
        ref Shape shape = ref painter.Picture(_picture, new Area(inside.Left, inside.Bottom, inside.Width, height), Color,
            new Vector4(side / height, 0f, inside.Width / height, 1f), 0f, Grey);
        float round = inside.Width * 0.5f;
        shape.Corners = new Vector4(0f, 0f, round, round);
    }
}
