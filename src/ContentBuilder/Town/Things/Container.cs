/*
 * Builds a shipping container 2.4 wide, 2.5 high and 6 long, standing on the ground around the
 * origin. Far away it is a single box; closer it becomes a recessed steel body between two rails,
 * and the near level adds ribs, a mural and door rods.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class Container
{
    private static readonly string[] Colors = ["D0523E", "3A86A8", "4C9A70", "E0A040", "8C7FC0"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        // Drawn before the level is tested, so that equal seeds give the same colour at every
        // distance.
        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        if (mesh.Far)
        {
            mesh.Box(new Paint(Paint.Distant, color), new(-1.2f, 0f, -3f), new(1.2f, 2.5f, 3f), Sides.Standing);
            return;
        }

        Paint steel = Paint.Plain(color), rib = Paint.Plain(color * 0.85f);
        mesh.Box(steel, new(-1.15f, 0.1f, -2.95f), new(1.15f, 2.45f, 2.95f), Sides.All);
        mesh.Box(rib, new(-1.2f, 0f, -3f), new(1.2f, 0.16f, 3f), Sides.Around);
        mesh.Box(rib, new(-1.2f, 2.38f, -3f), new(1.2f, 2.5f, 3f), Sides.Standing);
        if (mesh.Near)
        {
            // Fourteen ribs a side, from z -2.7 to 2.5. They fill the 0.05 between the body's wall
            // and the rails' outer face, and leave out the faces that touch the body or the rails.
            for (float z = -2.7f; z < 2.8f; z += 0.4f)
            {
                mesh.Box(rib, new(-1.2f, 0.16f, z), new(-1.15f, 2.38f, z + 0.16f), Sides.Left | Sides.Front | Sides.Back);
                mesh.Box(rib, new(1.15f, 0.16f, z), new(1.2f, 2.38f, z + 0.16f), Sides.Right | Sides.Front | Sides.Back);
            }

            // Whoever stacks them knows his own from afar.
            Mural.OnSides(mesh, random.Next(Mural.Names.Count), 1.21f, 1.27f, 1.75f);
            foreach (float x in (ReadOnlySpan<float>)[-0.75f, -0.25f, 0.25f, 0.75f])
            {
                mesh.Tube(Paint.Plain("C9CCC8"), new(x, 0.16f, -3f), new(x, 2.4f, -3f), 0.025f, 0.025f, 5);
            }
        }
    }
}
