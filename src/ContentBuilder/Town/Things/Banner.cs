using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A long festive flag on a bent bamboo pole, as they stand wherever the town is proud of something. It ends over the heads of those who talk beside it.</summary>
public static class Banner
{
    private static readonly string[] Colors = ["D2453C", "E3B33A", "3F8F6B", "2F6FC0", "E8862E", "A94F8A"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        const float High = 5.2f, Cloth = 2.85f, Wide = 0.62f, Bend = 0.85f;
        int own = random.Next(Colors.Length);
        Color first = Color.Parse(Colors[own]), second = Color.Parse(Colors[(own + 1 + random.Next(Colors.Length - 1)) % Colors.Length]);
        Paint bamboo = Paint.Plain("C9A862");
        int steps = mesh.Near ? 7 : 3;
        for (int i = 0; i < steps; i++)
        {
            float from = i / (float)steps, to = (i + 1f) / steps;
            mesh.Tube(bamboo, At(from * High), At(to * High), 0.035f * (1.2f - from), 0.035f * (1.2f - to), 5);
            float low = High - Cloth + Cloth * from, high = High - Cloth + Cloth * to;

            // It narrows towards the tip, and the wind has the lower end.
            float sway0 = 0.3f * MathF.Sin(from * 9f + size * 3f) * (1.1f - from), sway1 = 0.3f * MathF.Sin(to * 9f + size * 3f) * (1.1f - to);
            float wide0 = Wide * (1.05f - 0.75f * from * from), wide1 = Wide * (1.05f - 0.75f * to * to);
            mesh.Cloth(Paint.Plain(i % 2 == 0 ? first : second), At(low), At(low) + new Vector3(wide0, -0.06f, sway0), At(high) + new Vector3(wide1, -0.06f, sway1), At(high));
        }

        static Vector3 At(float high) => new(Bend * MathF.Pow(MathF.Max(0f, high - 1.6f) / (High - 1.6f), 2.4f), high, 0f);
    }
}
