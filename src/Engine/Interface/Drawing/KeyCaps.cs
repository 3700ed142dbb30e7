using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Draws keys as caps with a darker foot, gamepad buttons as rings, and the mouse with its button in red.</summary>
public sealed class KeyCaps(Fonts fonts)
{
    /// <summary>Stands for every key while fingers play.</summary>
    public const string Finger = "Finger";

    private static readonly Color s_foot = Color.Parse("BDB6A8");
    private static readonly Color s_dark = Color.Parse("3A404C");

    private readonly Dictionary<(string Name, float Height), TextLayout> _names = [];

    /// <summary>How wide the picture of a key is at a height.</summary>
    public float Width(string key, float height)
    {
        if (key.StartsWith("Mouse", StringComparison.Ordinal))
        {
            return height * 0.72f;
        }

        if (key == Finger)
        {
            return height;
        }

        return MathF.Max(height, Name(Letters(key), height).NaturalWidth + height * 0.56f);
    }

    public void Draw(Painter painter, string key, Vector2 middle, float height)
    {
        float width = Width(key, height);
        var area = new Area(middle.X - width * 0.5f, middle.Y - height * 0.5f, width, height);
        if (key.StartsWith("Mouse", StringComparison.Ordinal))
        {
            DrawMouse(painter, key, area);
            return;
        }

        if (key == Finger)
        {
            painter.Icon(fonts.Icon("hand-pointer"), middle, height * 0.72f, Palette.Paper);
            return;
        }

        bool isPad = key.StartsWith("Pad", StringComparison.Ordinal);
        float foot = height * 0.1f;
        if (isPad)
        {
            painter.Box(area, s_dark, s_dark, new Vector4(height * 0.5f), Palette.Paper, height * 0.07f);
        }
        else
        {
            painter.Box(area, s_foot, height * 0.2f);
            painter.Box(area with { Bottom = area.Bottom + foot, Height = height - foot }, Palette.Sticker, Palette.Paper, new Vector4(height * 0.2f));
        }

        TextLayout name = Name(Letters(key), height);
        Color color = isPad ? PadColor(key) : Palette.Ink;
        painter.Text(name, new Vector2(middle.X - name.NaturalWidth * 0.5f, middle.Y + (isPad ? 0f : foot * 0.5f) + name.Height * 0.5f), color, color);
    }

    private static void DrawMouse(Painter painter, string key, Area area)
    {
        float corner = area.Width * 0.5f;
        painter.Box(area, Palette.Ink, corner);
        Area inside = area.Grow(-area.Height * 0.05f);
        painter.Box(inside, Palette.Paper, Palette.Paper, new Vector4(corner));
        float half = inside.Width * 0.5f;
        float button = inside.Height * 0.42f;
        float round = corner * 0.86f;
        bool isLeft = key.EndsWith("Left", StringComparison.Ordinal);
        bool isRight = key.EndsWith("Right", StringComparison.Ordinal);
        painter.Box(new Area(inside.Left, inside.Top - button, half, button), isLeft ? Palette.Crimson : Palette.Paper, isLeft ? Palette.Crimson : Palette.Paper, new Vector4(round, 0f, 0f, 0f));
        painter.Box(new Area(inside.Left + half, inside.Top - button, half, button), isRight ? Palette.Crimson : Palette.Paper, isRight ? Palette.Crimson : Palette.Paper, new Vector4(0f, round, 0f, 0f));
        float line = MathF.Max(1f, area.Height * 0.045f);
        painter.Box(new Area(inside.Left, inside.Top - button - line * 0.5f, inside.Width, line), Palette.Ink);
        painter.Box(new Area(inside.Center.X - line * 0.5f, inside.Top - button, line, button), Palette.Ink);
        if (!isLeft && !isRight)
        {
            painter.Box(new Area(inside.Center.X - line * 2f, inside.Top - button * 0.85f, line * 4f, button * 0.6f), Palette.Crimson, line * 2f);
        }
    }

    private static Color PadColor(string key) => key switch
    {
        "Pad A" => Palette.Better,
        "Pad B" => Palette.Worse,
        "Pad X" => Palette.Sky,
        "Pad Y" => Palette.Yellow,
        _ => Palette.Paper,
    };

    private static string Letters(string key) => key.StartsWith("Pad ", StringComparison.Ordinal) ? key[4..] : key;

    private TextLayout Name(string letters, float height)
    {
        if (!_names.TryGetValue((letters, height), out TextLayout? name))
        {
            name = new TextLayout();
            name.Set(fonts, null, letters, new TextSettings(TextFace.Bold, height * (letters.Length > 1 ? 0.42f : 0.5f), height, IsPlain: true));
            name.Arrange(name.NaturalWidth, height);
            _names.Add((letters, height), name);
        }

        return name;
    }
}
