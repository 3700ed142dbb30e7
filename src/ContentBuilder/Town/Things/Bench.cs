/*
 * Lays out a slatted bench with its back towards positive Z, giving the builder a solid for that
 * back at every level of detail, and the visible wood and iron only when the mesh is not far.
 */
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town.Things;

public static class Bench
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        // The back, for whoever falls over it.
        mesh.Solid(new(-0.8f, 0.5f, 0.22f), new(0.8f, 0.9f, 0.32f), GroundKind.Wood);
        if (mesh.Far)
        {
            return;
        }

        Paint wood = Paint.Planks(Engine.Color.Parse(random.Next(3) == 0 ? "4F8A7A" : "B07A48")), iron = Paint.Plain("3E4448");
        // The slats are 0.14 deep on a pitch of 0.16, which leaves gaps of 0.02 between them.
        for (int i = 0; i < 3; i++)
        {
            mesh.Box(wood, new(-0.8f, 0.43f, -0.24f + i * 0.16f), new(0.8f, 0.47f, -0.1f + i * 0.16f), mesh.Near ? Sides.All : Sides.Standing);
        }

        for (int i = 0; i < 2; i++)
        {
            mesh.Box(wood, new(-0.8f, 0.6f + i * 0.17f, 0.25f + i * 0.03f), new(0.8f, 0.73f + i * 0.17f, 0.29f + i * 0.03f), mesh.Near ? Sides.All : Sides.Standing);
        }

        // Each x is the left edge of an iron, so -0.66 and 0.6 come out symmetrical once the width
        // of 0.06 is added.
        foreach (float x in (ReadOnlySpan<float>)[-0.66f, 0.6f])
        {
            mesh.Box(iron, new(x, 0f, -0.22f), new(x + 0.06f, 0.43f, -0.16f), Sides.Around);
            mesh.Box(iron, new(x, 0f, 0.22f), new(x + 0.06f, 0.9f, 0.28f), Sides.Around);
            mesh.Box(iron, new(x, 0.38f, -0.22f), new(x + 0.06f, 0.43f, 0.28f), Sides.Around);
        }
    }
}
