/*
 * Stacks two to five pallets, each a little turned and with its own shade of wood, unless the mesh
 * is Far. It moves the mesh's Pose for each pallet and puts it back at the end, as whatever is
 * built next relies on it.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class Pallets
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Pose before = mesh.Pose;
        int count = 2 + random.Next(4);
        for (int i = 0; i < count; i++)
        {
            // Each pose starts from before, not from the last pallet, so turns do not add up. A
            // pallet is 0.145 high, which leaves a gap of 0.005 to the next.
            mesh.Pose = before.Then(new(0f, i * 0.15f, 0f), (random.NextSingle() - 0.5f) * 10f);
            Paint wood = Paint.Plain(Color.Lerp(Color.Parse("BC9362"), Color.Parse("9C7A54"), random.NextSingle()));
            int boards = mesh.Near ? 5 : 1;
            for (int board = 0; board < boards; board++)
            {
                float z = -0.5f + board * 0.21f;
                // Near, five boards 0.15 wide leave gaps of 0.06; otherwise a single board covers
                // the whole depth.
                mesh.Box(wood, new(-0.6f, 0.12f, z), new(0.6f, 0.145f, mesh.Near ? z + 0.15f : 0.5f), Sides.Standing);
            }

            foreach (float x in (ReadOnlySpan<float>)[-0.6f, -0.06f, 0.48f])
            {
                mesh.Box(wood.Shaded(0.85f), new(x, 0f, -0.5f), new(x + 0.12f, 0.12f, 0.5f), Sides.Around);
            }
        }

        mesh.Pose = before;
    }
}
