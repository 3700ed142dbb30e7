/*
 * Builds a box-shaped hall with glowing bands round it, a star on a pole and a glazed front with
 * the entrance in the middle. Build first sets down what shows from afar, together with the
 * collision box and two lamps, and a far mesh ends there. A near mesh goes on to the name, the
 * pixel figures on the walls and the five bays of the front. Creatures counts the sides as
 * Building.Around calls it, and depends on the front coming first.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Dingdong Bintang: a box of light with a star on its roof.</summary>
public static class Arcade
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The walls take 72 % of the height. The star is placed from their top: its middle lies 2
        // above it and its tip 4.1.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.72f;
        Paint wall = Building.Skin(mesh, Paint.Plaster("4A3F78")), cyan = Building.Skin(mesh, Paint.Plain(Color.Parse("4FE0F0"), 0.9f)), pink = Building.Skin(mesh, Paint.Plain(Color.Parse("FF6FB0"), 0.9f)), yellow = Building.Skin(mesh, Paint.Plain(Color.Parse("FFD84A"), 1f));
        mesh.Box(wall, new(-x, -0.5f, -z), new(x, high, z), Sides.Standing);
        for (int i = 0; i < 3; i++)
        {
            // The bands start 0.5, 0.95 and 1.4 below the top; Creatures keeps its figures under
            // the lowest.
            float y = high - 0.5f - i * 0.45f;
            mesh.Box(i % 2 == 0 ? pink : cyan, new(-x - 0.06f, y, -z - 0.06f), new(x + 0.06f, y + 0.12f, z + 0.06f), Sides.Around);
        }

        Star(mesh, yellow, new(0f, high + 2f, -z + 0.6f), 2.1f);
        // The pole ends 1.4 above the roof, past the star's lower notch at about 1.06, so the two
        // meet without a gap.
        mesh.Box(Building.Skin(mesh, Paint.Plain("3A3A44")), new(-0.12f, high, -z + 0.6f), new(0.12f, high + 1.4f, -z + 0.8f), Sides.Around);
        mesh.Solid(new(-x, -0.5f, -z), new(x, high, z));
        mesh.Light(LampKind.Pink, new(-x * 0.5f, 2.6f, -z - 1.4f));
        mesh.Light(LampKind.Cyan, new(x * 0.5f, 2.6f, -z - 1.4f));
        if (mesh.Far)
        {
            return;
        }

        Building.Name(mesh, building, Color.Parse("FF6FB0"), 6f, 2.9f, -z, 0.18f);
        Creatures(mesh, building, high);
        for (int i = 0; i < 5; i++)
        {
            // Five equal bays between margins of 0.8, each giving up 0.25 as a gap: with x = 8 a
            // bay is 2.88, its glass 2.63, and the first starts at -7.2.
            float px = -x + 0.8f + i * (x * 2f - 1.6f) / 5f, wide = (x * 2f - 1.6f) / 5f - 0.25f;
            if (i == 2)
            {
                Entrance.Portal(mesh, Paint.Plain("E8307A", 0.5f), px, px + wide, 0f, 2.7f, -z - 0.04f);
                continue;
            }

            Paint glass = new(Paint.Surface, Color.Parse(i % 2 == 0 ? "6FE0F0" : "F090D0"), 0f, 0.9f);
            mesh.Quad(glass, new(px, 0.3f, -z - 0.03f), new(px + wide, 0.3f, -z - 0.03f), new(px + wide, 2.7f, -z - 0.03f), new(px, 2.7f, -z - 0.03f), 9f);

            // Cabinets behind the glass, as dark shapes with a lit screen.
            mesh.Quad(Paint.Plain("241F40"), new(px + wide * 0.2f, 0.3f, -z - 0.05f), new(px + wide * 0.8f, 0.3f, -z - 0.05f), new(px + wide * 0.75f, 1.9f, -z - 0.05f), new(px + wide * 0.25f, 1.9f, -z - 0.05f), 9f);
            // Glass, cabinet and screen lie 0.03, 0.05 and 0.06 before the wall. The order of
            // these depths is what keeps the screen visible on the cabinet, and the cabinet on the
            // glass.
            mesh.Quad(Paint.Plain(Color.Parse(i % 3 == 0 ? "FFD84A" : "7FF0A0"), 1f), new(px + wide * 0.3f, 1.2f, -z - 0.06f), new(px + wide * 0.7f, 1.2f, -z - 0.06f), new(px + wide * 0.7f, 1.7f, -z - 0.06f), new(px + wide * 0.3f, 1.7f, -z - 0.06f), 9f);
        }
    }

    /// <summary>Whoever has the high score may paint a square on the walls that nobody looks at. There have been many.</summary>
    private static void Creatures(MeshBuilder mesh, PlacedBuilding building, float high)
    {
        // Eight columns to a row, with # for a painted square. The centring further down takes
        // four squares to each side, so a new shape has to be eight wide as well.
        string[][] shapes =
        [
            ["..#..#..", ".######.", "##.##.##", "########", "#.####.#", "..#..#.."],
            ["..####..", ".######.", "##.##.##", "########", "########", "#.#..#.#"],
            [".#....#.", "..####..", ".#.##.#.", "########", "#.#..#.#", "..#..#.."],
        ];
        string[] colors = ["4FE0F0", "FF6FB0", "FFD84A", "7FF0A0"];
        int side = 0;
        Building.Around(mesh, building.Size.X, building.Size.Y, length =>
        {
            // One figure for every full 4.6 of wall. A shorter wall gives 0, and the loop then
            // ends before anything is divided by count.
            int count = (int)(length / 4.6f);
            for (int i = 0; side > 0 && i < count; i++)
            {
                string[] shape = shapes[(i + side) % shapes.Length];
                // Half of eight squares is taken off the middle of the slot. The top stays at
                // least 0.7 under the lowest glowing band, and every second figure hangs 0.5
                // lower.
                float pixel = 0.3f, left = length * (i + 0.5f) / count - 4f * pixel, top = MathF.Min(high - 2.1f, 3.9f) - 0.5f * (i % 2);
                Paint paint = Paint.Plain(Color.Parse(colors[(i + side) % colors.Length]) * 0.9f, 0.12f);
                for (int row = 0; row < shape.Length; row++)
                {
                    // Neighbouring squares become one quad: "##.##.##" gives the runs 0 to 2, 3 to
                    // 5 and 6 to 8, so three quads instead of six.
                    for (int from = shape[row].IndexOf('#'); from >= 0;)
                    {
                        int to = shape[row].IndexOf('.', from);
                        to = to < 0 ? shape[row].Length : to;
                        float low = top - (row + 1) * pixel;
                        mesh.Quad(paint, new(left + from * pixel, low, -0.02f), new(left + to * pixel, low, -0.02f), new(left + to * pixel, low + pixel, -0.02f), new(left + from * pixel, low + pixel, -0.02f), 9f);
                        // After a run that reaches the end of the row, to equals the length;
                        // IndexOf accepts that start and returns -1, which ends the loop.
                        from = shape[row].IndexOf('#', to);
                    }
                }
            }

            // Counted for the front too, where nothing is painted, so that the next sides pass the
            // test above.
            side++;
        });
    }

    private static void Star(MeshBuilder mesh, Paint paint, Vector3 middle, float radius)
    {
        for (int i = 0; i < 10; i++)
        {
            // Ten wedges share one peak in front and one behind, 0.35 from the middle, so the star
            // is thick at its centre and sharp at its rim. Point(10) comes round to Point(0) and
            // closes it.
            Vector3 a = Point(i), b = Point(i + 1), front = middle - Vector3.UnitZ * 0.35f, back = middle + Vector3.UnitZ * 0.35f;
            mesh.Triangle(paint, front, b, a);
            // The corners run the other way round than in front, so that this face looks
            // backwards.
            mesh.Triangle(paint, back, a, b);
        }

        // Steps of 36 degrees from the top, since sine gives x and cosine gives y. Even points are
        // tips, odd ones notches at 45 % of the radius.
        Vector3 Point(int i)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.PI / 5f);
            float r = i % 2 == 0 ? radius : radius * 0.45f;
            return middle + new Vector3(sin * r, cos * r, 0f);
        }
    }
}
