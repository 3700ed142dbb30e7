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
        var face = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f));

        // Only the disc of the square picture: its corners would show.
        for (int i = 0; i < 12; i++)
        {
            (float sinA, float cosA) = MathF.SinCos(i * MathF.Tau / 12f);
            (float sinB, float cosB) = MathF.SinCos((i + 1) * MathF.Tau / 12f);
            const float Radius = 0.34f;
            mesh.Wedge(face, Sheet.Arrow, new(0f, 2.4f, -0.04f), Radius, (sinA, cosA), (sinB, cosB));
        }
    }
}
