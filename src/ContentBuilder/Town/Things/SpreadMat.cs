/*
 * Lays a mat on the ground and puts things on it, in two versions. Dry and Rest both call Lay for
 * the mat and stop there unless the mesh is near; Lay itself draws nothing for a far one. Dry then
 * sets out its goods with Rows, in a grid, or with Strew, at random, and both hand each piece to
 * Put. Rest places its things directly. Positions are measured from the middle of the mat.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A mat on the ground. In yards and squares a household dries on it what it sells, on lawns somebody has his break.</summary>
public static class SpreadMat
{
    /// <summary>
    /// Lies is the height of the woven top, and On the lowest for flat things upon it. On must stay
    /// the greater, or the mat would cover them.
    /// </summary>
    private const float HalfWide = 1.15f, HalfDeep = 0.75f, Hem = 0.09f, Lies = 0.03f, On = 0.045f;

    private static readonly string[][] s_weaves = [["D9B878", "C99F5C"], ["C84B4B", "F0DDB0"], ["2F8F86", "EED9A6"], ["D98A3A", "7A4A6E"]];
    private static readonly string[] s_crackers = ["F4E8D4", "F2B8B0", "F0D57A"], s_batik = ["7A4A2E", "2E4F7A", "8E2A3A", "D9A441"];

    /// <summary>Crackers, chillies, small fish or corn; now and then a length of batik.</summary>
    public static void Dry(MeshBuilder mesh, Random random, float size)
    {
        // Chosen before the mat is laid, because 4 swaps the woven stripes for one length of
        // batik. Crackers have two chances in five, the others one each.
        int what = random.Next(5);
        Lay(mesh, s_weaves[0], what == 4 ? s_batik[random.Next(s_batik.Length)] : null);
        if (!mesh.Near)
        {
            return;
        }

        string cracker = s_crackers[random.Next(s_crackers.Length)];
        switch (what)
        {
            case 0 or 1:
                Rows(mesh, random, 10, 6, new Vector2(0.075f, 0.075f), [cracker]);
                break;
            case 2:
                Strew(mesh, random, 110, new Vector2(0.085f, 0.02f), ["C8281E", "E0402A", "A81E1E", "D9602A"]);
                break;
            case 3:
                Rows(mesh, random, 13, 5, new Vector2(0.035f, 0.11f), ["B9C4CC", "95A6B4"]);
                break;
            default:
                // The wax has left its flowers in rows.
                Rows(mesh, random, 11, 6, new Vector2(0.06f, 0.03f), ["F0DDB0", "E3B75A"]);
                break;
        }
    }

    /// <summary>Two pairs of sandals wait beside it; there is tea in the flask.</summary>
    public static void Rest(MeshBuilder mesh, Random random, float size)
    {
        // Gives 1 to 3, so the weave of the drying mat never comes up here.
        Lay(mesh, s_weaves[1 + random.Next(s_weaves.Length - 1)], null);
        if (!mesh.Near)
        {
            return;
        }

        Paint flask = Paint.Plain(random.Next(2) == 0 ? "C83E3E" : "3A7FA8"), metal = Paint.Plain("C9CDD0"), tea = Paint.Plain("B5683A");
        mesh.Tube(flask, new(0.5f, Lies, 0.2f), new(0.5f, 0.3f, 0.2f), 0.065f, 0.06f, 8);
        mesh.Tube(metal, new(0.5f, 0.3f, 0.2f), new(0.5f, 0.37f, 0.2f), 0.045f, 0.045f, 8, true);
        foreach (Vector2 glass in (ReadOnlySpan<Vector2>)[new(0.2f, 0.3f), new(0.34f, 0.02f)])
        {
            mesh.Tube(tea, new(glass.X, Lies, glass.Y), new(glass.X, 0.13f, glass.Y), 0.035f, 0.04f, 7, true);
        }

        // A newspaper, open at the sports.
        mesh.Quad(Paint.Plain("E6E2D6"), new(-0.65f, On, -0.2f), new(-0.1f, On, -0.28f), new(-0.06f, On, 0.14f), new(-0.61f, On, 0.22f));
        // Raised by 0.004 so that print and paper don't share a plane.
        mesh.Quad(Paint.Plain("8C8A86"), new(-0.58f, On + 0.004f, -0.1f), new(-0.4f, On + 0.004f, -0.125f), new(-0.37f, On + 0.004f, 0.09f), new(-0.55f, On + 0.004f, 0.115f));
        Paint sole = Paint.Plain(random.Next(2) == 0 ? "3A5FA8" : "2E2A30");
        for (int i = 0; i < 4; i++)
        {
            // The second pair is moved 0.5 along: the sandals start at x = -0.5, -0.37, 0.26 and
            // 0.39. They reach out to z = -1.05, which is half the depth of 2.1 that Thing gives
            // "restmat".
            float x = -0.5f + i * 0.13f + (i > 1 ? 0.5f : 0f), z = -HalfDeep - 0.18f + 0.04f * (i % 2);
            mesh.Box(sole, new(x, 0f, z - 0.12f), new(x + 0.09f, 0.03f, z + 0.12f), Sides.Standing);
        }
    }

    private static void Lay(MeshBuilder mesh, string[] weave, string? cloth)
    {
        const int Stripes = 8;
        if (mesh.Far)
        {
            return;
        }

        mesh.Box(Paint.Plain(weave[1]), new(-HalfWide, 0f, -HalfDeep), new(HalfWide, Lies - 0.008f, HalfDeep), Sides.Standing);
        float wide = 2f * (HalfWide - Hem) / Stripes;
        for (int i = 0; i < (cloth == null ? Stripes : 1); i++)
        {
            // Without a cloth there are eight stripes of 2 * 1.06 / 8 = 0.265 in alternate
            // colours; with one, a single field runs from hem to hem.
            float from = -HalfWide + Hem + i * wide, to = cloth == null ? from + wide : HalfWide - Hem;
            mesh.Quad(Paint.Plain(cloth ?? weave[i % 2]), new(from, Lies, -HalfDeep + Hem), new(to, Lies, -HalfDeep + Hem), new(to, Lies, HalfDeep - Hem), new(from, Lies, HalfDeep - Hem));
        }
    }

    private static void Rows(MeshBuilder mesh, Random random, int columns, int rows, Vector2 half, string[] colors)
    {
        for (int i = 0; i < columns * rows; i++)
        {
            // Somebody has tasted one here and there.
            if (random.Next(12) > 0)
            {
                // The middle of cell i, from -1 to 1 both ways. With 10 columns and 6 rows, piece
                // 23 is in column 3 and row 2, at (-0.3, -0.167), which the next line scales to
                // (-0.303, -0.105).
                Vector2 at = new((i % columns + 0.5f) / columns * 2f - 1f, (i / columns + 0.5f) / rows * 2f - 1f);
                Put(mesh, random, at * new Vector2(HalfWide - 0.14f, HalfDeep - 0.12f), half, 0.35f * random.NextSingle(), colors);
            }
        }
    }

    private static void Strew(MeshBuilder mesh, Random random, int count, Vector2 half, string[] colors)
    {
        for (int i = 0; i < count; i++)
        {
            Vector2 at = new(2f * random.NextSingle() - 1f, 2f * random.NextSingle() - 1f);
            // Half a turn covers each position, as the lozenge looks the same after it.
            Put(mesh, random, at * new Vector2(HalfWide - 0.2f, HalfDeep - 0.18f), half, MathF.PI * random.NextSingle(), colors);
        }
    }

    private static void Put(MeshBuilder mesh, Random random, Vector2 place, Vector2 half, float turn, string[] colors)
    {
        (float sin, float cos) = MathF.SinCos(turn);
        // The two arms are at right angles, so the corners make a lozenge 2 * half.X by 2 *
        // half.Y. The bit of random height helps to keep overlapping pieces out of one plane.
        Vector3 at = new(place.X, On + 0.012f * random.NextSingle(), place.Y), along = new Vector3(cos, 0f, sin) * half.X, side = new Vector3(-sin, 0f, cos) * half.Y;
        mesh.Leaf(Paint.Plain(colors[random.Next(colors.Length)]), at - along, at - side, at + along, at + side, Vector3.UnitY, 0.92f + 0.12f * random.NextSingle());
    }
}
