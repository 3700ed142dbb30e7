/*
 * Opens a parasol of eight panels over a given foot, in one random colour and off-white by turns.
 * Unlike most things here it does not ask whether the mesh is Far, so that decision is left to its
 * caller; a Near mesh also gets a hanging edge.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

public static class Parasol
{
    private static readonly string[] Colors = ["F0A93A", "D2453C", "2F86A6", "3F9F6B", "C0408A"];

    public static void Build(MeshBuilder mesh, Vector3 foot, float height, float radius, Random random)
    {
        Paint first = Paint.Plain(Colors[random.Next(Colors.Length)]), second = Paint.Plain("F6F1E6");
        Vector3 top = foot + new Vector3(0f, height + 0.42f, 0f);
        mesh.Tube(Paint.Plain("D8D5CE"), foot, top, 0.025f, 0.025f, 5);
        // Keep this even, or the first and last panels would meet in the same colour.
        int parts = 8;
        for (int i = 0; i < parts; i++)
        {
            Vector3 a = Rim(i), b = Rim(i + 1);
            Paint paint = i % 2 == 0 ? first : second;
            mesh.Triangle(paint, top, b, a);
            // The underside is wound the other way and lies 0.012 lower, so it is seen from below
            // without touching the top.
            mesh.Triangle(paint.Shaded(0.82f), top - Vector3.UnitY * 0.012f, a - Vector3.UnitY * 0.012f, b - Vector3.UnitY * 0.012f);
            if (mesh.Near)
            {
                mesh.Cloth(paint, b - Vector3.UnitY * 0.14f, a - Vector3.UnitY * 0.14f, a, b);
            }
        }

        Vector3 Rim(int i)
        {
            (float sin, float cos) = MathF.SinCos((i + 0.5f) * MathF.Tau / parts);
            return foot + new Vector3(sin * radius, height, cos * radius);
        }
    }
}
