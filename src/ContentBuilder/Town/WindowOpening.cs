/*
 * Builds one window in a wall at one of three levels of detail. Build draws its random values
 * first, then either puts a flat picture before the wall, with flat shutters unless the mesh is
 * Far, or models reveals, recessed glass, frame, sill and bars and calls Shutter for each leaf.
 * front is the wall's surface in z; larger z goes into the wall, smaller z out to the street.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A window set into a wall, with frame, sill and, if wanted, two folding shutters.</summary>
public static class WindowOpening
{
    public const float Width = 0.95f, Height = 1.45f, Sill = 0.85f, SetBack = 0.16f;

    public static void Build(MeshBuilder mesh, House house, float left, float low, float width, float height, Random random, bool shutters, float front = 0f)
    {
        float right = left + width, high = low + height, back = front + SetBack;
        int cell = random.Next(Sheet.Windows);

        // Half of the windows stay dark at night.
        float glow = random.NextSingle() < 0.5f ? 0f : 0.55f + 0.45f * random.NextSingle();
        var glass = new Paint(Paint.Glass, new Color(0.86f, 0.86f, 0.86f), 0f, glow);
        Paint frame = Paint.Plain(house.Trim);
        // Drawn before any return, even if no shutter will use them, so that a window takes the
        // same count of numbers from random at each level of detail.
        float openLeft = 6f + random.NextSingle() * 24f, openRight = 6f + random.NextSingle() * 24f;
        if (!mesh.Near)
        {
            const float Proud = 0.03f;
            mesh.Picture(glass, Sheet.Window(cell), new(left, low, front - Proud), new(right, low, front - Proud), new(right, high, front - Proud), new(left, high, front - Proud), 9f);
            if (shutters && !mesh.Far)
            {
                Paint leaf = Paint.Plain(house.Accent);
                float half = width / 2f;
                mesh.Quad(leaf, new(left - half, low, front - Proud), new(left, low, front - Proud), new(left, high, front - Proud), new(left - half, high, front - Proud), 9f);
                mesh.Quad(leaf, new(right, low, front - Proud), new(right + half, low, front - Proud), new(right + half, high, front - Proud), new(right, high, front - Proud), 9f);
            }

            return;
        }

        Paint reveal = Paint.Plain(house.Trim * 0.92f);
        // The reveals line the hole from front to back, 0.16 m deep; a wall drawn across it at
        // front would hide the glass.
        mesh.Quad(reveal, new(left, low, front), new(left, low, back), new(left, high, back), new(left, high, front), 9f);
        mesh.Quad(reveal, new(right, low, back), new(right, low, front), new(right, high, front), new(right, high, back), 9f);
        mesh.Quad(reveal, new(left, high, back), new(right, high, back), new(right, high, front), new(left, high, front), 9f);
        mesh.Picture(glass, Sheet.Window(cell), new(left, low, back), new(right, low, back), new(right, high, back), new(left, high, back), 9f);

        const float Frame = 0.08f;
        float proud = front - 0.03f;
        mesh.Box(frame, new(left - Frame, low, proud), new(left, high + Frame, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(right, low, proud), new(right + Frame, high + Frame, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left, high, proud), new(right, high + Frame, front), Sides.Front | Sides.Top | Sides.Bottom);
        mesh.Box(frame, new(left - 0.12f, low - 0.08f, front - 0.15f), new(right + 0.12f, low, front + 0.02f), Sides.OnWall, 0.02f);
        float middle = (left + right) / 2f, bar = low + height * 0.68f;
        mesh.Box(frame, new(middle - 0.025f, low, back - 0.04f), new(middle + 0.025f, high, back), Sides.Front | Sides.Left | Sides.Right);
        // This bar stands 5 mm farther out than the upright one, so that their front faces don't
        // share a plane where they cross.
        mesh.Box(frame, new(left, bar - 0.025f, back - 0.045f), new(right, bar + 0.025f, back), Sides.Front | Sides.Top | Sides.Bottom);
        if (shutters)
        {
            Shutter(mesh, house.Accent, left - 0.02f, low, width / 2f, height, front - 0.035f, openLeft, -1f);
            Shutter(mesh, house.Accent, right + 0.02f, low, width / 2f, height, front - 0.035f, openRight, 1f);
        }
    }

    private static void Shutter(MeshBuilder mesh, Color color, float hinge, float low, float width, float height, float front, float angle, float side)
    {
        (float sin, float cos) = MathF.SinCos(angle * Maths.DegreesToRadians);
        // At 0 degrees the leaf lies along the wall, away from the opening; the angle swings its
        // free edge to the street. With side 1, width 0.475 and 30 degrees, far is 0.411 to the
        // right of the hinge and 0.2375 before it.
        Vector3 near = new(hinge, low, front), far = new(hinge + side * cos * width, low, front - sin * width);
        Vector3 up = new(0f, height, 0f);
        Vector3 thick = new Vector3(-side * sin, 0f, -cos) * 0.035f * 1f;
        Paint paint = Paint.Plain(color);
        (Vector3 a, Vector3 b) = side > 0f ? (near, far) : (far, near);
        // For both leaves a is the left end and b the right one, which keeps the order of the
        // corners, and so the way the face looks, the same.
        mesh.Picture(paint.Shaded(0.95f), Sheet.Slats, a + thick, b + thick, b + thick + up, a + thick + up, 9f);
        mesh.Quad(paint.Shaded(0.8f), b, a, a + up, b + up, 9f);
        // The free edge is drawn in both corner orders, because it looks right on one leaf and
        // left on the other.
        mesh.Quad(paint.Shaded(1.1f), far, far + thick, far + thick + up, far + up, 9f);
        mesh.Quad(paint.Shaded(1.1f), far + thick, far, far + up, far + thick + up, 9f);
    }
}
