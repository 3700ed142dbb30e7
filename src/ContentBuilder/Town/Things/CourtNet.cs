/*
 * Builds a badminton net between two posts 6.1 apart: a tape that dips in the middle, then upright
 * and level cords below it. Nothing is drawn at the far level, and the middle level has fewer
 * cords.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>The net across a badminton court, a little slack since the last neighbourhood cup.</summary>
public static class CourtNet
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        const float Half = 3.05f, High = 1.55f, Slack = 0.07f;
        Paint post = Paint.Plain("C8443A"), tape = Paint.Plain("F4F0E6"), cord = Paint.Plain("3E4A50");
        foreach (float x in (ReadOnlySpan<float>)[-Half, Half])
        {
            mesh.Tube(post, new(x, 0f, 0f), new(x, High + 0.05f, 0f), 0.035f, 0.03f, 6);
            mesh.Box(post, new(x - 0.18f, 0f, -0.25f), new(x + 0.18f, 0.06f, 0.25f), Sides.Standing);
        }

        foreach ((float left, float right) in (ReadOnlySpan<(float, float)>)[(-1f, 0f), (0f, 1f)])
        {
            // The slack is 0 at a post and full in the middle: the left half runs from 1.55 down
            // to 1.48, the right half back up, and both meet at x 0.
            Vector3 a = new(left * Half, High - Slack * (1f + left), 0f), b = new(right * Half, High - Slack * (1f - right), 0f), down = new(0f, -0.06f, 0f);
            mesh.Cloth(tape, a + down, b + down, b, a);
        }

        int cords = mesh.Near ? 24 : 8;
        // Starts at 1 and stops before cords because the posts stand at both ends. The cords end
        // at 1.48, the tape's height in the middle, so they don't rise above it there.
        for (int i = 1; i < cords; i++)
        {
            float x = Half * (2f * i / cords - 1f);
            mesh.Cloth(cord, new(x - 0.008f, 0.78f, 0f), new(x + 0.008f, 0.78f, 0f), new(x + 0.008f, High - Slack, 0f), new(x - 0.008f, High - Slack, 0f));
        }

        // Gives five level cords up to 1.34 when near, otherwise two, at 0.78 and 1.13.
        for (float y = 0.78f; y < High - 0.12f; y += mesh.Near ? 0.14f : 0.35f)
        {
            mesh.Cloth(cord, new(-Half, y, 0f), new(Half, y, 0f), new(Half, y + 0.016f, 0f), new(-Half, y + 0.016f, 0f));
        }
    }
}
