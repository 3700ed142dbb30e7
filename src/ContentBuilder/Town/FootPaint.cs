/*
 * Paints one pattern on the foot of a wall as flat pieces just before its face, which looks along
 * −Z. Build draws a pattern and a palette, leaves walls bare that are too small or not near, and
 * hands three paints to the method for the pattern. These methods keep clear of the wall's ends
 * and put details on a second layer further out.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// What neighbours have painted on the foot of a house that ends a row. Whoever walks past has it right beside him, so every
/// wall has its own: flags, waves, flowers, a shoal in which one fish knows better.
/// </summary>
public static class FootPaint
{
    /// <summary>
    /// Over lies 4 mm before Out, so that what overlaps isn't in one plane and doesn't flicker.
    /// Aside is the bare strip at either end.
    /// </summary>
    private const float Out = -0.03f, Over = -0.034f, Aside = 0.4f;

    /// <summary>
    /// A palette needs three colours, as the patterns use indices 0 to 2. Palettes can be added
    /// freely.
    /// </summary>
    private static readonly string[][] s_colors =
    [
        ["D9644E", "F0E3C6", "E0AE48"], ["4F9AA6", "F0E3C6", "E8A850"], ["E8C878", "D98AA0", "8A74AC"], ["EFE3C8", "6AA878", "DE7A52"],
    ];

    /// <param name="ground">How high the ground lies before the wall.</param>
    /// <param name="top">Where the painted foot ends.</param>
    public static void Build(MeshBuilder mesh, Color foot, float length, float ground, float top, Random random)
    {
        const float Least = 0.42f;
        // Both draws come before the check, so a wall that stays bare takes them from random as
        // well. Of the seven numbers 5 and 6 both mean flowers, which makes these twice as likely
        // as any other pattern.
        int kind = random.Next(7);
        string[] names = s_colors[random.Next(s_colors.Length)];
        // At least 1 m remains between the bare strips, enough for one fish or two of the flags,
        // points or tiles.
        if (!mesh.Near || top - ground < Least || length < 2f * Aside + 1f)
        {
            return;
        }

        // What is painted by hand on a wall takes some of its colour, and has been in the sun as long.
        Paint[] paints = [.. names.Select(name => Paint.Plain(Color.Lerp(Color.Parse(name), foot, 0.16f)))];
        float high = top - ground;
        switch (kind)
        {
            case 0:
                Flags(mesh, paints, length, top);
                break;
            case 1:
                Waves(mesh, paints, length, ground, high);
                break;
            case 2:
                Hills(mesh, paints, length, ground, high);
                break;
            case 3:
                Shoal(mesh, paints, length, ground, high, random);
                break;
            case 4:
                Tiles(mesh, paints, length, ground + high * 0.55f);
                break;
            default:
                Flowers(mesh, paints, length, ground, high, random);
                break;
        }
    }

    /// <summary>For the day when the real ones are in the wash.</summary>
    private static void Flags(MeshBuilder mesh, Paint[] paints, float length, float top)
    {
        const float Wide = 0.34f, Drop = 0.36f;
        int count = (int)((length - 2f * Aside) / Wide);
        for (int i = 0; i < count; i++)
        {
            // What is left over is shared between both ends: 5 m hold 12 flags and start at 0.46.
            // The sag goes from 0 to 0.1 at the fourth flag and back to 0 at the eighth, as if the
            // line were tied up there.
            float x = (length - count * Wide) / 2f + i * Wide, sag = 0.05f * (1f - MathF.Cos(i % 8 * MathF.Tau / 8f));
            mesh.Triangle(paints[i % 3], new(x + Wide / 2f, top - Drop - sag, Out), new(x + Wide - 0.03f, top - 0.03f - sag, Out), new(x + 0.03f, top - 0.03f - sag, Out));
        }
    }

    private static void Waves(MeshBuilder mesh, Paint[] paints, float length, float ground, float high)
    {
        const float Radius = 0.34f;
        const int Pieces = 6;
        for (int row = 0; row < 2; row++)
        {
            // The lower row lies on the outer layer and covers the feet of the upper one.
            float y = ground + high * (row == 0 ? 0.34f : 0.08f), z = row == 0 ? Out : Over;
            // The lower row starts one radius further on, at 1.08 instead of 0.74, so its crests
            // stand below the gaps of the upper one.
            for (float x = Aside + Radius * (1 + row); x < length - Aside - Radius; x += 2f * Radius)
            {
                for (int i = 0; i < Pieces; i++)
                {
                    (float s0, float c0) = MathF.SinCos(i * MathF.PI / Pieces);
                    (float s1, float c1) = MathF.SinCos((i + 1) * MathF.PI / Pieces);
                    // One of six slices of 30° that fan out from the middle of the half disc.
                    mesh.Triangle(paints[row], new(x, y, z), new(x + c0 * Radius, y + s0 * Radius, z), new(x + c1 * Radius, y + s1 * Radius, z));
                }
            }
        }
    }

    /// <summary>The border of every festive cloth: tall points, each with a smaller one in it.</summary>
    private static void Hills(MeshBuilder mesh, Paint[] paints, float length, float ground, float high)
    {
        const float Wide = 0.46f;
        int count = (int)((length - 2f * Aside) / Wide);
        for (int i = 0; i < count; i++)
        {
            float x = (length - count * Wide) / 2f + (i + 0.5f) * Wide;
            // Twice 0.46 of the width leaves about 4 cm between neighbours.
            Point(paints[0], x, Wide * 0.46f, high * 0.72f, Out);
            Point(paints[1], x, Wide * 0.24f, high * 0.42f, Over);
        }

        void Point(Paint paint, float x, float half, float tall, float z) => mesh.Triangle(paint, new(x - half, ground + 0.06f, z), new(x + half, ground + 0.06f, z), new(x, ground + 0.06f + tall, z));
    }

    /// <summary>All swim to the harbour but for one.</summary>
    private static void Shoal(MeshBuilder mesh, Paint[] paints, float length, float ground, float high, Random random)
    {
        const float Apart = 0.62f;
        // One index is drawn for the whole shoal, so exactly one fish turns round. Five metres
        // hold six.
        int count = (int)((length - 2f * Aside) / Apart), wrong = random.Next(Math.Max(1, count));
        for (int i = 0; i < count; i++)
        {
            // The sine keeps the fish between 0.26 and 0.74 of the painted height.
            float x = Aside + (i + 0.5f) * Apart, y = ground + high * (0.5f + 0.24f * MathF.Sin(i * 1.9f)), way = i == wrong ? -1f : 1f, size = 0.2f + 0.06f * random.NextSingle();
            Paint paint = paints[i == wrong ? 0 : 1];
            // Corners are in units of the fish's size, with the nose at 1 and the tail at -1. Even
            // the largest is 0.52 long and doesn't touch the next, 0.62 further on.
            Face(paint, Out, new(-0.55f, 0f), new(0.1f, -0.48f), new(1f, 0f), new(0.1f, 0.48f));
            Face(paint, Out, new(-1f, -0.4f), new(-0.5f, -0.05f), new(-0.5f, 0.05f), new(-1f, 0.4f));
            Face(paints[2], Over, new(0.5f, 0.02f), new(0.58f, -0.06f), new(0.66f, 0.02f), new(0.58f, 0.1f));

            void Face(Paint color, float z, Vector2 a, Vector2 b, Vector2 c, Vector2 d)
            {
                Vector3 At(Vector2 p) => new(x + p.X * size * way, y + p.Y * size, z);
                (Vector2 second, Vector2 last) = way > 0f ? (b, d) : (d, b);
                // Turning a fish mirrors its x, which would reverse the order of the corners and
                // make it face into the wall; swapping the second and the last puts that right.
                mesh.Triangle(color, At(a), At(second), At(c));
                mesh.Triangle(color, At(a), At(c), At(last));
            }
        }
    }

    private static void Tiles(MeshBuilder mesh, Paint[] paints, float length, float middle)
    {
        const float Wide = 0.44f, High = 0.24f, Inner = 0.45f;
        int count = (int)((length - 2f * Aside) / Wide);
        for (int i = 0; i < count; i++)
        {
            float x = (length - count * Wide) / 2f + (i + 0.5f) * Wide;
            // Half as wide as the spacing to either side, so neighbours touch at their tips.
            Diamond(paints[i % 2], x, Wide / 2f, High, Out);
            Diamond(paints[2], x, Wide / 2f * Inner, High * Inner, Over);
        }

        void Diamond(Paint paint, float x, float half, float tall, float z) =>
            mesh.Quad(paint, new(x, middle - tall, z), new(x + half, middle, z), new(x, middle + tall, z), new(x - half, middle, z), 9f);
    }

    /// <summary>As high as each child could reach.</summary>
    private static void Flowers(MeshBuilder mesh, Paint[] paints, float length, float ground, float high, Random random)
    {
        const int Petals = 6;
        Paint stalk = Paint.Plain("5F9A5A");
        for (float x = Aside + 0.3f; x < length - Aside - 0.2f; x += 0.55f + 0.75f * random.NextSingle())
        {
            // Petals reach 1.25 sizes from the middle, so 1.5 are kept free below the top: with a
            // height of 0.5 and a size of 0.16 the middle lies at 0.26 at most.
            float size = 0.13f + 0.07f * random.NextSingle(), y = ground + MathF.Min(high - size * 1.5f, high * (0.45f + 0.45f * random.NextSingle())), lean = 0.12f * (random.NextSingle() - 0.5f);
            Paint petal = paints[random.Next(3)];
            // The foot is up to 6 cm to one side, while the upper end stays under the blossom.
            mesh.Quad(stalk, new(x + lean - 0.018f, ground + 0.02f, Out), new(x + lean + 0.018f, ground + 0.02f, Out), new(x + 0.018f, y, Out), new(x - 0.018f, y, Out), 9f);
            mesh.Triangle(stalk, new(x + lean, ground + 0.08f, Out), new(x + lean + 0.2f, ground + 0.22f, Out), new(x + lean + 0.04f, ground + 0.2f, Out));
            for (int i = 0; i < Petals; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / Petals);
                // Across is along turned by 90° and shortened to 0.42, which makes each petal a
                // kite that is widest at 0.7 of the size.
                Vector3 along = new(cos * size, sin * size, 0f), across = new(-sin * size * 0.42f, cos * size * 0.42f, 0f), from = new(x, y, Over);
                mesh.Quad(petal, from, from + along * 0.7f - across, from + along * 1.25f, from + along * 0.7f + across, 9f);
            }

            // A third layer, 4 mm before the petals, covers the point where they meet.
            mesh.Disc(Paint.Plain("F2C24A"), new(x, y, Over - 0.004f), -Vector3.UnitZ, size * 0.36f, 7);
        }
    }
}
