/*
 * Builds a two-storey school whose front is at negative z: terrace, wings, roof, tower, clock and
 * banner first, as these also belong to a far mesh. After the far return come the doors and
 * windows, flower pots, galleries, murals and entrance. Flat things on a wall are placed by moving
 * mesh.Pose to that wall for a while, and the saved pose must be put back before anything is given
 * in the building's own coordinates. One seeded random source runs through windows and pots, so
 * the order of those calls decides how the school looks.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>SMA Harapan on its terrace: two long wings with galleries, a tower in the middle.</summary>
public static class School
{
    /// <summary>How far the floor reaches out before its own ground.</summary>
    public const float Veranda = 1.5f;

    private const float Storey = 3.6f, Wing = 7.2f;

    /// <summary>So high every wall is painted with what doesn't show hands and footballs.</summary>
    private const float Foot = 1.25f;

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, tower = 4.2f, high = building.Height;
        Paint cream = Paint.Plaster("F6EEDC"), red = Building.Skin(mesh, Paint.Plain("B9473A")), tiles = Building.Skin(mesh, Paint.Tiles(Color.Parse("B9503A")));
        mesh.Box(Building.Skin(mesh, Paint.Plain("C9BBA2")), new(-x, -1f, -z - Veranda), new(x, 0.3f, z), Sides.Standing, 0.03f);
        Paint foot = Building.Skin(mesh, Paint.Plaster("4F9A92"));
        for (int floor = 0; floor < 2; floor++)
        {
            float low = 0.3f + floor * Storey;
            mesh.Box(foot, new(-x, low, -z + 2.2f), new(x, low + Foot, z), Sides.Around);
            // The upper floor starts at 3.9 and would end at 7.5, so it is cut at Wing, 7.2, where
            // the roof begins. The wall stands 2.2 behind the roof's front edge, which leaves room
            // for the galleries.
            mesh.Box(Building.Skin(mesh, cream), new(-x, low + Foot, -z + 2.2f), new(x, MathF.Min(low + Storey, Wing), z), Sides.Around);
        }

        Roofs.Hip(mesh, tiles, -x, x, -z, z, Wing, 0.8f, 3.2f);
        mesh.Box(foot, new(-tower, 0.3f, -z - 0.6f), new(tower, 0.3f + Foot, -z + 7.6f), Sides.Around);
        mesh.Box(Building.Skin(mesh, cream), new(-tower, 0.3f + Foot, -z - 0.6f), new(tower, high * 0.62f, -z + 7.6f), Sides.Around);
        mesh.Box(red, new(-tower - 0.2f, high * 0.62f, -z - 0.8f), new(tower + 0.2f, high * 0.62f + 0.4f, -z + 7.8f), Sides.All, 0.04f);
        // The tower reaches from -z - 0.6 to -z + 7.6, so its middle is -z + 3.5 and the narrower
        // head sits centred on it.
        float head = tower * 0.56f, middle = -z + 3.5f;
        mesh.Box(Building.Skin(mesh, cream), new(-head, high * 0.62f + 0.4f, middle - head), new(head, high * 0.82f, middle + head), Sides.Around);
        Roofs.Hip(mesh, tiles, -head, head, middle - head, middle + head, high * 0.82f, 0.6f, high * 0.16f);
        var face = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.8f);
        // Hung 0.04 before the head's front wall, so the dial doesn't share a plane with it.
        float clock = high * 0.735f, size = 1.5f, front = middle - head - 0.04f;
        mesh.Dial(face, Sheet.Clock, new(0f, clock, front), size);
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.4f), Sheet.Banner(0), new(-3.8f, Wing + 0.9f, -z - 0.64f), new(3.8f, Wing + 0.9f, -z - 0.64f), new(3.8f, Wing + 1.85f, -z - 0.64f), new(-3.8f, Wing + 1.85f, -z - 0.64f), 9f);
        mesh.Solid(new(-x, -1f, -z + 2.2f), new(x, high, z));
        // The terrace is a low solid of its own, because the wings' solid starts at the recessed
        // wall; one box for both would fill the galleries.
        mesh.Solid(new(-x, -1f, -z - Veranda), new(x, 0.3f, -z + 2.2f));
        mesh.Solid(new(-tower, -1f, -z - 0.6f), new(tower, high, -z + 7.6f));
        if (mesh.Far)
        {
            return;
        }

        var house = new House { Trim = Color.Parse("B9473A"), Accent = Color.Parse("8A3A30") };
        // The same seed gives the same school. A new draw from it anywhere below changes every
        // window or pot that draws later.
        var random = new Random(building.Seed);
        float back = -z + 2.2f;
        Pose before = mesh.Pose;
        // From here z = 0 is the recessed wall, and -0.02 lies just before it.
        mesh.Pose = before.Then(new(0f, 0f, back));
        for (float at = -x + 1f; at < x - 3f; at += 3.8f)
        {
            // The tower covers -4.2 to 4.2. The gap is lopsided because a bay grows to the right
            // of at, its door ending at at + 3.1.
            if (at is > -7f and < 4.5f)
            {
                continue;
            }

            for (int floor = 0; floor < 2; floor++)
            {
                float y = 0.3f + floor * Storey;
                EndWall.FlatWindow(mesh, house, at, y + 1f, random, 1.7f, 1.35f);
                mesh.Picture(Paint.Plain(house.Accent), Sheet.Door, new(at + 2.15f, y, -0.02f), new(at + 3.1f, y, -0.02f), new(at + 3.1f, y + 2.1f, -0.02f), new(at + 2.15f, y + 2.1f, -0.02f), 9f);
            }
        }

        mesh.Pose = before;

        // The gardening club has won.
        for (float at = -x + 2.2f; at < x; at += 3.8f)
        {
            if (MathF.Abs(at) > tower + 0.5f)
            {
                FlowerPot.Build(mesh, new(at, Storey + 0.3f, -z + 0.42f), 0.75f + 0.35f * random.NextSingle(), random);
                // Next(3) gives 0, 1 or 2, so about two in three of the upper pots get a companion
                // on the ground floor.
                if (random.Next(3) > 0)
                {
                    FlowerPot.Build(mesh, new(at - 1.35f, 0.3f, -z + 0.55f), 0.9f + 0.5f * random.NextSingle(), random);
                }
            }
        }

        // One stretch on each side of the tower; the pillars are counted anew from the left end of
        // each.
        foreach ((float a, float b) in (ReadOnlySpan<(float, float)>)[(-x, -tower), (tower, x)])
        {
            mesh.Box(Paint.Plain("E6DAC2"), new(a, Storey + 0.1f, -z), new(b, Storey + 0.3f, back), Sides.All, 0.03f);
            Railing.Build(mesh, Paint.Plain("B9473A"), new(a, Storey + 0.3f, -z + 0.1f), new(b, Storey + 0.3f, -z + 0.1f));
            for (float at = a + 0.3f; at <= b; at += 3.8f)
            {
                // A for loop has one variable for all its turns, so the lambda gets a copy that
                // doesn't move on with the loop.
                float left = at;
                mesh.Veil(() => mesh.Box(Paint.Plain("FBF6EA"), new(left - 0.15f, 0.3f, -z), new(left + 0.15f, Wing, -z + 0.3f), Sides.Around, 0.03f));
                mesh.Solid(new(at - 0.15f, 0.3f, -z), new(at + 0.15f, Wing, -z + 0.3f));
            }
        }

        Pose tower1 = before.Then(new(0f, 0f, -z - 0.6f));
        mesh.Pose = tower1;
        // Two doors 1.8 wide, from -1.9 to -0.1 and from 0.1 to 1.9, with 0.2 between them.
        foreach (float at in (ReadOnlySpan<float>)[-1.9f, 0.1f])
        {
            Entrance.Portal(mesh, Paint.Plain("8A3A30"), at, at + 1.8f, 0.3f, 3.1f, -0.03f);
        }

        // Each year's best picture stays.
        Mural.Build(mesh, Mural.Find("book"), 0f, 11.9f, 4.6f, -0.02f);
        Mural.Build(mesh, Mural.Find("flower"), -3.05f, 2.95f, 1.7f, -0.02f);
        Mural.Build(mesh, Mural.Find("frog"), 3.05f, 2.95f, 1.7f, -0.02f);
        EndWall.FlatWindow(mesh, house, -3f, 4.6f, random, 1.6f, 1.9f);
        EndWall.FlatWindow(mesh, house, -0.8f, 4.6f, random, 1.6f, 1.9f);
        EndWall.FlatWindow(mesh, house, 1.4f, 4.6f, random, 1.6f, 1.9f);
        mesh.Pose = before;
        // At 0.15 this step is half as high as the terrace at 0.3, and it ends where the terrace
        // begins.
        mesh.Box(Paint.Plain("D8CBB2"), new(-3f, -1f, -z - 1.95f), new(3f, 0.15f, -z - Veranda), Sides.Standing, 0.02f);
        mesh.Solid(new(-3f, -1f, -z - 1.95f), new(3f, 0.15f, -z - Veranda));

        mesh.Light(LampKind.Lantern, new(-3f, 3.4f, -z - 1.2f));
        mesh.Light(LampKind.Lantern, new(3f, 3.4f, -z - 1.2f));
    }
}
