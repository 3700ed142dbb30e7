/*
 * Builds the boat in two grades round one set of sail corners. A far mesh gets a plain hull of
 * quads in Distant paint; otherwise Boat.Build makes the hull and a mast is added. Both then carry
 * the same two fields of cloth.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A fishing boat out at sea; its sail shows from the whole shore.</summary>
public static class SailBoat
{
    private static readonly string[] Sails = ["F4ECDC", "E3A92D", "D2453C", "2F7FA6", "E8862E"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        const float Foot = 0.9f, Top = 5.6f;
        // Drawn before anything else, so one seed gives the same sail colour at each distance.
        Color color = Color.Parse(Sails[random.Next(Sails.Length)]);
        Paint Cover(Color of) => mesh.Far ? new Paint(Paint.Distant, of) : Paint.Plain(of);
        if (mesh.Far)
        {
            Hull(mesh, Cover(Color.Parse("8A5A35")));
        }
        else
        {
            Boat.Build(mesh, random, size);
            mesh.Tube(Paint.Plain("C9A26A"), new(0f, 0.2f, 0.5f), new(0f, Top + 0.3f, 0.5f), 0.06f, 0.04f, 5);
        }

        // Two fields of cloth, the lower one patched in the crew's own colour.
        Vector3 tack = new(0f, Foot, 0.4f), clew = new(0.55f, Foot + 0.15f, -2.3f), head = new(0f, Top, 0.45f);
        // These cut both edges at 45 percent: the luff's cut lies at 0.9 + 0.45 * 4.7 = 3.015. The
        // extra 0.2 bows the leech out sideways.
        Vector3 luff = Vector3.Lerp(tack, head, 0.45f), leech = Vector3.Lerp(clew, head, 0.45f) + new Vector3(0.2f, 0f, 0f);
        Sail(Cover(Color.Parse("F4ECDC")), clew, tack, luff, leech);
        // The head is given twice, which closes this four-cornered field to a triangle.
        Sail(Cover(color), leech, luff, head, head);

        void Sail(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
        {
            mesh.Cloth(paint, a, b, c, d);
            if (mesh.Far)
            {
                // The same corners in reverse order make a face for the other side.
                mesh.Quad(paint, b, a, d, c);
            }
        }
    }

    /// <summary>From afar: pointed at both ends, and nothing else.</summary>
    private static void Hull(MeshBuilder mesh, Paint paint)
    {
        ReadOnlySpan<(float Wide, float High, float Along)> ribs = [(0f, 0.95f, -2.6f), (0.7f, 0.6f, -1.1f), (0.7f, 0.6f, 1.1f), (0f, 0.95f, 2.6f)];
        // Four ribs give three lengths of hull. The end ribs have no width, so both sides meet
        // there.
        for (int i = 0; i + 1 < ribs.Length; i++)
        {
            (float wide, float high, float along) = ribs[i];
            (float nextWide, float nextHigh, float next) = ribs[i + 1];
            mesh.Quad(paint, new(-nextWide, -0.1f, next), new(-wide, -0.1f, along), new(-wide, high, along), new(-nextWide, nextHigh, next));
            mesh.Quad(paint, new(wide, -0.1f, along), new(nextWide, -0.1f, next), new(nextWide, nextHigh, next), new(wide, high, along));
        }
    }
}
