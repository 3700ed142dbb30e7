/*
 * Lays each text out once at size 100 and keeps it by its words; Draw scales that layout through
 * the painter's Place, so one layout serves labels of different heights. Forget drops only the
 * fetched wording for what is new, and the next DrawNew asks for it again.
 */
using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Draws small stuck-on labels with a white rim, a little askew.</summary>
public sealed class Stickers(UserInterface user)
{
    private readonly Dictionary<string, TextLayout> _texts = [];
    private string? _new;

    /// <summary>The red one on what is new.</summary>
    public void DrawNew(Painter painter, Vector2 middle) => Draw(painter, _new ??= user.Text("STICKER_NEW", "NEW"), middle, 18f, 8f, Of(Tone.Worse), Of(Tone.Paper));

    internal void Forget() => _new = null;

    /// <summary>A label in capitals of a height, turned by some degrees.</summary>
    public void Draw(Painter painter, string text, Vector2 middle, float capitals, float degrees, Color face, Color letters)
    {
        TextLayout laid = Laid(text);
        // Capitals of 18 give a scale of 0.18: a layout 200 wide takes 36, and with 16.2 of margin
        // the label is 52.2 wide and 31.5 high.
        float scale = capitals / 100f;
        float width = laid.NaturalWidth * scale + capitals * 0.9f;
        float height = capitals * 1.75f;
        Matrix3x2 before = painter.Place;
        painter.Turn(degrees, middle);
        var area = new Area(middle.X - width * 0.5f, middle.Y - height * 0.5f, width, height);
        painter.Shadow(area with { Bottom = area.Bottom - 3f }, 5f, 8f, Color.Black.WithAlpha(0.4f));
        painter.Box(area, Of(Tone.Sticker), 6f);
        painter.Box(area.Grow(-3f), face, 4f);
        // The leftmost matrix acts first: letters shrink, move to their corner, then turn with the
        // label.
        painter.Place = Matrix3x2.CreateScale(scale) * Matrix3x2.CreateTranslation(middle.X - laid.NaturalWidth * scale * 0.5f, middle.Y + laid.Height * scale * 0.5f) * painter.Place;
        painter.Text(laid, Vector2.Zero, letters, letters);
        // Without this, later shapes in the same rectangle would be turned and shrunk too.
        painter.Place = before;
    }

    private static Color Of(Tone tone) => InterfaceStyle.Current.ColorOf(tone);

    private TextLayout Laid(string text)
    {
        if (!_texts.TryGetValue(text, out TextLayout? laid))
        {
            laid = new TextLayout();
            laid.Set(user.Fonts, null, text, new TextSettings(TextFace.Lettering, 100f, 130f, IsPlain: true));
            laid.Arrange(laid.NaturalWidth, 130f);
            _texts.Add(text, laid);
        }

        return laid;
    }
}
