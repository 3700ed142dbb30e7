/*
 * Puts together a food cart whose customers' side, with sign and stools, faces negative Z, while
 * the seller stands at positive Z. A far mesh gets nothing. At middle distance there are the body,
 * counter, sign, parasol, wheels and legs; a near mesh adds handles, a roof on posts, goods,
 * stools with their solids, and a lamp. Build takes its colours and sign from the one random
 * source in turn, so an added draw changes the choices after it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A food cart under a striped parasol, with two stools for whoever can wait.</summary>
public static class Cart
{
    /// <summary>Where somebody sells, behind the cart, and where others sit before it.</summary>
    public static readonly Vector3 Seller = new(0.15f, 0f, 0.85f);

    /// <summary>
    /// Build draws the stools and their solids from these positions, so moving one here moves both.
    /// </summary>
    public static readonly Vector3[] Stools = [new(-0.3f, 0f, -0.95f), new(0.6f, 0f, -1.15f)];

    private static readonly string[] Bodies = ["2F8F8A", "C8443A", "E39A2D", "3F6FA0"], Colors = ["D2453C", "2F6FC0", "E3B33A", "3F9F6B"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint body = Paint.Plain(Bodies[random.Next(Bodies.Length)]), wood = Paint.Plain("A9794C"), steel = Paint.Plain("D4D2CA");
        mesh.Box(body, new(-0.8f, 0.45f, -0.36f), new(0.8f, 0.98f, 0.36f), Sides.All, 0.03f);
        mesh.Box(wood, new(-0.86f, 0.98f, -0.42f), new(0.86f, 1.03f, 0.42f), Sides.All, 0.02f);

        // Cells 46 and on hold the names of food stalls.
        var sign = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.2f);
        // Picks one of the cells 46 to 53.
        SheetCell cell = Sheet.Sign(46 + random.Next(8));
        // Hangs 0.015 in front of the body's face at -0.36, so the two do not share a plane.
        mesh.Picture(sign, cell, new(-0.66f, 0.55f, -0.375f), new(0.66f, 0.55f, -0.375f), new(0.66f, 0.88f, -0.375f), new(-0.66f, 0.88f, -0.375f), 9f);
        Parasol.Build(mesh, new(0.1f, 1.03f, 0f), 1.35f, 1.45f, random);
        foreach (float z in (ReadOnlySpan<float>)[-0.42f, 0.42f])
        {
            // Height and radius are both 0.36, so the wheel just touches the ground. The two legs
            // below carry the other end.
            Wheel(mesh, new(-0.35f, 0.36f, z), 0.36f);
        }

        mesh.Box(wood, new(0.62f, 0f, -0.3f), new(0.68f, 0.45f, -0.24f), Sides.Around);
        mesh.Box(wood, new(0.62f, 0f, 0.24f), new(0.68f, 0.45f, 0.3f), Sides.Around);
        if (!mesh.Near)
        {
            return;
        }

        mesh.Box(wood, new(0.8f, 0.78f, -0.3f), new(1.3f, 0.82f, -0.25f), Sides.All);
        mesh.Box(wood, new(0.8f, 0.78f, 0.25f), new(1.3f, 0.82f, 0.3f), Sides.All);
        // Each pair is a post's lower corner; with the thickness of 0.04 added, the four stand
        // symmetrically.
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-0.78f, -0.34f), (0.74f, -0.34f), (-0.78f, 0.3f), (0.74f, 0.3f)])
        {
            mesh.Box(steel, new(x, 1.03f, z), new(x + 0.04f, 1.72f, z + 0.04f), Sides.Around);
        }

        mesh.Box(body, new(-0.86f, 1.72f, -0.42f), new(0.86f, 1.77f, 0.42f));
        mesh.Tube(Paint.Gloss(Color.Parse("C9CCC8")), new(-0.42f, 1.03f, 0f), new(-0.42f, 1.3f, 0f), 0.2f, 0.2f, 10, true);
        for (int i = 0; i < 5; i++)
        {
            Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
            // The five jars stand from -0.05 to 0.63, clear of the pot, whose edge is at -0.22.
            // Their tops alternate between 1.2 and 1.27.
            float x = -0.05f + i * 0.17f;
            mesh.Tube(Paint.Gloss(color), new(x, 1.03f, -0.14f), new(x, 1.2f + 0.07f * (i % 2), -0.14f), 0.055f, 0.05f, 6, true);
        }

        foreach (Vector3 stool in Stools)
        {
            Stool.Build(mesh, stool, Color.Parse(Colors[random.Next(Colors.Length)]));
            // A block 0.34 square and 0.45 high around the stool's middle, reaching down to the
            // ground.
            mesh.Solid(stool - new Vector3(0.17f, 0f, 0.17f), stool + new Vector3(0.17f, 0.45f, 0.17f), GroundKind.Wood);
        }

        mesh.Light(LampKind.Stall, new(0f, 1.65f, -0.1f));
    }

    /// <summary>
    /// Builds a wheel with its axle along Z, as a tread closed by discs on both sides.
    /// </summary>
    private static void Wheel(MeshBuilder mesh, Vector3 at, float radius)
    {
        Vector3 half = new(0f, 0f, 0.04f);
        mesh.Tube(Paint.Plain("2C2C30"), at - half, at + half, radius, radius, 12);
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            mesh.Disc(Paint.Plain("2C2C30"), at + half * side, Vector3.UnitZ * side, radius, 12);
            // The factors 1.15 and 1.3 put the discs at 0.046 and 0.052 from the middle, each just
            // outside the last, so tyre, wheel and hub all stay visible.
            mesh.Disc(Paint.Plain("D8D4C8"), at + half * side * 1.15f, Vector3.UnitZ * side, radius * 0.78f, 12);
            mesh.Disc(Paint.Plain("7A5A42"), at + half * side * 1.3f, Vector3.UnitZ * side, radius * 0.18f, 6);
        }
    }
}
