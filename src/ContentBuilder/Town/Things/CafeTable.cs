using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A table under a parasol, with stools around it.</summary>
public static class CafeTable
{
    private static readonly string[] Stools = ["D2453C", "2F6FC0", "E3B33A", "3F9F6B"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("5A5A60"), Vector3.Zero, new(0f, 0.72f, 0f), 0.05f, 0.05f, 6);
        mesh.Tube(Paint.Plain("B98A58"), new(0f, 0.71f, 0f), new(0f, 0.76f, 0f), 0.46f, 0.46f, 12, true);
        if (random.Next(4) > 0)
        {
            Parasol.Build(mesh, new(0f, 0.76f, 0f), 1.5f, 1.4f, random);
        }

        Color color = Color.Parse(Stools[random.Next(Stools.Length)]);
        int count = 2 + random.Next(3);
        for (int i = 0; i < count; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / count + 0.4f);
            Stool.Build(mesh, new(sin * 0.72f, 0f, cos * 0.72f), color);
        }

        if (mesh.Near)
        {
            mesh.Tube(Paint.Gloss(Color.Parse("C8443A")), new(0.12f, 0.76f, 0.1f), new(0.12f, 0.93f, 0.1f), 0.035f, 0.025f, 6, true);
            mesh.Tube(Paint.Gloss(Color.Parse("E8E2D0")), new(-0.15f, 0.76f, -0.1f), new(-0.15f, 0.86f, -0.1f), 0.04f, 0.045f, 6, true);
        }
    }
}
