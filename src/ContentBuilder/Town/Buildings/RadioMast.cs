/*
 * Stacks eight tapering four-legged sections in alternating red and white, with Corner giving the
 * leg positions at each height, and leaves the braces out of a far mesh.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A red and white steel mast on the hill.</summary>
public static class RadioMast
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height;
        const int Steps = 8;
        for (int i = 0; i < Steps; i++)
        {
            // The half width shrinks evenly from all of it at the foot to 12 percent at the top,
            // 56 percent halfway. A section's b is the next one's a, so the legs meet.
            float low = high * i / Steps, top = high * (i + 1) / Steps, a = half * (1f - 0.88f * i / Steps), b = half * (1f - 0.88f * (i + 1) / Steps);
            Paint paint = Building.Skin(mesh, Paint.Plain(i % 2 == 0 ? "D03A32" : "F4F0E6"));
            for (int corner = 0; corner < 4; corner++)
            {
                Vector3 p = Corner(corner, a, low), q = Corner(corner, b, top), next = Corner(corner + 1, b, top);
                mesh.Tube(paint, p, q, 0.09f, 0.08f, 4);
                if (!mesh.Far)
                {
                    mesh.Tube(paint, p, next, 0.04f, 0.04f, 4);
                    mesh.Tube(paint, q, next, 0.05f, 0.05f, 4);
                }
            }
        }

        mesh.Ball(Paint.Plain("E02A2A", 1f), new(0f, high + 0.2f, 0f), new Vector3(0.25f), 6);
        mesh.Solid(new(-half, 0f, -half), new(half, 4f, half));
    }

    /// <summary>
    /// Corners go round the square from (-, -) over (+, -) and (+, +) to (-, +); the remainder
    /// turns corner 4 into 0, so the last brace finds the first leg.
    /// </summary>
    private static Vector3 Corner(int corner, float half, float y) => new((corner % 4) is 0 or 3 ? -half : half, y, (corner % 4) < 2 ? -half : half);
}
