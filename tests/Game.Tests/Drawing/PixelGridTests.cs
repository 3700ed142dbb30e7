/*
 * Compares the triangles that PixelGrid keeps with a slow count of those that really cover the
 * middle of a pixel. A thousand random triangles are seen from 15 places, with and without a
 * mirror. None that paints may be missing, and the grid may not keep half as many again as are
 * needed.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Drawing;

public sealed class PixelGridTests
{
    private const int Width = 160, Height = 90;
    private const float Size = 16f;

    /// <summary>Every pixel keeps its paint, whether triangles are larger than pixels or smaller, before the lens or around it.</summary>
    [Theory]
    [InlineData(8f, false)]
    [InlineData(0.4f, false)]
    [InlineData(0.4f, true)]
    public void No_triangle_that_paints_a_pixel_is_left_out(float largest, bool isMirrored)
    {
        var random = new Random(3);
        var corners = new Vector3[3000];
        for (int i = 0; i < corners.Length; i += 3)
        {
            Vector3 at = Somewhere(random);
            (corners[i], corners[i + 1], corners[i + 2]) = (at, at + Somewhere(random) * (largest / Size), at + Somewhere(random) * (largest / Size));
        }

        ushort[] indices = [.. Enumerable.Range(0, corners.Length).Select(i => (ushort)i)], seen = new ushort[indices.Length];
        int painting = 0, drawn = 0;
        for (int view = 0; view < 15; view++)
        {
            // Eyes range from -8 to 24 on each axis, around and inside the block of triangles, so
            // some triangles lie behind the lens or reach past it.
            Vector3 eye = Somewhere(random) * 2f - new Vector3(Size / 2f);
            CameraView camera = CameraView.Looking(eye, Somewhere(random));
            // The mirror comes first in the product and so acts on the corners before the camera
            // does.
            Matrix4x4 toCube = (isMirrored ? Matrix4x4.CreateReflection(new Plane(Vector3.UnitX, 0f)) : Matrix4x4.Identity) * camera.ToCamera * camera.ToCube(Width / (float)Height);
            // The eye is wanted in the space of the corners, so it is mirrored as well.
            int count = new PixelGrid(toCube, Width, Height).FindSeen(isMirrored ? eye * new Vector3(-1f, 1f, 1f) : eye, corners, indices, TriangleKind.OneSided, null, seen);
            // Indices count straight up, so the first index of a kept triangle is also its place
            // in corners.
            HashSet<int> kept = [.. Enumerable.Range(0, count / 3).Select(i => (int)seen[i * 3])];
            for (int i = 0; i < corners.Length; i += 3)
            {
                if (Paints(toCube, corners.AsSpan(i, 3), isMirrored))
                {
                    painting++;
                    Assert.True(kept.Contains(i), $"The triangle at {corners[i]} is missing from {eye}.");
                }
            }

            drawn += count / 3;
        }

        Assert.InRange(painting, 100, drawn);
        Assert.True(drawn < painting * 1.5f, $"{drawn} triangles are kept for {painting} that paint.");
    }

    private static Vector3 Somewhere(Random random) => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * Size;

    /// <summary>Tries the middle of every pixel with the ray through it.</summary>
    private static bool Paints(in Matrix4x4 toCube, ReadOnlySpan<Vector3> corners, bool isMirrored)
    {
        Vector4 a = Vector4.Transform(corners[0], toCube), b = Vector4.Transform(corners[1], toCube), c = Vector4.Transform(corners[2], toCube);
        // X, Y and W are kept without dividing by W, so a triangle that reaches behind the eye
        // needs no cutting.
        Vector3 p = new(a.X, a.Y, a.W), q = new(b.X, b.Y, b.W), r = new(c.X, c.Y, c.W), normal = Vector3.Cross(q - p, r - p);
        float front = isMirrored ? -1f : 1f;
        // A mirror turns the winding round, which front undoes. Triangles seen exactly edge-on
        // give 0 and paint nothing.
        if (Vector3.Dot(normal, p) * front <= 0f)
        {
            return false;
        }

        // Each product is the plane through the eye and one edge; a ray on the inner side of all
        // three hits the triangle.
        Vector3 pq = Vector3.Cross(p, q) * front, qr = Vector3.Cross(q, r) * front, rp = Vector3.Cross(r, p) * front;
        for (int y = 0; y < Height; y++)
        {
            for (int x = 0; x < Width; x++)
            {
                // The first pixel of 160 has its middle at 0.5 / 160 * 2 - 1 = -0.99375.
                var ray = new Vector3((x + 0.5f) / Width * 2f - 1f, (y + 0.5f) / Height * 2f - 1f, 1f);
                if (Vector3.Dot(pq, ray) > 0f && Vector3.Dot(qr, ray) > 0f && Vector3.Dot(rp, ray) > 0f)
                {
                    return true;
                }
            }
        }

        return false;
    }
}
