using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>A plastered front wall that leaves room for its openings.</summary>
public static class Wall
{
    /// <param name="openings">Left, low, right, high; from left to right and apart from each other.</param>
    public static void Front(MeshBuilder mesh, Paint paint, float left, float right, float low, float high, float front, params ReadOnlySpan<Vector4> openings)
    {
        float at = left;
        if (mesh.Near)
        {
            foreach (Vector4 hole in openings)
            {
                Part(at, hole.X, low, high);
                Part(hole.X, hole.Z, low, hole.Y);
                Part(hole.X, hole.Z, hole.W, high);
                at = hole.Z;
            }
        }

        Part(at, right, low, high);

        void Part(float x0, float x1, float y0, float y1)
        {
            if (x1 - x0 > 0.005f && y1 - y0 > 0.005f)
            {
                mesh.Quad(paint, new(x0, y0, front), new(x1, y0, front), new(x1, y1, front), new(x0, y1, front));
            }
        }
    }
}
