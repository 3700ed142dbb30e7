/*
 * Builds a metal drum from an open tube, a lid and four hoops in shades of one random colour, with
 * nothing at the far level.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class Drum
{
    private static readonly string[] Colors = ["3F6FA0", "B5573A", "4F8A5A", "C9A23A"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        mesh.Tube(Paint.Gloss(color), Vector3.Zero, new(0f, 0.88f, 0f), 0.29f, 0.29f, 12);
        // The lid lies 0.02 below the rim at 0.88, and the topmost hoop ends level with that rim.
        mesh.Disc(Paint.Plain(color * 0.85f), new(0f, 0.86f, 0f), Vector3.UnitY, 0.29f, 12);
        foreach (float y in (ReadOnlySpan<float>)[0.01f, 0.29f, 0.58f, 0.84f])
        {
            mesh.Tube(Paint.Gloss(color * 0.9f), new(0f, y, 0f), new(0f, y + 0.04f, 0f), 0.305f, 0.305f, 12);
        }
    }
}
