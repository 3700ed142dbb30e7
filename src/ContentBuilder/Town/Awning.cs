/*
 * Builds a sloping cloth from a hinge line on the wall down to an outer edge, in stripes of
 * alternating colour. Build hands the work to Sew through the mesh's Veil. Near meshes get a
 * pointed hem and struts, the others fewer stripes and a straight hem.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A striped cloth roof over a shop front or a stall, with a scalloped hem.</summary>
public static class Awning
{
    private const float Stripe = 0.32f;
    private static readonly Paint White = Paint.Plain("F6F1E6");

    public static void Build(MeshBuilder mesh, Color color, float left, float right, float hinge, float front, float depth = 1.35f, float fall = 0.5f, bool struts = true) =>
        mesh.Veil(() => Sew(mesh, color, left, right, hinge, front, depth, fall, struts), before: 0.08f);

    private static void Sew(MeshBuilder mesh, Color color, float left, float right, float hinge, float front, float depth, float fall, bool struts)
    {
        Paint bright = Paint.Plain(color);
        int stripes = Math.Max(3, (int)MathF.Round((right - left) / (mesh.Near ? Stripe : Stripe * 1.5f)));
        // An odd count gives both outer stripes the awning's colour: 3.2 wide and near makes 10,
        // then 11 stripes of about 0.29.
        stripes |= 1;
        float width = (right - left) / stripes;
        // The wall is at front and the cloth comes out towards -Z, so the outer edge has the
        // smaller z.
        float low = hinge - fall, edge = front - depth;
        for (int i = 0; i < stripes; i++)
        {
            Paint paint = i % 2 == 0 ? bright : White;
            float x0 = left + i * width, x1 = x0 + width;
            mesh.Cloth(paint, new(x0, low, edge), new(x1, low, edge), new(x1, hinge, front), new(x0, hinge, front), 1.5f);
            if (mesh.Near)
            {
                float drop = i % 2 == 0 ? 0.24f : 0.18f;
                Vector3 a = new(x0, low - drop * 0.55f, edge - 0.02f), b = new(x1, low - drop * 0.55f, edge - 0.02f), tip = new((x0 + x1) / 2f, low - drop, edge - 0.02f);
                mesh.Cloth(paint, a, b, new(x1, low, edge), new(x0, low, edge), 50f);
                // The same triangle twice with opposite winding, so the tip shows from both sides,
                // darker from behind.
                mesh.Triangle(paint, a, tip, b);
                mesh.Triangle(paint.Shaded(0.85f), b, tip, a);
            }
            else
            {
                mesh.Cloth(paint, new(x0, low - 0.2f, edge), new(x1, low - 0.2f, edge), new(x1, low, edge), new(x0, low, edge), 50f);
            }
        }

        if (struts && mesh.Near)
        {
            Paint steel = Paint.Plain("D8D5CE");
            // Starts 0.75 below the hinge, so with the default fall of 0.5 it rises 0.27 on its
            // way out.
            mesh.Tube(steel, new(left + 0.04f, hinge - 0.75f, front), new(left + 0.04f, low + 0.02f, edge + 0.03f), 0.018f, 0.018f, 4);
            mesh.Tube(steel, new(right - 0.04f, hinge - 0.75f, front), new(right - 0.04f, low + 0.02f, edge + 0.03f), 0.018f, 0.018f, 4);
        }
    }
}
