/*
 * Closes a house at the top with a tiled saddle roof, a hipped one or a flat deck with a parapet.
 * Build asks Eave once: an answer above zero is the overhang for Saddle, and zero leads to Flat.
 * ShopHouse asks Eave again to place its sign, so one house must get the same answer each time.
 * Hip takes no house but a bare rectangle with its measures. The front wall lies at z = 0 and the
 * eave at negative z, and mesh.Far and mesh.Near divide the detail into three grades.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

public static class Roofs
{
    private const float Overhang = 0.65f, Drop = 0.18f, TileRow = 0.34f, TileStep = 0.06f, Parapet = 0.85f;

    public static void Build(MeshBuilder mesh, House house)
    {
        if (Eave(house) is > 0f and float eave)
        {
            Saddle(mesh, house, eave);
        }
        else
        {
            Flat(mesh, house);
        }
    }

    /// <summary>How far a tiled roof reaches out over the front; 0 for a flat one.</summary>
    public static float Eave(House house)
    {
        // Tiles go to four neon houses in ten (draws 0 to 3), to no office, and to seven in ten of
        // the other styles (draws 0 to 6).
        int luck = house.Luck(3).Next(10);
        bool isTiled = house.Style switch
        {
            "neon" => luck < 4,
            "office" => false,
            _ => luck < 7,
        };
        return !isTiled ? 0f : house.Style == "old" ? 0.95f : Overhang;
    }

    /// <summary>A roof with its ridge along the street.</summary>
    public static void Saddle(MeshBuilder mesh, House house, float overhang)
    {
        // A house 6 high and 8 deep with an overhang of 0.65 has its eave at 5.82, its ridge at 6
        // + 8 * 0.25 = 8 and the ridge line at z = 4.
        float width = house.Width, depth = house.Depth, eave = house.Height - Drop;
        float rise = depth * (house.Style == "old" ? 0.32f : 0.25f), ridge = house.Height + rise, middle = depth / 2f;
        // A free end reaches 0.3 past the wall; towards a neighbour the roof stops flush, so that
        // two in a row don't cut into each other.
        float left = house.LeftFree ? -0.3f : 0f, right = width + (house.RightFree ? 0.3f : 0f);
        Color color = house.Roof;
        Paint tiles = mesh.Far ? new Paint(Paint.Distant, color) : Paint.Tiles(color);

        // The slope runs from the eave, below the wall's top, up to the ridge.
        float slope = (ridge - eave) / (middle + overhang);
        // Height of the slope above the front wall. In the example it climbs 2.18 over 4.65, so
        // this is 5.82 + 0.469 * 0.65, about 6.12.
        float wallTop = eave + slope * overhang;
        if (mesh.Near)
        {
            // The count is rounded first and run follows from it, so the rows fill the slope
            // exactly: 4.65 / 0.68 gives 7 rows of 0.664.
            int rows = Math.Max(4, (int)MathF.Round((middle + overhang) / 0.68f));
            float run = (middle + overhang) / rows;
            for (int i = 0; i < rows; i++)
            {
                // Only the lower edge is lifted by TileStep, so each row stands 0.06 over the end
                // of the one before; the darker quad closes that step.
                float z0 = -overhang + i * run, z1 = z0 + run, y0 = eave + i * run * slope + TileStep, y1 = eave + (i + 1) * run * slope;
                float shade = 0.95f + 0.1f * Noise.At(house.Seed, i);
                mesh.Quad(tiles.Shaded(shade), new(left, y0, z0), new(right, y0, z0), new(right, y1, z1), new(left, y1, z1), 2.4f);
                mesh.Quad(tiles.Shaded(0.7f), new(left, y0 - TileStep, z0), new(right, y0 - TileStep, z0), new(right, y0, z0), new(left, y0, z0), 3f);
            }

            Paint under = Paint.Plain("8F6F4E");
            // The underside of the overhang lies slightly below the slope, or the two faces would
            // flicker through each other.
            mesh.Quad(under, new(left, wallTop - 0.04f, 0f), new(right, wallTop - 0.04f, 0f), new(right, eave - 0.02f, -overhang), new(left, eave - 0.02f, -overhang), 2f);
            mesh.Tube(tiles.Shaded(0.9f), new(left, ridge, middle), new(right, ridge, middle), 0.12f, 0.12f, 6);
            mesh.Box(Paint.Plain(house.Trim), new(left, eave - 0.16f, -overhang - 0.02f), new(right, eave, -overhang + 0.04f), Sides.Front | Sides.Bottom | Sides.Back);
        }
        else
        {
            mesh.Quad(tiles, new(left, eave, -overhang), new(right, eave, -overhang), new(right, ridge, middle), new(left, ridge, middle));
            if (!mesh.Far)
            {
                mesh.Quad(Paint.Plain(house.Trim), new(left, eave - 0.16f, -overhang), new(right, eave - 0.16f, -overhang), new(right, eave, -overhang), new(left, eave, -overhang), 9f);
            }
        }

        mesh.Quad(tiles.Shaded(0.97f), new(right, eave, depth + overhang), new(left, eave, depth + overhang), new(left, ridge, middle), new(right, ridge, middle), 3f);
        Paint wall = mesh.Far ? new Paint(Paint.Distant, house.Wall) : Paint.Plaster(house.Wall);
        // The gables stand in the side walls' planes, not at the roof's outer edges, and end 0.05
        // under the ridge so that they don't pierce the tiles.
        mesh.Triangle(wall, new(0f, house.Height, depth), new(0f, house.Height, 0f), new(0f, ridge - 0.05f, middle));
        mesh.Triangle(wall, new(width, house.Height, 0f), new(width, house.Height, depth), new(width, ridge - 0.05f, middle));
        if (!mesh.Far)
        {
            Paint verge = Paint.Plain(house.Trim);
            if (house.LeftFree)
            {
                Verge(left, left - 0.05f);
            }

            if (house.RightFree)
            {
                Verge(right + 0.05f, right);
            }

            // x0 is the side of the board with the smaller x. Its sign tells the ends apart: -0.35
            // on the left, width + 0.3 on the right.
            void Verge(float x1, float x0)
            {
                // From below one sees wood between board and wall, not the sky.
                const float Tiles = 0.05f;
                Paint under = Paint.Plain("8F6F4E");
                (float from, float to) = x0 < 0f ? (left, 0f) : (width, right);
                mesh.Quad(under, new(from, ridge - Tiles, middle), new(to, ridge - Tiles, middle), new(to, eave - Tiles, -overhang), new(from, eave - Tiles, -overhang), 2f);
                mesh.Quad(under, new(to, ridge - Tiles, middle), new(from, ridge - Tiles, middle), new(from, eave - Tiles, depth + overhang), new(to, eave - Tiles, depth + overhang), 2f);

                // Boards along the gable: one pair up the front slope, one down the back.
                const float High = 0.28f;
                // Both boards run towards growing z, because Board orders its corners by that
                // direction; a swapped pair would face inwards.
                Board(new(0f, eave, -overhang), new(0f, ridge, middle));
                Board(new(0f, ridge, middle), new(0f, eave, depth + overhang));

                void Board(Vector3 from, Vector3 to)
                {
                    Vector3 up = new(0f, 0.06f, 0f), down = new(0f, High - 0.06f, 0f);
                    Vector3 l = new(x0, 0f, 0f), r = new(x1, 0f, 0f);
                    mesh.Quad(verge, l + to - down, l + from - down, l + from + up, l + to + up, 3f);
                    mesh.Quad(verge, r + from - down, r + to - down, r + to + up, r + from + up, 3f);
                    mesh.Quad(verge, l + from + up, r + from + up, r + to + up, l + to + up, 3f);
                }
            }
        }
    }

    /// <summary>A roof that slopes to all four sides.</summary>
    public static void Hip(MeshBuilder mesh, Paint tiles, float left, float right, float front, float back, float wall, float overhang, float rise)
    {
        float l = left - overhang, r = right + overhang, f = front - overhang, b = back + overhang, low = wall - 0.14f, high = wall + rise;
        // The ridge stays back from both ends by half the shorter side, which gives all four
        // slopes one pitch. A roof of 10 by 6 gets a ridge 4 long; on a square one first and
        // second meet in a point.
        float half = MathF.Min(r - l, b - f) / 2f;
        Vector3 first, second;
        if (r - l >= b - f)
        {
            float z = (f + b) / 2f;
            first = new(l + half, high, z);
            second = new(r - half, high, z);
            mesh.Quad(tiles, new(l, low, f), new(r, low, f), second, first, 2.4f);
            mesh.Quad(tiles.Shaded(0.97f), new(r, low, b), new(l, low, b), first, second, 2.4f);
            mesh.Triangle(tiles, new(l, low, b), new(l, low, f), first);
            mesh.Triangle(tiles, new(r, low, f), new(r, low, b), second);
        }
        else
        {
            float x = (l + r) / 2f;
            first = new(x, high, f + half);
            second = new(x, high, b - half);
            mesh.Quad(tiles, new(l, low, b), new(l, low, f), first, second, 2.4f);
            mesh.Quad(tiles.Shaded(0.97f), new(r, low, f), new(r, low, b), second, first, 2.4f);
            mesh.Triangle(tiles, new(l, low, f), new(r, low, f), first);
            mesh.Triangle(tiles, new(r, low, b), new(l, low, b), second);
        }

        if (mesh.Far)
        {
            return;
        }

        Paint board = Paint.Plain("F0E6D4"), under = Paint.Plain("8F6F4E");
        const float Edge = 0.16f;
        mesh.Box(board, new(l, low - Edge, f), new(r, low + 0.01f, b), Sides.Around);
        mesh.Quad(under, new(l, low - Edge, b), new(r, low - Edge, b), new(r, low - Edge, f), new(l, low - Edge, f), 1.6f);
        if (mesh.Near)
        {
            Paint cap = tiles.Shaded(0.9f);
            // The front left corner leads to first and the back right one to second in both cases;
            // the other two corners swap with the ridge's direction.
            foreach ((Vector3 from, Vector3 to) in (ReadOnlySpan<(Vector3, Vector3)>)[(first, second), (new(l, low, f), first), (new(l, low, b), r - l >= b - f ? first : second), (new(r, low, f), r - l >= b - f ? second : first), (new(r, low, b), second)])
            {
                // A square roof has a ridge of no length, which would leave the tube without a
                // direction.
                if ((to - from).Length() > 0.2f)
                {
                    mesh.Tube(cap, from, to, 0.1f, 0.1f, 5);
                }
            }
        }
    }

    public static void Flat(MeshBuilder mesh, House house)
    {
        Random random = house.Luck(4);
        float width = house.Width, depth = house.Depth, low = house.Height, high = low + Parapet;
        Paint wall = mesh.Far ? new Paint(Paint.Distant, house.Wall) : Paint.Plaster(house.Wall);
        Paint top = mesh.Far ? new Paint(Paint.Distant, Color.Parse("A9A39A")) : Paint.Plain("A9A39A");
        mesh.Quad(top, new(0f, low, 0f), new(width, low, 0f), new(width, low, depth), new(0f, low, depth), 3f);
        mesh.Box(wall, new(0f, low, 0f), new(width, high, 0.16f), Sides.Around);
        if (mesh.Far)
        {
            return;
        }

        // The side parapets start behind the front one's 0.16, so the boxes meet without
        // overlapping.
        mesh.Box(wall, new(0f, low, 0.16f), new(0.16f, high, depth), Sides.Around);
        mesh.Box(wall, new(width - 0.16f, low, 0.16f), new(width, high, depth), Sides.Around);
        Paint coping = Paint.Plain(house.Trim);
        mesh.Box(coping, new(-0.02f, high, -0.1f), new(width + 0.02f, high + 0.12f, 0.22f), Sides.All, 0.03f);
        if (!mesh.Near)
        {
            return;
        }

        mesh.Box(coping, new(-0.02f, high, 0.22f), new(0.2f, high + 0.1f, depth), Sides.Standing);
        mesh.Box(coping, new(width - 0.2f, high, 0.22f), new(width + 0.02f, high + 0.1f, depth), Sides.Standing);
        // Two roofs in three get a tank. WaterTank draws from the same generator, so a draw added
        // there changes the antenna too.
        if (random.Next(3) > 0)
        {
            WaterTank(mesh, new(width * (0.3f + 0.4f * random.NextSingle()), low, depth * 0.35f), random);
        }

        if (random.Next(2) == 0)
        {
            Antenna(mesh, new(width * (0.2f + 0.6f * random.NextSingle()), low, depth * 0.22f));
        }
    }

    /// <summary>
    /// Built upwards from at, the point on the roof between the legs: legs to 1.1, platform to
    /// 1.15, body to 2.15, tapered lid to 2.35.
    /// </summary>
    public static void WaterTank(MeshBuilder mesh, Vector3 at, Random random)
    {
        Color color = random.Next(3) switch { 0 => Color.Parse("E8862E"), 1 => Color.Parse("DAD6CC"), _ => Color.Parse("2F6FA6") };
        Paint steel = Paint.Plain("77736C");
        const float Leg = 1.1f;
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-0.36f, -0.36f), (0.36f, -0.36f), (-0.36f, 0.36f), (0.36f, 0.36f)])
        {
            mesh.Box(steel, at + new Vector3(x - 0.03f, 0f, z - 0.03f), at + new Vector3(x + 0.03f, Leg, z + 0.03f), Sides.Around);
        }

        mesh.Box(steel, at + new Vector3(-0.5f, Leg, -0.5f), at + new Vector3(0.5f, Leg + 0.05f, 0.5f));
        Vector3 foot = at + new Vector3(0f, Leg + 0.05f, 0f);
        mesh.Tube(Paint.Gloss(color), foot, foot + new Vector3(0f, 1f, 0f), 0.5f, 0.5f, 12);
        mesh.Tube(Paint.Gloss(color), foot + new Vector3(0f, 1f, 0f), foot + new Vector3(0f, 1.2f, 0f), 0.5f, 0.16f, 12, true);
    }

    private static void Antenna(MeshBuilder mesh, Vector3 at)
    {
        Paint steel = Paint.Plain("5A5A60");
        mesh.Box(steel, at + new Vector3(-0.02f, 0f, -0.02f), at + new Vector3(0.02f, 2.6f, 0.02f), Sides.Around);
        // The bars climb from 1.9 to 2.5 while their half length shrinks from 0.5 to 0.26. A sixth
        // would sit at 2.65, above the mast's end at 2.6.
        for (int i = 0; i < 5; i++)
        {
            float y = 1.9f + i * 0.15f, half = 0.5f - i * 0.06f;
            mesh.Box(steel, at + new Vector3(-half, y, -0.01f), at + new Vector3(half, y + 0.02f, 0.01f), Sides.Front | Sides.Top | Sides.Back);
        }
    }
}
