/*
 * Builds doors as flat pictures set just before a wall's front plane, with boxes around them for
 * depth. Portal makes the tall public kind in one or two leaves. Build makes the house door and,
 * when the mesh is near, adds frame, step and lamp and calls Lived for the fanlight, number,
 * letter slot, mat and sandals; Lived in turn has Digit paint each figure of the number. Positions
 * count from the door's left edge, its floor and front, with smaller z further out.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A panelled house door with frame, step and lamp.</summary>
public static class Entrance
{
    /// <summary>
    /// Lived starts its fanlight at Height + 0.1, which is where the lintel drawn in Build ends, so
    /// the two have to change together.
    /// </summary>
    public const float Width = 1f, Height = 2.15f;

    /// <summary>Which strokes each digit has: from the top clockwise, then the middle.</summary>
    private static readonly byte[] s_digits = [63, 6, 91, 79, 102, 109, 125, 7, 127, 111];

    private static readonly string[] s_panes = ["F0C060", "5FB0B8", "E88A5A", "F4E2B0"];

    private static readonly string[] s_mats = ["A8643A", "7F9A4E", "4F7F9A", "B5483E"], s_sandals = ["2FA8B5", "E0468A", "F2B72E", "3A3A42", "F4ECDC"];

    /// <summary>Tall doors of public buildings: leaves of a man's measure, and glass above them.</summary>
    public static void Portal(MeshBuilder mesh, Paint paint, float left, float right, float floor, float high, float front)
    {
        const float Leaf = 2.3f, Frame = 0.09f;
        float top = floor + Leaf, middle = (left + right) / 2f;
        (float, float)[] leaves = right - left > 1.3f ? [(left, middle), (middle, right)] : [(left, right)];
        foreach ((float a, float b) in leaves)
        {
            mesh.Picture(paint, Sheet.Door, new(a, floor, front), new(b, floor, front), new(b, top, front), new(a, top, front), 9f);
        }

        // A strip lower than 0.25 is left out: after a frame of 0.09 above and below, less than
        // 0.07 of glass would remain.
        if (floor + high - top < 0.25f)
        {
            return;
        }

        var glass = new Paint(Paint.Glass, new Color(0.8f, 0.84f, 0.88f), 0f, 0.7f);
        mesh.Quad(paint.Shaded(0.8f), new(left, top, front), new(right, top, front), new(right, floor + high, front), new(left, floor + high, front), 9f);
        mesh.Picture(glass, Sheet.Window(7), new(left + Frame, top + Frame, front - 0.01f), new(right - Frame, top + Frame, front - 0.01f), new(right - Frame, floor + high - Frame, front - 0.01f), new(left + Frame, floor + high - Frame, front - 0.01f), 9f);
    }

    public static void Build(MeshBuilder mesh, House house, float left, float front, float floor = 0f)
    {
        float right = left + Width, high = floor + Height, back = front - 0.02f;
        // In an alley's shade a dark one would be a hole.
        const float Darkest = 0.52f;
        float bright = MathF.Max(house.Accent.R, MathF.Max(house.Accent.G, house.Accent.B));
        // Scales the three channels alike, so the hue stays. An accent of (0.2, 0.3, 0.26) has 0.3
        // as its brightest and is multiplied by 0.52 / 0.3 to about (0.35, 0.52, 0.45); one that
        // reaches 0.52 is left as it is.
        Color leaf = house.Accent * MathF.Max(1f, Darkest / bright);
        mesh.Picture(new Paint(Paint.Surface, leaf), Sheet.Door, new(left, floor, back), new(right, floor, back), new(right, high, back), new(left, high, back), 9f);
        if (!mesh.Near)
        {
            return;
        }

        Paint frame = Paint.Plain(house.Trim), step = Paint.Plain("B9AE9C");
        mesh.Box(frame, new(left - 0.1f, floor, front - 0.07f), new(left, high + 0.1f, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(right, floor, front - 0.07f), new(right + 0.1f, high + 0.1f, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left, high, front - 0.07f), new(right, high + 0.1f, front), Sides.Front | Sides.Top | Sides.Bottom);
        mesh.Box(step, new(left - 0.2f, floor - 0.3f, front - 0.4f), new(right + 0.2f, floor + 0.03f, front), Sides.OnWall, 0.025f);
        Lived(mesh, house, left, front, floor);
        mesh.Box(Paint.Plain(new Color(1f, 0.92f, 0.72f), 1f), new(right + 0.22f, floor + 1.95f, front - 0.14f), new(right + 0.34f, floor + 2.15f, front), Sides.OnWall);
    }

    /// <summary>What tells that somebody lives behind a door: light through the glass above it, a number, a slot for letters, and the sandals of whoever is at home.</summary>
    private static void Lived(MeshBuilder mesh, House house, float left, float front, float floor)
    {
        const float Glass = 0.32f, Frame = 0.07f;
        const int Panes = 6;
        Random random = house.Luck(41);
        float right = left + Width, low = floor + Height + 0.1f, middle = (left + right) / 2f, face = front - 0.03f;
        Paint trim = Paint.Plain(house.Trim);
        mesh.Box(trim, new(left - 0.1f, low, front - 0.07f), new(right + 0.1f, low + Glass + Frame, front), Sides.OnWall & ~Sides.Bottom);
        Vector3 heart = new(middle, low, front - 0.08f), last = heart + Vector3.UnitX * (Width / 2f);
        // Dark ground behind the panes, 0.005 further in than they are; it shows as the rays
        // between them.
        mesh.Quad(trim.Shaded(0.8f), new(left, low, front - 0.075f), new(right, low, front - 0.075f), new(right, low + Glass, front - 0.075f), new(left, low + Glass, front - 0.075f), 9f);
        for (int i = 1; i <= Panes; i++)
        {
            // Panes of coloured glass between rays, like a sun that rises over the lintel.
            (float sin, float cos) = MathF.SinCos(i * MathF.PI / Panes);
            // Follows the ray from the heart until it meets the top or the side of the opening,
            // whichever is nearer. At 30° that is min(0.64, 0.577), the side at a height of 0.289;
            // at 60° min(0.37, 1), the top. The floor of 0.01 prevents a division by zero where
            // the ray runs level or upright.
            Vector3 way = new(cos, sin, 0f), to = heart + way * MathF.Min(Glass / MathF.Max(0.01f, sin), Width / 2f / MathF.Max(0.01f, MathF.Abs(cos)));
            // Moves the pane outwards between its two rays, the inner corner more than the outer
            // ones, so that neighbours do not touch.
            Vector3 gap = (last - heart + to - heart) * 0.06f;
            // Seed & 2 is 0 or 2 and chooses the first or the second pair of colours; i % 2
            // alternates within the pair, so s_panes must keep four entries.
            mesh.Triangle(new Paint(Paint.Glass, Color.Parse(s_panes[i % 2 + (house.Seed & 2)]), 0f, 0.8f), heart + gap, last + gap * 0.3f, to + gap * 0.3f);
            last = to;
        }

        Paint plate = Paint.Plain("2F5F9F"), brass = Paint.Plain("D2A24A");
        mesh.Box(plate, new(right + 0.17f, floor + 1.5f, front - 0.03f), new(right + 0.41f, floor + 1.68f, front), Sides.OnWall);
        for (int i = 0; i < 2; i++)
        {
            // The upper bound of Next is exclusive, so figures run from 1 to 9 and a number never
            // holds a zero.
            Digit(mesh, random.Next(1, 10), right + 0.22f + i * 0.085f, floor + 1.54f, front - 0.035f);
        }

        mesh.Quad(brass, new(middle - 0.14f, floor + 1.02f, face), new(middle + 0.14f, floor + 1.02f, face), new(middle + 0.14f, floor + 1.08f, face), new(middle - 0.14f, floor + 1.08f, face), 9f);
        // Just above the step, whose top is at floor + 0.03, so that the mat is not buried in it.
        float ground = floor + 0.035f;
        mesh.Quad(Paint.Plain(s_mats[random.Next(s_mats.Length)]), new(middle - 0.34f, ground, front - 0.36f), new(middle + 0.34f, ground, front - 0.36f), new(middle + 0.34f, ground, front - 0.06f), new(middle - 0.34f, ground, front - 0.06f), 9f);
        // Counts down to 0 inclusive, which gives one to three pairs.
        for (int i = random.Next(3); i >= 0; i--)
        {
            Paint sole = Paint.Plain(s_sandals[random.Next(s_sandals.Length)]);
            // Pairs are 0.3 apart, while one pair with its scatter takes less than 0.28, so they
            // cannot overlap.
            float x = left - 0.12f + i * 0.3f + 0.06f * random.NextSingle(), z = front - 0.33f + 0.05f * random.NextSingle();
            for (int foot = 0; foot < 2; foot++)
            {
                float at = x + foot * 0.12f, turned = z + foot * 0.03f;
                mesh.Box(sole, new(at, ground, turned), new(at + 0.085f, ground + 0.025f, turned + 0.23f), Sides.Standing);
                mesh.Box(sole.Shaded(0.7f), new(at - 0.004f, ground + 0.025f, turned + 0.06f), new(at + 0.089f, ground + 0.05f, turned + 0.09f), Sides.Standing);
            }
        }
    }

    /// <summary>Painted with a flat brush, in up to seven strokes.</summary>
    private static void Digit(MeshBuilder mesh, int digit, float left, float low, float z)
    {
        const float Wide = 0.055f, High = 0.1f, Stroke = 0.014f;
        ReadOnlySpan<(float X, float Y, float Width, float Height)> strokes =
        [
            (0f, High - Stroke, Wide, Stroke), (Wide - Stroke, High / 2f, Stroke, High / 2f), (Wide - Stroke, 0f, Stroke, High / 2f), (0f, 0f, Wide, Stroke),
            (0f, 0f, Stroke, High / 2f), (0f, High / 2f, Stroke, High / 2f), (0f, (High - Stroke) / 2f, Wide, Stroke),
        ];
        for (int i = 0; i < strokes.Length; i++)
        {
            // Bit i of the digit's entry switches strokes[i] on, so the order of the strokes above
            // has to match the table. digit must be from 0 to 9.
            if ((s_digits[digit] >> i & 1) == 1)
            {
                (float x, float y, float width, float height) = strokes[i];
                mesh.Quad(Paint.Plain("F4F0E6"), new(left + x, low + y, z), new(left + x + width, low + y, z), new(left + x + width, low + y + height, z), new(left + x, low + y + height, z), 9f);
            }
        }
    }
}
