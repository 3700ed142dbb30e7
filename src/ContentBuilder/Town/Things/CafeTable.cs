/*
 * Sets up a round table with three stools in one shared colour, often with a parasol and a lamp,
 * and two small vessels when near. A far mesh gets nothing.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A table under a parasol, with stools around it.</summary>
public static class CafeTable
{
    /// <summary>
    /// Angles count from positive Z towards positive X, at 0.78 from the table's middle: 0.4 gives
    /// about (0.30, 0, 0.72). Build reads the same positions, so anything else placed by them
    /// matches the drawn stools.
    /// </summary>
    public static readonly Vector3[] Stools = [.. new[] { 0.4f, 2.3f, 4.7f }.Select(angle => new Vector3(MathF.Sin(angle), 0f, MathF.Cos(angle)) * 0.78f)];

    private static readonly string[] Colors = ["D2453C", "2F6FC0", "E3B33A", "3F9F6B"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("5A5A60"), Vector3.Zero, new(0f, 0.72f, 0f), 0.05f, 0.05f, 6);
        mesh.Tube(Paint.Plain("B98A58"), new(0f, 0.71f, 0f), new(0f, 0.76f, 0f), 0.46f, 0.46f, 12, true);
        // True for three draws in four. The glowing ball and its light belong to the parasol and
        // are left out with it.
        if (random.Next(4) > 0)
        {
            Parasol.Build(mesh, new(0f, 0.76f, 0f), 1.5f, 1.4f, random);

            // Whoever sits here in the evening sees what he eats.
            mesh.Ball(Paint.Plain(Color.Parse("F6C66A"), 0.7f), new(0.16f, 2.02f, 0f), new(0.11f, 0.13f, 0.11f), 7);
            // Lies just below the ball, whose lower end is at 1.89.
            mesh.Light(LampKind.Stall, new(0.16f, 1.84f, 0f));
        }

        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        foreach (Vector3 stool in Stools)
        {
            Stool.Build(mesh, stool, color);
        }

        if (mesh.Near)
        {
            mesh.Tube(Paint.Gloss(Color.Parse("C8443A")), new(0.12f, 0.76f, 0.1f), new(0.12f, 0.93f, 0.1f), 0.035f, 0.025f, 6, true);
            mesh.Tube(Paint.Gloss(Color.Parse("E8E2D0")), new(-0.15f, 0.76f, -0.1f), new(-0.15f, 0.86f, -0.1f), 0.04f, 0.045f, 6, true);
        }
    }
}
