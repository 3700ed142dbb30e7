/*
 * Builds a warehouse from the outside in order of importance: walls, gables and roof at every
 * distance, then door, name board, lamps and windows unless the mesh is far, and pillars only near
 * by. Build works in the house's coordinates, with the front at Z = 0 and the street at negative
 * Z. LongWalls turns the mesh's pose to treat both side walls as fronts and puts it back, which
 * the windows drawn after it depend on.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A warehouse with its gable to the street and a big sliding door.</summary>
public static class StoreHouse
{
    private const float High = 4.6f;

    public static void Build(MeshBuilder mesh, House house)
    {
        Random random = house.Luck(0);
        // Walls start at -Foot, below the zero level of the front. A width of 10 gives a rise of 2
        // and a ridge at 6.6.
        float width = house.Width, depth = house.Depth, low = -house.Foot, rise = width * 0.2f, middle = width / 2f, ridge = High + rise;
        Paint wall = mesh.Far ? new Paint(Paint.Distant, house.Wall) : Paint.Plaster(house.Wall), roof = mesh.Far ? new Paint(Paint.Distant, house.Roof) : Paint.Planks(house.Roof);
        mesh.Box(wall, new(0f, low, 0f), new(width, High, depth), Sides.Around);
        mesh.Triangle(wall, new(0f, High, 0f), new(width, High, 0f), new(middle, ridge, 0f));
        mesh.Triangle(wall, new(width, High, depth), new(0f, High, depth), new(middle, ridge, depth));
        const float Over = 0.4f;
        // Carries the gable's slope on past the wall. Rise over half the width is 0.4 at any
        // width, so the eaves lie 0.16 below the wall's top.
        float drop = rise / middle * Over;
        mesh.Quad(roof, new(-Over, High - drop, depth + Over), new(-Over, High - drop, -Over), new(middle, ridge + 0.06f, -Over), new(middle, ridge + 0.06f, depth + Over));
        mesh.Quad(roof, new(width + Over, High - drop, -Over), new(width + Over, High - drop, depth + Over), new(middle, ridge + 0.06f, depth + Over), new(middle, ridge + 0.06f, -Over));
        if (mesh.Far)
        {
            return;
        }

        Paint trim = Paint.Plain(house.Trim * 0.8f);
        foreach (float z in (ReadOnlySpan<float>)[-Over])
        {
            mesh.Quad(trim, new(-Over, High - drop - 0.22f, z), new(middle, ridge - 0.16f, z), new(middle, ridge + 0.07f, z), new(-Over, High - drop, z), 3f);
            mesh.Quad(trim, new(middle, ridge - 0.16f, z), new(width + Over, High - drop - 0.22f, z), new(width + Over, High - drop, z), new(middle, ridge + 0.07f, z), 3f);
        }

        // The sliding door hangs from a rail and never closes quite.
        float door = MathF.Min(4.2f, width * 0.4f), left = middle - door / 2f, open = random.NextSingle() * 0.5f;
        // The dark opening stays in place while the door shifts right by up to 0.5, so a strip of
        // it shows on the left. The rail runs 1.2 past the opening on that side to cover the
        // shift.
        mesh.Quad(Paint.Plain("2C2A2C"), new(left, 0f, -0.02f), new(left + door, 0f, -0.02f), new(left + door, 3.4f, -0.02f), new(left, 3.4f, -0.02f));
        mesh.Box(Paint.Planks(house.Accent), new(left + open, 0.04f, -0.14f), new(left + door + open, 3.4f, -0.06f), Sides.All, 0.02f);
        mesh.Box(Paint.Plain("4A4A4E"), new(left - 0.5f, 3.42f, -0.16f), new(left + door + 1.2f, 3.54f, 0f), Sides.OnWall);
        // A house with a mark of its own has it painted on the long walls instead. This picture
        // moves with the door and lies 0.01 before it.
        if (house.Mark < 0)
        {
            // So that nobody carries his sacks to the neighbour's.
            Mural.Build(mesh, house.Luck(3).Next(Mural.Names.Count), middle + open, 1.75f, MathF.Min(2.3f, door * 0.6f), -0.15f);
        }

        if (house.Sign >= 0)
        {
            SignBoard.Build(mesh, house.Sign, house.Accent, middle - 1.9f, middle + 1.9f, 3.7f, 4.6f, 0f, 0.1f);
        }

        if (mesh.Near)
        {
            mesh.Box(Paint.Plain(new Color(1f, 0.9f, 0.7f), 1f), new(middle - 0.12f, High + 0.2f, -0.3f), new(middle + 0.12f, High + 0.36f, 0f), Sides.OnWall);
            // The one in the middle would stand in the door, and over the name.
            foreach (float x in (ReadOnlySpan<float>)[0f, width * 0.25f, width * 0.75f, width])
            {
                // Clamping to the front halves the corner pillars, so the first runs from 0 to
                // 0.18 and none juts out past the wall.
                mesh.Box(wall.Shaded(1.06f), new(MathF.Max(0f, x - 0.18f), low, -0.12f), new(MathF.Min(width, x + 0.18f), High - 0.1f, 0f), Sides.OnWall & ~Sides.Bottom, 0.02f);
            }
        }

        LongWalls(mesh, house, wall);
        mesh.Light(LampKind.Lantern, new(middle, High + 0.1f, -0.6f));
        // A depth of 12 puts windows at 1.6, 4.8 and 8. Each draws its own chance of one in three
        // to be lit, and no draw depends on mesh.Near, so the same windows glow near by and at
        // middle distance.
        for (float z = 1.6f; z < depth - 1.5f; z += 3.2f)
        {
            foreach ((float x, bool right) in (ReadOnlySpan<(float, bool)>)[(-0.02f, false), (width + 0.02f, true)])
            {
                var glass = new Paint(Paint.Glass, new Color(0.8f, 0.84f, 0.84f), 0f, random.Next(3) == 0 ? 0.7f : 0f);
                // The corners run the opposite way on the two walls, so each pane faces outwards.
                if (right)
                {
                    mesh.Picture(glass, Sheet.Window(7), new(x, 2.6f, z), new(x, 2.6f, z + 1.6f), new(x, 3.5f, z + 1.6f), new(x, 3.5f, z), 9f);
                }
                else
                {
                    mesh.Picture(glass, Sheet.Window(7), new(x, 2.6f, z + 1.6f), new(x, 2.6f, z), new(x, 3.5f, z), new(x, 3.5f, z + 1.6f), 9f);
                }
            }
        }
    }

    /// <summary>Tar against the damp, pillars, and what whoever rules the yard has painted between them.</summary>
    private static void LongWalls(MeshBuilder mesh, House house, Paint wall)
    {
        Pose before = mesh.Pose;
        Paint tar = Paint.Plaster(house.Accent * 0.7f);
        // The left wall starts at the back corner and the right one at the front corner. After the
        // turn, X runs from 0 to Depth along either wall and negative Z points outwards, so the
        // same lines serve both.
        foreach ((Vector3 at, float turn) in (ReadOnlySpan<(Vector3, float)>)[(new(0f, 0f, house.Depth), 90f), (new(house.Width, 0f, 0f), -90f)])
        {
            mesh.Pose = before.Then(at, turn);
            mesh.Quad(tar, new(0f, -house.Foot, -0.02f), new(house.Depth, -house.Foot, -0.02f), new(house.Depth, 0.7f, -0.02f), new(0f, 0.7f, -0.02f));
            WallLamp.Build(mesh, house.Depth * 0.5f, 4f, 0.7f);
            if (house.Mark >= 0)
            {
                Mural.Build(mesh, house.Mark, house.Depth * 0.5f, 1.55f, 1.9f, -0.03f);
            }

            // Quarter steps set five pillars, at 0, 3, 6, 9 and 12 for a depth of 12, with those
            // at the corners cut to half their width.
            for (float x = 0f; mesh.Near && x <= house.Depth; x += house.Depth / 4f)
            {
                mesh.Box(wall.Shaded(1.06f), new(MathF.Max(0f, x - 0.16f), -house.Foot, -0.14f), new(MathF.Min(house.Depth, x + 0.16f), High - 0.1f, 0f), Sides.OnWall & ~Sides.Bottom, 0.02f);
            }
        }

        mesh.Pose = before;
    }
}
