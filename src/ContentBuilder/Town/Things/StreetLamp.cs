/*
 * Builds a street lamp on its own post or on a house wall. Both ways place the light before they
 * look at the distance, so a far mesh gets the light but none of the steel. Otherwise they put up
 * an arm and share Head for the housing and its pane.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A tall lamp whose arm reaches over the roadway.</summary>
public static class StreetLamp
{
    private const float Height = 6.4f, Arm = 1.7f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        mesh.Light(LampKind.Street, new(0f, Height - 0.15f, -Arm));
        if (mesh.Far)
        {
            return;
        }

        Paint steel = Paint.Plain("6E7A80");
        mesh.Tube(steel, new(0f, 0f, 0f), new(0f, Height - 0.3f, 0f), 0.085f, 0.055f, 7);
        mesh.Tube(steel, new(0f, Height - 0.35f, 0f), new(0f, Height + 0.02f, -0.5f), 0.045f, 0.04f, 5);
        // The arm stops 0.2 short of the lamp, which is still inside the housing, as that begins
        // 0.26 short of it.
        mesh.Tube(steel, new(0f, Height + 0.02f, -0.5f), new(0f, Height, -Arm + 0.2f), 0.04f, 0.035f, 5);
        Head(mesh, Height, Arm);
        if (mesh.Near)
        {
            mesh.Box(Paint.Plain("5A6468"), new(-0.14f, 0f, -0.14f), new(0.14f, 0.5f, 0.14f), Sides.Standing, 0.03f);
        }
    }

    /// <summary>Where houses stand along the pavement one of them carries the lamp.</summary>
    /// <param name="reach">From the wall to the lamp.</param>
    public static void BuildOnWall(MeshBuilder mesh, Random random, float reach)
    {
        // Fall is how far below High the slanting brace meets the wall; its other end is at two
        // fifths of the reach.
        const float High = 5.5f, Fall = 0.55f;
        mesh.Light(LampKind.Street, new(0f, High - 0.15f, -reach));
        if (mesh.Far)
        {
            return;
        }

        Paint steel = Paint.Plain("5A6468");
        mesh.Tube(steel, new(0f, High + 0.02f, 0f), new(0f, High + 0.02f, -reach + 0.2f), 0.04f, 0.03f, 5);
        mesh.Tube(steel, new(0f, High - Fall, 0f), new(0f, High, -reach * 0.4f), 0.025f, 0.025f, 4);
        Head(mesh, High, reach);
    }

    private static void Head(MeshBuilder mesh, float high, float reach)
    {
        mesh.Box(Paint.Plain("4E585E"), new(-0.13f, high - 0.03f, -reach - 0.3f), new(0.13f, high + 0.08f, -reach + 0.26f), Sides.All, 0.025f);
        // The pane hangs right under the housing and ends at high - 0.07, so the light at high -
        // 0.15 is outside both.
        mesh.Box(Paint.Plain(new Color(1f, 0.93f, 0.76f), 1f), new(-0.1f, high - 0.07f, -reach - 0.25f), new(0.1f, high - 0.03f, -reach + 0.2f));
    }
}
