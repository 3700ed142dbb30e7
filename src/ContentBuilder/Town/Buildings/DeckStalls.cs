/*
 * Builds a solid block with a walkable slab on top, then divides its front, at negative z, into
 * equal stalls. The block, slab and their Solid exist in every pass, while goods, awnings, lights
 * and the rail are skipped when Far.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A long row of market stalls whose flat roof is a terrace.</summary>
public static class DeckStalls
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // Deck is turned into a height above the building's own origin by taking off Origin.Y,
        // then raised by the kerb.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, deck = building.Deck - building.Pose.Origin.Y + Kerb.Height;
        Paint wall = Building.Skin(mesh, Paint.Plaster("E2C79C")), floor = Building.Skin(mesh, Paint.Paving(Color.Parse("D3BF9C")));
        mesh.Box(wall, new(-x, -0.5f, -z + 0.5f), new(x, deck - 0.3f, z), Sides.Around);
        mesh.Box(floor, new(-x, deck - 0.3f, -z), new(x, deck, z), Sides.All, 0.03f);
        mesh.Solid(new(-x, -0.5f, -z), new(x, deck, z));
        if (mesh.Far)
        {
            return;
        }

        // The seed makes the stalls repeatable. Each bay draws four shelf numbers and then a
        // cloth, so an added or moved draw changes everything after it.
        var random = new Random(building.Seed);
        int bays = (int)(building.Size.X / 4.3f);
        // Rounding down widens the bays to fill the row: a width of 30 gives 6 bays of 5, each
        // with a 4.5 wide stall.
        float bay = building.Size.X / bays;
        for (int i = 0; i < bays; i++)
        {
            float left = -x + i * bay + 0.25f, right = left + bay - 0.5f;
            for (int shelf = 0; shelf < 4; shelf++)
            {
                ShopInterior.Strip(mesh, random.Next(8), new(left, 0.42f + shelf * 0.52f, -z + 0.47f), new(right, 0.42f + shelf * 0.52f, -z + 0.47f), 0.9f);
            }

            Color cloth = Color.Parse(random.Next(4) switch { 0 => "C8443A", 1 => "2F7F86", 2 => "E39A2D", _ => "3F8F5E" });
            Awning.Build(mesh, cloth, left, right, 2.75f, -z + 0.02f, 1.3f, 0.45f, mesh.Near);
            mesh.Box(Paint.Plain("8F5E3A"), new(left - 0.3f, -0.2f, -z + 0.2f), new(left, deck - 0.3f, -z + 0.5f), Sides.Around);
            mesh.Light(LampKind.Stall, new((left + right) / 2f, 2.2f, -z - 0.2f));
        }

        // The rail leaves the ends open, where the stairs arrive.
        Railing.Build(mesh, Paint.Plain("7A4A2E"), new(-x + 5f, deck, -z + 0.1f), new(x, deck, -z + 0.1f));
        // The barrier matches the rail, leaving the first 5 units at the negative x end open.
        mesh.Solid(new(-x + 5f, deck, -z), new(x, deck + 3f, -z + 0.2f));
    }
}
