/*
 * Puts up two sheets with the same picture, leaning together under a wooden ridge that covers the
 * gap of 0.01 between them. The rear one runs from +X to -X so that it faces outwards too. Nothing
 * is drawn when Far.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A folding board on the pavement.</summary>
public static class PavementSign
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        var board = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f));
        mesh.Picture(board, Sheet.Board, new(-0.3f, 0.05f, -0.26f), new(0.3f, 0.05f, -0.26f), new(0.3f, 0.95f, 0f), new(-0.3f, 0.95f, 0f), 9f);
        mesh.Picture(board, Sheet.Board, new(0.3f, 0.05f, 0.26f), new(-0.3f, 0.05f, 0.26f), new(-0.3f, 0.95f, 0.01f), new(0.3f, 0.95f, 0.01f), 9f);
        mesh.Box(Paint.Plain("6E4C34"), new(-0.33f, 0.93f, -0.03f), new(0.33f, 0.98f, 0.04f));
    }
}
