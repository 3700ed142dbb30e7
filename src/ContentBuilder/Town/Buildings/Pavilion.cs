/*
 * Builds an open pavilion: a wooden platform, two hipped roofs one above the other, and eight
 * columns with a lantern between them. Platform and roofs are made for any mesh, while columns and
 * lantern are left out from afar. Height must exceed the fixed eaves at 3, since both roofs share
 * out what lies above.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A pendopo: a steep roof on wooden columns, open to the wind.</summary>
public static class Pavilion
{
    /// <summary>One step up from every side, also where the ground lies a little lower.</summary>
    private const float Floor = 0.24f;

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height, eave = 3f, upper = eave + (high - eave) * 0.42f;
        Paint tiles = Building.Skin(mesh, Paint.Tiles(Color.Parse("8A4A32"))), wood = Building.Skin(mesh, Paint.Plain("7A4A2E")), floor = Building.Skin(mesh, Paint.Planks(Color.Parse("B98A58")));
        mesh.Box(floor, new(-x, -0.5f, -z), new(x, Floor, z), Sides.Standing, 0.04f);
        mesh.Solid(new(-x, -0.5f, -z), new(x, Floor, z), Engine.Physics.GroundKind.Wood);
        // Rises 0.2 past the foot of the upper roof, so that no gap opens between the tiers. With
        // a height of 8, upper is 5.1 and this roof ends at 5.3.
        Roofs.Hip(mesh, tiles, -x, x, -z, z, eave, 0.8f, upper - eave + 0.2f);
        Roofs.Hip(mesh, tiles, -x * 0.42f, x * 0.42f, -z * 0.42f, z * 0.42f, upper, 0.5f, high - upper);
        mesh.Roof(new(-x - 0.8f, eave, -z - 0.8f), new(x + 0.8f, upper, z + 0.8f));
        if (mesh.Far)
        {
            return;
        }

        foreach (float px in (ReadOnlySpan<float>)[-x + 0.3f, -x * 0.33f, x * 0.33f, x - 0.3f])
        {
            foreach (float pz in (ReadOnlySpan<float>)[-z + 0.3f, z - 0.3f])
            {
                mesh.Veil(() => mesh.Box(wood, new(px - 0.1f, Floor, pz - 0.1f), new(px + 0.1f, eave, pz + 0.1f), Sides.Around, 0.02f));
                // Stays outside the Veil callback, so the column's collision does not depend on
                // when or whether that is run.
                mesh.Solid(new(px - 0.1f, Floor, pz - 0.1f), new(px + 0.1f, eave, pz + 0.1f));
            }
        }

        mesh.Light(LampKind.Lantern, new(0f, eave - 0.3f, 0f));
    }
}
