using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Open umbrellas hung over an alley, for shade and for joy.</summary>
public static class HangingUmbrella
{
    private static readonly string[] Colors = ["E0468A", "2FA8B5", "F0B429", "7A55C8", "D2453C", "4FAF6B"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        float high = 4.1f + 0.7f * random.NextSingle(), radius = 0.72f, tilt = (random.NextSingle() - 0.5f) * 0.3f;
        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        Vector3 top = new(tilt * 0.4f, high + 0.36f, 0f);
        for (int i = 0; i < 8; i++)
        {
            Vector3 a = Rim(i), b = Rim(i + 1);
            Paint paint = Paint.Plain(color * (i % 2 == 0 ? 1f : 0.9f));
            mesh.Triangle(paint, top, b, a);
            mesh.Triangle(paint.Shaded(0.95f), top - Vector3.UnitY * 0.01f, a - Vector3.UnitY * 0.01f, b - Vector3.UnitY * 0.01f);
        }

        mesh.Wire(new(-2.6f, high + 0.75f, 0f), new(2.6f, high + 0.75f, 0f), 0.3f, 0.007f);
        if (mesh.Near)
        {
            mesh.Tube(Paint.Plain("4A4A50"), top, new(0f, high - 0.35f, 0f), 0.012f, 0.012f, 4);
        }

        Vector3 Rim(int i)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 8f);
            return new Vector3(sin * radius, high + sin * tilt, cos * radius);
        }
    }
}
