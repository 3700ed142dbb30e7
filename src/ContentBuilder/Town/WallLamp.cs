using System.Numerics;
using Corvane.ContentBuilder.Town.Things;

namespace Corvane.ContentBuilder.Town;

/// <summary>A hooded lamp on an arm: without it a wall that looks on no street is only dark at night.</summary>
public static class WallLamp
{
    /// <summary>Weaker than a lamp over a street.</summary>
    private const float Strength = 0.38f;

    public static void Build(MeshBuilder mesh, float x, float y, float reach = 0.55f)
    {
        mesh.Light(LampKind.Hanging, new(x, y - 0.22f, -reach), mesh.StreetLight * Strength);
        if (mesh.Far)
        {
            return;
        }

        Paint iron = Paint.Plain("2F4A4A");
        Vector3 top = new(x, y, -reach);
        mesh.Tube(iron, new(x, y - 0.1f, 0f), top + new Vector3(0f, 0.06f, 0f), 0.018f, 0.018f, 4);
        mesh.Tube(iron, top - new Vector3(0f, 0.14f, 0f), top + new Vector3(0f, 0.06f, 0f), 0.19f, 0.05f, 8);
        mesh.Ball(Paint.Plain(Lantern.Glass, 1f), top - new Vector3(0f, 0.15f, 0f), new Vector3(0.075f), 6);
    }
}
