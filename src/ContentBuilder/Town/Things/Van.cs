using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>An angkot: the little bus that stops wherever somebody waves, and leaves its door open.</summary>
public static class Van
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(random.Next(3) switch { 0 => "2F7FB5", 1 => "3F9A5E", _ => "E07B2E" });
        var van = new Vehicle(color, 1.95f, 0.82f, 1.02f, 1.84f, -1.8f, 1.93f);
        van.Build(mesh, 3);
        if (mesh.Near)
        {
            van.Stripe(mesh, Color.Parse("F4F0E6"), 0.72f, 0.84f);
            van.OpenSlidingDoor(mesh, -0.62f, 0.38f, Color.Parse("C8443A"));
        }
    }
}
