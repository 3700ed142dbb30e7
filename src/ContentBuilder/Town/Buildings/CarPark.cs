/*
 * Builds three open parking floors round a closed core, deep enough at the rim for one row of cars
 * to show. Slabs, core and collision come first and serve the far mesh too. For a near one,
 * Building.Around then fills each side with parked cars, lamps and columns, and the front gets its
 * grille, posts and name. The cars are placed by moving the mesh's pose, which has to be set back
 * to the side's own before anything else is drawn there.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Gedung Parkir: three open floors of concrete.</summary>
public static class CarPark
{
    private static readonly string[] s_cars = ["C8443A", "E8E4DA", "3F6FA0", "4F8A7A", "E0B040", "5A5E66"];

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f;
        const int Floors = 3;
        float storey = building.Height / Floors;
        Paint concrete = Building.Skin(mesh, Paint.Plaster("C4BFB4")), dark = Building.Skin(mesh, Paint.Plain("4A4A52")), yellow = Building.Skin(mesh, Paint.Plain("F0B93A"));
        Paint lamp = Paint.Plain(new Color(1f, 0.97f, 0.88f), 0.9f);
        // From the street one looks in as far as the first row of cars.
        float deep = MathF.Min(6f, MathF.Min(x, z) * 0.6f), core = mesh.Far ? 0.5f : deep;
        mesh.Box(mesh.Far ? dark : Paint.Plaster("8C8880"), new(-x + core, -0.4f, -z + core), new(x - core, building.Height - 0.3f, z - core), Sides.Around);
        // One slab more than there are floors, since the last is the roof. The lowest rises 0.1,
        // the others 0.95 as a parapet: a storey of 3 puts the second from 2.7 to 3.95.
        for (int i = 0; i <= Floors; i++)
        {
            float y = i * storey;
            mesh.Box(concrete, new(-x, y - 0.3f, -z), new(x, y + (i > 0 ? 0.95f : 0.1f), z), Sides.All, 0.04f);
            if (!mesh.Far && i > 0)
            {
                mesh.Box(yellow, new(-x - 0.03f, y + 0.3f, -z - 0.03f), new(x + 0.03f, y + 0.5f, z + 0.03f), Sides.Around);
            }
        }

        // One can't walk in, but looks in: what is solid as a whole would count as hiding all that is in it.
        const float Rim = 0.4f;
        // Uses deep and not core, so collision is the same for a far mesh as for a near one. Four
        // thin walls follow to close the rim.
        mesh.Solid(new(-x + deep, -0.4f, -z + deep), new(x - deep, building.Height, z - deep));
        mesh.Solid(new(-x, -0.4f, -z), new(x, building.Height, -z + Rim));
        mesh.Solid(new(-x, -0.4f, z - Rim), new(x, building.Height, z));
        mesh.Solid(new(-x, -0.4f, -z), new(-x + Rim, building.Height, z));
        mesh.Solid(new(x - Rim, -0.4f, -z), new(x, building.Height, z));
        if (mesh.Far)
        {
            return;
        }

        var random = new Random(building.Seed);
        Building.Around(mesh, x * 2f, z * 2f, length =>
        {
            Pose side = mesh.Pose;
            for (int floor = 0; floor < Floors; floor++)
            {
                float ground = floor == 0 ? 0.1f : floor * storey;
                // Both ends stay clear of the corner, where the next side's cars stand. With deep
                // = 6 and a length of 30 the places start at 7.6 and end at 21.1, six in all.
                for (float at = deep + 1.6f; at < length - deep - 1.4f; at += 2.7f)
                {
                    // Leaves two places in five empty on the ground floor, and three in five
                    // above.
                    if (random.Next(5) < (floor == 0 ? 2 : 3))
                    {
                        continue;
                    }

                    // Reckoned from the side's pose, not the current one, or the offsets would add
                    // up from car to car.
                    mesh.Pose = side.Then(new Vector3(at, ground, 3.2f), 0f);
                    new Things.Vehicle(Color.Parse(s_cars[random.Next(s_cars.Length)]), 2f, 0.82f, 0.94f, 1.62f, -1.1f, 1.94f).Build(mesh, 3);
                }

                mesh.Pose = side;
                for (float at = deep; at < length - deep - 1.5f; at += 5f)
                {
                    // Hung 0.02 under the next slab, whose lower face is 0.3 below its floor line.
                    mesh.Box(lamp, new(at, (floor + 1) * storey - 0.42f, 1.6f), new(at + 1.5f, (floor + 1) * storey - 0.32f, 1.75f), Sides.All);
                }
            }

            for (int i = 0; i <= 5; i++)
            {
                // Keeps the outer columns, 0.5 wide, within the wall: the first covers 0 to 0.5.
                float at = Math.Clamp(i * length / 5f, 0.25f, length - 0.25f);
                mesh.Box(concrete, new(at - 0.25f, 0f, 0f), new(at + 0.25f, building.Height, 0.4f), Sides.Around);
            }
        });
        for (int i = -2; i < 2; i++)
        {
            // The way in is shut with a grille, two metres to a piece.
            mesh.Picture(Paint.Plain("A9AEB2"), Sheet.Slats, new(i * 2f, 0.1f, -z - 0.02f), new(i * 2f + 2f, 0.1f, -z - 0.02f), new(i * 2f + 2f, 2.6f, -z - 0.02f), new(i * 2f, 2.6f, -z - 0.02f), 9f);
        }

        // The inner faces meet the grille, which runs from -4 to 4.
        foreach (float post in (ReadOnlySpan<float>)[-4.15f, 4f])
        {
            mesh.Box(yellow, new(post, 0f, -z - 0.12f), new(post + 0.15f, 2.75f, -z), Sides.All);
        }

        Building.Name(mesh, building, Color.Parse("35547F"), 5f, 3.2f, -z, 0.1f);
        mesh.Light(LampKind.Shop, new(0f, 2.6f, -z - 0.8f));
    }
}
