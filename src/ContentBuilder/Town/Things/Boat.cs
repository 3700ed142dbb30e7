/*
 * Builds a boat along Z from nine cross-sections, each a keel point and two upper edge points,
 * kept in three arrays of equal length. The first loop fills them and the second joins each
 * section to the next with hull, rim, inner sides and floor, so all sections must exist before it
 * runs. Benches follow, and a pole when near; a far mesh gets nothing.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A painted fishing boat with a high bow.</summary>
public static class Boat
{
    private static readonly string[] Colors = ["2F7FA6", "C8443A", "E3A92D", "3F8F6B", "E8E2D2", "7A55A0"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint hull = Paint.Plain(Colors[random.Next(Colors.Length)]), rim = Paint.Plain(Colors[random.Next(Colors.Length)]), wood = Paint.Planks(Color.Parse("B98F62"));
        const int Steps = 8;
        const float Length = 5f, Width = 0.82f;
        Vector3[] keel = new Vector3[Steps + 1], left = new Vector3[Steps + 1], right = new Vector3[Steps + 1];
        for (int i = 0; i <= Steps; i++)
        {
            // The sine runs from 0.06 to 0.94 of a half turn, so the ends never close to a point:
            // at t = 0 the half width is still about 0.30.
            float t = i / (float)Steps, z = (t - 0.5f) * Length, wide = Width * MathF.Pow(MathF.Sin(MathF.PI * (0.06f + 0.88f * t)), 0.6f);
            // The fourth power keeps the middle flat and lifts both ends alike: the edge goes from
            // 0.55 to 0.97.
            float end = 2f * t - 1f, high = 0.55f + 0.42f * end * end * end * end;
            keel[i] = new Vector3(0f, -0.12f + 0.3f * end * end * end * end, z);
            left[i] = new Vector3(-wide, high, z);
            right[i] = new Vector3(wide, high, z);
        }

        for (int i = 0; i < Steps; i++)
        {
            // The two sides list their corners in mirrored order, so that both turn the same face
            // outwards.
            mesh.Quad(hull, keel[i + 1], keel[i], left[i], left[i + 1], 9f);
            mesh.Quad(hull, keel[i], keel[i + 1], right[i + 1], right[i], 9f);
            // The floor is drawn in by 0.2 on each side, which must stay below the narrowest half
            // width of about 0.30 or its edges would cross at the ends.
            Vector3 up = new(0f, 0.07f, 0f), floorLeft = new(0.2f, -0.3f, 0f), floorRight = new(-0.2f, -0.3f, 0f);
            mesh.Quad(rim, left[i + 1], left[i], left[i] + up, left[i + 1] + up, 9f);
            mesh.Quad(rim, right[i], right[i + 1], right[i + 1] + up, right[i] + up, 9f);
            mesh.Quad(wood.Shaded(0.85f), left[i] + up, left[i] + floorLeft, left[i + 1] + floorLeft, left[i + 1] + up, 9f);
            mesh.Quad(wood.Shaded(0.85f), right[i] + floorRight, right[i] + up, right[i + 1] + up, right[i + 1] + floorRight, 9f);
            mesh.Quad(wood, left[i] + floorLeft, right[i] + floorRight, right[i + 1] + floorRight, left[i + 1] + floorLeft, 9f);
        }

        foreach (float z in (ReadOnlySpan<float>)[-1.2f, 0.1f, 1.3f])
        {
            mesh.Box(wood, new(-0.7f, 0.42f, z), new(0.7f, 0.47f, z + 0.24f), Sides.All);
        }

        if (mesh.Near)
        {
            mesh.Tube(Paint.Plain("C9A26A"), new(-0.35f, 0.62f, -2f), new(0.45f, 0.7f, 1.4f), 0.03f, 0.03f, 5);
        }
    }
}
