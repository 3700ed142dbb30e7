/*
 * Paints one sign into its cell of a canvas: the ground first, then the ornaments and lettering of
 * its layout, and the weather over everything. Paint sets sizes as shares of the cell's height and
 * width, apart from a few fixed pixel measures. Its local functions Name and Small do the
 * lettering: Name goes through SignLettering in the sign's own hand, while Small writes the small
 * line directly in the plain font.
 */
using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>Paints shop signs in six layouts, as the sign writers of a small town do.</summary>
public sealed class SignPainter(TrueTypeFont bold, TrueTypeFont plain)
{
    public void Paint(Canvas canvas, SheetCell cell, Sign sign)
    {
        float x = cell.X, y = cell.Y, w = cell.Width, h = cell.Height;
        Color ground = sign.Ground, letters = sign.Letters, dark = ground * 0.72f;
        canvas.Rectangle(x, y, w, h, ground);
        string name = sign.Layout is "stripes" or "band" or "cross" ? sign.Name.ToUpperInvariant() : sign.Name;
        bool small = sign.Line.Length > 0;
        // Without a small line the name moves down and grows, from 0.58 to 0.66 of the height, to
        // fill the room. The layouts band and lines set their own numbers and ignore this.
        float middle = x + w / 2f, baseline = small ? y + h * 0.60f : y + h * 0.68f, size = small ? h * 0.58f : h * 0.66f;
        switch (sign.Layout)
        {
            case "band":
                canvas.Rectangle(x, y + h * 0.78f, w, h * 0.22f, dark);
                // Drawn after the dark band because it reaches down to 0.785 and so covers the
                // band's upper edge at 0.78.
                canvas.Rectangle(x, y + h * 0.76f, w, h * 0.025f, letters);
                Name(name, middle, y + h * 0.62f, h * 0.64f, w * 0.92f, 0.5f, 3f);
                Small(middle, y + h * 0.945f, h * 0.17f, letters, 0.5f);
                break;
            case "frame":
                canvas.RoundRectangle(x + 9f, y + 9f, w - 18f, h - 18f, 14f, letters);
                // Set in 4 pixels further than the shape before it, so that only a rim of that
                // width stays in the letters' colour.
                canvas.RoundRectangle(x + 13f, y + 13f, w - 26f, h - 26f, 11f, ground);
                Name(name, middle, baseline, size, w * 0.84f, 0.5f, 1.6f);
                Small(middle, y + h * 0.84f, h * 0.16f, letters, 0.5f);
                break;
            case "round":
            {
                float r = h * 0.38f, cx = x + h * 0.56f, cy = y + h / 2f;
                canvas.Rectangle(x, y, h * 1.12f, h, letters);
                canvas.Disc(cx, cy, r, ground);
                canvas.Disc(cx, cy, r * 0.84f, letters);
                // Each smaller disc covers the middle of the last, which leaves a thin ring
                // between 0.76 and 0.84 of the radius.
                canvas.Disc(cx, cy, r * 0.76f, ground);
                // Takes the first character, so this layout needs a name that is not empty.
                canvas.Text(bold, sign.Name[..1].ToUpperInvariant(), cx, cy + r * 0.40f, r * 1.1f, letters, 0.5f, 1.5f);
                // Starts 1.24 heights from the left, past the panel of 1.12, and may be the width
                // less 1.36 heights wide, which keeps 0.12 free at the right.
                Name(name.ToUpperInvariant(), x + h * 1.24f, small ? y + h * 0.60f : y + h * 0.68f, h * 0.56f, w - h * 1.36f, 0f, 2.2f);
                Small(x + h * 1.26f, y + h * 0.86f, h * 0.18f, letters, 0f);
                break;
            }

            case "stripes":
                for (int i = 0; i < 5; i++)
                {
                    float at = x + i * 13f;
                    // Stripes are 7 pixels wide and 13 apart. These lean to the right towards the
                    // foot and the ones at the other end lean the opposite way, so the name
                    // between them gets only 0.66 of the width.
                    canvas.Fill([[new(at, y), new(at + 7f, y), new(at + 7f + h * 0.25f, y + h), new(at + h * 0.25f, y + h)]], letters);
                    at = x + w - 5 * 13f + i * 13f;
                    canvas.Fill([[new(at - h * 0.25f, y), new(at + 7f - h * 0.25f, y), new(at + 7f, y + h), new(at, y + h)]], letters);
                }

                Name(name, middle, baseline, size, w * 0.66f, 0.5f, 2.4f, 0.12f);
                Small(middle, y + h * 0.84f, h * 0.17f, letters, 0.5f);
                break;
            case "cross":
            {
                float cx = x + h * 0.5f, cy = y + h / 2f, r = h * 0.3f;
                canvas.RoundRectangle(cx - r * 1.25f, cy - r * 1.25f, r * 2.5f, r * 2.5f, 12f, letters);
                canvas.Rectangle(cx - r * 0.28f, cy - r * 0.85f, r * 0.56f, r * 1.7f, ground);
                canvas.Rectangle(cx - r * 0.85f, cy - r * 0.28f, r * 1.7f, r * 0.56f, ground);
                Name(name, x + h, baseline, size * 0.95f, w - h * 1.12f, 0f, 2.2f);
                Small(x + h, y + h * 0.84f, h * 0.18f, letters, 0f);
                break;
            }

            case "lines":
                canvas.Rectangle(x, y + h * 0.7f, w, h * 0.3f, letters);
                Name(name, middle, y + h * 0.58f, h * 0.6f, w * 0.92f, 0.5f, 2f);
                // Written in the ground's colour because it stands on the strip that was just
                // filled with the letters' colour.
                Small(middle, y + h * 0.91f, h * 0.2f, ground, 0.5f);
                break;
            default:
                // Layouts are checked only here, not in Sign.Read, so a new one needs a case
                // above; if its name is to be in capitals, it also goes into the test for them.
                throw new InvalidDataException($"signs.txt: '{sign.Name}' has an unknown layout '{sign.Layout}'.");
        }

        // Has to stay last, since it changes the pixels that are already there.
        Weather(canvas, cell);

        void Name(string text, float at, float line, float height, float most, float anchor, float bolder, float slant = 0f) =>
            SignLettering.Write(canvas, bold, sign.Hand, text, at, line, height, letters, ground, anchor, bolder, most, slant);

        void Small(float at, float line, float height, Color color, float anchor) =>
            canvas.Text(plain, sign.Line, at, line, height, color, anchor, 0.4f, w * 0.8f, 0.5f);
    }

    /// <summary>Sun and rain fade a board from above and leave dirt at its foot.</summary>
    private static void Weather(Canvas canvas, SheetCell cell)
    {
        for (int y = 0; y < cell.Height; y++)
        {
            for (int x = 0; x < cell.Width; x++)
            {
                // Noise changes faster across than down, so the blotches are stretched into
                // upright streaks. It is sampled at places on the canvas, not in the cell, so
                // equal signs in different cells weather differently.
                float noise = Noise.Smooth(new Vector3((cell.X + x) * 0.05f, (cell.Y + y) * 0.02f, 3f)) + 0.5f * Noise.Smooth(new Vector3((cell.X + x) * 0.2f, (cell.Y + y) * 0.09f, 9f));
                ref Vector3 pixel = ref canvas[cell.X + x, cell.Y + y];
                // The pixel is a reference, so this writes to the canvas. The last term is 0 in
                // the top row and nearly 0.05 in the bottom one.
                pixel *= 1f + 0.05f * noise - 0.05f * y / cell.Height;
            }
        }
    }
}
