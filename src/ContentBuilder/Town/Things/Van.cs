using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>An angkot: the little bus that stops wherever somebody waves.</summary>
public static class Van
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        Color color = Color.Parse(random.Next(3) switch { 0 => "2F7FB5", 1 => "3F9A5E", _ => "E07B2E" });
        Car.Build(mesh, color, 1.95f, 0.84f, 0.92f, 1.86f, -1.75f, 1.93f);
        if (mesh.Near)
        {
            mesh.Box(Paint.Plain("F4F0E6"), new(-0.85f, 0.72f, -1.9f), new(0.85f, 0.84f, 1.9f), Sides.Left | Sides.Right);
        }
    }
}
