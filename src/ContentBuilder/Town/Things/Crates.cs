/*
 * Stacks two crates side by side and, two times out of three, a third on top of them. Single
 * places each crate by setting the mesh's pose, draws it there and leaves that pose behind, so
 * Build keeps the caller's pose and puts it back at the end. Nothing is drawn at the far level.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Wooden crates, stacked as they came off the truck.</summary>
public static class Crates
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Pose before = mesh.Pose;
        Single(0.3f, 0f, 0f, random.NextSingle() * 10f);
        Single(-0.32f, 0f, 0.04f, -random.NextSingle() * 8f);
        if (random.Next(3) > 0)
        {
            // Height 0.5 is the height of a crate, and x 0.05 lets it rest on both lower ones.
            Single(0.05f, 0.5f, 0f, random.NextSingle() * 40f - 20f);
        }

        mesh.Pose = before;

        void Single(float x, float y, float z, float turn)
        {
            // Starts from the saved pose and not from the current one; otherwise each crate would
            // be moved and turned by those before it.
            mesh.Pose = before.Then(new(x, y, z), turn);
            Color color = Color.Lerp(Color.Parse("B98A56"), Color.Parse("9A7048"), random.NextSingle());
            const float Half = 0.27f, High = 0.5f;
            mesh.Box(Paint.Planks(color * 0.8f), new(-Half + 0.02f, 0.02f, -Half + 0.02f), new(Half - 0.02f, High - 0.02f, Half - 0.02f), Sides.Standing);
            Paint edge = Paint.Plain(color);
            // Lower corners of four posts 0.06 thick, hence Half - 0.06 on the far sides.
            foreach ((float a, float b) in (ReadOnlySpan<(float, float)>)[(-Half, -Half), (Half - 0.06f, -Half), (-Half, Half - 0.06f), (Half - 0.06f, Half - 0.06f)])
            {
                mesh.Box(edge, new(a, 0f, b), new(a + 0.06f, High, b + 0.06f), Sides.Standing);
            }

            if (mesh.Near)
            {
                // Rails at the bottom, the middle and flush with the top (0.42 + 0.08 = 0.5). They
                // fit between the posts and rest on the planks, so end and inner faces are left
                // out.
                foreach (float low in (ReadOnlySpan<float>)[0f, 0.21f, High - 0.08f])
                {
                    mesh.Box(edge, new(-Half + 0.06f, low, -Half), new(Half - 0.06f, low + 0.08f, -Half + 0.02f), Sides.Front | Sides.Top | Sides.Bottom);
                    mesh.Box(edge, new(-Half + 0.06f, low, Half - 0.02f), new(Half - 0.06f, low + 0.08f, Half), Sides.Back | Sides.Top | Sides.Bottom);
                    mesh.Box(edge, new(-Half, low, -Half + 0.06f), new(-Half + 0.02f, low + 0.08f, Half - 0.06f), Sides.Left | Sides.Top | Sides.Bottom);
                    mesh.Box(edge, new(Half - 0.02f, low, -Half + 0.06f), new(Half, low + 0.08f, Half - 0.06f), Sides.Right | Sides.Top | Sides.Bottom);
                }
            }
        }
    }
}
