using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// The walls behind somebody's back through which the lens looks, because there is no room for it before them. They go as far
/// as they reach: what is left of a wall beside him would be a slab that fills half the picture.
/// </summary>
public static class OpenWalls
{
    /// <summary>In a corner there are two, and a third in a niche.</summary>
    public const int Most = 3;

    /// <param name="planes">Of each where it faces on the ground, how far out its middle lies, and how far it reaches to both sides of that.</param>
    /// <returns>How many there are.</returns>
    public static int Find(PhysicsWorld physics, Vector3 eye, Vector3 person, Span<Vector4> planes)
    {
        const float Beside = 1.1f, Same = 0.95f, Apart = 0.25f;
        Vector3 way = Maths.Level(eye - person), right = Maths.Normalize(Vector3.Cross(way, Vector3.UnitY));
        int count = 0;
        for (int side = 0; side < 3 && count < planes.Length; side++)
        {
            Vector3 to = way + right * (side == 0 ? 0f : side == 1 ? Beside : -Beside);
            if (!physics.Ray(person, to, to.Length(), Layers.Walls, out Hit wall) || MathF.Abs(wall.Normal.Y) > 0.5f)
            {
                continue;
            }

            Vector3 facing = Maths.Normalize(Maths.Level(wall.Normal));
            float at = Vector3.Dot(wall.Point, facing);
            if (Vector3.Dot(eye, facing) > at || IsKnown(planes[..count], facing, at))
            {
                continue;
            }

            float half = HalfOf(physics, wall.Point, facing);
            planes[count++] = new Vector4(facing.X, facing.Z, at - half, half + Ledges);
        }

        return count;

        static bool IsKnown(ReadOnlySpan<Vector4> planes, Vector3 facing, float at)
        {
            foreach (Vector4 plane in planes)
            {
                if (plane.X * facing.X + plane.Y * facing.Z > Same && MathF.Abs(plane.Z - at) < plane.W + Apart)
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>Whether something hangs on one of them, or is painted on it: it goes with its wall, wherever in the picture it is.</summary>
    /// <param name="planes">As <see cref="Find"/> gave them; those that are empty hold nothing.</param>
    public static bool Hold(ReadOnlySpan<Vector4> planes, Vector3 thing)
    {
        foreach (Vector4 plane in planes)
        {
            if (MathF.Abs(plane.X * thing.X + plane.Y * thing.Z - plane.Z) < plane.W)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>What stands out of a wall, and hangs in the air without it.</summary>
    private const float Ledges = 0.2f;

    /// <summary>Half of what a garden's wall is thick. Of a house only the side itself goes.</summary>
    private static float HalfOf(PhysicsWorld physics, Vector3 point, Vector3 facing)
    {
        const float Thickest = 0.7f;
        return physics.Ray(point - facing * Thickest, facing, Thickest, Layers.Walls, out Hit back) && Vector3.Dot(back.Normal, facing) < -0.9f ? (Thickest - back.Distance) / 2f : 0f;
    }
}
