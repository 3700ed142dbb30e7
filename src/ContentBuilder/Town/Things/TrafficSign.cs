/*
 * Builds a post with a round arrow sign and a grey disc as its back, and nothing for a far mesh.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class TrafficSign
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("C9CCCA"), new(0f, 0f, 0f), new(0f, 2.75f, 0f), 0.035f, 0.035f, 6);
        mesh.Disc(Paint.Plain("8F9698"), new(0f, 2.4f, 0.005f), System.Numerics.Vector3.UnitZ, 0.34f, 16);
        // At z = -0.04 the sign just clears the post, whose radius is 0.035.
        mesh.Dial(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Arrow, new(0f, 2.4f, -0.04f), 0.34f);
    }
}
