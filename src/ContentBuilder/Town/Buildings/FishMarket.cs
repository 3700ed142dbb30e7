/*
 * Raises a two-sided roof with its ridge along x at z = 0, which is all that a Far pass gets.
 * Closer passes add the roof's underside, two lines of posts, eight fish tables, lanterns and the
 * name. Posts and tables get their own Solid, so the hall stays open to walk through.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>An open hall by the water where fish are shouted about before sunrise.</summary>
public static class FishMarket
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, eave = 3.6f, ridge = building.Height;
        Paint steel = Building.Skin(mesh, Paint.Planks(Color.Parse("7FC4C4"))), post = Building.Skin(mesh, Paint.Plain("F1ECE0")), under = Building.Skin(mesh, Paint.Plain("9FB4B0"));
        mesh.Quad(steel, new(-x - 0.8f, eave, -z - 0.8f), new(x + 0.8f, eave, -z - 0.8f), new(x + 0.8f, ridge, 0f), new(-x - 0.8f, ridge, 0f), 2.4f);
        mesh.Quad(steel, new(x + 0.8f, eave, z + 0.8f), new(-x - 0.8f, eave, z + 0.8f), new(-x - 0.8f, ridge, 0f), new(x + 0.8f, ridge, 0f), 2.4f);
        mesh.Roof(new(-x - 0.8f, eave, -z - 0.8f), new(x + 0.8f, ridge, z + 0.8f));
        if (mesh.Far)
        {
            return;
        }

        // The underside lists its corners in the reverse order of the roof quad above, so it faces
        // down into the hall, and hangs 0.1 lower to keep the two surfaces apart.
        mesh.Quad(under, new(-x - 0.8f, ridge - 0.1f, 0f), new(x + 0.8f, ridge - 0.1f, 0f), new(x + 0.8f, eave - 0.1f, -z - 0.8f), new(-x - 0.8f, eave - 0.1f, -z - 0.8f), 2.4f);
        mesh.Quad(under, new(x + 0.8f, ridge - 0.1f, 0f), new(-x - 0.8f, ridge - 0.1f, 0f), new(-x - 0.8f, eave - 0.1f, z + 0.8f), new(x + 0.8f, eave - 0.1f, z + 0.8f), 2.4f);
        for (int i = 0; i <= 5; i++)
        {
            // Six pairs of posts are spread from 0.3 inside one end to 0.3 inside the other; with
            // x at 12 they stand 4.68 apart.
            float px = -x + 0.3f + i * (x * 2f - 0.6f) / 5f;
            foreach (float pz in (ReadOnlySpan<float>)[-z + 0.2f, z - 0.2f])
            {
                // Only the drawn post goes through Veil; its Solid is added directly on the next
                // line.
                mesh.Veil(() => mesh.Box(post, new(px - 0.14f, 0f, pz - 0.14f), new(px + 0.14f, eave + 0.4f, pz + 0.14f), Sides.Around, 0.03f));
                mesh.Solid(new(px - 0.14f, 0f, pz - 0.14f), new(px + 0.14f, eave, pz + 0.14f));
            }

            mesh.Box(post, new(px - 0.08f, eave, -z), new(px + 0.08f, eave + 0.2f, z), Sides.All);
        }

        Paint ice = Paint.Plain("E4F0F0"), table = Paint.Plain("3F8F98");
        ReadOnlySpan<string> fish = ["9FB4C4", "D8907A", "7A94A4", "E0C080"];
        for (int row = 0; row < 2; row++)
        {
            for (int i = 0; i < 4; i++)
            {
                // Tables are placed from the negative x end at a fixed step, not scaled to the
                // hall. The last one ends 21.8 from that end, so a shorter hall would have tables
                // sticking out. The rows leave an aisle between z = -1.5 and 1.6.
                float px = -x + 2.6f + i * 5.4f, pz = row == 0 ? -2.6f : 1.6f;
                mesh.Box(table, new(px, 0f, pz), new(px + 3f, 0.82f, pz + 1.1f), Sides.Standing, 0.03f);
                mesh.Box(ice, new(px + 0.08f, 0.82f, pz + 0.08f), new(px + 2.92f, 0.92f, pz + 1.02f), Sides.Standing, 0.02f);
                mesh.Solid(new(px, 0f, pz), new(px + 3f, 0.92f, pz + 1.1f), Engine.Physics.GroundKind.Metal);
                // Fish are laid only in the Near pass. They alternate between two lines, and
                // adding i to the colour index makes neighbouring tables start with a different
                // colour.
                for (int n = 0; n < 9 && mesh.Near; n++)
                {
                    mesh.Ball(Paint.Gloss(Color.Parse(fish[(n + i) % 4])), new(px + 0.3f + n * 0.3f, 0.96f, pz + 0.36f + n % 2 * 0.36f), new Vector3(0.07f, 0.05f, 0.2f), 6);
                }
            }
        }

        for (int i = 0; i < 4; i++)
        {
            mesh.Light(LampKind.Lantern, new(-x + 4f + i * 5.4f, 3.2f, 0f));
        }

        Building.Name(mesh, building, Color.Parse("2F7F98"), 5f, eave - 0.2f, -z - 0.85f, 0.08f);
    }
}
