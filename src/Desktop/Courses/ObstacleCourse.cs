/*
 * Builds the whole course in the host's world and returns the Runner, which the caller steers. The
 * fixed and moving boxes come first, navigation is baked from the active world next, and the
 * runner and its chaser are added last, so neither is there during the bake. Objects are created
 * inactive and switched on once their layer and first components are set.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Courses;

/// <summary>Everything a body can meet in town, side by side: stairs, ramps, kerbs, a lift and a ferry, crates, an alley.</summary>
internal static class ObstacleCourse
{
    /// <summary>
    /// Layer numbers serve as bit positions in masks: 1 &lt;&lt; Player is 64.
    /// </summary>
    private const int Ground = 0, Player = 6, Ally = 7, Prop = 10, Trigger = 11, Obstacle = 12;

    public static Runner Build(Host host)
    {
        World world = host.World;
        Box(world, "Floor", new(0f, -0.5f, 0f), new(60f, 1f, 60f), Ground);
        for (int side = 0; side < 4; side++)
        {
            Vector3 away = Vector3.Transform(Vector3.UnitZ, Maths.Turn(side * 90f));
            Box(world, "Wall", away * 30f + Vector3.UnitY, new(60f, 2f, 0.3f), Obstacle, side * 90f);
        }

        for (int step = 0; step < 12; step++)
        {
            // Each step is a full block from the floor up, so its centre lies at half its height.
            // The twelfth reaches 2.04 m and ends at z 8.45, just where the landing begins at the
            // same height.
            float top = 0.17f * (step + 1);
            Box(world, "Stairs", new(-12f, top * 0.5f, 5f + step * 0.3f), new(3f, top, 0.3f), Ground);
        }

        Box(world, "Landing", new(-12f, 1.02f, 10.45f), new(3f, 2.04f, 4f), Ground);
        float[] slopes = [15f, 30f, 40f, 50f];
        for (int i = 0; i < slopes.Length; i++)
        {
            // The centre lies at floor level, so the lower half of each ramp is sunk and its foot
            // leaves no edge to climb.
            Box(world, $"Ramp {slopes[i]}°", new(-6f + i * 3.5f, 0f, 9f), new(3f, 0.2f, 8f), Ground, 0f, -slopes[i]);
        }

        float[] kerbs = [0.12f, 0.2f, 0.28f, 0.35f];
        for (int i = 0; i < kerbs.Length; i++)
        {
            Box(world, $"Kerb {kerbs[i]:0.00} m", new(-8f + i * 4f, kerbs[i] * 0.5f, -8f), new(3.5f, kerbs[i], 3f), Ground);
        }

        Box(world, "Alley", new(12f, 1.5f, -6f), new(0.3f, 3f, 12f), Obstacle, 8f);
        // The centres are 1.1 m apart along X; turned by 8° and with 0.3 m thick walls, about 0.79
        // m stays free between them.
        Box(world, "Alley", new(13.1f, 1.5f, -6f), new(0.3f, 3f, 12f), Obstacle, 8f);
        Box(world, "Lift", new(12f, 0.1f, 8f), new(3f, 0.2f, 3f), Ground).Add<Lift>();
        // Way may be set after Add, because Lift keeps only its start on waking and reads Way each
        // frame.
        Box(world, "Ferry", new(18f, 0.1f, 8f), new(3f, 0.2f, 3f), Ground).Add<Lift>().Way = new(0f, 0f, 10f);
        for (int i = 0; i < 9; i++)
        {
            // Three columns and three rows: crate 7 is in column 1, row 2, at x -2.1 and y 2.04.
            Box(world, "Crate", new(-3f + i % 3 * 0.9f, 0.4f + i / 3 * 0.82f, -15f), new(0.8f), Prop).Add<Body>();
        }

        BoxCollider door = Box(world, "Door", new(5f, 1f, -15f), new(2f, 2f, 2f), Trigger).Get<BoxCollider>()!;
        door.IsVolume = true;
        door.VisitorMask = 1 << Player;

        host.Navigation.GroundMask = (1 << Ground) | (1 << Obstacle);
        host.Navigation.Add(host.Navigation.Bake(world.Active, [Vector3.Zero]));
        SceneObject runner = world.Create("Runner", active: false);
        runner.Layer = Player;
        // Must be there before the Runner wakes, which fetches it and listens to its contacts.
        runner.Add<CharacterBody>();
        Runner legs = runner.Add<Runner>();
        runner.SetActive(true);

        SceneObject chaser = world.Create("Chaser", active: false);
        chaser.Layer = Ally;
        chaser.Transform.Position = new(20f, 0f, 20f);
        chaser.Add<NavigationAgent>().StoppingDistance = 2f;
        chaser.Add<CapsuleCollider>().Center = new(0f, 0.9f, 0f);
        chaser.Add<Chaser>().Target = runner.Transform;
        chaser.SetActive(true);
        return legs;
    }

    private static SceneObject Box(World world, string name, Vector3 at, Vector3 size, int layer, float yaw = 0f, float pitch = 0f)
    {
        SceneObject box = world.Create(name, active: false);
        box.Layer = layer;
        box.Transform.Place(at, Maths.Turn(yaw, pitch));
        box.Add<BoxCollider>().Size = size;
        box.SetActive(true);
        return box;
    }
}
