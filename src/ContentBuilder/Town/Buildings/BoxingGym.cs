/*
 * Builds a plain hall on Building.Body, with a red foot, a hipped roof and a decorated front. Body
 * places the windows and leaves a gap for the door, which Build then fills with frame, step and
 * portal once the far mesh has returned. OtherSides decorates the remaining three walls and works
 * out Body's window spacing again, so the two have to agree.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Sasana Ujang: an old hall with a painted front.</summary>
public static class BoxingGym
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.7f;
        Paint wall = Paint.Plaster("E8C9A0"), red = Building.Skin(mesh, Paint.Plain("A83232"));
        // The wall goes in without Skin, as Body applies that itself. Windows stand about 3.4
        // apart with sills at 1.9, and the front loses those whose middle is less than 1.8 from
        // its centre: 1.1 for the door, 0.55 for half a window and 0.15 for its rim.
        Building.Body(mesh, building, wall, Color.Parse("FBF6EA"), building.Size.X, building.Size.Y, -0.8f, high, 1, 3.4f, 1.9f, 1.1f);
        // Stands 0.07 out, beyond the 0.04 of Body's own foot, and so covers it up to a height of
        // 1.
        mesh.Box(red, new(-x - 0.07f, -0.8f, -z - 0.07f), new(x + 0.07f, 1f, z + 0.07f), Sides.Around);
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("9A4A36"))), -x, x, -z, z, high, 0.6f, building.Height - high);
        mesh.Solid(new(-x, -0.8f, -z), new(x, high, z));
        if (mesh.Far)
        {
            return;
        }

        // The door has a frame of its own, and a step, since the yard slopes.
        mesh.Box(Paint.Plain("F6F1E6"), new(-1.12f, 0f, -z - 0.17f), new(1.12f, 2.68f, -z), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(Paint.Plain("B9AE9C"), new(-1.3f, -0.8f, -z - 0.3f), new(1.3f, 0f, -z), Sides.Front | Sides.Left | Sides.Right | Sides.Top);
        // A hundredth before the frame, which would otherwise hide the door.
        Entrance.Portal(mesh, Paint.Plain("7A2A2A"), -1f, 1f, 0f, 2.5f, -z - 0.18f);
        Building.Name(mesh, building, Color.Parse("7A2A2A"), 4.4f, 2.7f, -z, 0.14f);

        // Two painted gloves, between the name and the windows.
        foreach (float px in (ReadOnlySpan<float>)[-3.05f, 2.9f])
        {
            mesh.Ball(Paint.Gloss(Color.Parse("C8323C")), new(px, 3.2f, -z - 0.16f), new Vector3(0.42f, 0.36f, 0.2f), 9);
            mesh.Ball(Paint.Gloss(Color.Parse("C8323C")), new(px + 0.3f, 3.1f, -z - 0.26f), new Vector3(0.16f, 0.2f, 0.14f), 7);
            mesh.Box(Paint.Plain("F6F1E6"), new(px - 0.26f, 2.66f, -z - 0.3f), new(px + 0.26f, 2.88f, -z), Sides.OnWall, 0.03f);
        }

        mesh.Light(LampKind.Lantern, new(0f, 4f, -z - 1f));
        OtherSides(mesh, building);
    }

    /// <summary>Round the corner the painter had colour left: two stripes, the name once more, and what boxers leave outside.</summary>
    private static void OtherSides(MeshBuilder mesh, PlacedBuilding building)
    {
        // The same 3.4 as the spacing handed to Body. If one changes alone, the sign and the
        // poster no longer fall between the windows.
        const float Window = 3.4f, Out = -0.03f;
        var house = new House { Style = "home", Trim = Color.Parse("FBF6EA"), Accent = Color.Parse("A83232") };
        // Seeded by the building and shared by the three walls, so each build repeats the same
        // draws in the same order.
        var random = new Random(building.Seed);
        int side = 0;
        Building.Around(mesh, building.Size.X, building.Size.Y, length =>
        {
            // Around begins with the front, which has its own decoration; counting within the test
            // makes sure it is passed over just once.
            if (side++ == 0)
            {
                return;
            }

            int windows = (int)((length - 1f) / Window);
            foreach ((float low, string color) in (ReadOnlySpan<(float, string)>)[(1.08f, "FBF6EA"), (1.24f, "E39A2D"), (3.62f, "E39A2D")])
            {
                mesh.Box(Paint.Plain(color), new(0f, low, Out), new(length, low + 0.1f, 0f), Sides.Front | Sides.Top | Sides.Bottom);
            }

            // Two gaps between windows are needed, hence at least three windows. This also keeps a
            // count of 0 away from the divisions below.
            if (building.Sign >= 0 && windows > 2)
            {
                // Between two windows each: the name, and whoever has fought here.
                float name = length / windows, picture = length * 2f / windows;
                SignBoard.Build(mesh, building.Sign, house.Accent, name - 1.2f, name + 1.2f, 2.2f, 2.8f, 0f, 0.06f);
                mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(picture - 1.1f, 1.6f, Out), new(picture + 1.1f, 1.6f, Out), new(picture + 1.1f, 2.5f, Out), new(picture - 1.1f, 2.5f, Out), 9f, 0.433f, 0.86f);
            }
            else
            {
                WallThings.Build(mesh, house, length, windows, 0f, random);
            }

            WallLamp.Build(mesh, length / 2f, 3.5f);
        });
    }
}
