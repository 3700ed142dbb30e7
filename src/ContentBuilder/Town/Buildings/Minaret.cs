/*
 * Stacks a slender tower on a square base: shaft, flared balcony, narrower upper shaft, dome and
 * gilded tip, with a lantern at the balcony and one collision box around it all. The levels are
 * shares of the building's height and each part starts where the one below ends, so a changed
 * share must be changed in both. The base has a fixed top at 3, which 0.72 of the height must
 * exceed.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

public static class Minaret
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float high = building.Height, half = building.Size.X / 2f;
        Paint white = Building.Skin(mesh, Paint.Plaster("F6F4EA")), green = Building.Skin(mesh, Paint.Gloss(Color.Parse("3FA394"))), trim = Building.Skin(mesh, Paint.Plain("2F8A7A"));
        mesh.Box(white, new(-half, -0.3f, -half), new(half, 3f, half), Sides.Standing, 0.05f);
        mesh.Tube(white, new(0f, 3f, 0f), new(0f, high * 0.72f, 0f), half * 0.72f, half * 0.6f, 10);
        mesh.Tube(trim, new(0f, high * 0.72f, 0f), new(0f, high * 0.75f, 0f), half * 0.62f, half * 1.05f, 10);
        mesh.Tube(white, new(0f, high * 0.75f, 0f), new(0f, high * 0.79f, 0f), half * 1.05f, half * 1.05f, 10, true);
        mesh.Tube(white, new(0f, high * 0.79f, 0f), new(0f, high * 0.88f, 0f), half * 0.5f, half * 0.5f, 10);
        mesh.Ball(green, new(0f, high * 0.88f, 0f), new Vector3(half * 0.62f, high * 0.1f, half * 0.62f), 10, 0f);
        // Starts at 0.97 of the height, inside the dome, whose top is at 0.98, so no gap shows.
        mesh.Tube(Building.Skin(mesh, Paint.Plain("E0B84A")), new(0f, high * 0.97f, 0f), new(0f, high + 0.8f, 0f), 0.06f, 0.02f, 4);
        mesh.Light(LampKind.Lantern, new(0f, high * 0.83f, -half));
        mesh.Solid(new(-half, 0f, -half), new(half, high, half));
    }
}
