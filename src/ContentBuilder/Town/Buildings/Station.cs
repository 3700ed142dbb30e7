/*
 * Builds a hall with a hipped roof, a taller porch with a clock in the middle of its front, and a
 * sloping canopy on posts along the whole street side. The front looks towards negative z. Walls,
 * roofs, clock and their solids come first, for every mesh; canopy, posts, door and lanterns
 * follow only if the mesh isn't a far one.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Stasiun Marga Harapan: a long hall with a canopy over the pavement.</summary>
public static class Station
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The walls take 72 % of the building's height; the roofs rise above that.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.72f;
        Paint cream = Paint.Plaster("EFDDB8"), brown = Building.Skin(mesh, Paint.Plain("7A4A2E")), tiles = Building.Skin(mesh, Paint.Tiles(Color.Parse("9A4A36")));
        Building.Body(mesh, building, cream, Color.Parse("7A4A2E"), building.Size.X, building.Size.Y, -0.6f, high, 1, 3.2f, 1.2f);
        Roofs.Hip(mesh, tiles, -x, x, -z, z, high, 0.8f, 2.6f);
        mesh.Box(Building.Skin(mesh, cream), new(-4f, 0f, -z - 0.5f), new(4f, high + 1.6f, -z + 3f), Sides.Around);
        Roofs.Hip(mesh, tiles, -4f, 4f, -z - 0.5f, -z + 5f, high + 1.6f, 0.5f, 2.2f);
        mesh.Solid(new(-x, -0.6f, -z), new(x, high, z));
        mesh.Solid(new(-4f, -0.6f, -z - 0.5f), new(4f, high + 1.6f, -z + 3f));
        mesh.Dial(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.8f), Sheet.Clock, new(0f, high + 0.6f, -z - 0.54f), 0.9f);
        if (mesh.Far)
        {
            return;
        }

        mesh.Quad(tiles, new(-x, 3.1f, -z - 2.6f), new(x, 3.1f, -z - 2.6f), new(x, 3.7f, -z), new(-x, 3.7f, -z), 2.4f);
        // The underside lies 8 cm below the tiles, with its corners in the opposite order so that
        // it is seen from beneath.
        mesh.Quad(Paint.Plain("8F6F4E"), new(-x, 3.62f, -z), new(x, 3.62f, -z), new(x, 3.02f, -z - 2.6f), new(-x, 3.02f, -z - 2.6f), 2.4f);
        mesh.Box(brown, new(-x, 2.95f, -z - 2.65f), new(x, 3.12f, -z - 2.55f), Sides.All);
        // Eight steps give nine posts. For a hall 20 m wide they run from -9.6 to 9.6 by 2.4, and
        // the 0.4 m left before the limit keeps rounding from losing the last.
        for (float px = -x + 0.4f; px <= x; px += (x * 2f - 0.8f) / 8f)
        {
            // A fresh variable for each post, since the lambda would otherwise share the loop's
            // px, which moves on.
            float left = px - 0.08f;
            mesh.Veil(() => mesh.Box(brown, new(left, 0f, -z - 2.5f), new(left + 0.16f, 3f, -z - 2.34f), Sides.Around));
            mesh.Solid(new(px - 0.08f, 0f, -z - 2.5f), new(px + 0.08f, 3f, -z - 2.34f));
        }

        Entrance.Portal(mesh, Paint.Plain("7A4A2E"), -1.6f, 1.6f, 0f, 2.9f, -z - 0.53f);
        // Lanterns hang at -0.7, 0 and 0.7 of the half width; the limit of 0.71 leaves room for
        // rounding.
        for (float px = -x * 0.7f; px <= x * 0.71f; px += x * 0.7f)
        {
            mesh.Light(LampKind.Lantern, new(px, 2.8f, -z - 1.6f));
        }
    }
}
