/*
 * Builds a kite on a pole of two tubes that meet at half the height, the upper one leaning further
 * out. The kite is four coloured triangles that share the point middle, drawn through the local
 * function Face, and a tail of small cloths hangs from its lower tip. Only the tail depends on
 * mesh.Far.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A giant kite on a bent pole: one sees where the food court is.</summary>
public static class KitePole
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float high = building.Height;
        Paint pole = Building.Skin(mesh, Paint.Plain("C4A468"));
        mesh.Tube(pole, new(0f, -0.2f, 0f), new(0.3f, high * 0.5f, 0f), 0.16f, 0.11f, 6);
        mesh.Tube(pole, new(0.3f, high * 0.5f, 0f), new(1.4f, high * 0.82f, 0f), 0.11f, 0.06f, 6);
        Vector3 middle = new(1.6f, high * 0.84f, -0.2f), top = middle + new Vector3(0f, 2.3f, 0f), foot = middle - new Vector3(0f, 3f, 0f), left = middle + new Vector3(-2f, 0.5f, 0.3f), right = middle + new Vector3(2f, 0.5f, 0.3f);
        Paint red = Building.Skin(mesh, Paint.Plain("D03A3A")), gold = Building.Skin(mesh, Paint.Plain("F0B93A")), teal = Building.Skin(mesh, Paint.Plain("2F9FA8")), cream = Building.Skin(mesh, Paint.Plain("F6F1E6"));
        Face(red, middle, top, left);
        Face(gold, middle, right, top);
        Face(teal, middle, left, foot);
        Face(cream, middle, foot, right);
        // Far is part of the loop condition, so from afar the loop ends before its first piece.
        for (int i = 0; i < 5 && !mesh.Far; i++)
        {
            // The sine sways the tail sideways, while the pieces drop from 0.5 to 2.7 below foot.
            Vector3 at = foot + new Vector3(0.25f * MathF.Sin(i), -0.5f - i * 0.55f, 0f);
            mesh.Cloth(i % 2 == 0 ? red : gold, at + new Vector3(-0.35f, -0.12f, 0f), at + new Vector3(0.35f, 0.08f, 0f), at + new Vector3(0.35f, 0.24f, 0f), at + new Vector3(-0.35f, 0.06f, 0f));
        }

        // Covers the foot of the pole only; the bend above 4 has no collision.
        mesh.Solid(new(-0.3f, 0f, -0.3f), new(0.3f, 4f, 0.3f));

        // Draws both windings, so that the thin kite shows from the front and from behind.
        void Face(Paint paint, Vector3 a, Vector3 b, Vector3 c)
        {
            mesh.Triangle(paint, a, b, c);
            mesh.Triangle(paint, a, c, b);
        }
    }
}
