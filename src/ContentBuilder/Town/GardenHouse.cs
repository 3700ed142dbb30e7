/*
 * Builds one house into the mesh in the house's own coordinates: x runs along the front, y goes up
 * from the ground floor, and z is 0 at the front wall, negative in the garden. Build is the way
 * in: for a far view it draws a box, a roof and windows and returns, otherwise it makes the front
 * itself and leaves the other walls, the porch and the garden to its helpers. The middle of the
 * door, drawn by luck once, is handed on so that porch and path meet it.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A family's house behind its front garden: porch, shutters, a hipped roof.</summary>
public static class GardenHouse
{
    /// <summary>
    /// PorchRoof and Garden both read Porch, so the path ends where the porch begins.
    /// </summary>
    private const float Porch = 1.9f, Floor0 = 3.1f;

    /// <summary>
    /// The garden's depth counts from the front wall and has to exceed Porch, or the path would run
    /// backwards.
    /// </summary>
    public static void Build(MeshBuilder mesh, House house, float garden)
    {
        Random random = house.Luck(0);
        float width = house.Width, depth = house.Depth, high = Floor0 + (house.Floors - 1) * House.UpperFloor;
        if (mesh.Far)
        {
            mesh.Box(new Paint(Paint.Distant, house.Wall), new(0f, -house.Foot, 0f), new(width, high, depth), Sides.Around);
            Roofs.Hip(mesh, new Paint(Paint.Distant, house.Roof), 0f, width, 0f, depth, high, 0.6f, depth * 0.26f);
            DistantHouse.Windows(mesh, house, width, 0);
            return;
        }

        Paint wall = Paint.Plaster(house.Wall);
        // This is the door's left edge; its middle lies at 42 to 58 percent of the width, so
        // between 4.2 and 5.8 on a front of 10 metres.
        float door = width * (0.42f + 0.16f * random.NextSingle()) - Entrance.Width / 2f, w = 1.1f, sill = 0.9f, top = sill + 1.35f;
        // Each window is centred between the door and its corner of the house, and upper floors
        // reuse both positions to keep the windows in line.
        float left = door * 0.5f - w / 2f, right = (door + Entrance.Width + width) / 2f - w / 2f;
        // The holes have to match the openings built into them below, number for number.
        Wall.Front(mesh, wall, 0f, width, 0f, Floor0, 0f, new(left, sill, left + w, top), new(right, sill, right + w, top));
        WindowOpening.Build(mesh, house, left, sill, w, 1.35f, random, true);
        WindowOpening.Build(mesh, house, right, sill, w, 1.35f, random, true);
        Entrance.Build(mesh, house, door, 0f);
        // The front wall starts at 0, so this plinth also closes the strip down to the foot of the
        // house.
        mesh.Box(Paint.Plain(house.Accent), new(0f, -house.Foot, -0.03f), new(width, 0.45f, 0f), Sides.Front | Sides.Top);
        for (int floor = 1; floor < house.Floors; floor++)
        {
            // Floor 1 starts at 3.1, with its sill at 4.0.
            float low = Floor0 + (floor - 1) * House.UpperFloor, upper = low + 0.9f;
            Wall.Front(mesh, wall, 0f, width, low, low + House.UpperFloor, 0f, new(left, upper, left + w, upper + 1.35f), new(right, upper, right + w, upper + 1.35f));
            WindowOpening.Build(mesh, house, left, upper, w, 1.35f, random, true);
            WindowOpening.Build(mesh, house, right, upper, w, 1.35f, random, true);
            if (house.Luck(9).Next(3) > 0)
            {
                FlowerBox.Build(mesh, left - 0.1f, left + w + 0.1f, upper - 0.06f, house.Accent, house.Luck(20 + floor));
                FlowerBox.Build(mesh, right - 0.1f, right + w + 0.1f, upper - 0.06f, house.Accent, house.Luck(30 + floor));
            }

            if (mesh.Near)
            {
                mesh.Box(Paint.Plain(house.Trim), new(-0.04f, low - 0.08f, -0.12f), new(width + 0.04f, low + 0.06f, 0f), Sides.OnWall, 0.025f);
            }
        }

        Walls(mesh, house, wall, width, depth, high, house.Luck(6));
        PorchRoof(mesh, house, door + Entrance.Width / 2f);
        Roofs.Hip(mesh, Paint.Tiles(house.Roof), 0f, width, 0f, depth, high, 0.7f, depth * 0.26f);
        Garden(mesh, house, door + Entrance.Width / 2f, garden, house.Luck(5));
    }

    private static void Walls(MeshBuilder mesh, House house, Paint wall, float width, float depth, float high, Random random)
    {
        float low = -house.Foot;
        // Back, left and right are whole quads down to the foot; their windows are set on them,
        // not cut out.
        mesh.Quad(wall, new(width, low, depth), new(0f, low, depth), new(0f, high, depth), new(width, high, depth));
        mesh.Quad(wall, new(0f, low, depth), new(0f, low, 0f), new(0f, high, 0f), new(0f, high, depth));
        mesh.Quad(wall, new(width, low, 0f), new(width, low, depth), new(width, high, depth), new(width, high, 0f));
        Pose before = mesh.Pose;
        // Each pose starts at a corner and turns so that x runs along the wall and negative z
        // points outwards, as on the front. One loop can then dress all three.
        foreach ((Vector3 at, float turn, float length) in (ReadOnlySpan<(Vector3, float, float)>)[(new(0f, 0f, depth), 90f, depth), (new(width, 0f, 0f), -90f, depth), (new(width, 0f, depth), 180f, width)])
        {
            mesh.Pose = before.Then(at, turn);
            bool isBack = turn == 180f;
            mesh.Quad(Paint.Plain(house.Accent), new(0f, low, -0.02f), new(length, low, -0.02f), new(length, 0.45f, -0.02f), new(0f, 0.45f, -0.02f));
            for (int floor = 0; floor < house.Floors; floor++)
            {
                // Sills lie one metre above their floor: 1.0 on the ground, 4.1 on floor 1.
                float sill = (floor == 0 ? 0f : Floor0 + (floor - 1) * House.UpperFloor) + 1f;
                foreach (float x in (ReadOnlySpan<float>)[length * 0.22f, length * 0.66f])
                {
                    EndWall.FlatWindow(mesh, house, x, sill, random);
                    if (!isBack)
                    {
                        EndWall.Shutters(mesh, house, x, sill);
                    }
                }

                if (floor == 0)
                {
                    WallThings.Build(mesh, house, length, 2, 0f, house.Luck(8 + (int)turn));
                }

                if (!isBack && floor > 0 && mesh.Near)
                {
                    // Measured from the sill, this is 0.08 below the floor to 0.06 above it, which
                    // continues the band on the front.
                    mesh.Box(Paint.Plain(house.Trim), new(0f, sill - 1.08f, -0.08f), new(length, sill - 0.94f, 0f), Sides.Front | Sides.Top | Sides.Bottom);
                }
            }
        }

        // The porch and the garden are built next and expect the house's own pose.
        mesh.Pose = before;
    }

    private static void PorchRoof(MeshBuilder mesh, House house, float middle)
    {
        const float Half = 1.45f, High = 2.55f;
        float left = middle - Half, right = middle + Half;
        Paint post = Paint.Plain(house.Trim), tiles = Paint.Tiles(house.Roof);
        mesh.Box(Paint.Plain("BCA88C"), new(left, -house.Foot, -Porch), new(right, 0.02f, 0f), Sides.Front | Sides.Left | Sides.Right | Sides.Top, 0.03f);
        mesh.Veil(() =>
        {
            mesh.Box(post, new(left, High, -Porch), new(right, High + 0.16f, -Porch + 0.15f), Sides.All);
            // The tiles rise from 2.65 at the eaves to 3.1 at the wall, the height of the ground
            // floor. The next quad is the underside, wound the other way to be seen from below.
            mesh.Quad(tiles, new(left - 0.2f, High + 0.1f, -Porch - 0.3f), new(right + 0.2f, High + 0.1f, -Porch - 0.3f), new(right + 0.2f, High + 0.55f, 0f), new(left - 0.2f, High + 0.55f, 0f));
            mesh.Quad(Paint.Plain("9A7A58"), new(left - 0.2f, High + 0.5f, 0f), new(right + 0.2f, High + 0.5f, 0f), new(right + 0.2f, High + 0.04f, -Porch - 0.3f), new(left - 0.2f, High + 0.04f, -Porch - 0.3f));
            mesh.Box(post, new(left - 0.22f, High, -Porch - 0.32f), new(right + 0.22f, High + 0.12f, -Porch - 0.28f), Sides.All);
        });
        // Taken straight after the roof's veil is added, while that is still the last; another
        // veil in between would tie the posts to the wrong one.
        int roof = mesh.Veils.Count - 1;
        foreach (float x in (ReadOnlySpan<float>)[left + 0.05f, right - 0.2f])
        {
            mesh.VeilWith(roof, () => mesh.Box(post, new(x, 0f, -Porch + 0.05f), new(x + 0.15f, High, -Porch + 0.2f), Sides.Around, 0.02f));
        }

        mesh.Light(LampKind.Stall, new(middle, High - 0.2f, -Porch * 0.5f));
    }

    private static void Garden(MeshBuilder mesh, House house, float middle, float garden, Random random)
    {
        // The gate stands in the middle of the front; the path bends towards the door.
        float gate = house.Width / 2f;
        Paint path = Paint.Paving(Color.Parse("C2AE92"));
        const float Half = 0.55f, Up = 0.03f;
        // The path climbs from -0.07 at the gate to 0.03 at the porch.
        mesh.Quad(path, new(gate - Half, Up - 0.1f, -garden), new(gate + Half, Up - 0.1f, -garden), new(middle + Half, Up, -Porch), new(middle - Half, Up, -Porch));
        for (int i = 0; i < 4; i++)
        {
            float x = i < 2 ? 0.6f + i * 0.9f : house.Width - 0.6f - (i - 2) * 0.9f;
            // The porch reaches 1.45 to each side of the door's middle, so pots keep clear of it.
            // On a front of 5 metres with the door at 2.5, the pots at 1.5 and 3.5 drop out.
            if (MathF.Abs(x - middle) > 1.6f)
            {
                FlowerPot.Build(mesh, new(x, -0.02f, -0.45f - 0.3f * random.NextSingle()), 0.7f + 0.5f * random.NextSingle(), random);
            }
        }
    }
}
