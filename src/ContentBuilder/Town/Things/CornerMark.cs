/*
 * Builds eight landmarks, one method each, with the same parameters so that they can be exchanged
 * for one another. Each draws its main shape at every level, far included, because a landmark has
 * to be recognised from a distance; fine parts and rounder outlines come with the closer levels.
 * Lanterns, coins, cage and reel stand on the plinth that Foot lays down, while the others bring
 * their own base. The paints at the top are shared and never change.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>What stands at the crossings of one district and nowhere else: whoever sees it knows where he is.</summary>
public static class CornerMark
{
    private static readonly Paint Stone = Paint.Plain("CFC4B3"), Iron = Paint.Plain("3A4450"), Wood = Paint.Plain("8A5A35"), Red = Paint.Plain("C8323C"), Cream = Paint.Plain("F4ECDC"), Gold = Paint.Plain("E3A92D");

    /// <summary>The old market: three lanterns of batik, one above the other.</summary>
    public static void Lanterns(MeshBuilder mesh, Random random, float size)
    {
        // Foot ends at height 0.3, which is where the pole begins.
        Foot(mesh, 0.3f, Paint.Plain("8E4A34"));
        mesh.Tube(Wood, new(0f, 0.3f, 0f), new(0f, 3.5f, 0f), 0.07f, 0.05f, 6);
        mesh.Box(Wood, new(-0.05f, 3.42f, -0.75f), new(0.05f, 3.52f, 0.1f), Sides.All);
        string[] cloths = ["C8443A", "E39A2D", "35547F"];
        for (int i = 0; i < cloths.Length; i++)
        {
            // Centres fall at 3.02, 2.50 and 1.98. A lantern is 0.42 high, which leaves 0.10
            // between two of them, and the gold collars fill that but for 0.02. A smaller step
            // would push the collars into each other.
            float y = 3.02f - i * 0.52f;
            mesh.Ball(Paint.Plain(Color.Parse(cloths[i]), 0.5f), new(0f, y, -0.62f), new(0.23f - i * 0.02f, 0.21f, 0.23f - i * 0.02f), 8);
            if (!mesh.Far)
            {
                mesh.Tube(Gold, new(0f, y + 0.19f, -0.62f), new(0f, y + 0.25f, -0.62f), 0.08f, 0.08f, 6, true);
                mesh.Tube(Gold, new(0f, y - 0.25f, -0.62f), new(0f, y - 0.19f, -0.62f), 0.08f, 0.08f, 6, true);
            }
        }
    }

    /// <summary>The school road: bollards on a chain round the corner, no higher than a knee. Only their sharpened ends tell which road it is.</summary>
    public static void Pencil(MeshBuilder mesh, Random random, float size)
    {
        const float Top = 0.5f, Radius = 0.075f;
        string[] coats = ["F0B429", "C8323C", "2FA8B5"];
        ReadOnlySpan<Vector3> places = [new(-0.25f, 0f, 0.14f), new(0f, 0f, -0.2f), new(0.25f, 0f, 0.14f)];
        Vector3 up = Vector3.UnitY;
        // One random start, then the coats in turn, so no two bollards are alike: a start of 2
        // gives coats 2, 0 and 1. The tip below repeats the same index to match its shaft.
        int first = random.Next(coats.Length);
        for (int i = 0; i < places.Length; i++)
        {
            Vector3 at = places[i];
            mesh.Tube(Iron, at, at + up * 0.05f, Radius + 0.035f, Radius + 0.03f, 10, true);
            mesh.Tube(Paint.Plain(coats[(first + i) % coats.Length]), at + up * 0.05f, at + up * Top, Radius, Radius, 10);
            // A band 0.006 wider than the shaft, since at the same radius the two surfaces would
            // coincide.
            mesh.Tube(Cream, at + up * 0.34f, at + up * 0.43f, Radius + 0.006f, Radius + 0.006f, 10, true);
            mesh.Tube(Paint.Plain("EBCB9A"), at + up * Top, at + up * (Top + 0.07f), Radius, 0.035f, 10);
            mesh.Tube(Paint.Plain(coats[(first + i) % coats.Length]), at + up * (Top + 0.07f), at + up * (Top + 0.1f), 0.035f, 0.012f, 8, true);
            // The chain needs a bollard before this one, so three bollards carry two spans and the
            // ring stays open. Each span is two straight pieces that leave at 0.3 and meet at 0.2
            // halfway.
            if (i > 0 && mesh.Near)
            {
                Vector3 low = (places[i - 1] + at) / 2f + up * 0.2f;
                mesh.Tube(Iron, places[i - 1] + up * 0.3f, low, 0.012f, 0.012f, 4);
                mesh.Tube(Iron, low, at + up * 0.3f, 0.012f, 0.012f, 4);
            }
        }
    }

    /// <summary>The square: a white pillar with a golden ball, and flowers around its foot.</summary>
    public static void Pillar(MeshBuilder mesh, Random random, float size)
    {
        mesh.Tube(Stone, Vector3.Zero, new(0f, 0.42f, 0f), 0.42f, 0.5f, 10, true);
        mesh.Box(Cream, new(-0.15f, 0.42f, -0.15f), new(0.15f, 2.7f, 0.15f), Sides.Around, 0.03f);
        mesh.Box(Stone, new(-0.22f, 2.7f, -0.22f), new(0.22f, 2.84f, 0.22f), Sides.All, 0.02f);
        mesh.Ball(Paint.Plain(Color.Parse("F0BE5A"), 0.35f), new(0f, 3.04f, 0f), new(0.22f), 8);
        for (int i = 0; i < 5 && !mesh.Far; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 5f);
            Vector3 at = new(sin * 0.32f, 0.48f, cos * 0.32f), radii = new(0.2f, 0.17f, 0.2f);
            // Away from the near level 4 leaves of 0.4 stand in for 16 of 0.26: fewer but larger,
            // to keep the clump filled.
            Foliage.Clump(mesh, at, radii, at - Vector3.UnitY * 0.2f, mesh.Near ? 16 : 4, mesh.Near ? 0.26f : 0.4f, Color.Parse("5F9A4E"), random);
            if (mesh.Near)
            {
                Foliage.Bloom(mesh, at + Vector3.UnitY * 0.05f, radii, 9, 0.13f, Color.Parse(i % 2 == 0 ? "E0708F" : "F3B63A"), random);
            }
        }
    }

    /// <summary>The offices: coins, piled up as high as somebody dared.</summary>
    public static void Coins(MeshBuilder mesh, Random random, float size)
    {
        Foot(mesh, 0.36f, Paint.Plain("1F7A4A"));
        float y = 0.3f;
        for (int i = 0; i < 11; i++)
        {
            // The shift grows with the height of the pile: nothing for the lowest coin, at most
            // 0.1 either way for the eleventh.
            float aside = 0.05f * (random.NextSingle() - 0.5f) * i * 0.4f;
            mesh.Tube(i % 3 == 1 ? Paint.Plain("C8862E") : Gold, new(aside, y, 0f), new(aside, y + 0.17f, 0f), 0.29f, 0.29f, mesh.Near ? 12 : 7, true);
            // Coins are 0.17 thick and 0.18 apart, so a thin gap parts them. After the loop y is
            // 2.28, and the upright coin is placed from there: its centre is at 2.60 and its edge
            // at 2.29, just over the pile's top at 2.27.
            y += 0.18f;
        }

        mesh.Tube(Gold, new(0f, y + 0.32f, -0.05f), new(0f, y + 0.32f, 0.05f), 0.31f, 0.31f, mesh.Near ? 14 : 8, true);
        mesh.Disc(Paint.Plain("F6DE8A"), new(0f, y + 0.32f, -0.055f), -Vector3.UnitZ, 0.2f, 10);
    }

    /// <summary>The railway: a wheel set that will never roll again.</summary>
    public static void Wheels(MeshBuilder mesh, Random random, float size)
    {
        mesh.Box(Paint.Plain("8C5A42"), new(-0.62f, 0f, -0.3f), new(0.62f, 0.28f, 0.3f), Sides.Standing, 0.03f);
        int sides = mesh.Near ? 16 : 8;
        foreach (float x in (ReadOnlySpan<float>)[-0.42f, 0.42f])
        {
            // Centre 0.82 less radius 0.56 is 0.26, so the wheel sinks 0.02 into the bed, whose
            // top is at 0.28.
            mesh.Tube(Iron, new(x - 0.06f, 0.82f, 0f), new(x + 0.06f, 0.82f, 0f), 0.56f, 0.56f, sides, true);
            // The sign of x turns the discs to the outer face of each wheel. They stand 0.005 and
            // 0.01 off that face, so that hub, red disc and iron don't coincide.
            mesh.Disc(Red, new(x + MathF.Sign(x) * 0.065f, 0.82f, 0f), Vector3.UnitX * MathF.Sign(x), 0.44f, sides);
            mesh.Disc(Cream, new(x + MathF.Sign(x) * 0.07f, 0.82f, 0f), Vector3.UnitX * MathF.Sign(x), 0.12f, 8);
        }

        mesh.Tube(Iron, new(-0.4f, 0.82f, 0f), new(0.4f, 0.82f, 0f), 0.09f, 0.09f, 7);
        mesh.Tube(Iron, new(0f, 0.28f, 0.18f), new(0f, 2.6f, 0.18f), 0.045f, 0.045f, 6);
        mesh.Box(Cream, new(-0.1f, 2.35f, 0.12f), new(0.75f, 2.55f, 0.16f), Sides.All);
        // Reaches 0.01 past the cream board in front and behind, so that the red field shows from
        // both sides.
        mesh.Box(Red, new(0.2f, 2.35f, 0.11f), new(0.45f, 2.55f, 0.17f), Sides.All);
    }

    /// <summary>The homes: a dove's cage, pulled up into the wind every morning.</summary>
    public static void Cage(MeshBuilder mesh, Random random, float size)
    {
        Foot(mesh, 0.22f, Paint.Plain("8FBDB4"));
        mesh.Tube(Paint.Plain("D9B46A"), new(0f, 0.2f, 0f), new(0f, 4.3f, 0f), 0.05f, 0.035f, 6);
        mesh.Tube(Paint.Plain("D9B46A"), new(0f, 4.25f, 0f), new(0f, 4.25f, -0.55f), 0.03f, 0.03f, 5);
        // Chosen before the far level returns, so the roof keeps its colour as the viewer comes
        // closer.
        Paint roof = Paint.Plain(random.Next(2) == 0 ? "C8443A" : "2F7F86");
        const float Low = 3.2f, High = 3.72f, Round = 0.25f;
        mesh.Tube(roof, new(0f, High, -0.5f), new(0f, High + 0.24f, -0.5f), Round + 0.04f, 0.02f, 9);
        mesh.Tube(Wood, new(0f, Low - 0.06f, -0.5f), new(0f, Low, -0.5f), Round, Round + 0.02f, 9, true);
        if (mesh.Far)
        {
            return;
        }

        // Starts at 3.92, inside the tip of the roof that ends at 3.96, so that no gap shows where
        // the cage hangs from the arm.
        mesh.Tube(Iron, new(0f, High + 0.2f, -0.5f), new(0f, 4.25f, -0.5f), 0.008f, 0.008f, 3);
        for (int i = 0; i < 12; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 12f);
            // Twelve bars, 30 degrees apart, on a circle around z -0.5, the axis that roof, floor
            // and wire share.
            mesh.Tube(Wood, new(sin * Round, Low, cos * Round - 0.5f), new(sin * Round, High, cos * Round - 0.5f), 0.009f, 0.009f, 3);
        }

        mesh.Ball(Paint.Plain("9A8F98"), new(0.02f, Low + 0.17f, -0.5f), new(0.1f, 0.07f, 0.06f), 6);
        mesh.Ball(Paint.Plain("B8AEB4"), new(0.11f, Low + 0.25f, -0.5f), new(0.045f), 5);
    }

    /// <summary>The screen street: a reel of film, and a strip of it that glows at night.</summary>
    public static void Reel(MeshBuilder mesh, Random random, float size)
    {
        Foot(mesh, 0.32f, Paint.Plain("4A2F7A"));
        mesh.Tube(Iron, new(0f, 0.3f, 0f), new(0f, 1.9f, 0f), 0.07f, 0.06f, 6);
        int sides = mesh.Near ? 18 : 9;
        const float High = 2.4f, Round = 0.56f;
        Paint metal = Paint.Plain(random.Next(2) == 0 ? "E0468A" : "2FA8B5");
        mesh.Tube(metal, new(0f, High, -0.1f), new(0f, High, 0.1f), Round, Round, sides, true);
        foreach (float face in (ReadOnlySpan<float>)[-1f, 1f])
        {
            // The face value sets both the side and the direction of the disc, 0.005 off the
            // reel's own face.
            mesh.Disc(Cream, new(0f, High, 0.105f * face), Vector3.UnitZ * face, 0.12f, 8);
            for (int i = 0; i < 5; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 5f);
                // Five discs 72 degrees apart, the first one straight up. At 0.33 from the middle
                // with a radius of 0.12 they clear both the hub and the rim at 0.56.
                mesh.Disc(Paint.Plain(Color.Parse("F6DE8A"), 0.6f), new(sin * 0.33f, High + cos * 0.33f, 0.105f * face), Vector3.UnitZ * face, 0.12f, 8);
            }
        }
    }

    /// <summary>The harbour: a buoy that came ashore, still on its chain.</summary>
    public static void Buoy(MeshBuilder mesh, Random random, float size)
    {
        int sides = mesh.Near ? 10 : 7;
        mesh.Tube(Iron, Vector3.Zero, new(0f, 0.16f, 0f), 0.42f, 0.42f, sides, true);
        // The hull is stacked from rings, each starting at the height where the last one stopped.
        // Red and cream meet with equal radii, 0.46 at 0.7 and 0.42 at 0.95, so a change to one
        // ring must be made to its neighbour too.
        mesh.Tube(Red, new(0f, 0.16f, 0f), new(0f, 0.7f, 0f), 0.34f, 0.46f, sides);
        mesh.Tube(Cream, new(0f, 0.7f, 0f), new(0f, 0.95f, 0f), 0.46f, 0.42f, sides);
        mesh.Tube(Red, new(0f, 0.95f, 0f), new(0f, 1.7f, 0f), 0.42f, 0.14f, sides, true);
        mesh.Tube(Iron, new(0f, 1.7f, 0f), new(0f, 2.15f, 0f), 0.035f, 0.035f, 5);
        mesh.Ball(Paint.Plain(Color.Parse("7FE0C8"), 0.8f), new(0f, 2.25f, 0f), new(0.12f), 7);
        for (int i = 0; i < 5 && !mesh.Far; i++)
        {
            // Even links run from z -0.1 to -0.05 and odd ones back again, so each begins where
            // the last ended and the chain zigzags from the foot's edge at 0.42 out to 0.92.
            mesh.Tube(Iron, new(0.42f + i * 0.1f, 0.04f, -0.1f + 0.05f * (i % 2)), new(0.52f + i * 0.1f, 0.04f, -0.05f - 0.05f * (i % 2)), 0.03f, 0.03f, 5, true);
        }
    }

    /// <summary>
    /// Lays a plinth with a stone slab set in by 0.05. The slab's top at 0.3 is the height that
    /// callers build on, so changing it would lift or bury what they place there.
    /// </summary>
    private static void Foot(MeshBuilder mesh, float half, Paint paint)
    {
        mesh.Box(paint, new(-half, 0f, -half), new(half, 0.24f, half), Sides.Standing, 0.03f);
        mesh.Box(Stone, new(-half + 0.05f, 0.24f, -half + 0.05f), new(half - 0.05f, 0.3f, half - 0.05f), Sides.Standing);
    }
}
