/*
 * Builds an office tower: a recessed lobby, a glazed shaft with a band at each storey, and a
 * bright crown on top. After these shared parts Build takes one of two ways: a far mesh gets a few
 * lit strips per side, a nearer one gets single panes, posts, and a ground floor by Hall. Both
 * draw from one Random seeded by the building, so the same seed gives the same tower, and an added
 * or moved draw changes all that follow.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Menara Harapan: twelve floors of glass, with a green crown that shines at night.</summary>
public static class OfficeTower
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height - 2.4f;
        Paint frame = Building.Skin(mesh, Paint.Plain("EEF0EC")), green = Building.Skin(mesh, Paint.Plain(Color.Parse("2FAF6B"), 0.9f)), lobby = Building.Skin(mesh, Paint.Plain(Color.Parse("7FA8B0"), 0.6f));
        const float Lobby = 4.5f, Storey = 3f;
        mesh.Box(lobby, new(-x + 1.2f, -0.4f, -z + 1.2f), new(x - 1.2f, Lobby, z - 1.2f), Sides.Around);
        mesh.Box(Building.Skin(mesh, Paint.Plain("7FA0AA")), new(-x + 0.1f, Lobby, -z + 0.1f), new(x - 0.1f, high, z - 0.1f), Sides.Standing);
        mesh.Box(green, new(-x + 0.6f, high, -z + 0.6f), new(x - 0.6f, building.Height, z - 0.6f), Sides.Standing, 0.05f);
        // Only as wide as the recessed lobby, so one can walk under the overhang between the
        // posts, which have boxes of their own.
        mesh.Solid(new(-x + 1.2f, -0.4f, -z + 1.2f), new(x - 1.2f, building.Height, z - 1.2f));
        var random = new Random(building.Seed);
        // The extra 0.1 keeps the topmost band when rounding puts high just below a whole storey.
        for (float y = Lobby; y < high + 0.1f; y += Storey)
        {
            mesh.Box(frame, new(-x, y - 0.35f, -z), new(x, y + 0.35f, z), Sides.Around | Sides.Bottom);
        }

        if (mesh.Far)
        {
            // From across the town one sees who still works.
            Building.Around(mesh, x * 2f, z * 2f, length =>
            {
                var lit = new Paint(Paint.Distant, Color.Parse("C9D8D4"), 0f, 0.7f);
                for (float y = Lobby + 0.6f; y < high - 1f; y += Storey)
                {
                    // A strip starts at one of six eighths and is one to three eighths long. From
                    // the last start, 5/8, three would run past the corner, hence the Min.
                    float left = 0.3f + random.Next(6) * length / 8f, right = MathF.Min(left + (1 + random.Next(3)) * length / 8f, length - 0.3f);
                    mesh.Quad(lit, new(left, y, -0.02f), new(right, y, -0.02f), new(right, y + 1.8f, -0.02f), new(left, y + 1.8f, -0.02f), 50f);
                }
            });
            return;
        }

        Building.Around(mesh, x * 2f, z * 2f, length =>
        {
            const int Panes = 8;
            float wide = length / Panes;
            // Bands reach 0.35 to both sides of a storey line, which leaves exactly 2.3 of the 3
            // for a pane. Stopping at high - 1 keeps a row from starting at the roof.
            for (float y = Lobby + 0.35f; y < high - 1f; y += Storey)
            {
                for (int i = 0; i < Panes; i++)
                {
                    var glass = new Paint(Paint.Glass, new Color(0.72f, 0.86f, 0.92f) * (0.94f + 0.12f * random.NextSingle()), 0f, random.Next(2) == 0 ? 0f : 0.8f);
                    // Of seven equally likely draws one gives window 1, two give window 4 and four
                    // give window 7.
                    mesh.Picture(glass, Sheet.Window(random.Next(7) switch { 0 => 1, 1 or 2 => 4, _ => 7 }), new(i * wide + 0.1f, y, 0.06f), new((i + 1) * wide - 0.1f, y, 0.06f), new((i + 1) * wide - 0.1f, y + 2.3f, 0.06f), new(i * wide + 0.1f, y + 2.3f, 0.06f), 9f);
                }
            }

            for (int i = 0; i <= 4; i++)
            {
                // Clamped by half a post's width, so that the end posts do not stick out past the
                // corners.
                float at = Math.Clamp(i * length / 4f, 0.3f, length - 0.3f);
                mesh.Box(frame, new(at - 0.3f, -0.4f, 0f), new(at + 0.3f, Lobby, 0.6f), Sides.Around, 0.04f);
                mesh.Solid(new(at - 0.3f, 0f, 0f), new(at + 0.3f, Lobby, 0.6f));
            }

            Hall(mesh, length, random);
            mesh.Light(LampKind.Shop, new(length / 2f, 3.6f, 0.6f));
        });
        Building.Name(mesh, building, Color.Parse("2F7D4F"), 6f, 2.6f, -z + 1.2f);
    }

    /// <summary>Behind the posts: panes down to the floor, doors where no post stands before them, and plants that somebody is paid to water.</summary>
    private static void Hall(MeshBuilder mesh, float length, Random random)
    {
        const float Wall = 1.17f, Top = 2.5f, Door = 1.1f;
        // 3/8 of the length is halfway between the posts at 1/4 and 1/2, so no post stands before
        // the door.
        float middle = length * 3f / 8f, left = Wall + 0.2f, right = length - left;
        // Rounded down, so panes are stretched, not squeezed, to fill the wall: with length 20,
        // 17.26 / 1.3 gives 13 panes of about 1.33.
        int panes = (int)((right - left) / 1.3f);
        float wide = (right - left) / panes;
        for (int i = 0; i < panes; i++)
        {
            float x = left + i * wide;
            // Keeps a pane only if it lies wholly beside the door; one that overlaps it even
            // partly is left out.
            if (MathF.Abs(x + wide / 2f - middle) > Door + wide / 2f)
            {
                mesh.Picture(new Paint(Paint.Glass, new Color(0.8f, 0.9f, 0.92f), 0f, 0.8f), Sheet.Window(7), new(x + 0.05f, 0.12f, Wall), new(x + wide - 0.05f, 0.12f, Wall), new(x + wide - 0.05f, Top, Wall), new(x + 0.05f, Top, Wall), 9f);
            }
        }

        Entrance.Portal(mesh, Paint.Plain("2F7D4F"), middle - Door, middle + Door, 0f, Top, Wall - 0.02f);
        mesh.Box(Paint.Plain("2F7D4F"), new(left, Top + 0.05f, Wall - 0.06f), new(right, Top + 0.15f, Wall), Sides.Front | Sides.Top | Sides.Bottom);
        foreach (float x in (ReadOnlySpan<float>)[middle - Door - 0.55f, middle + Door + 0.55f])
        {
            FlowerPot.Build(mesh, new(x, 0f, Wall - 0.4f), 1.2f, random);
        }
    }
}
