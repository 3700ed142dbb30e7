/*
 * Builds a boxy goods wagon: a single box from afar, otherwise frame, body, roof and eight wheels,
 * with ribs, side plates and a mural added when near.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A goods wagon on the rails.</summary>
public static class Wagon
{
    private static readonly string[] Colors = ["B8502F", "9A5A38", "A9683A", "5F8288"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        // Drawn before the detail is looked at, so the same random sequence gives the same colour
        // from near and far.
        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        if (mesh.Far)
        {
            // One box in place of frame, body and roof, without wheels.
            mesh.Box(new Paint(Paint.Distant, color), new(-1.3f, 0.9f, -4.4f), new(1.3f, 3.4f, 4.4f), Sides.Standing);
            return;
        }

        Paint steel = Paint.Planks(color), frame = Paint.Plain("3A3432");
        mesh.Box(frame, new(-1.2f, 0.75f, -4.5f), new(1.2f, 1f, 4.5f));
        mesh.Box(steel, new(-1.3f, 1f, -4.4f), new(1.3f, 3.2f, 4.4f), Sides.Around);
        mesh.Box(Paint.Plain(color * 0.75f), new(-1.35f, 3.2f, -4.45f), new(1.35f, 3.35f, 4.45f));
        foreach (float z in (ReadOnlySpan<float>)[-3.3f, -2.3f, 2.3f, 3.3f])
        {
            foreach (float x in (ReadOnlySpan<float>)[-0.75f, 0.65f])
            {
                Vector3 at = new(x, 0.45f, z);
                // The wheels are 0.1 thick and lie evenly about the middle, from -0.75 to -0.65
                // and from 0.65 to 0.75. The disc closes the -X end.
                mesh.Tube(frame, at, at + new Vector3(0.1f, 0f, 0f), 0.42f, 0.42f, 12, true);
                mesh.Disc(frame, at, -Vector3.UnitX, 0.42f, 12);
            }
        }

        if (mesh.Near)
        {
            Paint rib = Paint.Plain(color * 1.12f);
            for (float z = -4.4f; z < 4.4f; z += 1.1f)
            {
                mesh.Box(rib, new(-1.36f, 1f, z), new(-1.3f, 3.2f, z + 0.1f), Sides.Left | Sides.Front | Sides.Back);
                mesh.Box(rib, new(1.3f, 1f, z), new(1.36f, 3.2f, z + 0.1f), Sides.Right | Sides.Front | Sides.Back);
            }

            // The plates reach out to 1.4 and so cover the ribs, which end at 1.36; the mural's
            // 1.41 is just beyond them.
            mesh.Box(Paint.Plain(color * 0.85f), new(-1.4f, 1.05f, -0.9f), new(-1.3f, 3f, 0.9f), Sides.Standing);
            mesh.Box(Paint.Plain(color * 0.85f), new(1.3f, 1.05f, -0.9f), new(1.4f, 3f, 0.9f), Sides.Standing);
            Mural.OnSides(mesh, random.Next(Mural.Names.Count), 1.41f, 2.05f, 1.6f);
        }
    }
}
