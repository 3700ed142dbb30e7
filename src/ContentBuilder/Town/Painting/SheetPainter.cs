/*
 * Paints one large canvas that Sheet divides into cells, with each picture drawn inside the cell
 * that Sheet gives for it. Paint lays a grey ground over everything, then fills signs, goods and
 * packet strips in parallel, and after those the windows and the single pictures one by one. The
 * parallel steps write to the same canvas without a lock, so they depend on cells that do not
 * overlap. Packed and Posters take their variety from random numbers with fixed seeds, so their
 * pictures come out alike on every run.
 */
using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>Fills the sheet: signs, shelves of goods, windows and all small pictures.</summary>
public sealed class SheetPainter(TrueTypeFont bold, TrueTypeFont plain)
{
    /// <summary>
    /// Ground of the whole sheet and base tone of the door and the blocks, which multiply it for
    /// lighter and darker parts: 0.75 times 1.08 gives 0.81 for the door's frame.
    /// </summary>
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);
    /// <summary>
    /// Packed picks from these by a random index, so adding, removing or moving a colour changes
    /// the look of the strips.
    /// </summary>
    private static readonly string[] Packets = ["D2453C", "E3B33A", "3F8F6B", "2F86A6", "E8E2D4", "D97BA0", "F08A3C", "6A4FA0", "7FB04A", "F4D35E", "B03A48", "4FC0C8"];

    public Canvas Paint(IReadOnlyList<Sign> signs, IReadOnlyList<Goods> goods)
    {
        var canvas = new Canvas(Sheet.Width, Sheet.Height);
        // Must come before the pictures, since it covers the full canvas.
        canvas.Rectangle(0f, 0f, Sheet.Width, Sheet.Height, Neutral);
        // One painter and its two fonts serve all signs at once, so painting a sign must not
        // change anything they share.
        var painter = new SignPainter(bold, plain);
        // The place in the list decides the cell: sign 3 goes to Sheet.Sign(3), and whoever looks
        // it up must use the same index. Parallel.For returns when all its turns are done, so
        // goods start after the last sign.
        Parallel.For(0, signs.Count, i => painter.Paint(canvas, Sheet.Sign(i), signs[i]));
        Parallel.For(0, goods.Count, i => goods[i].Paint(canvas, Sheet.Goods(i)));
        Parallel.For(0, Sheet.PacketStrips, i => Packed(canvas, Sheet.Packets(i), i));
        for (int i = 0; i < Sheet.Windows; i++)
        {
            // The index is also the kind of window. Kinds 0 to 6 have a design of their own, and
            // any higher number gets bare glass with reflections.
            Window(canvas, Sheet.Window(i), i);
        }

        Slats(canvas, Sheet.Slats);
        Posters(canvas, Sheet.Posters);
        Door(canvas, Sheet.Door);
        Blocks(canvas, Sheet.Blocks);
        School(canvas, Sheet.School);
        Clock(canvas, Sheet.Clock);
        Plate(canvas, Sheet.Plate);
        Arrow(canvas, Sheet.Arrow);
        Board(canvas, Sheet.Board);
        Drain(canvas, Sheet.Drain);
        Shut(canvas, Sheet.Shut);
        Banner(canvas, Sheet.Banner(0), "SMA HARAPAN", Color.Parse("F4F0E6"), Color.Parse("A83232"));
        Banner(canvas, Sheet.Banner(1), "BIOSKOP LAYAR PERAK", Color.Parse("3A1F5F"), Color.Parse("F6D35A"));
        return canvas;
    }

    /// <summary>
    /// Fills one shelf from left to right with groups of goods standing on the cell's lower edge.
    /// The seed is the strip's number, so strips differ from each other but not from run to run.
    /// One more or one fewer call to random shifts everything that follows on the strip.
    /// </summary>
    private static void Packed(Canvas canvas, SheetCell cell, int seed)
    {
        var random = new Random(seed * 77 + 5);
        float x = cell.X, floor = cell.Y + cell.Height;
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("5A4636"));
        canvas.Rectangle(cell.X, cell.Y, cell.Width, 16f, Color.Parse("3E3026"));
        float end = cell.X + cell.Width;
        // Each turn moves x on by at least 3 pixels, even if no item of the group fits, so the
        // loop ends.
        while (x < end - 14f)
        {
            // Goods stand in groups of the same kind, as on a real shelf.
            int kind = random.Next(5), count = 2 + random.Next(4);
            Color color = Color.Parse(Packets[random.Next(Packets.Length)]), label = Color.Parse(Packets[random.Next(Packets.Length)]);
            // Size, colour and label are drawn once for a group, and its items differ only in
            // brightness, from 0.94 to 1.04. Next leaves out its upper limit, so kind 0 is 34 to
            // 51 pixels wide.
            float width = kind switch { 0 => 34f + random.Next(18), 1 => 20f + random.Next(8), 2 => 32f + random.Next(10), 3 => 44f + random.Next(14), _ => 26f + random.Next(8) };
            float height = kind switch { 0 => 78f + random.Next(26), 1 => 84f + random.Next(18), 2 => 58f + random.Next(14), 3 => 62f + random.Next(22), _ => 48f + random.Next(40) };
            // A group is cut short where the shelf ends. With 90 pixels left and a width of 40,
            // items start at 0 and 41.5, and a third at 83 would stick out.
            for (int i = 0; i < count && x + width < end; i++)
            {
                Item(kind, color * (0.94f + 0.1f * random.NextSingle()), label, x, width, height);
                x += width + 1.5f;
            }

            x += 3f + random.Next(6);
        }

        // Draws one item upwards from the floor, with parts given as shares of its width and
        // height so that they fit any size drawn above. The dark rectangle behind is a pixel wider
        // on each side and shows as a shadow line between neighbours.
        void Item(int kind, Color color, Color label, float left, float width, float height)
        {
            float top = floor - height, middle = left + width / 2f;
            canvas.Rectangle(left - 1f, top, width + 2f, height, Color.Black.WithAlpha(0.28f));
            switch (kind)
            {
                // A box with a darker side, a pale panel and a round mark. The narrowest box, 34
                // pixels, still leaves 14 for the line on the panel.
                case 0:
                    canvas.Rectangle(left, top, width, height, color);
                    canvas.Rectangle(left, top, 5f, height, color * 0.8f);
                    canvas.Rectangle(left + 8f, top + height * 0.2f, width - 12f, height * 0.32f, Color.Parse("F4EFE2"));
                    canvas.Rectangle(left + 11f, top + height * 0.28f, width - 20f, height * 0.07f, label);
                    canvas.Disc(middle + 2f, top + height * 0.72f, width * 0.2f, label);
                    break;
                // A bottle. The neck reaches below the top of the body, so no gap shows at the
                // shoulder: at a height of 84 the neck ends at 31.9 and the body starts at 25.2.
                // The cap comes after the neck to cover its upper end.
                case 1:
                    canvas.RoundRectangle(left, top + height * 0.3f, width, height * 0.7f, 5f, color);
                    canvas.Rectangle(middle - width * 0.17f, top + 5f, width * 0.34f, height * 0.32f, color);
                    canvas.Rectangle(middle - width * 0.22f, top, width * 0.44f, 9f, label);
                    canvas.Rectangle(left, top + height * 0.52f, width, height * 0.26f, Color.Parse("F4EFE2"));
                    canvas.Rectangle(left + 3f, top + height * 0.35f, 3f, height * 0.55f, Color.White.WithAlpha(0.4f));
                    break;
                // A jar, whose lid is drawn after the glass and hides the upper 4 pixels of it.
                case 2:
                    canvas.RoundRectangle(left, top + 8f, width, height - 8f, 6f, Color.Lerp(color, Color.Parse("F2E6CC"), 0.35f));
                    canvas.Rectangle(left + 1f, top, width - 2f, 12f, label);
                    canvas.Rectangle(left + 4f, top + height * 0.42f, width - 8f, height * 0.3f, Color.Parse("F8F2E4"));
                    break;
                // A bag with cut upper corners, 2 pixels narrower on each side at the floor than
                // at the shoulders.
                case 3:
                    canvas.Fill([[new(left + 2f, floor), new(left, top + 8f), new(left + 6f, top), new(left + width - 6f, top), new(left + width, top + 8f), new(left + width - 2f, floor)]], color);
                    canvas.Ellipse(middle, top + height * 0.5f, width * 0.34f, height * 0.24f, Color.Parse("F8E9B0"));
                    canvas.Rectangle(middle - width * 0.24f, top + height * 0.46f, width * 0.48f, height * 0.08f, label);
                    break;
                // A tin. The ellipse is centred on the upper edge, so it rises 4 pixels above the
                // height drawn for the item.
                default:
                    canvas.Rectangle(left, top, width, height, color);
                    canvas.Ellipse(middle, top, width / 2f, 4f, color * 1.2f);
                    canvas.Rectangle(left, top + height * 0.3f, width, height * 0.42f, label);
                    canvas.Rectangle(left + width * 0.16f, top, 3f, height, Color.White.WithAlpha(0.35f));
                    break;
            }
        }
    }

    private static void Window(Canvas canvas, SheetCell cell, int kind)
    {
        float x = cell.X, y = cell.Y, w = cell.Width, h = cell.Height;
        // The glass darkens downwards and a little to the right. Vector3.Lerp does not stop at 1,
        // so near the lower right corner, where the amount nears 1.25, the colour runs past the
        // second one and red falls to about 0.265.
        canvas.Paint(cell.X, cell.Y, cell.Width, cell.Height, (u, v) => Vector3.Lerp(new Vector3(0.44f, 0.58f, 0.66f), new Vector3(0.30f, 0.36f, 0.42f), v + 0.25f * u));
        Color cloth = Color.Parse(kind switch { 0 or 4 => "F0E4CC", 1 => "E8C9A0", 2 => "D9E4E0", 3 => "F2D8C4", 5 => "C9D8E4", _ => "EFE8DA" });
        switch (kind)
        {
            // Two curtains of 38 percent each leave 24 percent of the glass open between them.
            case 0 or 5:
                Curtain(x, w * 0.38f, cloth);
                Curtain(x + w * 0.62f, w * 0.38f, cloth);
                break;
            // A blind of 16 slats, each 3 pixels short of its share so that glass shows between
            // them. Even slats are 6 percent darker than odd ones.
            case 1:
                for (int i = 0; i < 16; i++)
                {
                    canvas.Rectangle(x, y + i * h / 16f, w, h / 16f - 3f, cloth * (0.94f + 0.06f * (i & 1)));
                }

                break;
            case 2:
                Curtain(x, w, cloth);
                break;
            // A curtain at the left and a plant at the right. The seven leaves step from 47 to 74
            // percent of the width, while the remainders by 3 and by 4 vary height and shade out
            // of step, so that they look irregular.
            case 3:
                Curtain(x, w * 0.3f, cloth);
                canvas.Rectangle(x + w * 0.5f, y + h * 0.8f, w * 0.22f, h * 0.2f, Color.Parse("B5573A"));
                for (int i = 0; i < 7; i++)
                {
                    canvas.Ellipse(x + w * (0.47f + 0.045f * i), y + h * (0.66f + 0.05f * (i % 3)), 9f, 15f, Color.Parse("5F8F4A") * (0.85f + 0.06f * (i % 4)));
                }

                break;
            case 4:
                canvas.Rectangle(x, y, w, h * 0.42f, cloth);
                canvas.Rectangle(x, y + h * 0.42f, w, 5f, cloth * 0.8f);
                break;
            // The curtain comes last because it starts at 78 percent of the width and hides part
            // of the picture on the wall, which reaches to 88.
            case 6:
                canvas.Rectangle(x + w * 0.1f, y + h * 0.5f, w * 0.34f, h * 0.5f, Color.Parse("7A5A40"));
                canvas.Rectangle(x + w * 0.58f, y + h * 0.2f, w * 0.3f, h * 0.24f, Color.Parse("D8B070"));
                Curtain(x + w * 0.78f, w * 0.22f, cloth);
                break;
            default:
                canvas.Fill([[new(x + w * 0.1f, y), new(x + w * 0.45f, y), new(x, y + h * 0.6f), new(x, y + h * 0.18f)]], Color.White.WithAlpha(0.16f));
                canvas.Fill([[new(x + w * 0.95f, y + h * 0.1f), new(x + w, y + h * 0.1f), new(x + w, y + h * 0.4f), new(x + w * 0.4f, y + h), new(x + w * 0.2f, y + h)]], Color.White.WithAlpha(0.10f));
                break;
        }

        // Covers the full height of the window with folds about 11 pixels wide, but at least
        // three, so that a narrow curtain still looks like cloth. A width of 120 gives 10 folds of
        // 12 pixels, each with a darker strip of 4.2 at its left.
        void Curtain(float left, float width, Color color)
        {
            int folds = Math.Max(3, (int)(width / 11f));
            for (int i = 0; i < folds; i++)
            {
                float at = left + width * i / folds, fold = width / folds;
                canvas.Rectangle(at, y, fold, h, color);
                canvas.Rectangle(at, y, fold * 0.35f, h, color * 0.86f);
            }
        }
    }

    private static void Slats(Canvas canvas, SheetCell cell) =>
        canvas.Paint(cell.X, cell.Y, cell.Width, cell.Height, (u, v) =>
        {
            // Position within one of 14 slats, from 0 at its top to 1. The first 12 percent is the
            // dark gap, then comes a bright edge, and the rest darkens downwards: v = 0.25 gives
            // 3.5, so 0.5 within the slat and a shade of 0.74 before the noise.
            float at = v * 14f % 1f;
            float shade = at < 0.12f ? 0.50f : at < 0.3f ? 0.84f : 0.79f - 0.1f * at;
            shade *= 1f + 0.05f * Noise.Smooth(new Vector3(u * 9f, v * 2f, 1f));
            return new Vector3(shade);
        });

    /// <summary>Seven notices side by side, each by another hand: what is on, what is for sale, who is missed.</summary>
    private void Posters(Canvas canvas, SheetCell cell)
    {
        // Seven notices, 8 pixels apart after a margin of 6, end 502 pixels from the cell's left
        // edge. A wider notice or another one needs a wider cell.
        const float Wide = 64f;
        var random = new Random(12);
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("8C7256"));
        canvas.Rectangle(cell.X, cell.Y, cell.Width, 5f, Color.Parse("6E563E"));
        canvas.Rectangle(cell.X, cell.Y + cell.Height - 5f, cell.Width, 5f, Color.Parse("6E563E"));
        // The order belongs to the switch below: each ground goes with the picture of the same
        // number. The last one uses the default case, as would any ground added after it.
        ReadOnlySpan<string> grounds = ["5A3A8C", "F4EFE2", "D8F0F0", "D03A3A", "23232B", "F2C53A", "DDEBCB"];
        for (int i = 0; i < grounds.Length; i++)
        {
            // The top lies 8 to 16 pixels below the cell's and the height is 96 to 107, so the
            // notices hang unevenly. With its shadow the lowest can reach 126 pixels down.
            float x = cell.X + 6f + i * (Wide + 8f), top = cell.Y + 8f + random.Next(9), high = 96f + random.Next(12), middle = x + Wide / 2f;
            canvas.Rectangle(x + 2f, top + 3f, Wide, high, Color.Black.WithAlpha(0.3f));
            canvas.Rectangle(x, top, Wide, high, Color.Parse(grounds[i]));
            Color light = Color.Parse("F8F2E4"), dark = Color.Parse("2B2A30");
            switch (i)
            {
                case 0:
                    canvas.Disc(middle, top + 44f, 25f, Color.Parse("F2B92E"));
                    canvas.Disc(middle - 5f, top + 52f, 11f, Color.Parse("D0508A"));
                    canvas.Line(new(middle - 3f, top + 50f), new(middle + 16f, top + 24f), 4f, light);
                    Word("KONSER", 88f, 17f, light);
                    Lines(light, 93f, 1);
                    break;
                case 1:
                    Word("HILANG", 19f, 17f, Color.Parse("C8323C"));
                    canvas.Ellipse(middle, top + 58f, 14f, 17f, dark);
                    canvas.Disc(middle, top + 40f, 11f, dark);
                    canvas.Fill([[new(middle - 11f, top + 40f), new(middle - 9f, top + 24f), new(middle - 1f, top + 32f)]], dark);
                    canvas.Fill([[new(middle + 11f, top + 40f), new(middle + 9f, top + 24f), new(middle + 1f, top + 32f)]], dark);
                    canvas.Disc(middle - 4f, top + 39f, 2f, Color.Parse("F2C53A"));
                    canvas.Disc(middle + 4f, top + 39f, 2f, Color.Parse("F2C53A"));
                    Lines(Color.Parse("8A8478"), 82f, 2);
                    break;
                case 2:
                    canvas.Fill([[new(middle - 11f, top + 38f), new(middle + 11f, top + 38f), new(middle, top + 72f)]], Color.Parse("D89A50"));
                    canvas.Disc(middle - 6f, top + 32f, 10f, Color.Parse("F08AA8"));
                    canvas.Disc(middle + 6f, top + 32f, 10f, light);
                    canvas.Disc(middle, top + 22f, 10f, Color.Parse("8C5A3A"));
                    Word("ES KRIM", 88f, 16f, Color.Parse("2F7F86"));
                    break;
                // The pale lower half is laid over the red ground first, then two words in the
                // pale colour go above the border and one in red below it. The border lies at
                // least 48 pixels down, under the second baseline at 44.
                case 3:
                    canvas.Rectangle(x, top + high * 0.5f, Wide, high * 0.5f, light);
                    Word("LOMBA", 24f, 18f, light);
                    Word("17-AN", 44f, 18f, light);
                    Word("KARUNG", 72f, 14f, Color.Parse("D03A3A"));
                    Lines(Color.Parse("D03A3A"), 80f, 1);
                    break;
                // The dark hills come after the red disc and hide its lower edge, so that it seems
                // to stand behind them.
                case 4:
                    canvas.Disc(middle + 8f, top + 30f, 17f, Color.Parse("C8323C"));
                    canvas.Fill([[new(x, top + 64f), new(x + 18f, top + 40f), new(x + 34f, top + 58f), new(x + 48f, top + 44f), new(x + Wide, top + 64f)]], Color.Parse("101014"));
                    Word("MALAM", 76f, 16f, Color.Parse("F2C53A"));
                    Word("JUMAT", 92f, 16f, light);
                    break;
                case 5:
                    Word("LES", 28f, 26f, dark);
                    Word("x + y", 52f, 18f, Color.Parse("C8443A"));
                    Lines(dark, 62f, 2);
                    // Strips 8 pixels wide at steps of 10 fill the notice from 2 to 60 of its 64
                    // pixels. They run from 80 down to the lower edge, which leaves them 16 to 27
                    // pixels long.
                    for (int strip = 0; strip < 6; strip++)
                    {
                        // Strips with the number on them; some have been torn off.
                        if (strip is not (1 or 4))
                        {
                            canvas.Rectangle(x + 2f + strip * 10f, top + 80f, 8f, high - 80f, light);
                        }
                    }

                    break;
                default:
                    canvas.Fill([[new(middle - 22f, top + 36f), new(middle, top + 16f), new(middle + 22f, top + 36f)]], Color.Parse("C8573A"));
                    canvas.Rectangle(middle - 16f, top + 36f, 32f, 22f, light);
                    canvas.Rectangle(middle - 4f, top + 42f, 9f, 16f, Color.Parse("3F6B4E"));
                    Word("KOS", 82f, 22f, Color.Parse("3F6B4E"));
                    Lines(Color.Parse("3F6B4E"), 88f, 1);
                    break;
            }

            // Word and Lines use x, top and middle of the current notice, so they must stay inside
            // the loop. Their heights count from the notice's top, not the cell's.
            void Word(string text, float baseline, float size, Color color) => canvas.Text(bold, text, middle, top + baseline, size, color, 0.5f, 0.6f, Wide - 8f);

            void Lines(Color color, float from, int count)
            {
                for (int line = 0; line < count; line++)
                {
                    // Each further line is 9 pixels shorter, like the end of a paragraph: 48, then
                    // 39.
                    canvas.Rectangle(x + 8f, top + from + line * 7f, Wide - 16f - line * 9f, 2.6f, color);
                }
            }
        }
    }

    private static void Door(Canvas canvas, SheetCell cell)
    {
        float x = cell.X, y = cell.Y, w = cell.Width, h = cell.Height;
        canvas.Rectangle(x, y, w, h, Neutral * 1.08f);
        for (int i = 0; i < 2; i++)
        {
            for (int j = 0; j < 3; j++)
            {
                // Two columns and three rows of panels, with 9 pixels between columns and 12
                // between rows. The last column ends 15 pixels before the right edge, which leaves
                // room for the knob.
                float left = x + 12f + i * (w - 18f) / 2f, top = y + 12f + j * (h - 16f) / 3f, width = (w - 36f) / 2f, height = (h - 52f) / 3f;
                canvas.Rectangle(left, top, width, height, Neutral * 0.76f);
                // Laid 4 pixels right and down of the darker rectangle, so that a dark edge stays
                // at the top and left and the panel looks sunk.
                canvas.Rectangle(left + 4f, top + 4f, width - 4f, height - 4f, Neutral * 1.02f);
            }
        }

        canvas.Disc(x + w - 9f, y + h * 0.53f, 5f, Color.Parse("E0B050"));
    }

    private static void Blocks(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Neutral * 1.05f);
        float half = cell.Width / 2f;
        for (int i = 0; i < 4; i++)
        {
            // i % 2 gives the column and the whole-number division i / 2 the row, so i = 3 is the
            // lower right quarter. Both steps come from the width, so the cell has to be square
            // for the four diamonds to sit evenly.
            float x = cell.X + i % 2 * half + half / 2f, y = cell.Y + i / 2 * half + half / 2f;
            canvas.Fill([[new(x, y - 25f), new(x + 25f, y), new(x, y + 25f), new(x - 25f, y)]], Color.Parse("A89A86"));
            canvas.Fill([[new(x, y - 9f), new(x + 9f, y), new(x, y + 9f), new(x - 9f, y)]], Neutral);
        }
    }

    private void School(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("B9403A"));
        canvas.Rectangle(cell.X, cell.Y, cell.Width, 12f, Color.Parse("EDE6DA"));
        canvas.Rectangle(cell.X, cell.Y + cell.Height - 12f, cell.Width, 12f, Color.Parse("EDE6DA"));
        canvas.Text(bold, "SEKOLAH", cell.X + cell.Width / 2f, cell.Y + cell.Height * 0.78f, 205f, Color.Parse("F2ECE0"), 0.5f, 6f, cell.Width * 0.94f);
        // Comes last, because it rubs out what has been painted, letters and stripes alike.
        Worn(canvas, cell, 0.32f, Color.Parse("6C6A72"));
    }

    /// <summary>Paint on a road wears off where wheels run.</summary>
    private static void Worn(Canvas canvas, SheetCell cell, float amount, Color below)
    {
        for (int y = 0; y < cell.Height; y++)
        {
            for (int x = 0; x < cell.Width; x++)
            {
                // Three sizes of noise make large worn patches with fine grain in them. The
                // coordinates count from the cell's corner, so moving the cell on the sheet does
                // not change the pattern.
                float noise = Noise.Smooth(new Vector3(x * 0.03f, y * 0.03f, 4f)) * 0.5f + Noise.Smooth(new Vector3(x * 0.13f, y * 0.13f, 7f)) * 0.3f + Noise.Smooth(new Vector3(x * 0.45f, y * 0.45f, 2f)) * 0.3f;
                // At least 5 percent of the colour below shows through everywhere. With an amount
                // of 0.32 this rises to 37 percent where the noise reaches 0.55.
                float gone = Maths.SmoothStep(0.28f, 0.55f, noise) * amount + 0.05f;
                // A reference into the canvas, so the assignment that follows changes the picture
                // itself.
                ref Vector3 pixel = ref canvas[cell.X + x, cell.Y + y];
                pixel = Vector3.Lerp(pixel, below.Rgb, gone);
            }
        }
    }

    private static void Clock(Canvas canvas, SheetCell cell)
    {
        float x = cell.X + cell.Width / 2f, y = cell.Y + cell.Height / 2f;
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("3A3540"));
        canvas.Disc(x, y, 61f, Color.Parse("3A3540"));
        canvas.Disc(x, y, 55f, Color.Parse("FBF6EA"));
        for (int i = 0; i < 12; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 12f);
            // Sine for x and minus cosine for y start at twelve and go clockwise, as y grows
            // downwards. Every third mark is twice as long and twice as thick.
            canvas.Line(new Vector2(x + sin * 50f, y - cos * 50f), new Vector2(x + sin * (i % 3 == 0 ? 38f : 44f), y - cos * (i % 3 == 0 ? 38f : 44f)), i % 3 == 0 ? 6f : 3f, Color.Parse("3A3540"));
        }

        // It stopped at ten past six.
        canvas.Line(new Vector2(x, y - 6f), new Vector2(x - 3f, y + 30f), 7f, Color.Parse("3A3540"));
        // The tip lies about 60 degrees from twelve, which is ten minutes. The hour hand's tip is
        // at about 186, just past six. To set another time, both must be moved.
        canvas.Line(new Vector2(x, y + 8f), new Vector2(x + 37f, y - 21f), 5f, Color.Parse("3A3540"));
        canvas.Disc(x, y, 6f, Color.Parse("B9403A"));
    }

    private void Plate(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("1E1E22"));
        canvas.Text(bold, "MH 2174", cell.X + cell.Width / 2f, cell.Y + 44f, 30f, Color.Parse("F4F0E6"), 0.5f, 0.5f, cell.Width - 12f);
    }

    private static void Arrow(Canvas canvas, SheetCell cell)
    {
        float x = cell.X + cell.Width / 2f, y = cell.Y + cell.Height / 2f;
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("F4F0E6"));
        canvas.Disc(x, y, 62f, Color.Parse("1F5FA6"));
        // The shaft starts 6 pixels above the base of the head, so the two white shapes join
        // without a seam.
        canvas.Rectangle(x - 8f, y - 16f, 16f, 52f, Color.Parse("F8F6F0"));
        canvas.Fill([[new(x, y - 44f), new(x + 28f, y - 10f), new(x - 28f, y - 10f)]], Color.Parse("F8F6F0"));
    }

    private void Board(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("8A6040"));
        canvas.Rectangle(cell.X + 7f, cell.Y + 7f, cell.Width - 14f, cell.Height - 14f, Color.Parse("23382F"));
        ReadOnlySpan<string> lines = ["KOPI  15", "MIE  35", "ES TEH  20", "SATE  40"];
        for (int i = 0; i < lines.Length; i++)
        {
            // Baselines lie 24 pixels apart, from 36 to 108 below the cell's top. A fifth line
            // would stand at 132 and needs a board high enough for it.
            canvas.Text(plain, lines[i], cell.X + 16f, cell.Y + 36f + i * 24f, 19f, Color.Parse("E8E4D4"), 0f, 0.3f, cell.Width - 30f);
        }
    }

    private static void Drain(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("4A4850"));
        for (int i = 0; i < 9; i++)
        {
            // Nine dark slots of 7 pixels with 6 between them; the last ends 119 pixels from the
            // cell's left edge, whatever the cell's width.
            canvas.Rectangle(cell.X + 8f + i * 13f, cell.Y + 8f, 7f, cell.Height - 16f, Color.Parse("17161A"));
        }
    }

    private void Shut(Canvas canvas, SheetCell cell)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, Color.Parse("B9403A"));
        canvas.Rectangle(cell.X + 5f, cell.Y + 5f, cell.Width - 10f, cell.Height - 10f, Color.Parse("F6F0E2"));
        canvas.Text(bold, "TUTUP", cell.X + cell.Width / 2f, cell.Y + 47f, 42f, Color.Parse("B9403A"), 0.5f, 1f, cell.Width - 30f, 5f);
    }

    private void Banner(Canvas canvas, SheetCell cell, string text, Color ground, Color letters)
    {
        canvas.Rectangle(cell.X, cell.Y, cell.Width, cell.Height, ground);
        canvas.Rectangle(cell.X, cell.Y + 6f, cell.Width, 5f, letters);
        // Starts 11 pixels above the lower edge and is 5 high, which leaves the same margin of 6
        // as the stripe at the top.
        canvas.Rectangle(cell.X, cell.Y + cell.Height - 11f, cell.Width, 5f, letters);
        canvas.Text(bold, text, cell.X + cell.Width / 2f, cell.Y + cell.Height * 0.74f, 92f, letters, 0.5f, 2f, cell.Width * 0.92f, 4f);
    }
}
