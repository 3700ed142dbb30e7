/*
 * Draws one piece of money, chosen by its index in s_kinds, as a round coin or a rectangular note.
 * The drawing itself lies in Print, so that other code can put money at any place, size and angle.
 * Banknote uses its own Print upright at full size, and takes only the centre from its rectangle:
 * the rectangle's size does not scale the money.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A coin or note of the town: each has its colour, its picture and its number.</summary>
public sealed class Banknote : Graphic
{
    private const float Width = 176f, Height = 92f, Coin = 104f;

    private static readonly (string Number, string Picture, Color Color)[] s_kinds =
    [
        ("100", "", Color.Parse("C3C8D1")), ("500", "", Color.Parse("E3B044")),
        ("1000", "egg", Color.Parse("8FA07A")), ("10000", "kite", Color.Parse("8E62A8")), ("50000", "scooter", Color.Parse("3F78B4")),
    ];

    private readonly Print _print = new();

    /// <summary>Which one, from the smallest.</summary>
    public int Kind { get; set; }

    protected override void Draw(Painter painter) => _print.Draw(painter, Interface!, Kind, Rectangle.Area.Center, 1f, 0f);

    /// <summary>Draws money of all kinds anywhere.</summary>
    internal sealed class Print
    {
        /// <summary>
        /// One layout for each kind, at the same index as in s_kinds, so drawing different kinds in
        /// turn does not overwrite another's number.
        /// </summary>
        private readonly TextLayout[] _numbers = [.. s_kinds.Select(static _ => new TextLayout())];

        /// <summary>
        /// The kind must be an index into s_kinds, 0 to 4; anything else throws.
        /// </summary>
        public void Draw(Painter painter, UserInterface screens, int kind, Vector2 middle, float size, float degrees)
        {
            (string number, string picture, Color color) = s_kinds[kind];
            TextLayout text = _numbers[kind];
            text.Set(screens.Fonts, null, number, new TextSettings(TextFace.Lettering, picture.Length == 0 ? 27f : 22f, 34f, IsPlain: true));
            text.Arrange(text.NaturalWidth, 34f);
            // Kept and put back at the end, so that the turn and scale do not carry over to
            // whatever is painted next.
            Matrix3x2 before = painter.Place;
            painter.Turn(degrees, middle, size);
            Color dark = Color.Lerp(color, Color.Black, 0.35f);
            // A kind without a picture is a coin, here 100 and 500; the others become notes.
            if (picture.Length == 0)
            {
                var round = new Area(middle.X - Coin * 0.5f, middle.Y - Coin * 0.5f, Coin, Coin);
                painter.Shadow(round with { Bottom = round.Bottom - 4f }, Coin * 0.5f, 10f, Color.Black.WithAlpha(0.35f));
                painter.Box(round, Color.Lerp(color, Color.White, 0.35f), color, new Vector4(Coin * 0.5f), dark, 4f);
                // The inner ring shrinks by 11 on each side and its radius by the same, 52 to 41,
                // so it stays a circle around the same centre.
                painter.Frame(round.Grow(-11f), dark.WithAlpha(0.5f), 2.5f, Coin * 0.5f - 11f);
                Write(new Vector2(middle.X - text.NaturalWidth * 0.5f, middle.Y + 17f), Palette.Ink);
            }
            else
            {
                var note = new Area(middle.X - Width * 0.5f, middle.Y - Height * 0.5f, Width, Height);
                painter.Shadow(note with { Bottom = note.Bottom - 4f }, 7f, 10f, Color.Black.WithAlpha(0.35f));
                painter.Box(note, Palette.SheetTop, 7f);
                painter.Box(note.Grow(-5f), Color.Lerp(color, Color.White, 0.25f), color, new Vector4(4f));
                painter.Batik(note.Grow(-5f), Color.White.WithAlpha(0.16f), 30f, 4f);
                // A radius of half its side makes this box a disc. The picture of 56 sits 4 inside
                // its 64 on each side; if there is no picture, the disc stays empty.
                painter.Box(new Area(note.Right - 74f, middle.Y - 32f, 64f, 64f), Palette.SheetTop.WithAlpha(0.85f), 32f);
                if (screens.Picture(picture) is { } drawn)
                {
                    painter.Picture(drawn, new Area(note.Right - 70f, middle.Y - 28f, 56f, 56f), Color.White, new Vector4(0f, 0f, 1f, 1f));
                }

                Write(new Vector2(note.Left + 12f, note.Top - 8f), Palette.Sticker);
            }

            painter.Place = before;

            void Write(Vector2 at, Color ink) => painter.Text(text, at, ink, ink);
        }
    }
}
