/*
 * Sets up a stall whose customers stand towards -Z, where the cloth hangs down from the table,
 * while Seller is a place behind it at +Z. The colours of cloth and fruit are random. Near the
 * viewer there are six baskets with loose fruit on top, farther off three without, and none of the
 * stall when the mesh is Far.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A table full of fruit, spices or fish under a striped cloth.</summary>
public static class MarketStall
{
    /// <summary>Where somebody sells.</summary>
    public static readonly Vector3 Seller = new(0.3f, 0f, 1.12f);

    /// <summary>
    /// Colours are picked by the length of each list, so either can grow or shrink as long as one
    /// entry is left.
    /// </summary>
    private static readonly string[] Cloths = ["D2453C", "E39A2D", "2F86A6", "3F8F5E", "A94F6A"], Fruits = ["E8862E", "D2453C", "8FB33A", "F3C83A", "7A4A8A", "C98A5A"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint wood = Paint.Planks(Color.Parse("A97C50")), pole = Paint.Plain("C4A468");
        Color cloth = Color.Parse(Cloths[random.Next(Cloths.Length)]);
        mesh.Box(wood, new(-1.2f, 0.72f, -0.5f), new(1.2f, 0.8f, 0.5f));
        mesh.Cloth(Paint.Plain(cloth * 0.9f), new(-1.2f, 0.12f, -0.51f), new(1.2f, 0.12f, -0.51f), new(1.2f, 0.74f, -0.51f), new(-1.2f, 0.74f, -0.51f), 1.2f);
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-1.25f, -0.7f), (1.25f, -0.7f), (-1.25f, 0.7f), (1.25f, 0.7f)])
        {
            // The poles towards the customer are 0.45 shorter, which lets the awning slope down to
            // that side.
            mesh.Tube(pole, new(x, 0f, z), new(x, z < 0f ? 2.15f : 2.6f, z), 0.035f, 0.03f, 5);
        }

        Awning.Build(mesh, cloth, -1.35f, 1.35f, 2.65f, 0.85f, 1.75f, 0.55f, false);
        int heaps = mesh.Near ? 6 : 3;
        for (int i = 0; i < heaps; i++)
        {
            Color color = Color.Parse(Fruits[random.Next(Fruits.Length)]);
            // The baskets spread evenly from -1 to 1: six stand 0.4 apart, three stand 1 apart.
            // There must be at least two, or this divides by zero.
            float x = -1f + 2f * i / (heaps - 1f);
            mesh.Tube(Paint.Plain("B58A54"), new(x, 0.8f, -0.1f), new(x, 0.92f, -0.1f), 0.15f, 0.18f, 8);
            mesh.Ball(Paint.Plain(color), new(x, 0.9f, -0.1f), new Vector3(0.17f, 0.15f, 0.17f), 7, 0f);
            if (mesh.Near)
            {
                for (int fruit = 0; fruit < 2; fruit++)
                {
                    (float sin, float cos) = MathF.SinCos(fruit * 3f + i);
                    // Two fruits 3 radians apart lie almost opposite each other, and adding i
                    // turns the pair a little from basket to basket. Their brightness varies from
                    // 0.95 to 1.05 of the heap's.
                    mesh.Ball(Paint.Plain(color * (0.95f + 0.1f * random.NextSingle())), new(x + sin * 0.1f, 0.97f, -0.1f + cos * 0.1f), new Vector3(0.07f), 5);
                }
            }
        }

        mesh.Light(LampKind.Stall, new(0f, 2.05f, 0f));
    }
}
