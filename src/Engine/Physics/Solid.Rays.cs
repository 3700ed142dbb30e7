/*
 * Meets a straight line that starts at the origin with the surface of a solid. Ray picks the
 * routine for the kind and decides whether the distance it found counts. Box and hull are met in
 * their own axes, by the planes of their faces: the last plane entered gives the hit, unless
 * another was left before it. The solid has to be given relative to the line's start, as SeenFrom
 * does, and distances count in lengths of the direction.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

internal partial struct Solid
{
    /// <summary>Where a line from the origin meets the surface; never when it starts there or inside.</summary>
    public readonly bool Ray(Vector3 direction, float length, out float distance, out Vector3 normal)
    {
        bool isMet = Kind switch
        {
            SolidKind.Triangle => RayToTriangle(A, B, C, Face, direction, out distance, out normal),
            SolidKind.Capsule => RayToCapsule(direction, length, out distance, out normal),
            SolidKind.Box => RayToBox(direction, out distance, out normal),
            _ => RayToHull(direction, out distance, out normal),
        };
        // From a start inside, the box and hull routines can still say true with a negative
        // distance; the lower bound here turns that down. After false, distance and normal mean
        // nothing.
        return isMet && distance > Probe.TouchingGap && distance <= length;
    }

    private static bool RayToTriangle(Vector3 a, Vector3 b, Vector3 c, Vector3 face, Vector3 direction, out float distance, out Vector3 normal)
    {
        float approach = Vector3.Dot(face, direction);
        normal = approach > 0f ? -face : face;
        // With a 2 below the origin, the face up and the direction down this is -2 / -1 = 2. Along
        // the plane approach is zero and the quotient useless, so the next line tests approach
        // first.
        distance = Vector3.Dot(face, a) / approach;
        return MathF.Abs(approach) > 1e-7f && distance >= 0f && IsOver(a, b, c, face, direction * distance);
    }

    private readonly bool RayToCapsule(Vector3 direction, float length, out float distance, out Vector3 normal)
    {
        var point = new Probe();
        return point.Sweep(this, direction, length, 0f, 0f, out distance, out _, out normal);
    }

    private readonly bool RayToBox(Vector3 direction, out float distance, out Vector3 normal)
    {
        Quaternion back = Quaternion.Conjugate(Turn);
        Vector3 start = Vector3.Transform(-A, back);
        Vector3 along = Vector3.Transform(direction, back);
        distance = float.NegativeInfinity;
        float leave = float.PositiveInfinity;
        normal = Vector3.Zero;
        for (int axis = 0; axis < 3; axis++)
        {
            if (MathF.Abs(along[axis]) < 1e-9f)
            {
                // A line along these two sides never crosses them, so it misses unless it already
                // runs between them.
                if (MathF.Abs(start[axis]) > B[axis])
                {
                    return false;
                }

                continue;
            }

            float side = along[axis] > 0f ? -1f : 1f;
            // With half size 1, start -3 and direction +1 it enters at (-1 + 3) / 1 = 2 and leaves
            // at (1 + 3) / 1 = 4.
            float enter = (side * B[axis] - start[axis]) / along[axis];
            leave = MathF.Min(leave, (-side * B[axis] - start[axis]) / along[axis]);
            if (enter > distance)
            {
                distance = enter;
                normal = Vector3.Zero;
                normal[axis] = side;
            }
        }

        normal = Vector3.Transform(normal, Turn);
        return distance <= leave;
    }

    private readonly bool RayToHull(Vector3 direction, out float distance, out Vector3 normal)
    {
        Quaternion back = Quaternion.Conjugate(Turn);
        Vector3 start = Vector3.Transform(-A, back);
        Vector3 along = Vector3.Transform(direction, back);
        distance = float.NegativeInfinity;
        float leave = float.PositiveInfinity;
        normal = Vector3.Zero;
        for (int f = 0; f < Hull!.Normals.Length; f++)
        {
            Vector3 face = Hull.Normals[f];
            float height = Vector3.Dot(face, start - Hull.Points[Hull.Faces[f].A]);
            float approach = Vector3.Dot(face, along);
            if (MathF.Abs(approach) < 1e-9f)
            {
                if (height > 0f)
                {
                    return false;
                }

                continue;
            }

            // Normals point outward, so a negative approach goes in and a positive one comes out.
            // Height 3 with approach -1 is entered at 3.
            float at = -height / approach;
            if (approach > 0f)
            {
                leave = MathF.Min(leave, at);
            }
            else if (at > distance)
            {
                distance = at;
                normal = face;
            }
        }

        normal = Vector3.Transform(normal, Turn);
        return distance <= leave;
    }
}
