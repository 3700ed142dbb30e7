/*
 * Turns the name of a key into shapes: its beginning, or the whole word for a finger, decides
 * between mouse, hand, ring and cap. Draw takes the size from Width and centres the area on the
 * given middle, so a caller that lays out a row with Width gets the same size that is drawn.
 * Lettering for both comes from one cache of laid out names, from which nothing is removed;
 * colours are looked up at each draw and are not part of it.
 */
using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Draws keys as caps with a darker foot, gamepad buttons as rings, and the mouse with its button in red.</summary>
public sealed class KeyCaps(Fonts fonts)
{
    /// <summary>Stands for every key while fingers play.</summary>
    public const string Finger = "Finger";

    /// <summary>
    /// Height belongs to the key because letter size and line height are fixed when a name is laid
    /// out.
    /// </summary>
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

        // At height 50 a name 30 wide gives 30 + 28 = 58, while one 10 wide gives 38 and so falls
        // back to a square of 50.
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
            painter.Icon(fonts.Icon("hand-pointer"), middle, height * 0.72f, Of(Tone.Paper));
            return;
        }

        bool isPad = key.StartsWith("Pad", StringComparison.Ordinal);
        float foot = height * 0.1f;
        if (isPad)
        {
            // A radius of half the height makes a ring where the width equals the height, and a
            // capsule where a longer name widens it.
            painter.Box(area, Of(Tone.PadButton), Of(Tone.PadButton), new Vector4(height * 0.5f), Of(Tone.Paper), height * 0.07f);
        }
        else
        {
            painter.Box(area, Of(Tone.KeySide), height * 0.2f);
            // The face starts one foot higher and is one foot shorter, so both boxes share their
            // top edge and the darker side shows only below: at height 50 a foot of 5 and a face
            // of 45.
            painter.Box(area with { Bottom = area.Bottom + foot, Height = height - foot }, Of(Tone.Sticker), Of(Tone.Paper), new Vector4(height * 0.2f));
        }

        TextLayout name = Name(Letters(key), height);
        Color color = isPad ? PadColor(key) : Of(Tone.Ink);
        // Text hangs from its upper left corner and y grows upwards, hence the added half height.
        // Half a foot more puts the letters in the middle of the raised face.
        painter.Text(name, new Vector2(middle.X - name.NaturalWidth * 0.5f, middle.Y + (isPad ? 0f : foot * 0.5f) + name.Height * 0.5f), color, color);
    }

    private static void DrawMouse(Painter painter, string key, Area area)
    {
        float corner = area.Width * 0.5f;
        painter.Box(area, Of(Tone.Ink), corner);
        Area inside = area.Grow(-area.Height * 0.05f);
        painter.Box(inside, Of(Tone.Paper), Of(Tone.Paper), new Vector4(corner));
        float half = inside.Width * 0.5f;
        float button = inside.Height * 0.42f;
        float round = corner * 0.86f;
        bool isLeft = key.EndsWith("Left", StringComparison.Ordinal);
        bool isRight = key.EndsWith("Right", StringComparison.Ordinal);
        // Only the outer upper corner is round, as the other three meet the second button or the
        // body.
        painter.Box(new Area(inside.Left, inside.Top - button, half, button), isLeft ? Of(Tone.Crimson) : Of(Tone.Paper), isLeft ? Of(Tone.Crimson) : Of(Tone.Paper), new Vector4(round, 0f, 0f, 0f));
        painter.Box(new Area(inside.Left + half, inside.Top - button, half, button), isRight ? Of(Tone.Crimson) : Of(Tone.Paper), isRight ? Of(Tone.Crimson) : Of(Tone.Paper), new Vector4(0f, round, 0f, 0f));
        float line = MathF.Max(1f, area.Height * 0.045f);
        // The lines follow the buttons because later shapes cover earlier ones.
        painter.Box(new Area(inside.Left, inside.Top - button - line * 0.5f, inside.Width, line), Of(Tone.Ink));
        painter.Box(new Area(inside.Center.X - line * 0.5f, inside.Top - button, line, button), Of(Tone.Ink));
        // A name that ends with neither side gets a red mark across the dividing line instead of a
        // red button.
        if (!isLeft && !isRight)
        {
            painter.Box(new Area(inside.Center.X - line * 2f, inside.Top - button * 0.85f, line * 4f, button * 0.6f), Of(Tone.Crimson), line * 2f);
        }
    }

    private static Color PadColor(string key) => key switch
    {
        "Pad A" => Of(Tone.Better),
        "Pad B" => Of(Tone.Worse),
        "Pad X" => Of(Tone.Sky),
        "Pad Y" => Of(Tone.Yellow),
        _ => Of(Tone.Paper),
    };

    private static string Letters(string key) => key.StartsWith("Pad ", StringComparison.Ordinal) ? key[4..] : key;

    private static Color Of(Tone tone) => InterfaceStyle.Current.ColorOf(tone);

    private TextLayout Name(string letters, float height)
    {
        if (!_names.TryGetValue((letters, height), out TextLayout? name))
        {
            name = new TextLayout();
            // At height 50 a single letter has size 25 and a longer name 21.
            name.Set(fonts, null, letters, new TextSettings(TextFace.Bold, height * (letters.Length > 1 ? 0.42f : 0.5f), height, IsPlain: true));
            name.Arrange(name.NaturalWidth, height);
            _names.Add((letters, height), name);
        }

        return name;
    }
}
