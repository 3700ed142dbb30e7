/*
 * Builds a goal 5 wide and 2.1 high. The frame is drawn unless the mesh is far, and the net, which
 * slopes back to the ground 0.9 behind the bar, at the near level alone.
 */
namespace Corvane.ContentBuilder.Town.Things;

public static class Goal
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint white = Paint.Plain("F2EEE4");
        mesh.Tube(white, new(-2.5f, 0f, 0f), new(-2.5f, 2.1f, 0f), 0.05f, 0.05f, 6);
        mesh.Tube(white, new(2.5f, 0f, 0f), new(2.5f, 2.1f, 0f), 0.05f, 0.05f, 6);
        mesh.Tube(white, new(-2.5f, 2.1f, 0f), new(2.5f, 2.1f, 0f), 0.05f, 0.05f, 6);
        if (!mesh.Near)
        {
            return;
        }

        for (int i = 0; i <= 10; i++)
        {
            float x = -2.5f + i * 0.5f;
            mesh.Wire(new(x, 2.1f, 0f), new(x, 0f, 0.9f), 0.05f, 0.006f);
        }

        // Steps down the same slope; 0 would be the bar and 5 the ground, so both are left out.
        for (int i = 1; i < 5; i++)
        {
            mesh.Wire(new(-2.5f, 2.1f - i * 0.42f, i * 0.18f), new(2.5f, 2.1f - i * 0.42f, i * 0.18f), 0.03f, 0.006f);
        }
    }
}
