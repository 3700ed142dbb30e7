using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>The plastic stool on which half of the town has its lunch.</summary>
public static class Stool
{
    public static void Build(MeshBuilder mesh, Vector3 at, Color color)
    {
        mesh.Tube(Paint.Plain(color), at, at + new Vector3(0f, 0.43f, 0f), 0.2f, 0.15f, 8, true);
        mesh.Tube(Paint.Plain(color * 1.08f), at + new Vector3(0f, 0.4f, 0f), at + new Vector3(0f, 0.45f, 0f), 0.18f, 0.17f, 8, true);
    }
}
