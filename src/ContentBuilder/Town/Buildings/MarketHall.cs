/*
 * Builds an open market: a sloping lower roof, a raised band of windows, a hipped roof on top, and
 * below them posts, lanterns, stalls and a closed hall in the middle. Build draws the roofs first,
 * and for a far mesh closes the space below with a plain box and returns. Otherwise Meeting places
 * the hall, and both the post grid and Stalls leave out positions that would block it or its
 * entrance, so they share the Meeting constants. Skirt makes the lower roof and calls Rafters for
 * its underside.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The old market: a two-tiered tiled roof on wooden posts, open to all sides. Below its middle stands the hall in which the market meets.</summary>
public static class MarketHall
{
    /// <summary>Half the width and half the depth of the hall in the middle, and its height.</summary>
    private const float MeetingX = 6.4f, MeetingZ = 5.2f, MeetingHeight = 5.8f;

    /// <summary>The roof from below: dark boards would be a black sky to everybody in the market.</summary>
    private static readonly Paint s_boards = Paint.Planks(Color.Parse("F0D6AC"));

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, eave = 4.2f, upper = building.Height * 0.6f;
        Paint tiles = Building.Skin(mesh, Paint.Tiles(Color.Parse("8A4A32"))), wood = Building.Skin(mesh, Paint.Planks(Color.Parse("8F5E3A")));
        // Share of the footprint that the upper tier covers. Skirt's inner edge, the window band,
        // the upper roof, the ceiling and the panes use it, so that they stay aligned.
        float inner = 0.52f;

        mesh.Roof(new(-x - 0.8f, eave, -z - 0.8f), new(x + 0.8f, upper, z + 0.8f));

        // The lower roof leaves a band of windows below the upper one.
        Skirt(mesh, tiles, x + 0.8f, z + 0.8f, x * inner, z * inner, eave, upper);
        mesh.Box(Building.Skin(mesh, Paint.Plain("E8D3A4")), new(-x * inner, upper, -z * inner), new(x * inner, upper + 1.3f, z * inner), Sides.Around);
        // The last argument is what remains above the window band, so the ridge comes out at
        // building.Height. The building must therefore be higher than upper + 1.3.
        Roofs.Hip(mesh, tiles, -x * inner, x * inner, -z * inner, z * inner, upper + 1.3f, 1.1f, building.Height - upper - 1.3f);
        if (mesh.Far)
        {
            // Stands in for posts, stalls and hall, which are all skipped from afar.
            mesh.Box(Building.Skin(mesh, Paint.Plain("5A4030")), new(-x, 0f, -z), new(x, eave, z), Sides.Around);
            return;
        }

        float ceiling = upper + 0.9f;
        // The corners run from positive to negative z, the reverse of an upward face, so the
        // boards show from below.
        mesh.Quad(s_boards, new(-x * inner, ceiling, z * inner), new(x * inner, ceiling, z * inner), new(x * inner, ceiling, -z * inner), new(-x * inner, ceiling, -z * inner), 2.4f);
        Meeting(mesh, wood, building);
        const int Columns = 5, Rows = 6;
        for (int row = 0; row < Rows; row++)
        {
            for (int column = 0; column < Columns; column++)
            {
                bool rim = row is 0 or Rows - 1 || column is 0 or Columns - 1;
                // Spreads the grid evenly from edge to edge, 0.3 inside the footprint. The five
                // columns fall at -1, -0.5, 0, 0.5 and 1 times x - 0.3, the six rows at -1, -0.6,
                // -0.2, 0.2, 0.6 and 1 times z - 0.3.
                float px = (column / (Columns - 1f) - 0.5f) * 2f * (x - 0.3f), pz = (row / (Rows - 1f) - 0.5f) * 2f * (z - 0.3f);
                // Posts on the rim end just inside the low eaves, the others go up to the foot of
                // the upper tier.
                float high = rim ? eave + 0.1f : upper;
                // The hall in the middle stands by itself, and the way to its door is free.
                if (MathF.Abs(px) < MeetingX && pz < MeetingZ)
                {
                    // pz is compared without its absolute value, so this drops posts inside the
                    // hall and also those before it, out to the front edge.
                    continue;
                }

                // px, pz and high are declared inside the loop, so each callback holds the values
                // of its own post, whenever it runs.
                mesh.Veil(() =>
                {
                    mesh.Box(wood, new(px - 0.17f, 0f, pz - 0.17f), new(px + 0.17f, high, pz + 0.17f), Sides.Around, 0.03f);
                    mesh.Box(Paint.Plain("B7A58C"), new(px - 0.28f, -0.1f, pz - 0.28f), new(px + 0.28f, 0.4f, pz + 0.28f), Sides.Standing, 0.03f);
                    mesh.Solid(new(px - 0.28f, 0f, pz - 0.28f), new(px + 0.28f, 4f, pz + 0.28f));
                });
            }
        }

        // The rectangle is 0.3 smaller on each side, which puts the beams over the centres of the
        // rim posts.
        Building.Around(mesh, x * 2f - 0.6f, z * 2f - 0.6f, length => mesh.Box(wood, new(0f, eave - 0.35f, -0.1f), new(length, eave, 0.1f), Sides.All));
        Building.Around(mesh, x * inner * 2f, z * inner * 2f, length =>
        {
            // A pane is 1 wide, so stopping at length - 1 keeps the last one from reaching past
            // the corner.
            for (float at = 0.4f; at < length - 1f; at += 1.3f)
            {
                mesh.Picture(new Paint(Paint.Glass, new Color(0.8f, 0.7f, 0.5f), 0f, 0.8f), Sheet.Window(1), new(at, upper + 0.3f, -0.03f), new(at + 1f, upper + 0.3f, -0.03f), new(at + 1f, upper + 1.1f, -0.03f), new(at, upper + 1.1f, -0.03f), 9f);
            }
        });
        for (float lz = -z + 6f; lz < z; lz += 9f)
        {
            mesh.Light(LampKind.Lantern, new(-x * 0.5f, 3.6f, lz));
            mesh.Light(LampKind.Lantern, new(x * 0.5f, 3.6f, lz));
        }

        // A negative sign number is raised to 0 here.
        SignBoard.Build(mesh, Math.Max(0, building.Sign), Color.Parse("5E3B28"), -3.4f, 3.4f, eave - 0.4f, eave + 1.3f, -z - 0.85f, 0.12f);
        Stalls(mesh, x, z, building.Seed);
    }

    /// <summary>
    /// Builds the closed hall at a fixed size, whatever the footprint of the market; only the name
    /// comes from the building.
    /// </summary>
    private static void Meeting(MeshBuilder mesh, Paint wood, PlacedBuilding building)
    {
        const float x = MeetingX, z = MeetingZ, high = MeetingHeight;
        Paint dark = Paint.Plain("5E3B28"), lattice = Paint.Plain(Color.Parse("F2C77A"), 0.55f);
        mesh.Solid(new(-x, -0.5f, -z), new(x, high, z));
        mesh.Box(Paint.Plaster("FFF2D6"), new(-x, 0f, -z), new(x, high, z), Sides.Around);
        mesh.Box(wood, new(-x - 0.03f, 0f, -z - 0.03f), new(x + 0.03f, 1.1f, z + 0.03f), Sides.Standing);
        Entrance.Portal(mesh, Paint.Plain("8E2A2A"), -1.2f, 1.2f, 0f, 2.9f, -z - 0.08f);
        Building.Name(mesh, building, Color.Parse("5E3B28"), 4.4f, 3.1f, -z, 0.1f);
        Building.Around(mesh, x * 2f, z * 2f, length =>
        {
            // Light falls out between the slats under the roof.
            mesh.Quad(lattice, new(0.3f, high - 0.9f, -0.03f), new(length - 0.3f, high - 0.9f, -0.03f), new(length - 0.3f, high - 0.25f, -0.03f), new(0.3f, high - 0.25f, -0.03f), 9f);
            // Shares of a side's length. 0.5 is left out because the door is there: on the front,
            // 12.8 long, the nearest posts stand 1.6 from the middle, and the portal reaches 1.2.
            foreach (float share in (ReadOnlySpan<float>)[0f, 0.125f, 0.25f, 0.375f, 0.625f, 0.75f, 0.875f, 1f])
            {
                float at = length * share;
                mesh.Box(dark, new(at - 0.09f, 0f, -0.09f), new(at + 0.09f, high, 0f), Sides.OnWall);
            }
        });
        foreach (float side in (ReadOnlySpan<float>)[-1.9f, 1.9f])
        {
            mesh.Light(LampKind.Lantern, new(side, 2.7f, -z - 0.8f));
        }
    }

    /// <summary>Four slopes between an outer, lower and an inner, higher rectangle, seen from above and below.</summary>
    private static void Skirt(MeshBuilder mesh, Paint tiles, float x, float z, float ix, float iz, float low, float high)
    {
        mesh.Quad(tiles, new(-x, low, -z), new(x, low, -z), new(ix, high, -iz), new(-ix, high, -iz), 2.4f);
        mesh.Quad(tiles, new(x, low, z), new(-x, low, z), new(-ix, high, iz), new(ix, high, iz), 2.4f);
        mesh.Quad(tiles, new(-x, low, z), new(-x, low, -z), new(-ix, high, -iz), new(-ix, high, iz), 2.4f);
        mesh.Quad(tiles, new(x, low, -z), new(x, low, z), new(ix, high, iz), new(ix, high, -iz), 2.4f);
        if (mesh.Far)
        {
            return;
        }

        // The boards lie this far below the tiles with their corners in reverse order, so that
        // they face down. The box at the end hides the gap along the eaves.
        const float Thick = 0.1f;
        mesh.Quad(s_boards, new(-ix, high - Thick, -iz), new(ix, high - Thick, -iz), new(x, low - Thick, -z), new(-x, low - Thick, -z), 2.4f);
        mesh.Quad(s_boards, new(ix, high - Thick, iz), new(-ix, high - Thick, iz), new(-x, low - Thick, z), new(x, low - Thick, z), 2.4f);
        mesh.Quad(s_boards, new(-ix, high - Thick, iz), new(-ix, high - Thick, -iz), new(-x, low - Thick, -z), new(-x, low - Thick, z), 2.4f);
        mesh.Quad(s_boards, new(ix, high - Thick, -iz), new(ix, high - Thick, iz), new(x, low - Thick, z), new(x, low - Thick, -z), 2.4f);
        Rafters(mesh, x, z, ix, iz, low - Thick, high - Thick);
        mesh.Box(Paint.Plain("E8D3A4"), new(-x, low - 0.16f, -z), new(x, low + 0.02f, z), Sides.Around);
    }

    /// <summary>They run down under the boards, from the upper roof to the eaves.</summary>
    private static void Rafters(MeshBuilder mesh, float x, float z, float ix, float iz, float low, float high)
    {
        // Below lowers the rafters a little further than the boards, which would otherwise share
        // their plane.
        const float Wide = 0.2f, Apart = 1.9f, Below = 0.05f;
        Paint wood = Paint.Plain("9A6238");
        (low, high) = (low - Below, high - Below);
        // Rafters start along the inner edge only and keep their position on the way down, so the
        // corners of the skirt get none. With ix = 6 they stand at -6, -4.1, -2.2 and so on up to
        // 5.4.
        for (float at = -ix; at <= ix; at += Apart)
        {
            mesh.Quad(wood, new(at, high, -iz), new(at + Wide, high, -iz), new(at + Wide, low, -z), new(at, low, -z));
            mesh.Quad(wood, new(at + Wide, high, iz), new(at, high, iz), new(at, low, z), new(at + Wide, low, z));
        }

        for (float at = -iz; at <= iz; at += Apart)
        {
            mesh.Quad(wood, new(-ix, high, at + Wide), new(-ix, high, at), new(-x, low, at), new(-x, low, at + Wide));
            mesh.Quad(wood, new(ix, high, at), new(ix, high, at + Wide), new(x, low, at + Wide), new(x, low, at));
        }
    }

    /// <summary>
    /// Places stalls on a grid by moving the mesh's pose, which is shared state: it is saved first
    /// and put back at the end, or whatever is built next would land at the last stall.
    /// </summary>
    private static void Stalls(MeshBuilder mesh, float x, float z, int seed)
    {
        Pose before = mesh.Pose;
        int number = 0;
        for (float row = -z + 5f; row < z - 3f; row += 7.2f)
        {
            for (float column = -x + 4.5f; column < x - 3f; column += 5.6f)
            {
                // Nobody sells before its door.
                if (MathF.Abs(column) < MeetingX + 1.4f && MathF.Abs(row) < MeetingZ + 1.8f || MathF.Abs(column) < 2f && row < 0f)
                {
                    // The margins leave room for a stall's own box: at row 7 its edge is at 6.4,
                    // still 1.2 away from the hall. Skipped places use up no number.
                    continue;
                }

                // Starts from before and not from the current pose, so that offsets do not add up.
                // Odd stalls are turned by half a circle.
                mesh.Pose = before.Then(new(column, 0f, row), number % 2 * 180f);
                // number goes up only here, after the pose has used it; it gives neighbouring
                // stalls different seeds that stay the same from build to build.
                Things.Thing.Build(mesh, "stall", seed * 17 + number++, 1f);
                mesh.Solid(new(-1.3f, 0f, -0.6f), new(1.3f, 1.1f, 0.6f));
            }
        }

        mesh.Pose = before;
    }
}
