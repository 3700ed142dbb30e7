/*
 * Paints the town from back to front: sky, sun, the farthest row of houses, the landmark, two
 * nearer rows and a darkening towards the bottom. DrawRow walks from left to right, house by
 * house, and calls the helpers for roofs, shops and wires. Everything that varies comes from Pick,
 * which computes it from Seed, the row, the house and a number for the trait. No state is kept
 * between frames, so the street stays the same until a property or the area changes.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The town at dusk as cut paper: rows of shop houses with their awnings, signs and tanks, lit windows, wires. It stands behind the title and where there is no world yet.</summary>
public sealed partial class Skyline : Graphic
{
    /// <summary>
    /// Row 0 is the farthest. The wall tone divides by this count, but ground and scale move by
    /// fixed steps per row, so another count needs those steps looked at too.
    /// </summary>
    private const int Rows = 3;

    /// <summary>Awnings and signs, before the evening takes most of their colour.</summary>
    private static readonly Color[] s_shops = [Color.Parse("C8323C"), Color.Parse("1E9E8F"), Palette.Yellow, Color.Parse("3F7FC4"), Color.Parse("E07A3A")];
    /// <summary>
    /// Depth of a wire at its middle, for a scale of 1.
    /// </summary>
    private const float WireSag = 46f;

    public Color Sky { get; set; } = Color.Parse("43233F");

    public Color Horizon { get; set; } = Color.Parse("D8674A");

    public Color Near { get; set; } = Color.Parse("1B1220");

    /// <summary>What hangs behind the houses, printed in dots of the second colour; nothing while it is clear.</summary>
    public Color Sun { get; set; } = Palette.Yellow.WithAlpha(0f);

    public Color SunDots { get; set; } = Color.Parse("EF8F2E");

    /// <summary>Another number makes another street.</summary>
    public int Seed { get; set; } = 4;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Box(area, Sky, Horizon, Vector4.Zero);
        if (Sun.A > 0f)
        {
            float size = area.Height * 0.62f;
            // The disc reaches from 27% to 89% of the height.
            var disc = new Area(area.Left + area.Width * 0.7f - size * 0.5f, area.Bottom + area.Height * 0.27f, size, size);
            painter.Box(disc, Sun, size * 0.5f);
            painter.Dots(disc, SunDots, 30f, new Vector2(0f, 1f), size * 0.5f);
        }

        for (int row = 0; row < Rows; row++)
        {
            DrawRow(painter, area, row);
            if (row == 0)
            {
                DrawSight(painter, area);
            }
        }

        // Covers the lowest 34% and goes from clear at its top to full Near at the bottom edge, so
        // the feet of the houses fade out.
        painter.Box(area with { Height = area.Height * 0.34f }, Near.WithAlpha(0f), Near, Vector4.Zero);
    }

    private void DrawRow(Painter painter, Area area, int row)
    {
        // Rows 0, 1 and 2 get wall tones of 0.40, 0.62 and 0.84 on the way from Horizon to Near.
        float share = (row + 1f) / Rows;
        Color wall = Color.Lerp(Horizon, Near, 0.18f + 0.66f * share);
        Color light = Color.Lerp(Palette.Yellow, wall, 0.25f + 0.2f * row);
        // Nearer rows stand lower and are larger: ground at 30%, 14% and -2% of the height, scale
        // 0.55, 0.87 and 1.19. The scale does not follow the area, so a larger picture shows more
        // houses, not bigger ones.
        float ground = area.Bottom + area.Height * (0.30f - 0.16f * row);
        float scale = 0.55f + 0.32f * row;
        uint roof = painter.Pack(Color.Lerp(wall, Near, 0.25f));
        // Taken once, outside the loop, because stack memory is given back only when the method
        // returns.
        Span<Point> gable = stackalloc Point[3];
        Vector2 lastPole = default;
        int house = 0;
        // Starts left of the edge so that the first house is cut off like the last. A house is at
        // least 130 * scale wide, so x moves on each time and the loop ends.
        for (float x = area.Left - 60f * scale; x < area.Right; house++)
        {
            float width = (130f + 90f * Pick(row, house, 1)) * scale;
            float height = (150f + 170f * Pick(row, house, 2)) * scale;
            var body = new Area(x, area.Bottom, width - 4f * scale, ground + height - area.Bottom);
            Color haze = Color.Lerp(wall, Horizon, 0.22f);
            // Between two houses one looks at the next wall, not through them.
            painter.Box(body with { Width = width + 1f }, Color.Lerp(wall, Near, 0.45f));
            painter.Box(body, wall, haze, Vector4.Zero);
            bool hasGable = Pick(row, house, 3) > 0.45f;
            // Comes before the roof so that a gable covers the foot of the mast, which at 74 rises
            // above the ridge at 52.
            DrawRoofThings(painter, row, house, new Vector2(x, body.Top), width, scale, wall, hasGable);
            if (hasGable)
            {
                // Left eave, ridge, right eave: DrawTiles relies on this order.
                gable[0] = new Point(new Vector2(x - 12f * scale, body.Top), roof);
                gable[1] = new Point(new Vector2(x + width * 0.5f, body.Top + 52f * scale), roof);
                gable[2] = new Point(new Vector2(x + width + 8f * scale, body.Top), roof);
                painter.Triangles(gable);
                DrawTiles(painter, gable, Color.Lerp(wall, Near, 0.5f), scale);
            }
            else
            {
                painter.Box(new Area(x - 5f * scale, body.Top - 8f * scale, width + 6f * scale, 14f * scale), Color.Lerp(wall, Near, 0.25f));
                painter.Box(new Area(x - 5f * scale, body.Top + 4f * scale, width + 6f * scale, 2.5f * scale), Color.Lerp(wall, Horizon, 0.5f));
            }

            // Two rows of three places, of which roughly 38% get a window. The traits 10 to 15
            // stay clear of 1 to 6, which other choices use. i / 3 is a whole division and gives
            // the row: 0.66 or 0.30 of the height.
            for (int i = 0; i < 6; i++)
            {
                if (Pick(row, house, 10 + i) > 0.62f)
                {
                    float left = x + (0.14f + 0.28f * (i % 3)) * width;
                    float bottom = ground + height * (0.66f - 0.36f * (i / 3));
                    painter.Box(new Area(left - 2.5f * scale, bottom - 2.5f * scale, 27f * scale, 35f * scale), Color.Lerp(wall, Near, 0.4f));
                    painter.Box(new Area(left, bottom, 22f * scale, 30f * scale), light, Color.Lerp(light, wall, 0.4f), Vector4.Zero);
                    painter.Box(new Area(left + 10f * scale, bottom, 2f * scale, 30f * scale), Color.Lerp(wall, Near, 0.4f));
                    painter.Box(new Area(left, bottom + 18f * scale, 22f * scale, 2f * scale), Color.Lerp(wall, Near, 0.4f));
                }
            }

            if (row > 0 && Pick(row, house, 4) > 0.35f)
            {
                // Pick stays below 1, so the index ends at 4 for five colours.
                DrawShop(painter, new Vector2(x, ground + height * 0.2f), width, scale, wall, s_shops[(int)(Pick(row, house, 5) * s_shops.Length)]);
            }

            // Houses 1, 4, 7 and so on carry a pole. Its wire is drawn back to the previous pole,
            // when the houses between them are already painted, and so hangs in front of them.
            if (house % 3 == 1)
            {
                var pole = new Vector2(x, body.Top + 70f * scale);
                painter.Box(new Area(pole.X - 3f * scale, area.Bottom, 6f * scale, pole.Y + 14f * scale - area.Bottom), Near);
                painter.Box(new Area(pole.X - 26f * scale, pole.Y - 4f * scale, 52f * scale, 5f * scale), Near);
                // The default value means that this row has no pole yet, so the first one gets no
                // wire.
                if (lastPole != default)
                {
                    DrawWire(painter, lastPole, pole, scale);
                    DrawWire(painter, lastPole + new Vector2(18f * scale, 4f), pole + new Vector2(18f * scale, 4f), scale * 1.25f);
                }

                lastPole = pole;
            }

            x += width;
        }
    }

    /// <summary>Rows of tiles, which grow shorter towards the ridge.</summary>
    private static void DrawTiles(Painter painter, ReadOnlySpan<Point> gable, Color line, float scale)
    {
        const int Courses = 4;
        // Lines at 1/4, 1/2 and 3/4 of the way up; eaves and ridge get none. Both eaves are
        // equally high, so the left end's height serves for the whole line.
        for (int i = 1; i < Courses; i++)
        {
            float up = i / (float)Courses;
            Vector2 left = Vector2.Lerp(gable[0].Place, gable[1].Place, up), right = Vector2.Lerp(gable[2].Place, gable[1].Place, up);
            painter.Box(new Area(left.X, left.Y, right.X - left.X, 2f * scale), line);
        }
    }

    /// <summary>What stands on roofs: water tanks, and aerials.</summary>
    private void DrawRoofThings(Painter painter, int row, int house, Vector2 corner, float width, float scale, Color wall, bool hasGable)
    {
        Color dark = Color.Lerp(wall, Near, 0.35f);
        float kind = Pick(row, house, 6);
        // A tank needs a flat roof and a value above 0.45, an aerial any roof and a value below
        // 0.4; the remaining houses get nothing.
        if (!hasGable && kind > 0.45f)
        {
            float left = corner.X + width * 0.55f;
            painter.Box(new Area(left + 3f * scale, corner.Y, 4f * scale, 22f * scale), dark);
            painter.Box(new Area(left + 31f * scale, corner.Y, 4f * scale, 22f * scale), dark);
            painter.Box(new Area(left, corner.Y + 20f * scale, 38f * scale, 36f * scale), Color.Lerp(wall, Horizon, 0.35f), dark, new Vector4(7f * scale));
        }
        else if (kind < 0.4f)
        {
            float mast = corner.X + width * 0.3f, top = corner.Y + 74f * scale;
            painter.Box(new Area(mast, corner.Y, 2.5f * scale, top - corner.Y), dark);
            for (int i = 0; i < 4; i++)
            {
                // Each bar is 5 shorter than the one above and starts 2.5 further right, which
                // keeps them centred on the mast: 28, 23, 18 and 13 wide.
                painter.Box(new Area(mast - (13f - 2.5f * i) * scale, top - (4f + 8f * i) * scale, (28f - 5f * i) * scale, 2.5f * scale), dark);
            }
        }
    }

    /// <summary>A striped awning, with the shop's sign above it.</summary>
    private void DrawShop(Painter painter, Vector2 corner, float width, float scale, Color wall, Color shop)
    {
        const int Stripes = 7;
        Color bright = Color.Lerp(shop, wall, 0.5f), pale = Color.Lerp(Color.Lerp(Palette.Paper, Horizon, 0.3f), wall, 0.5f), sign = Color.Lerp(shop, wall, 0.35f);
        // Taking off 16 leaves a margin of 6 on both sides, since the wall itself is 4 narrower
        // than the house's width. The odd number of stripes puts a bright one at either end.
        float left = corner.X + 6f * scale, each = (width - 16f * scale) / Stripes;
        painter.Box(new Area(left + each, corner.Y + 30f * scale, each * (Stripes - 2), 22f * scale), sign, 3f * scale);
        painter.Box(new Area(left + each * 1.6f, corner.Y + 39f * scale, each * (Stripes - 3.2f), 4f * scale), pale);
        for (int i = 0; i < Stripes; i++)
        {
            painter.Box(new Area(left + i * each, corner.Y, each, 24f * scale), i % 2 == 0 ? bright : pale, Color.Lerp(i % 2 == 0 ? bright : pale, Near, 0.25f), new Vector4(0f, 0f, 5f * scale, 5f * scale));
        }
    }

    /// <summary>A hanging wire as thin triangles.</summary>
    private void DrawWire(Painter painter, Vector2 from, Vector2 to, float scale)
    {
        const int pieces = 14;
        Span<Point> points = stackalloc Point[pieces * 6];
        uint color = painter.Pack(Near);
        float half = 1.1f * scale;
        for (int i = 0; i < pieces; i++)
        {
            // A piece ends at the t where the next begins, so the wire has no gaps. The thickness
            // is measured straight up and down, 1.1 * scale to each side.
            Vector2 a = At(i / (float)pieces);
            Vector2 b = At((i + 1f) / pieces);
            var up = new Vector2(0f, half);
            points[i * 6] = new Point(a - up, color);
            points[i * 6 + 1] = new Point(a + up, color);
            points[i * 6 + 2] = new Point(b + up, color);
            points[i * 6 + 3] = new Point(a - up, color);
            points[i * 6 + 4] = new Point(b + up, color);
            points[i * 6 + 5] = new Point(b - up, color);
        }

        painter.Triangles(points);

        // 4t(1 - t) is 0 at both ends, 0.75 at a quarter and 1 in the middle, so the wire meets
        // its poles and hangs WireSag * scale deep.
        Vector2 At(float t) => Vector2.Lerp(from, to, t) - new Vector2(0f, WireSag * scale * 4f * t * (1f - t));
    }

    /// <summary>The same number for the same house, 0 to 1.</summary>
    private float Pick(int row, int house, int what)
    {
        // A large factor for each input keeps neighbouring houses and traits apart, and the steps
        // below mix the bits. The products are meant to wrap round at 32 bits.
        uint hash = (uint)(Seed * 7919 + row * 104729 + house * 1299709 + what * 15485863);
        hash ^= hash >> 15;
        hash *= 0x2C1B3C6D;
        hash ^= hash >> 12;
        hash *= 0x297A2D39;
        hash ^= hash >> 15;
        // The low 16 bits give 0 to 65535/65536. It never reaches 1, and the choice of a shop's
        // colour depends on that.
        return (hash & 0xFFFF) / 65536f;
    }
}
