/*
 * Draws lettered boards in as much detail as the mesh's distance calls for. Build makes the board
 * that lies along a front: a bare picture from afar, with a top added at middle distance, and a
 * framed box near by. Blade passes the drawing of the upright board to the mesh's Veil as a
 * callback, and Hang does the work there. Both reckon depth from the wall at front towards smaller
 * Z, which is the street.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Painted boards with a light inside: the long one over a shop, and the tall one that stands out from the wall.</summary>
public static class SignBoard
{
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    public static void Build(MeshBuilder mesh, int cell, Color rim, float left, float right, float low, float high, float front, float thick = 0.2f, float glow = 0.6f)
    {
        // The wall side is given and the thickness is taken off it, so a thicker board comes
        // further out over the street.
        float face = front - thick;
        var paint = new Paint(Paint.Surface, Neutral, 0f, glow);
        if (!mesh.Near)
        {
            mesh.Picture(paint, Sheet.Sign(cell), new(left, low, face), new(right, low, face), new(right, high, face), new(left, high, face), 9f);
            if (!mesh.Far)
            {
                mesh.Quad(Paint.Plain(rim), new(left, high, face), new(right, high, face), new(right, high, front), new(left, high, front), 9f);
            }

            return;
        }

        Paint edge = Paint.Plain(rim * 0.8f);
        const float Frame = 0.035f;
        // Front is left out because the four rim strips and the picture below fill it exactly, and
        // Back because it lies on the wall side.
        mesh.Box(edge, new(left, low, face), new(right, high, front), Sides.Left | Sides.Right | Sides.Top | Sides.Bottom);
        // The strips meet in mitred corners: each runs from the full outer edge to an inner edge
        // that is shorter by Frame at both ends, so none overlaps its neighbour.
        mesh.Quad(edge, new(left, low, face), new(right, low, face), new(right - Frame, low + Frame, face), new(left + Frame, low + Frame, face), 9f);
        mesh.Quad(edge, new(right, low, face), new(right, high, face), new(right - Frame, high - Frame, face), new(right - Frame, low + Frame, face), 9f);
        mesh.Quad(edge, new(right, high, face), new(left, high, face), new(left + Frame, high - Frame, face), new(right - Frame, high - Frame, face), 9f);
        mesh.Quad(edge, new(left, high, face), new(left, low, face), new(left + Frame, low + Frame, face), new(left + Frame, high - Frame, face), 9f);
        mesh.Picture(paint, Sheet.Sign(cell), new(left + Frame, low + Frame, face), new(right - Frame, low + Frame, face), new(right - Frame, high - Frame, face), new(left + Frame, high - Frame, face), 2f);
    }

    /// <summary>A tall board across the pavement; its lettering runs downwards on both sides.</summary>
    public static void Blade(MeshBuilder mesh, int cell, Color rim, float at, float low, float high, float front, float width = 0.8f, float glow = 0.85f) =>
        mesh.Veil(() => Hang(mesh, cell, rim, at, low, high, front, width, glow));

    private static void Hang(MeshBuilder mesh, int cell, Color rim, float at, float low, float high, float front, float width, float glow)
    {
        var paint = new Paint(Paint.Surface, Neutral, 0f, glow);
        // The board is 0.18 thick and ends 0.12 before the wall. Only the steel brackets, drawn
        // near by, bridge that gap.
        float left = at - 0.09f, right = at + 0.09f, near = front - 0.12f - width, back = front - 0.12f;
        if (mesh.Far)
        {
            return;
        }

        mesh.Box(Paint.Plain(rim, glow * 0.5f), new(left, low, near), new(right, high, back), Sides.Front | Sides.Top | Sides.Bottom | Sides.Back);
        // Each side lists its corners from the lower left as seen from that side, so the lettering
        // is not mirrored on either. The box above leaves these two faces out.
        Turned(new(left, low, back), new(left, low, near), new(left, high, near), new(left, high, back));
        Turned(new(right, low, near), new(right, low, back), new(right, high, back), new(right, high, near));
        if (mesh.Near)
        {
            Paint steel = Paint.Plain("4A4A50");
            mesh.Box(steel, new(at - 0.03f, high - 0.3f, back), new(at + 0.03f, high - 0.24f, front), Sides.Around | Sides.Top | Sides.Bottom);
            mesh.Box(steel, new(at - 0.03f, low + 0.24f, back), new(at + 0.03f, low + 0.3f, front), Sides.Around | Sides.Top | Sides.Bottom);
        }

        void Turned(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
        {
            // The upper edge of the lettering points to the right of the board.
            mesh.Picture(paint, Sheet.Sign(cell), d, a, b, c, 9f);
        }
    }
}
