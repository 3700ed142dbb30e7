/*
 * Sets five bottles on a rack in two rows, three below and two above, with shoulders and caps only
 * when near.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Blue drinking water bottles on a low rack.</summary>
public static class WaterBottles
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Box(Paint.Plain("8F9698"), new(-0.55f, 0f, -0.18f), new(0.55f, 0.08f, 0.18f), Sides.Standing);
        Paint blue = Paint.Gloss(Color.Parse("6FB4DC")), cap = Paint.Plain("2F6FB0");
        for (int row = 0; row < 2; row++)
        {
            for (int i = 0; i < (row == 0 ? 3 : 2); i++)
            {
                // The upper row is shifted by half a step to stand over the gaps: x is -0.36, 0
                // and 0.36 below, -0.18 and 0.18 above. A bottle with its cap is 0.43 high, so a
                // row step of 0.44 just clears it.
                Vector3 at = new(-0.36f + i * 0.36f + row * 0.18f, 0.08f + row * 0.44f, 0f);
                mesh.Tube(blue, at, at + new Vector3(0f, 0.3f, 0f), 0.14f, 0.14f, 9);
                if (mesh.Near)
                {
                    mesh.Tube(blue, at + new Vector3(0f, 0.3f, 0f), at + new Vector3(0f, 0.38f, 0f), 0.14f, 0.05f, 9);
                    mesh.Tube(cap, at + new Vector3(0f, 0.38f, 0f), at + new Vector3(0f, 0.43f, 0f), 0.045f, 0.045f, 6, true);
                }
            }
        }
    }
}
