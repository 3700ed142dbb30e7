/*
 * Hangs a cooling unit on a wall that lies in the plane of the corner's z, reaching out towards
 * -Z; far meshes get nothing, and only near ones get the fan and brackets.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town;

public static class AirConditioner
{
    public static void Build(MeshBuilder mesh, Vector3 corner)
    {
        if (mesh.Far)
        {
            return;
        }

        Vector3 size = new(0.82f, 0.56f, 0.3f);
        // Leaves 0.05 between box and wall, which the brackets below bridge.
        Vector3 low = corner - new Vector3(0f, 0f, size.Z + 0.05f);
        mesh.Box(Paint.Plain("DEDBD2"), low, low + size, mesh.Near ? Sides.All : Sides.Front | Sides.Top | Sides.Left | Sides.Right, 0.025f);
        if (mesh.Near)
        {
            // Each disc lies slightly farther out than what it covers, so their planes never
            // coincide.
            mesh.Disc(Paint.Plain("8C9396"), low + new Vector3(0.3f, 0.28f, -0.006f), -Vector3.UnitZ, 0.2f, 12);
            mesh.Disc(Paint.Plain("5E666A"), low + new Vector3(0.3f, 0.28f, -0.01f), -Vector3.UnitZ, 0.06f, 6);
            Paint steel = Paint.Plain("77736C");
            mesh.Box(steel, low + new Vector3(0.1f, -0.04f, 0f), low + new Vector3(0.14f, 0f, size.Z + 0.05f), Sides.OnWall);
            mesh.Box(steel, low + new Vector3(0.68f, -0.04f, 0f), low + new Vector3(0.72f, 0f, size.Z + 0.05f), Sides.OnWall);
        }
    }
}
