using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A concrete power pole with two cross arms, and the sagging cables that tie the streets together.</summary>
public static class Pole
{
    /// <summary>Where the cables to the houses leave it.</summary>
    public const float DropHeight = 7f;

    /// <summary>So far a mast stands out from the wall that carries it: beyond the roof's edge.</summary>
    public const float BeforeWall = 0.8f;

    private const float Height = 8.6f, UpperArm = 8.2f, LowerArm = 7.4f;
    private static readonly float[] Places = [-0.9f, -0.45f, 0.45f, 0.9f];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("A7A298"), new(0f, -0.2f, 0f), new(0f, Height, 0f), 0.16f, 0.1f, 8, true);
        Arms(mesh);
        if (!mesh.Near)
        {
            return;
        }

        if (random.Next(3) == 0)
        {
            mesh.Tube(Paint.Plain("7F8A8C"), new(0.3f, 6f, 0f), new(0.3f, 6.9f, 0f), 0.24f, 0.24f, 9, true);
        }

        // Rolled-up cable that somebody will need one day.
        if (random.Next(2) == 0)
        {
            float high = 5.4f + random.NextSingle();
            Vector3 middle = new(0f, high, -0.2f);
            for (int i = 0; i < 8; i++)
            {
                (float a, float b) = (i * MathF.Tau / 8f, (i + 1) * MathF.Tau / 8f);
                mesh.Wire(middle + new Vector3(MathF.Cos(a), MathF.Sin(a), 0f) * 0.26f, middle + new Vector3(MathF.Cos(b), MathF.Sin(b), 0f) * 0.26f, 0f, 0.03f);
            }
        }

        if (random.Next(2) == 0)
        {
            mesh.Box(Paint.Plain("D8C04A"), new(-0.17f, 1.5f, -0.19f), new(0.17f, 1.95f, -0.15f));
        }
    }

    /// <summary>Where houses stand along the pavement their walls carry the cables: a mast before the eaves, on two irons.</summary>
    public static void BuildOnWall(MeshBuilder mesh, Random random, float size)
    {
        const float Foot = 5.1f;
        if (mesh.Far)
        {
            return;
        }

        Paint steel = Paint.Plain("7C8486");
        mesh.Tube(steel, new(0f, Foot, 0f), new(0f, Height, 0f), 0.065f, 0.055f, 6, true);
        foreach (float high in (ReadOnlySpan<float>)[Foot + 0.15f, Foot + 0.75f])
        {
            mesh.Box(steel, new(-0.035f, high, 0f), new(0.035f, high + 0.07f, BeforeWall), mesh.Near ? Sides.All & ~Sides.Back : Sides.Left | Sides.Right | Sides.Bottom);
        }

        Arms(mesh);
    }

    private static void Arms(MeshBuilder mesh)
    {
        Paint wood = Paint.Plain("6E5138");
        mesh.Box(wood, new(-1.05f, UpperArm, -0.07f), new(1.05f, UpperArm + 0.12f, 0.07f), mesh.Near ? Sides.All : Sides.Around | Sides.Bottom);
        mesh.Box(wood, new(-1.05f, LowerArm, -0.07f), new(1.05f, LowerArm + 0.12f, 0.07f), mesh.Near ? Sides.All : Sides.Around | Sides.Bottom);
        if (!mesh.Near)
        {
            return;
        }

        foreach (float x in Places)
        {
            Peg(new(x, UpperArm + 0.12f, 0f));
            Peg(new(x, LowerArm + 0.12f, 0f));
        }

        void Peg(Vector3 at) => mesh.Box(Paint.Plain("DADFD8"), at - new Vector3(0.035f, 0f, 0.035f), at + new Vector3(0.035f, 0.14f, 0.035f), Sides.Standing);
    }

    public static void Wires(MeshBuilder mesh, PlacedWires wires)
    {
        var random = new Random(wires.Seed);
        mesh.Pose = Pose.None;
        Vector3 right = wires.From.Direction(Vector3.UnitX), along = Maths.Normalize(wires.To.Origin - wires.From.Origin);

        // Arms stand across the line of poles, however the poles are turned.
        Vector3 across = Vector3.Cross(Vector3.UnitY, along);
        float far = Vector3.Dot(right, across) < 0f ? -1f : 1f;
        foreach (float height in (ReadOnlySpan<float>)[UpperArm + 0.25f, LowerArm + 0.25f])
        {
            foreach (float place in Places)
            {
                if (!mesh.Near && MathF.Abs(place) < 0.6f)
                {
                    continue;
                }

                Vector3 up = new(0f, height, 0f);
                mesh.Wire(wires.From.Point(new Vector3(place, 0f, 0f)) + up, wires.To.Point(new Vector3(place * far, 0f, 0f)) + up, 0.5f + 0.45f * random.NextSingle());
            }
        }
    }
}
