/*
 * Builds a parked scooter in two grades, and nothing for a far mesh. Build leans the mesh's pose,
 * then adds wheels, body, seat and handlebar. Only a near mesh goes on to mirrors, lamps and
 * number plate, and ends with Left, which may add a helmet or a bag. The colour is the first draw
 * from random, so both grades agree on it.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A parked scooter; its front wheel points to −Z.</summary>
public static class Scooter
{
    private static readonly string[] Colors = ["F0C52E", "3FA383", "C8323C", "2F6FC0", "E8E4DA", "E07B22", "2B2B32"];

    private const float OnStand = 6f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        // Only the lean changes; the rest of the pose is kept. It is set before the first part so
        // that the whole scooter leans as one, and it is still set when Build returns.
        mesh.Pose = mesh.Pose with { Lean = OnStand };
        Paint paint = Paint.Gloss(color), dark = Paint.Plain("26262B"), steel = Paint.Gloss(Color.Parse("B9BCBE"));
        // The axle is at 0.24 and the tyre's radius is 0.235, so an upright wheel just clears the
        // ground.
        Wheel(mesh, new(0f, 0.24f, -0.62f));
        Wheel(mesh, new(0f, 0.24f, 0.58f));

        // Shield, floor and tail are one bent strip of painted steel.
        Vector2[] line = [new(-0.60f, 0.98f), new(-0.50f, 0.62f), new(-0.36f, 0.32f), new(0.02f, 0.28f), new(0.12f, 0.42f)];
        for (int i = 0; i + 1 < line.Length; i++)
        {
            // Each point holds z in its X and the height in its Y. The first two of the four
            // strips are the shield, 0.24 to each side; from the third point on it is 0.19.
            float wide = i < 2 ? 0.24f : 0.19f;
            Vector3 a = new(-wide, line[i].Y, line[i].X), b = new(wide, line[i].Y, line[i].X), c = new(wide, line[i + 1].Y, line[i + 1].X), d = new(-wide, line[i + 1].Y, line[i + 1].X);
            mesh.Cloth(paint, d, c, b, a);
        }

        mesh.Ball(paint, new(0f, 0.5f, 0.5f), new Vector3(0.21f, 0.24f, 0.46f), 10);
        mesh.Ball(paint, new(0f, 0.42f, -0.66f), new Vector3(0.1f, 0.16f, 0.26f), 8);
        mesh.Ball(dark, new(0f, 0.75f, 0.38f), new Vector3(0.17f, 0.09f, 0.42f), 10);
        mesh.Tube(paint, new(0f, 0.4f, -0.6f), new(0f, 0.98f, -0.5f), 0.05f, 0.05f, 6);
        mesh.Tube(steel, new(-0.32f, 1.0f, -0.44f), new(0.32f, 1.0f, -0.44f), 0.018f, 0.018f, 5);
        if (!mesh.Near)
        {
            return;
        }

        mesh.Tube(dark, new(-0.36f, 1.0f, -0.43f), new(-0.24f, 1.0f, -0.45f), 0.028f, 0.028f, 6, true);
        mesh.Tube(dark, new(0.24f, 1.0f, -0.45f), new(0.36f, 1.0f, -0.43f), 0.028f, 0.028f, 6, true);
        mesh.Ball(steel, new(0f, 0.98f, -0.58f), new Vector3(0.1f, 0.09f, 0.08f), 8);
        mesh.Disc(Paint.Plain(new Color(0.96f, 0.94f, 0.86f)), new(0f, 0.98f, -0.665f), -Vector3.UnitZ, 0.07f, 8);
        foreach (float x in (ReadOnlySpan<float>)[-0.26f, 0.26f])
        {
            // Factors on x, instead of offsets, keep both sides mirrored: the stems end at -0.299
            // and 0.299.
            mesh.Tube(steel, new(x, 1f, -0.44f), new(x * 1.15f, 1.2f, -0.4f), 0.01f, 0.01f, 4);
            mesh.Ball(dark, new(x * 1.18f, 1.22f, -0.39f), new Vector3(0.07f, 0.05f, 0.02f), 6);
            mesh.Ball(Paint.Plain("E8862E"), new(x * 0.8f, 0.52f, 0.88f), new Vector3(0.035f), 5);
        }

        mesh.Ball(Paint.Plain("C8282E"), new(0f, 0.56f, 0.95f), new Vector3(0.07f, 0.04f, 0.03f), 6);
        // The corners run from +X to -X, so the plate faces backwards and reads rightly from
        // behind.
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Plate, new(0.13f, 0.34f, 0.97f), new(-0.13f, 0.34f, 0.97f), new(-0.13f, 0.46f, 0.97f), new(0.13f, 0.46f, 0.97f), 9f);
        mesh.Tube(steel, new(0.17f, 0.22f, 0.2f), new(0.19f, 0.26f, 0.86f), 0.04f, 0.05f, 6, true);
        mesh.Tube(dark, new(-0.1f, 0.24f, 0.05f), new(-0.26f, 0.03f, 0.1f), 0.012f, 0.012f, 4);
        Left(mesh, random);
    }

    /// <summary>Whoever went shopping will be back in a minute: his helmet hangs on the mirror, or a bag on the hook.</summary>
    private static void Left(MeshBuilder mesh, Random random)
    {
        // Of five equal chances two give the helmet, one the bag and two nothing.
        int luck = random.Next(5);
        Paint paint = Paint.Gloss(Color.Parse(Colors[random.Next(Colors.Length)]));
        if (luck < 2)
        {
            // It rests on the seat: its lowest point, about 0.79, is sunk some 0.05 into the dark
            // ball's top.
            mesh.Ball(paint, new(0f, 0.93f, 0.3f), new Vector3(0.14f, 0.14f, 0.16f), 9, -20f);
            mesh.Ball(Paint.Plain("26262B"), new(0f, 0.93f, 0.24f), new Vector3(0.115f, 0.075f, 0.115f), 7);
        }
        else if (luck == 2)
        {
            Paint bag = Paint.Plain(random.Next(2) == 0 ? "F4F0E6" : "E8433A");
            mesh.Box(bag, new(-0.13f, 0.34f, -0.36f), new(0.13f, 0.62f, -0.2f), Sides.All, 0.03f);
            mesh.Ball(Paint.Plain("6F9C48"), new(0.04f, 0.65f, -0.28f), new Vector3(0.09f, 0.1f, 0.06f), 5);
        }
    }

    private static void Wheel(MeshBuilder mesh, Vector3 at)
    {
        Vector3 half = new(0.055f, 0f, 0f);
        mesh.Tube(Paint.Plain("202024"), at - half, at + half, 0.235f, 0.235f, 12);
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            mesh.Disc(Paint.Plain("202024"), at + half * side, Vector3.UnitX * side, 0.235f, 12);
            // The factor 1.12 puts the pale disc 0.0066 outside the tyre's, so the two don't share
            // a plane.
            mesh.Disc(Paint.Plain("E6E2D6"), at + half * side * 1.12f, Vector3.UnitX * side, 0.16f, 10);
        }
    }
}
