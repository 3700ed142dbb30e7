/*
 * Builds several kinds of tree from a trunk, boughs and clumps of leaves. Street and forest trees
 * share the private Build and differ in size, clumps and leaves; BuildShade and BuildBanyan shape
 * their own crowns. For a far mesh each kind comes down to a trunk and one or two balls in Distant
 * paint. Otherwise clumps are set round the crown's middle and handed to Foliage.Clump, with fewer
 * leaves unless the mesh is near.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Broad-leaved trees: in streets and gardens, and, with fewer leaves, on the hills.</summary>
public static class Tree
{
    /// <summary>With fewer, a crown looks like a cube on its corner.</summary>
    public const int DistantSides = 10;

    /// <summary>
    /// Also the mark of a street tree: the private Build compares its clumps with this number to
    /// choose the limed trunk and the leaf size. A forest tree with as many clumps would be limed
    /// too.
    /// </summary>
    private const int StreetClumps = 4;

    private static readonly Color Leaves = Color.Parse("6F9C48"), Deep = Color.Parse("4F8444"), Bright = Color.Parse("93B44C"), Bark = Color.Parse("7A5A42");

    public static void Build(MeshBuilder mesh, Random random, float size) => Build(mesh, random, size, StreetClumps, mesh.Near ? 145 : 20);

    /// <summary>A wide crown on high boughs: one stands under it, and the sun falls through in flecks.</summary>
    public static void BuildShade(MeshBuilder mesh, Random random, float size)
    {
        Color color = Color.Lerp(Leaves, Bright, 0.25f + 0.4f * random.NextSingle());
        Vector3 crown = new(0f, 4.9f * size, 0f);
        if (mesh.Far)
        {
            mesh.Tube(new Paint(Paint.Distant, Bark), new(0f, -0.2f, 0f), crown, 0.22f * size, 0.14f * size, 6);
            mesh.Ball(new Paint(Paint.Distant, color * 0.92f), crown, new Vector3(2.7f, 1.3f, 2.7f) * size, DistantSides);
            return;
        }

        const int Clumps = 8;
        Paint bark = Paint.Plain(Bark);
        Vector3 fork = new((random.NextSingle() - 0.5f) * 0.3f, 2.7f * size, (random.NextSingle() - 0.5f) * 0.3f);
        mesh.Tube(bark, new(0f, -0.2f, 0f), fork, 0.24f * size, 0.16f * size, 8);
        for (int i = 0; i < Clumps; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / (Clumps - 1) + 0.5f * random.NextSingle());
            // The last clump sits on top in the middle, so the ring has seven, about 51 degrees
            // apart, each turned on by up to 29 degrees.
            float away = i == Clumps - 1 ? 0f : 1.75f + 0.35f * random.NextSingle();
            Vector3 at = new Vector3(sin * away, (i == Clumps - 1 ? 5.5f : 4.5f) + 0.4f * random.NextSingle(), cos * away) * size;
            if (i % 2 == 0)
            {
                mesh.Tube(bark, fork * 0.97f, Vector3.Lerp(fork, at, 0.8f), 0.11f * size, 0.045f * size, 6);
            }

            float radius = (0.95f + 0.3f * random.NextSingle()) * size;
            Foliage.Clump(mesh, at, new Vector3(radius * 1.15f, radius * 0.7f, radius * 1.15f), crown - Vector3.UnitY * 0.8f, mesh.Near ? 92 : 13, (mesh.Near ? 0.6f : 1.3f) * MathF.Sqrt(size), color * (0.95f + 0.1f * random.NextSingle()), new Random(random.Next()));
        }
    }

    public static void BuildForest(MeshBuilder mesh, Random random, float size) => Build(mesh, random, size * 1.25f, 3, mesh.Near ? 70 : 8);

    private static void Build(MeshBuilder mesh, Random random, float size, int clumps, int leaves)
    {
        // Height and colour are drawn before the far check, so a tree keeps both at each distance.
        // At size 1 the trunk is 2.5 to 3.4 high and the crown's middle lies 0.9 above that.
        float trunk = (2.5f + random.NextSingle() * 0.9f) * size, spread = 1.15f * size;
        Color color = Color.Lerp(Color.Lerp(Leaves, Deep, random.NextSingle()), Bright, random.NextSingle() * 0.6f);
        Vector3 crown = new(0f, trunk + 0.9f * size, 0f);
        if (mesh.Far)
        {
            BuildDistant(mesh, random, crown, size, color * 0.92f);
            return;
        }

        // The lean is up to 0.4 each way, whatever the size. At half height the knee has only 12
        // percent of it, so the trunk rises almost straight and bends above.
        Vector3 bend = new((random.NextSingle() - 0.5f) * 0.8f, trunk, (random.NextSingle() - 0.5f) * 0.8f), knee = bend * new Vector3(0.12f, 0.5f, 0.12f);
        mesh.Trunk(Paint.Plain(Bark), (new(0f, -0.2f, 0f), 0.2f * size), (knee, 0.15f * size), (bend, 0.11f * size), 7);
        if (clumps == StreetClumps)
        {
            // Lime keeps the ants away, as high as the painter could reach from his bicycle.
            const float Lime = 1.05f, Thick = 0.015f;
            // The coat follows the trunk's taper, which takes 0.05 * size off the radius by half
            // height. With size 1 and trunk 3 the radius at its top is 0.2 - 0.035 = 0.165, and
            // Thick makes it 0.18. This holds only while Lime stays below the knee.
            mesh.Tube(Paint.Plain("EDE4D2"), new(0f, -0.1f, 0f), new(bend.X * 0.02f, Lime, bend.Z * 0.02f), 0.2f * size + Thick, (0.2f - 0.1f * Lime / trunk) * size + Thick, 7);
        }

        // Boughs leave the trunk well below the crown, where it bends.
        Vector3 fork = bend * new Vector3(0.45f, 0.74f, 0.45f);
        for (int i = 0; i < clumps; i++)
        {
            float turn = i * MathF.Tau / (clumps - 1) + random.NextSingle();
            (float sin, float cos) = MathF.SinCos(turn);
            // The ring's clumps lie between 0.2 below and 0.3 above the crown's middle, times
            // size; the last one crowns them at 0.75.
            Vector3 at = i == clumps - 1 ? crown + new Vector3(0f, 0.75f * size, 0f) : crown + new Vector3(sin * spread, (random.NextSingle() - 0.4f) * 0.5f * size, cos * spread);
            if (mesh.Near && i < clumps - 1)
            {
                mesh.Tube(Paint.Plain(Bark), fork, Vector3.Lerp(bend, at, 0.6f), 0.1f * size, 0.05f * size, 5);
            }

            float radius = (1.25f + 0.35f * random.NextSingle()) * size;

            // Leaves have luck of their own: however many there are, the branches stay where they grew.
            Foliage.Clump(mesh, at, new Vector3(radius, radius * 0.74f, radius), crown - Vector3.UnitY * 0.5f, leaves, (!mesh.Near ? 1.35f : clumps == StreetClumps ? 0.6f : 0.86f) * MathF.Sqrt(size), color * (0.95f + 0.1f * random.NextSingle()), new Random(random.Next()));
        }
    }

    /// <summary>Beyond a fence it is seen from thirty metres: a trunk and two heaps of leaves.</summary>
    private static void BuildDistant(MeshBuilder mesh, Random random, Vector3 crown, float size, Color color)
    {
        (float sin, float cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        mesh.Tube(new Paint(Paint.Distant, Bark), new(0f, -0.2f, 0f), crown, 0.2f * size, 0.11f * size, 6);
        // The two heaps go opposite ways along one random bearing, the darker one low and the
        // lighter one high.
        mesh.Ball(new Paint(Paint.Distant, color * 0.94f), crown - new Vector3(sin * 0.45f, 0.1f, cos * 0.45f) * size, new Vector3(1.9f, 1.3f, 1.9f) * size, DistantSides);
        mesh.Ball(new Paint(Paint.Distant, color * 1.06f), crown + new Vector3(sin * 0.75f, 0.7f, cos * 0.75f) * size, new Vector3(1.35f, 1.05f, 1.35f) * size, DistantSides);
    }

    /// <summary>The old banyan of the square: many clumps, ribs at its foot, hanging roots.</summary>
    public static void BuildBanyan(MeshBuilder mesh, Random random, float height)
    {
        // At a height of 11 the scaled measures below hold as written; 22 doubles them and puts
        // the crown's middle at 13.2.
        float scale = height / 11f;
        Vector3 crown = new(0f, 6.6f * scale, 0f);
        if (mesh.Far)
        {
            mesh.Ball(new Paint(Paint.Distant, Deep), crown, new Vector3(6f, 3.4f, 6f) * scale, 10);
            mesh.Tube(new Paint(Paint.Distant, Bark), Vector3.Zero, crown, 0.7f, 0.7f, 6);
            return;
        }

        Paint bark = Paint.Plain(Bark);

        // Its foot is as wide as a stall, and people fight round it.
        mesh.Veil(() =>
        {
            mesh.Tube(bark, new(0f, -0.2f, 0f), new(0.1f, 2.2f * scale, 0f), 0.85f * scale, 0.6f * scale, 10);
            mesh.Tube(bark, new(0.1f, 2.2f * scale, 0f), new(0f, 5f * scale, 0f), 0.6f * scale, 0.4f * scale, 9);
            mesh.Solid(new Vector3(-0.88f, 0f, -0.88f) * scale, new Vector3(0.88f, 5f, 0.88f) * scale, GroundKind.Wood);
            for (int i = 0; i < 9; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 9f + 0.3f);
                mesh.Tube(bark, new(sin * 1.2f * scale, -0.1f, cos * 1.2f * scale), new(sin * 0.3f * scale, 1.7f * scale, cos * 0.3f * scale), 0.1f * scale, 0.28f * scale, 5);
            }
        });

        for (int i = 0; i < 14; i++)
        {
            // 2.4 radians is about the golden angle, which with the square root spreads the clumps
            // evenly without lining them up. Clump 0 is in the middle; clump 7 is 1.4 + 3.2 *
            // 0.707 = 3.66 out, times scale.
            float turn = i * 2.4f, out1 = i == 0 ? 0f : (1.4f + 3.2f * MathF.Sqrt(i / 14f)) * scale;
            (float sin, float cos) = MathF.SinCos(turn);
            // The distance already has scale in it, hence the division. The crown falls by 0.36
            // for each unit outward: before its luck clump 7 lies 1.6 - 1.32 = 0.28 above the
            // middle, and clump 13 about level with it.
            Vector3 at = crown + new Vector3(sin * out1, (1.6f - out1 * 0.36f / scale + 0.4f * random.NextSingle()) * scale, cos * out1);
            float radius = (1.5f + 0.45f * random.NextSingle()) * scale;
            if (i % 2 == 1)
            {
                mesh.Tube(bark, new(0f, 4.2f * scale, 0f), Vector3.Lerp(new(0f, 5f * scale, 0f), at, 0.85f), 0.24f * scale, 0.08f * scale, 5);
            }

            Foliage.Clump(mesh, at, new Vector3(radius, radius * 0.74f, radius), crown - Vector3.UnitY, mesh.Near ? 300 : 30, mesh.Near ? 0.42f : 1.1f, Color.Lerp(Leaves, Deep, random.NextSingle()), random);
            if (mesh.Near && i > 2)
            {
                // The third argument is a height above the ground, not a length, and it isn't
                // scaled: with the luck added in HangRoots the tips end between 2.9 and 4.9.
                HangRoots(mesh, at - Vector3.UnitY * radius * 0.4f, 2.9f + 1.3f * random.NextSingle(), random);
            }
        }
    }

    /// <summary>A beard of roots that grow down from a bough and end above people's heads.</summary>
    private static void HangRoots(MeshBuilder mesh, Vector3 bough, float end, Random random)
    {
        const int Roots = 4;
        Paint bark = Paint.Plain(Bark * 1.25f);
        for (int i = 0; i < Roots; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * 2.1f + bough.X);
            // The bearing comes from i and the bough's X, so beards differ without a draw; only
            // the tip's height takes one. Tips stand closer together than tops, 0.09 from the
            // middle against 0.22, which gathers the beard.
            Vector3 top = bough + new Vector3(sin, 0f, cos) * 0.22f, tip = new(bough.X + sin * 0.09f, end + 0.7f * random.NextSingle(), bough.Z + cos * 0.09f);
            Vector3 middle = Vector3.Lerp(top, tip, 0.55f) + new Vector3(cos, 0f, sin) * 0.06f;
            mesh.Tube(bark, top, middle, 0.045f, 0.03f, 4);
            mesh.Tube(bark, middle, tip, 0.03f, 0.006f, 4);
        }
    }
}
