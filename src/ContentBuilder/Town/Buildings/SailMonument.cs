/*
 * Builds a two-stepped plinth, a mast and a curved sail of seven strips between the mast and the
 * line that Edge describes, then adds the solids and a lantern.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Tugu Layar: a red and white sail of stone on the shore.</summary>
public static class SailMonument
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height;
        Paint stone = Building.Skin(mesh, Paint.Plaster("E4D8C0")), red = Building.Skin(mesh, Paint.Plain("D03A3A")), white = Building.Skin(mesh, Paint.Plain("FBF7EC"));
        mesh.Box(stone, new(-half, -0.8f, -half), new(half, 0.5f, half), Sides.Standing, 0.05f);
        mesh.Box(stone, new(-half * 0.6f, 0.5f, -half * 0.6f), new(half * 0.6f, 1f, half * 0.6f), Sides.Standing, 0.05f);
        const int Steps = 7;
        for (int i = 0; i < Steps; i++)
        {
            Vector3 a = Edge(i), b = Edge(i + 1), mast0 = new(-half * 0.4f, a.Y, 0f), mast1 = new(-half * 0.4f, b.Y, 0f);
            // Whole-number division makes this 3, so three white strips lie below four red ones.
            Paint paint = i < Steps / 2 ? white : red;
            mesh.Cloth(paint, mast0, a, b, mast1, 2f);
        }

        mesh.Tube(stone, new(-half * 0.4f, 1f, 0f), new(-half * 0.4f, high, 0f), 0.16f, 0.08f, 7, true);
        mesh.Solid(new(-half, -0.8f, -half), new(half, 0.5f, half));
        // The sail's solid is a thin upright slab; it doesn't follow the curve.
        mesh.Solid(new(-half * 0.6f, 0f, -0.3f), new(half * 0.6f, high, 0.3f));
        mesh.Light(LampKind.Lantern, new(0f, 1.6f, -half));

        Vector3 Edge(int i)
        {
            // Without the cast, i / Steps would be 0 until the last edge. The sail starts 3 out
            // from the mast at height 1, bellies 0.9 towards the front halfway up, and meets the
            // mast 0.4 below its top.
            float t = i / (float)Steps;
            return new Vector3(-half * 0.4f + 3f * MathF.Pow(1f - t, 0.7f), 1f + (high - 1.4f) * t, -0.9f * MathF.Sin(t * MathF.PI));
        }
    }
}
