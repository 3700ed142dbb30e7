/*
 * Builds a two-step base with a pole and a red and white flag, the same in every pass. Build adds
 * the base and its Solids and leaves pole and flag to Small, which can also be called alone with
 * any foot point and adds no Solid.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

public static class FlagPole
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        mesh.Box(Building.Skin(mesh, Paint.Plain("D8CFBC")), new(-1.3f, -0.2f, -1.3f), new(1.3f, 0.3f, 1.3f), Sides.Standing, 0.03f);
        mesh.Box(Building.Skin(mesh, Paint.Plain("B9473A")), new(-0.7f, 0.3f, -0.7f), new(0.7f, 0.6f, 0.7f), Sides.Standing, 0.03f);
        Small(mesh, new(0f, 0.6f, 0f), building.Height);
        mesh.Solid(new(-1.3f, 0f, -1.3f), new(1.3f, 0.6f, 1.3f));
        mesh.Solid(new(-0.2f, 0f, -0.2f), new(0.2f, 4f, 0.2f));
    }

    public static void Small(MeshBuilder mesh, Vector3 foot, float height)
    {
        Vector3 top = foot + new Vector3(0f, height, 0f);
        mesh.Tube(Building.Skin(mesh, Paint.Plain("E4E2DA")), foot, top, 0.07f, 0.04f, 6);
        const int Steps = 5;
        float length = 1.9f, high = 0.65f;
        // Neighbouring strips share a Wave point, so the cloth has no gaps. Each colour is 0.65
        // high, white directly under red.
        for (int i = 0; i < Steps; i++)
        {
            Vector3 a = Wave(i), b = Wave(i + 1);
            Vector3 down = new(0f, -high, 0f);
            mesh.Cloth(Building.Skin(mesh, Paint.Plain("D03438")), top + a + down, top + b + down, top + b, top + a);
            mesh.Cloth(Building.Skin(mesh, Paint.Plain("F8F5EC")), top + a + down * 2f, top + b + down * 2f, top + b + down, top + a + down);
        }

        Vector3 Wave(int i)
        {
            float t = i / (float)Steps;
            // Sway and droop both grow with t, so the flag is still at the pole and moves most at
            // its free end. At i = 2, t is 0.4 and the point lies 0.8 out, 0.15 down and 0.06
            // sideways.
            return new Vector3(0.04f + t * length, -0.08f - 0.18f * t, 0.22f * MathF.Sin(t * 6f) * t);
        }
    }
}
