/*
 * Puts one straight piece of enclosure between two ground points into a MeshBuilder: hedge, wire,
 * balustrade, chain, garden wall or gate. Build measures the piece and sets the mesh's pose; the
 * private methods then work in local metres, with x from the left end to the right, y up from the
 * ground at the left end and z from the open side to the back. Except for the gate they also get
 * the rise over the whole piece, and lift what stands at x by slope * x / length. How near the
 * mesh is decides how much detail is made.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town;

/// <summary>What closes the ground beside the streets. All pieces run from left to right as seen from the open side.</summary>
public static class Fence
{
    /// <summary>
    /// These names have to agree with the cases in Build: any other string becomes a garden wall
    /// there and so counts as hiding people here. A gate doesn't hide them, whatever the kind.
    /// </summary>
    public static bool HidesPeople(string kind, bool gate) => !gate && kind is not ("hedge" or "wire" or "rail" or "chain");

    /// <param name="from">Left end on the ground.</param>
    /// <param name="gate">The way to a house's door: a low gate instead of the fence.</param>
    /// <param name="isLast">Nothing goes on at its right end.</param>
    /// <param name="gang">Whose part of the town it is.</param>
    public static void Build(MeshBuilder mesh, string kind, Vector3 from, Vector3 to, bool gate, int seed, bool isLast = false, string gang = "")
    {
        if (mesh.Far)
        {
            return;
        }

        // Length is measured flat on the ground and slope is the whole rise, not a gradient: from
        // (0, 0, 0) to (4, 1, 3) gives a length of 5 and a slope of 1.
        Vector3 along = to - from;
        float length = new Vector2(along.X, along.Z).Length(), slope = along.Y;
        // Everything below divides by length, so a piece without any must not get past here.
        if (length < 0.05f)
        {
            return;
        }

        Vector3 right = new Vector3(along.X, 0f, along.Z) / length;
        // Right × up points away from the open side: with right along +X it is +Z. That is why
        // fronts have the smaller z in all the methods below.
        mesh.Pose = new Pose(from, Maths.Yaw(Vector3.Cross(right, Vector3.UnitY)));
        mesh.Ground = from.Y;
        // A gate goes before the kind, and it gets no slope: it stands level at the height of the
        // left end.
        if (gate)
        {
            Gate(mesh, length);
            return;
        }

        switch (kind)
        {
            case "hedge":
                // People look over it, a camera behind it doesn't.
                mesh.Veil(() => Hedge(mesh, length, slope, seed), ground: GroundKind.Grass);
                break;
            case "wire":
                // Bars before the player go with their posts and rails: stumps would float there.
                mesh.Veil(() => Wire(mesh, length, slope));
                break;
            case "rail":
                mesh.Veil(() => Balustrade(mesh, length, slope));
                break;
            case "chain":
                Chain(mesh, length, slope, isLast);
                break;
            // Catches unknown kinds too. The last argument is the distance along the fence's own
            // direction: a piece of 5 m that starts at 10 is followed by one that starts at 15, so
            // it runs on over the joint.
            default:
                GardenWall.Build(mesh, length, slope, seed, Palette.GardenAt(gang, (from + to) / 2f), Vector3.Dot(from, right));
                break;
        }
    }

    private static void Hedge(MeshBuilder mesh, float length, float slope, int seed)
    {
        Color green = Color.Lerp(Color.Parse("5C8F42"), Color.Parse("7FAA4E"), Noise.At(seed, 4));
        const float High = 1.05f;
        const float Front = 0.05f, Back = 0.47f;
        if (!mesh.Near)
        {
            // Without twigs to hide it, the plain box goes up to the full height. It starts below
            // the ground so that no gap shows under it.
            Slanted(mesh, Paint.Leaf(green * 0.82f), 0f, length, -0.3f, High, Front, Back, slope, length);
            return;
        }

        // Between the leaves one sees their own colour in the shade, and no straight edge.
        const float Cut = 0.12f;
        const int EndLeaves = 9;
        Paint inside = Paint.Leaf(green * 0.88f);
        // The box ends at 0.93, and the next three quads close the rest up to 1.05: a bevel in
        // front, the flat top and a bevel behind.
        Slanted(mesh, inside, 0f, length, -0.3f, High - Cut, Front, Back, slope, length);
        mesh.Quad(inside, new(0f, High - Cut, Front), new(length, High - Cut + slope, Front), new(length, High + slope, Front + Cut), new(0f, High, Front + Cut));
        mesh.Quad(inside, new(0f, High, Front + Cut), new(length, High + slope, Front + Cut), new(length, High + slope, Back - Cut), new(0f, High, Back - Cut));
        mesh.Quad(inside, new(length, High - Cut + slope, Back), new(0f, High - Cut, Back), new(0f, High, Back - Cut), new(length, High + slope, Back - Cut));

        // The same seed gives the same hedge. One more draw anywhere below moves all the twigs
        // after it.
        var random = new Random(seed);
        Paint leaf = Paint.Leaf(green);

        // Beside a gate one sees its ends.
        foreach ((float at, float low, float away) in (ReadOnlySpan<(float, float, float)>)[(0f, 0f, -1f), (length, slope, 1f)])
        {
            (float front, float back) = away < 0f ? (Back, Front) : (Front, Back);
            // At the left end front and back change places so that the face looks outwards, and
            // the cut changes its sign with them: 0.47 - 0.12 = 0.35 and 0.05 + 0.12 = 0.17 still
            // lead inwards.
            float cut = away < 0f ? -Cut : Cut;
            mesh.Quad(inside, new(at, High - Cut + low, front), new(at, High - Cut + low, back), new(at, High + low, back - cut), new(at, High + low, front + cut), 9f);
            for (int i = 0; i < EndLeaves; i++)
            {
                // The middle of the i-th of nine equal layers, from about 0.06 to 0.99 m; only the
                // depth is left to chance.
                float up = High * (i + 0.5f) / EndLeaves;
                Foliage.Twig(mesh, leaf, new(at + away * 0.04f, low + up, Front + (Back - Front) * random.NextSingle()), Vector3.UnitX * away, 0.38f, 0.78f + 0.3f * up / High, random);
            }
        }

        int leaves = (int)(length * 37f);

        // For some neighbours green is enough.
        Paint? flower = Noise.At(seed / 64, 9) < 0.55f ? Paint.Leaf(Color.Parse((seed / 64 & 3) switch { 0 => "E8492A", 1 => "F6F1E0", 2 => "E0708F", _ => "F2B92E" })) : null;
        // An extra row along the two bevels, where the hedge's outline shows: 4 m have 148 leaves
        // below and 74 here, one in three of them behind.
        for (int i = 0; i < leaves / 2; i++)
        {
            float at = random.NextSingle() * length, low = slope * at / length;
            bool isBehind = i % 3 == 0;
            Vector3 away = Vector3.Normalize(new Vector3(0f, 1f, isBehind ? 1f : -1f));
            Vector3 place = new(at, low + High - Cut * 0.5f, isBehind ? Back - Cut * 0.5f : Front + Cut * 0.5f);
            Foliage.Twig(mesh, leaf, place + away * (0.06f * random.NextSingle()), away, 0.38f, 0.98f + 0.14f * random.NextSingle(), random);
        }

        for (int i = 0; i < leaves; i++)
        {
            float at = random.NextSingle() * length, low = slope * at / length, luck = random.NextSingle();

            // Half of them on the side that people see, the rest on top and behind.
            (Vector3 place, Vector3 away) = luck < 0.5f ? (new Vector3(at, low + 0.08f + (High - 0.08f) * random.NextSingle(), Front), -Vector3.UnitZ)
                : luck < 0.78f ? (new Vector3(at, low + High, Front + (Back - Front) * random.NextSingle()), Vector3.UnitY)
                : (new Vector3(at, low + 0.2f + (High - 0.2f) * random.NextSingle(), Back), Vector3.UnitZ);
            // Darker towards the ground: 0.78 at the foot, 1.08 at the top. The rise is taken off
            // first, or the hedge would grow brighter uphill.
            Foliage.Twig(mesh, leaf, place + away * 0.04f, away, 0.38f, 0.78f + 0.3f * (place.Y - low) / High, random);
            // Colour and whether there are blossoms at all hang on seed / 64, so seeds 128 to 191
            // share them while their twigs differ.
            if (flower is Paint petals && i % 4 == 0)
            {
                Foliage.Blossom(mesh, petals, place + away * 0.13f, away, 0.13f);
            }
        }
    }

    private static void Wire(MeshBuilder mesh, float length, float slope)
    {
        Paint steel = Paint.Plain("5F7C74"), post = Paint.Plain("4A5F5A");
        const float High = 1.35f, Thick = 0.018f;
        // The post stands at the left end alone; at a joint the next piece brings its own.
        mesh.Box(post, new(0f, -0.4f, 0.02f), new(0.07f, High + 0.08f, 0.09f), Sides.Standing);
        foreach (float y in (ReadOnlySpan<float>)[0.14f, High - 0.06f])
        {
            Slanted(mesh, steel, 0f, length, y, y + 0.045f, 0.035f, 0.075f, slope, length);
        }

        for (float at = 0.2f; at < length; at += mesh.Near ? 0.18f : 0.5f)
        {
            // Bars stay upright and are lifted one by one: with a rise of 0.5 over 5 m, the one at
            // 2 m stands 0.2 higher.
            float low = slope * at / length;
            mesh.Box(steel, new(at - Thick / 2f, 0.14f + low, 0.045f), new(at + Thick / 2f, High + low, 0.045f + Thick), mesh.Near ? Sides.Around : Sides.Front | Sides.Back);
        }
    }

    private static void Balustrade(MeshBuilder mesh, float length, float slope)
    {
        Paint stone = Paint.Plain("F1E7D4");
        Slanted(mesh, stone, 0f, length, -0.4f, 0.16f, 0f, 0.24f, slope, length);
        Slanted(mesh, stone, 0f, length, 0.88f, 1.02f, -0.02f, 0.26f, slope, length);
        float step = mesh.Near ? 0.25f : 0.5f;
        // Half a step is left free at the left end, so where the length is a whole number of steps
        // the spacing runs on across the joint.
        for (float at = step / 2f; at < length; at += step)
        {
            float low = slope * at / length;
            // Two tubes meet at 0.52 with the same radius, which makes a baluster that bulges in
            // the middle and fills the space between foot and rail.
            mesh.Tube(stone, new(at, 0.16f + low, 0.12f), new(at, 0.52f + low, 0.12f), 0.05f, 0.08f, 6);
            mesh.Tube(stone, new(at, 0.52f + low, 0.12f), new(at, 0.88f + low, 0.12f), 0.08f, 0.05f, 6);
        }
    }

    private static void Chain(MeshBuilder mesh, float length, float slope, bool isLast)
    {
        // Compared with the whole rise in metres, however long the piece is.
        const float Steepest = 0.4f;
        Post(Vector3.Zero);
        // Other pieces leave their right post to the neighbour, whose left post stands in the same
        // place.
        if (isLast)
        {
            Post(new Vector3(length, slope, 0f));
        }

        // Down a quay's wall hangs no chain.
        if (MathF.Abs(slope) < Steepest)
        {
            mesh.Wire(new(0f, 0.66f, 0.15f), new(length, 0.66f + slope, 0.15f), 0.14f, 0.022f);
        }

        void Post(Vector3 foot)
        {
            Paint iron = Paint.Plain("3E4A50");
            mesh.Tube(iron, foot + new Vector3(0f, -0.1f, 0.15f), foot + new Vector3(0f, 0.78f, 0.15f), 0.09f, 0.07f, 7);
            mesh.Ball(iron, foot + new Vector3(0f, 0.82f, 0.15f), new Vector3(0.1f), 6);
        }
    }

    private static void Gate(MeshBuilder mesh, float length)
    {
        Paint post = Paint.Plaster("F1E7D4"), iron = Paint.Plain("35547F");
        foreach (float x in (ReadOnlySpan<float>)[0f, length - 0.24f])
        {
            mesh.Box(post, new(x, -0.4f, -0.02f), new(x + 0.24f, 1.45f, 0.24f), Sides.Standing, 0.03f);
        }

        // Bars are 0.03 wide, so this limit keeps the last one clear of the right post. A gate of
        // 1.2 m gets five of them when near.
        for (float x = 0.32f; x < length - 0.28f; x += mesh.Near ? 0.14f : 0.3f)
        {
            mesh.Box(iron, new(x, 0.08f, 0.09f), new(x + 0.03f, 1.15f, 0.12f), Sides.Standing);
        }

        mesh.Box(iron, new(0.24f, 0.95f, 0.08f), new(length - 0.24f, 1f, 0.13f), Sides.All);
        mesh.Box(iron, new(0.24f, 0.15f, 0.08f), new(length - 0.24f, 0.2f, 0.13f), Sides.All);
    }

    /// <summary>A box whose right end lies higher or lower than its left one.</summary>
    internal static void Slanted(MeshBuilder mesh, Paint paint, float left, float right, float low, float high, float front, float back, float slope, float length)
    {
        // Length is that of the whole piece, not of this box, so a part lies on the same incline:
        // from 2 to 4 m of 6 with a rise of 0.6, the ends are lifted by 0.2 and 0.4. It must not
        // be zero.
        float a = slope * left / length, b = slope * right / length;
        // Corners start low on the left as seen from outside and go right, then up; the other
        // faces keep this order. There is none for the underside.
        mesh.Quad(paint, new(left, low + a, front), new(right, low + b, front), new(right, high + b, front), new(left, high + a, front));
        mesh.Quad(paint, new(right, low + b, back), new(left, low + a, back), new(left, high + a, back), new(right, high + b, back));
        mesh.Quad(paint.Shaded(1.04f), new(left, high + a, front), new(right, high + b, front), new(right, high + b, back), new(left, high + a, back));
        mesh.Quad(paint, new(left, low + a, back), new(left, low + a, front), new(left, high + a, front), new(left, high + a, back), 9f);
        mesh.Quad(paint, new(right, low + b, front), new(right, low + b, back), new(right, high + b, back), new(right, high + b, front), 9f);
    }
}
