/*
 * Builds the collision data that the mesh tests bake and walk on, along with named places in it.
 * Build lays the hilly ground as triangles and sets houses, posts, bridge, stairs and border walls
 * on it as boxes. Heights come from HeightAt, so the ground and the named places on it agree. The
 * places on the bridge and the roof are written as numbers and have to follow the boxes if these
 * are changed.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Navigation;

/// <summary>A small quarter: hilly ground, kerbs, turned houses, an alley, a bridge with a way below it, and stairs up to it.</summary>
internal static class Quarter
{
    public const float Half = 25f;

    public static readonly Vector3 Square = new(0f, HeightAt(0f, -3f), -3f);
    public static readonly Vector3 OnBridge = new(14f, 3f, 0f);
    public static readonly Vector3 BelowBridge = new(14f, HeightAt(14f, 0f), 0f);
    /// <summary>
    /// House boxes reach from -2 to 6, so this lies on top of the house at (-10, 10).
    /// </summary>
    public static readonly Vector3 OnRoof = new(-10f, 6f, 10f);

    /// <summary>Gentle hills that end in a level strip under the bridge.</summary>
    public static float HeightAt(float x, float z) =>
        x > 8f ? 0f : MathF.Sin(x * 0.25f) * MathF.Cos(z * 0.2f) * 0.9f * Maths.SmoothStep(8f, 3f, x);

    public static CollisionData Build()
    {
        var data = new CollisionData();
        for (float x = -Half; x < Half; x += 1f)
        {
            for (float z = -Half; z < Half; z += 1f)
            {
                // Neighbouring cells ask for the same corners and get the same heights, so the
                // ground has no gaps.
                Quad(data, Ground(x, z), Ground(x + 1f, z), Ground(x + 1f, z + 1f), Ground(x, z + 1f));
            }
        }

        House(data, -10f, 10f, 5f, 4f, 20f);
        House(data, -13f, -9f, 4f, 6f, -35f);
        House(data, 1f, 12f, 4f, 3f, 0f);
        // This house begins at z 16.9 and the one before ends at 15, which leaves an alley of 1.9.
        House(data, 1f, 19.9f, 4f, 3f, 0f);
        House(data, -1f, -14f, 3f, 3f, 45f);
        for (int i = 0; i < 12; i++)
        {
            // A row of thin posts, 0.24 wide, whose z goes 4.5, 3.5, 2.5 and round again.
            House(data, -20f + i * 2.3f, 4.5f - i % 3, 0.12f, 0.12f, 0f);
        }

        // A kerb round the square, a bridge, and the stairs that lead up to it from both ends.
        data.Boxes.Add(new CollisionBox(new Vector3(17f, 0.07f, -17f), new Vector3(6f, 0.07f, 5f), 12f, GroundKind.Paving));
        data.Boxes.Add(new CollisionBox(new Vector3(14f, 2.9f, 0f), new Vector3(1.5f, 0.1f, 5f), 0f, GroundKind.Wood));
        for (int end = -1; end <= 1; end += 2)
        {
            for (int step = 0; step < 18; step++)
            {
                // Each step rises by a sixth of a metre, and the 18th reaches 3, the top of the
                // bridge.
                float top = 3f / 18f * (step + 1);
                // Boxes stand on height 0 and are 0.3 deep. The lowest has its middle 10.25 from
                // the centre, and the highest ends at 5, where the bridge does.
                data.Boxes.Add(new CollisionBox(new Vector3(14f, top * 0.5f, end * (5f + (17.5f - step) * 0.3f)), new Vector3(1.5f, top * 0.5f, 0.15f), 0f, GroundKind.Tiles));
            }
        }

        // Four walls, one metre thick, stand on the edges of the ground so that nobody walks off
        // it.
        foreach ((float x, float z, float halfX, float halfZ) in new[] { (-Half, 0f, 0.5f, Half), (Half, 0f, 0.5f, Half), (0f, -Half, Half, 0.5f), (0f, Half, Half, 0.5f) })
        {
            data.Boxes.Add(new CollisionBox(new Vector3(x, 1f, z), new Vector3(halfX, 3f, halfZ), 0f, GroundKind.Asphalt));
        }

        return data;
    }

    private static Vector3 Ground(float x, float z) => new(x, HeightAt(x, z), z);

    /// <summary>
    /// The box goes 2 below zero, deeper than the hills' 0.9, so no gap opens under a house on a
    /// slope.
    /// </summary>
    private static void House(CollisionData data, float x, float z, float halfX, float halfZ, float yaw) =>
        data.Boxes.Add(new CollisionBox(new Vector3(x, 2f, z), new Vector3(halfX, 4f, halfZ), yaw, GroundKind.Asphalt));

    /// <summary>
    /// Both triangles share the diagonal from a to c and turn the same way round, so the corners
    /// have to be given in order round the cell.
    /// </summary>
    private static void Quad(CollisionData data, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        data.Triangles.Add(new CollisionTriangle(a, b, c, GroundKind.Asphalt));
        data.Triangles.Add(new CollisionTriangle(a, c, d, GroundKind.Asphalt));
    }
}
