/*
 * Fills a MeshBuilder with the scenery beyond the town: ground and trees for one square tile at a
 * time, and water, islands and boats at fixed places. Ground and trees take their heights from the
 * same private function, which returns the land's own height inside the town's rectangle and
 * blends into hills, coast and sea floor outside it, so the crowns sit on the slopes that are
 * drawn. The fixed pieces hang on Land.WaterLevel and need no instance. No state is kept between
 * calls; variation comes from noise keyed by position or index and from one fixed seed.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>The land around the town: wooded hills to the north, a coast running on to both sides, and the open sea.</summary>
public sealed class Horizon(Land land)
{
    /// <summary>How far the land goes on, and how large its squares are.</summary>
    public const int Reach = 768, Step = 32;

    /// <summary>
    /// The coasts are z values with the land on the side of greater z, and SeaFloor is the height
    /// that the ground sinks to on the other side.
    /// </summary>
    private const float Rise = 78f, WestCoast = -187f, EastCoast = -112f, SeaFloor = -4f;
    private const int Grove = 24;

    /// <summary>Farther outside the town than this a wood is one round crown beside the other.</summary>
    private const float SingleFrom = 160f;

    private static readonly Color Meadow = Color.Parse("86A957"), Forest = Color.Parse("5F8F48"), Sand = Color.Parse("E6D2A4");

    public void Ground(MeshBuilder mesh, int left, int bottom, int size)
    {
        const int Grid = 16;
        var paint = new Paint(Paint.Distant, Color.White);
        // Neighbouring squares share their corners through this table, so each height, normal and
        // colour is worked out once and the shading runs on without seams inside a tile.
        var corners = new Dictionary<(int, int), int>();
        // Size should be a multiple of Grid: with 40 the squares would start at 0, 16 and 32 and
        // end at 48, beyond the tile.
        for (int z = bottom; z < bottom + size; z += Grid)
        {
            for (int x = left; x < left + size; x += Grid)
            {
                int a = Corner(x, z), b = Corner(x + Grid, z), c = Corner(x + Grid, z + Grid), d = Corner(x, z + Grid);
                mesh.Face(paint, a, b, c);
                mesh.Face(paint, a, c, d);
            }
        }

        int Corner(int x, int z)
        {
            if (!corners.TryGetValue((x, z), out int number))
            {
                float high = Height(x, z);
                // The slope is measured over 16 units, 8 to each side, and the same 16 is the
                // upward part: a rise of 16 over that span tilts the normal by 45 degrees. It asks
                // Height and not the tile's corners, so tiles agree along their common border.
                Vector3 normal = Vector3.Normalize(new Vector3(Height(x - 8f, z) - Height(x + 8f, z), 16f, Height(x, z - 8f) - Height(x, z + 8f)));
                // The noise shifts the height at which meadow turns into forest, so the border
                // between them doesn't follow a contour line.
                float woods = Maths.SmoothStep(6f, 22f, high + 6f * Noise.Smooth(new Vector3(x, 0f, z) * 0.02f));
                Color color = high < 0.7f ? Sand : Color.Lerp(Meadow, Forest, woods) * (1f + 0.08f * Noise.Smooth(new Vector3(x, 5f, z) * 0.03f));
                corners[(x, z)] = number = mesh.Corner(new Paint(Paint.Distant, color), new Vector3(x, high, z), normal);
            }

            return number;
        }
    }

    public static void Sea(MeshBuilder mesh)
    {
        // It lies a hand deeper than the harbour's own water, which covers it inside the town.
        const float Level = Land.WaterLevel - 0.12f, Far = 1400f;
        var water = new Paint("water/plain", Color.Parse("3F8FA6"));
        // The near edge at z = -60 lies landward of both coast lines, so the water runs on below
        // the rising ground and the beach itself cuts its visible border.
        mesh.Quad(water, new(-Far, Level, -Far), new(Far, Level, -Far), new(Far, Level, -60f), new(-Far, Level, -60f), 60f);
    }

    /// <summary>Three wooded islands before the beach, so that the sea has a far side to dream of. Only their near slopes exist.</summary>
    public static void Islands(MeshBuilder mesh)
    {
        const int Steps = 12;
        foreach ((float left, float z, float wide, float high) in (ReadOnlySpan<(float, float, float, float)>)[(-215f, -450f, 130f, 34f), (-96f, -475f, 60f, 13f), (44f, -485f, 104f, 21f)])
        {
            for (int i = 0; i < Steps; i++)
            {
                (Vector3 shore0, Vector3 grove0, Vector3 ridge0) = Slope(i);
                (Vector3 shore1, Vector3 grove1, Vector3 ridge1) = Slope(i + 1);
                mesh.Quad(new Paint(Paint.Distant, Sand * 0.9f), shore1, shore0, grove0, grove1, 0f);
                // The noise takes the strip's number and the island's height, so strips differ in
                // shade and islands don't repeat each other.
                mesh.Quad(new Paint(Paint.Distant, Forest * (0.72f + 0.16f * Noise.At(i, (int)high))), grove1, grove0, ridge0, ridge1, 0f);
            }

            (Vector3 Shore, Vector3 Grove, Vector3 Ridge) Slope(int step)
            {
                // Rise goes from 0 at one tip over 1 in the middle back to 0. The Max is needed
                // because the sine of MathF.PI comes out slightly below zero, and a fractional
                // power of a negative number is NaN.
                float along = step / (float)Steps, x = left + wide * along, rise = MathF.Pow(MathF.Max(0f, MathF.Sin(MathF.PI * along)), 0.8f);
                // The noise depends on the step and the island alone, so the end of one strip and
                // the start of the next get the same ridge and no gap opens between them.
                float peak = high * rise * (0.62f + 0.55f * Noise.At(step, (int)wide));
                return (new(x, Land.WaterLevel - 0.5f, z + 14f * rise), new(x, Land.WaterLevel + 1.6f * rise, z + 9f * rise), new(x, Land.WaterLevel + peak, z - 12f));
            }
        }
    }

    /// <summary>Boats that never come nearer: a sea without them is only a colour.</summary>
    public static void Boats(MeshBuilder mesh)
    {
        const float Grown = 2.2f;
        // The seed keeps the fleet alike in each build. Each boat draws size, heading and colour
        // in this order, so a boat put into the middle of the list, or one more draw, changes all
        // boats after it.
        var random = new Random(11);
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-190f, -262f), (-128f, -330f), (-52f, -285f), (-8f, -352f), (58f, -270f), (96f, -335f), (150f, -290f), (210f, -330f), (262f, -268f), (318f, -222f), (352f, -300f), (400f, -244f), (462f, -290f), (300f, -372f)])
        {
            // A sail of its own colour, leaning with the wind, over a dark hull.
            float big = Grown * (0.8f + 0.5f * random.NextSingle()), way = random.Next(2) == 0 ? -1f : 1f;
            // Three and four both fall to the last case, so two of five draws give the pale sail.
            Color color = Color.Parse(random.Next(5) switch { 0 => "D2453C", 1 => "E3A92D", 2 => "2F7FA6", _ => "F8F2E4" });
            // Way flips x but cancels itself out in z: the headings are (1, 0, 0.35) and (-1, 0,
            // 0.35) before scaling. Both vectors carry the boat's size, so the corners below are
            // in boat lengths.
            Vector3 at = new(x, Land.WaterLevel, z), along = Maths.Normalize(new Vector3(1f, 0f, 0.35f * way)) * way * big, up = new Vector3(0f, big, 0f);
            Both(new Paint(Paint.Distant, Color.Parse("7A4E34")), at - along * 2.4f + up * 0.8f, at - along * 1.6f - up * 0.2f, at + along * 1.8f - up * 0.2f, at + along * 2.6f + up * 0.9f);
            Both(new Paint(Paint.Distant, color), at - along * 1.9f + up * 1f, at + along * 0.5f + up * 0.9f, at + along * 0.4f + up * 6f, at + along * 0.3f + up * 6f);
            // The last two corners are the same point, which makes the quad a triangle.
            Both(new Paint(Paint.Distant, Color.Parse("F4ECDC")), at + along * 0.7f + up * 1f, at + along * 2.3f + up * 1.1f, at + along * 0.6f + up * 4.8f, at + along * 0.6f + up * 4.8f);
        }

        void Both(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
        {
            mesh.Quad(paint, a, b, c, d, 0f);
            // The same corners in the opposite turn give the back, so that the thin shape has a
            // face towards either side.
            mesh.Quad(paint, b, a, d, c, 0f);
        }
    }

    /// <summary>Woods as round crowns, thicker where the land is high.</summary>
    public void Trees(MeshBuilder mesh, int left, int bottom, int size)
    {
        for (int z = bottom; z < bottom + size; z += Grove)
        {
            for (int x = left; x < left + size; x += Grove)
            {
                // The noise is keyed by the grid point, with another last number for each
                // property, so place, density, size and colour vary independently.
                float px = x + 22f * Noise.At(x, z, 1), pz = z + 22f * Noise.At(x, z, 2);
                float high = Height(px, pz), distance = Outside(px, pz);
                // The share that may stay grows from 0.22 at height 4 to 0.72 at height 30, and
                // loses up to 0.3 between 220 and 460 units from the town. Ground below 2.5 stays
                // bare, which keeps trees off the beach.
                if (high < 2.5f || Noise.At(x, z, 3) > 0.22f + 0.5f * Maths.SmoothStep(4f, 30f, high) - 0.3f * Maths.SmoothStep(220f, 460f, distance))
                {
                    continue;
                }

                float radius = 5f + 4f * Noise.At(x, z, 4);
                Color green = Color.Lerp(Color.Parse("5A8C42"), Color.Parse("7FA850"), Noise.At(x, z, 5));
                if (distance > SingleFrom)
                {
                    mesh.Ball(new Paint(Paint.Distant, green), new Vector3(px, high + radius * 0.4f, pz), new Vector3(radius, radius * 0.7f, radius), Things.Tree.DistantSides, -50f);
                    continue;
                }

                // From the quay one sees that a wood has more than one tree.
                const int Crowns = 4;
                for (int i = 0; i < Crowns; i++)
                {
                    (float sin, float cos) = MathF.SinCos(i * MathF.Tau / (Crowns - 1) + x);
                    float own = radius * (0.5f + 0.2f * Noise.At(x, z, 6 + i)), away = i == Crowns - 1 ? 0f : radius * 0.62f;
                    Vector3 at = new(px + sin * away, 0f, pz + cos * away);
                    // Each crown asks for the ground below itself, so a group follows the slope.
                    // The middle one is lifted more and stands out above the ring.
                    at.Y = Height(at.X, at.Z) + own * (i == Crowns - 1 ? 0.95f : 0.4f);
                    mesh.Ball(new Paint(Paint.Distant, green * (0.92f + 0.05f * i)), at, new Vector3(own, own * 0.8f, own), Things.Tree.DistantSides, -50f);
                }
            }
        }
    }

    private static float Outside(float x, float z)
    {
        // On each axis at most one of the two differences is positive, and inside the rectangle
        // neither is, so the result is 0 there and the straight distance to the nearest edge or
        // corner elsewhere.
        float dx = MathF.Max(0f, MathF.Max(Land.Left - x, x - Land.Left - Land.Size)), dz = MathF.Max(0f, MathF.Max(Land.Bottom - z, z - Land.Bottom - Land.Size));
        return MathF.Sqrt(dx * dx + dz * dz);
    }

    private float Height(float x, float z)
    {
        float distance = Outside(x, z), edge = land.Heights.Sample(x, z);
        if (distance <= 0f)
        {
            return edge;
        }

        // The line moves from -112 to -142 far to the east and from -187 to -137 far to the west.
        // It jumps at x = 0, which leaves no step in the ground where z is 140 or more past both
        // lines, since inland and shore are then 1 either way.
        float coast = x > 0f ? EastCoast - 30f * Maths.SmoothStep(250f, 500f, x) : WestCoast + 50f * Maths.SmoothStep(-260f, -600f, x);
        coast += 16f * Noise.Smooth(new Vector3(x * 0.013f, 2f, 0f));
        float inland = Maths.SmoothStep(0f, 140f, z - coast);
        // Hills start at 0 on the town's border, so the ground joins the land's own height there,
        // and reach full size 380 units out: 78 * 0.72, about 56, where both noises are 0.
        float hills = Rise * Maths.SmoothStep(0f, 380f, distance) * (0.72f + 0.4f * Noise.Smooth(new Vector3(x, 0f, z) * 0.0085f) + 0.12f * Noise.Smooth(new Vector3(x, 9f, z) * 0.03f));
        float shore = Maths.SmoothStep(-14f, 10f, z - coast);
        // Shore mixes land and sea floor: 14 units before the coast line the result is exactly
        // SeaFloor, 10 units behind it the land alone counts.
        return (edge * (1f - 0.5f * Maths.SmoothStep(0f, 200f, distance)) + hills * inland) * shore + SeaFloor * (1f - shore);
    }
}
