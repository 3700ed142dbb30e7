/*
 * Builds a sitting cat from three stacked balls for haunches, chest and head, then adds ears,
 * forelegs, eyes and a tail. It is drawn at the near level alone and looks along negative z.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A cat that sits where the sun is.</summary>
public static class Cat
{
    private static readonly string[] Coats = ["E0963A", "3A363A", "E8E0D2", "9A8A78"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (!mesh.Near)
        {
            return;
        }

        Color coat = Color.Parse(Coats[random.Next(Coats.Length)]);
        Paint fur = Paint.Plain(coat), dark = Paint.Plain(coat * 0.7f);
        mesh.Ball(fur, new(0f, 0.15f, 0.06f), new Vector3(0.1f, 0.15f, 0.13f), 8);
        mesh.Ball(fur, new(0f, 0.26f, -0.02f), new Vector3(0.075f, 0.11f, 0.075f), 7);
        mesh.Ball(fur, new(0f, 0.39f, -0.05f), new Vector3(0.085f, 0.075f, 0.08f), 8);
        // Mirrors ear, foreleg and eye through x. The head reaches forward to z -0.13 (-0.05 -
        // 0.08), so an eye at -0.125 bulges out of the fur; if the head moves, these offsets must
        // follow.
        foreach (float x in (ReadOnlySpan<float>)[-1f, 1f])
        {
            mesh.Tube(fur, new(x * 0.05f, 0.43f, -0.04f), new(x * 0.065f, 0.51f, -0.04f), 0.032f, 0.003f, 4);
            mesh.Tube(fur, new(x * 0.045f, 0f, -0.08f), new(x * 0.04f, 0.2f, -0.06f), 0.025f, 0.03f, 5);
            mesh.Ball(Paint.Plain("2A2A20"), new(x * 0.035f, 0.4f, -0.125f), new Vector3(0.012f), 4);
        }

        mesh.Tube(dark, new(0.04f, 0.03f, 0.16f), new(0.2f, 0.03f, 0.04f), 0.025f, 0.02f, 5);
    }
}
