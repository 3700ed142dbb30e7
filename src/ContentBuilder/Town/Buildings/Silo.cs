/*
 * Builds two equal round silos with red bands and pointed caps along z, joined by a box near the
 * top and enclosed in a single solid that also fills the space between them.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Two salt silos at the harbour.</summary>
public static class Silo
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // Each silo has half the length to itself, and 0.94 keeps the two apart: a plot of 8 by 20
        // gives min(4, 5) * 0.94 = 3.76.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, radius = MathF.Min(x, z * 0.5f) * 0.94f;
        Paint steel = Building.Skin(mesh, Paint.Planks(Color.Parse("C9CCC6"))), cap = Building.Skin(mesh, Paint.Plain("8F9698")), red = Building.Skin(mesh, Paint.Plain("C8443A"));
        foreach (float at in (ReadOnlySpan<float>)[-z * 0.5f, z * 0.5f])
        {
            mesh.Tube(steel, new(0f, -0.4f, at), new(0f, building.Height * 0.85f, at), radius, radius, 14);
            mesh.Tube(red, new(0f, building.Height * 0.66f, at), new(0f, building.Height * 0.72f, at), radius + 0.04f, radius + 0.04f, 14);
            mesh.Tube(cap, new(0f, building.Height * 0.85f, at), new(0f, building.Height, at), radius * 1.04f, 0.4f, 14, true);
        }

        mesh.Box(cap, new(-0.5f, building.Height * 0.88f, -z * 0.6f), new(0.5f, building.Height * 0.96f, z * 0.6f), Sides.All);
        mesh.Solid(new(-x, 0f, -z), new(x, building.Height, z));
    }
}
