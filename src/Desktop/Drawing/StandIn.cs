/*
 * Builds a box in code, side by side, with 24 corners instead of eight because the three sides
 * that meet at a corner need different normals.
 */
using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>A loud box of one metre that stands where a mesh is missing.</summary>
internal static class StandIn
{
    public static MeshData Make()
    {
        var mesh = new MeshData { Positions = new Vector3[24], Normals = new Vector3[24], TexCoords = new Vector2[24], Colors = new uint[24], Indices = new ushort[36] };
        for (int side = 0; side < 6; side++)
        {
            float sign = side % 2 == 0 ? 1f : -1f;
            // Side 3 halves to axis 1 with sign -1: normal is -Y, right is Z, and their cross
            // product makes up -X.
            Vector3 normal = Axis(side / 2) * sign, right = Axis((side / 2 + 1) % 3), up = Vector3.Cross(normal, right);
            for (int corner = 0; corner < 4; corner++)
            {
                int at = side * 4 + corner;
                float x = corner is 1 or 2 ? 0.5f : -0.5f, y = corner >= 2 ? 0.5f : -0.5f;
                // Raised by half a metre, so the box stands on its origin, from height 0 to 1.
                mesh.Positions[at] = normal * 0.5f + right * x + up * y + new Vector3(0f, 0.5f, 0f);
                mesh.Normals[at] = normal;
                mesh.Colors[at] = 0xFFFF_00FF;
            }

            // Front faces run counter-clockwise on the screen of a left-handed world.
            ReadOnlySpan<int> order = [0, 2, 1, 0, 3, 2];
            for (int i = 0; i < 6; i++)
            {
                // Side 2 starts at corner 8 and gets 8, 10, 9, 8, 11, 10.
                mesh.Indices[side * 6 + i] = (ushort)(side * 4 + order[i]);
            }
        }

        mesh.Parts = [new MeshPart("surface/plain", 0, 36)];
        mesh.RecalculateBounds();
        return mesh;

        static Vector3 Axis(int number) => number switch { 0 => Vector3.UnitX, 1 => Vector3.UnitY, _ => Vector3.UnitZ };
    }
}
