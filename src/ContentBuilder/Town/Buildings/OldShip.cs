/*
 * Builds a heeled wreck by stretching planks between ten ribs along z, which the local function
 * Rib computes. Build joins neighbouring ribs into nine sections, adds dark beams unless the mesh
 * is far, and ends with a leaning mast and two collision boxes.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A wooden ship that the sea gave back long ago.</summary>
public static class OldShip
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float wide = building.Size.X / 2f, half = building.Size.Y / 2f;
        Paint wood = Building.Skin(mesh, Paint.Planks(Color.Parse("8A6A4A"))), dark = Building.Skin(mesh, Paint.Plain("5A4434"));
        const int Steps = 9;
        Pose before = mesh.Pose;
        for (int i = 0; i < Steps; i++)
        {
            (Vector3 keelA, Vector3 leftA, Vector3 rightA) = Rib(i);
            (Vector3 keelB, Vector3 leftB, Vector3 rightB) = Rib(i + 1);
            mesh.Cloth(wood, keelB, keelA, leftA, leftB, 2f);

            // The seaward side is broken open.
            if (i is < 3 or > 6)
            {
                // Only sections 0 to 2 and 7 to 8 are planked on this side, so 3 to 6 stay open.
                mesh.Cloth(wood, keelA, keelB, rightB, rightA, 2f);
            }

            if (!mesh.Far)
            {
                mesh.Tube(dark, keelA, leftA + Vector3.UnitY * 0.3f, 0.1f, 0.06f, 5);
                mesh.Tube(dark, keelA, rightA + Vector3.UnitY * 0.3f, 0.1f, 0.06f, 5);
            }
        }

        mesh.Tube(dark, new(0f, 0.3f, -1f), new(0.9f, building.Height, -1.6f), 0.16f, 0.1f, 7, true);
        mesh.Pose = before;
        mesh.Solid(new(-wide, -0.6f, -half), new(-wide * 0.3f, 1.8f, half));
        // The two boxes cover the planked side and one end; the rest of the hull can be entered
        // through the gap.
        mesh.Solid(new(-wide, -0.6f, -half), new(wide, 1.8f, -half * 0.4f));

        (Vector3 Keel, Vector3 Left, Vector3 Right) Rib(int i)
        {
            // end runs from -1 to 1 along the hull. Its fourth power keeps the middle broad and
            // narrows the tips, where the floor of 0.02 leaves about 0.14 of the width. The sides
            // rise from 1.9 amidships to 3 at the ends, before Rib tilts them.
            float t = i / (float)Steps, end = 2f * t - 1f, z = end * half, width = wide * MathF.Sqrt(MathF.Max(0.02f, 1f - end * end * end * end)), high = 1.9f + 1.1f * end * end;
            return (new Vector3(0.3f, -0.7f + 0.9f * end * end * end * end, z), new Vector3(-width, high + 0.3f, z), new Vector3(width, high - 0.6f, z));
        }
    }
}
