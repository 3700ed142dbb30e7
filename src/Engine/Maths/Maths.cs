using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.Engine;

/// <summary>
/// The one maths collection of the game. Space is left-handed: +X right, +Y up, +Z forward; metres and degrees;
/// yaw grows clockwise seen from above, positive pitch looks down, positive roll raises the right side.
/// </summary>
public static class Maths
{
    public const float DegreesToRadians = MathF.PI / 180f;
    public const float RadiansToDegrees = 180f / MathF.PI;

    /// <summary>Lengths up to this count as zero when a direction is asked for.</summary>
    public const float SmallestLength = 1e-5f;

    /// <summary>The direction of <paramref name="v"/>, or zero where it has none.</summary>
    public static Vector3 Normalize(Vector3 v)
    {
        float length = v.Length();
        return length > SmallestLength ? v / length : Vector3.Zero;
    }

    public static Vector2 Normalize(Vector2 v)
    {
        float length = v.Length();
        return length > SmallestLength ? v / length : Vector2.Zero;
    }

    public static float Clamp01(float t) => t > 0f ? (t < 1f ? t : 1f) : 0f;

    public static float Lerp(float a, float b, float t) => a + (b - a) * Clamp01(t);

    public static Vector2 Lerp(Vector2 a, Vector2 b, float t) => a + (b - a) * Clamp01(t);

    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => a + (b - a) * Clamp01(t);

    public static Quaternion Slerp(Quaternion a, Quaternion b, float t) => Quaternion.Slerp(a, b, Clamp01(t));

    /// <summary>Where <paramref name="value"/> lies between two ends, 0 to 1; 0 where the ends are equal.</summary>
    public static float InverseLerp(float a, float b, float value) => a == b ? 0f : Clamp01((value - a) / (b - a));

    /// <summary>The smooth step from 0 at <paramref name="from"/> to 1 at <paramref name="to"/>.</summary>
    public static float SmoothStep(float from, float to, float value)
    {
        float t = InverseLerp(from, to, value);
        return t * t * (3f - 2f * t);
    }

    public static float MoveToward(float current, float target, float step) =>
        MathF.Abs(target - current) <= step ? target : current + MathF.Sign(target - current) * step;

    public static Vector3 MoveToward(Vector3 current, Vector3 target, float step)
    {
        Vector3 gap = target - current;
        float length = gap.Length();
        return length <= step || length <= SmallestLength ? target : current + gap / length * step;
    }

    /// <summary>The shortest turn from one angle to another, -180 to 180.</summary>
    public static float DeltaAngle(float from, float to)
    {
        float delta = (to - from) % 360f;
        return delta > 180f ? delta - 360f : delta < -180f ? delta + 360f : delta;
    }

    public static float LerpAngle(float from, float to, float t) => from + DeltaAngle(from, to) * Clamp01(t);

    public static float MoveTowardAngle(float current, float target, float step)
    {
        float delta = DeltaAngle(current, target);
        return MathF.Abs(delta) <= step ? target : current + MathF.Sign(delta) * step;
    }

    /// <summary>A critically damped spring. At a frame time of 0 nothing changes.</summary>
    public static float SmoothDamp(float current, float target, ref float velocity, float smoothTime, float frameTime, float maxSpeed = float.PositiveInfinity)
    {
        if (frameTime <= 0f)
        {
            return current;
        }

        smoothTime = MathF.Max(0.0001f, smoothTime);
        float omega = 2f / smoothTime;
        float x = omega * frameTime;
        float decay = 1f / (1f + x + 0.48f * x * x + 0.235f * x * x * x);
        float reach = maxSpeed * smoothTime;
        float change = Math.Clamp(current - target, -reach, reach);
        float goal = current - change;
        float pull = (velocity + omega * change) * frameTime;
        velocity = (velocity - omega * pull) * decay;
        float result = goal + (change + pull) * decay;
        if (target - current > 0f == result > target)
        {
            result = target;
            velocity = 0f;
        }

        return result;
    }

    public static float SmoothDampAngle(float current, float target, ref float velocity, float smoothTime, float frameTime, float maxSpeed = float.PositiveInfinity) =>
        SmoothDamp(current, current + DeltaAngle(current, target), ref velocity, smoothTime, frameTime, maxSpeed);

    public static Vector3 SmoothDamp(Vector3 current, Vector3 target, ref Vector3 velocity, float smoothTime, float frameTime, float maxSpeed = float.PositiveInfinity)
    {
        if (frameTime <= 0f)
        {
            return current;
        }

        smoothTime = MathF.Max(0.0001f, smoothTime);
        float omega = 2f / smoothTime;
        float x = omega * frameTime;
        float decay = 1f / (1f + x + 0.48f * x * x + 0.235f * x * x * x);
        Vector3 change = current - target;
        float reach = maxSpeed * smoothTime;
        if (change.LengthSquared() > reach * reach)
        {
            change = Normalize(change) * reach;
        }

        Vector3 goal = current - change;
        Vector3 pull = (velocity + omega * change) * frameTime;
        velocity = (velocity - omega * pull) * decay;
        Vector3 result = goal + (change + pull) * decay;
        if (Vector3.Dot(target - current, result - target) > 0f)
        {
            result = target;
            velocity = Vector3.Zero;
        }

        return result;
    }

    /// <summary>Rounds halves to the even neighbour, as all scores and wages of the game do.</summary>
    public static int Round(float value) => (int)MathF.Round(value, MidpointRounding.ToEven);

    /// <summary>The yaw of a direction in degrees, clockwise from +Z.</summary>
    public static float Yaw(Vector3 direction) => MathF.Atan2(direction.X, direction.Z) * RadiansToDegrees;

    /// <summary>The pitch of a direction in degrees, positive looking down.</summary>
    public static float Pitch(Vector3 direction) =>
        MathF.Atan2(-direction.Y, MathF.Sqrt(direction.X * direction.X + direction.Z * direction.Z)) * RadiansToDegrees;

    /// <summary>A rotation that applies roll, then pitch, then yaw, all in degrees.</summary>
    public static Quaternion Turn(float yaw, float pitch = 0f, float roll = 0f)
    {
        // The runtime's own method is so large that its first call holds up a frame.
        (float sinY, float cosY) = MathF.SinCos(yaw * DegreesToRadians * 0.5f);
        (float sinX, float cosX) = MathF.SinCos(pitch * DegreesToRadians * 0.5f);
        (float sinZ, float cosZ) = MathF.SinCos(roll * DegreesToRadians * 0.5f);
        return new Quaternion(
            cosY * sinX * cosZ + sinY * cosX * sinZ,
            sinY * cosX * cosZ - cosY * sinX * sinZ,
            cosY * cosX * sinZ - sinY * sinX * cosZ,
            cosY * cosX * cosZ + sinY * sinX * sinZ);
    }

    /// <summary>Pitch, yaw and roll in degrees (X, Y, Z) of a rotation.</summary>
    public static Vector3 Angles(Quaternion q)
    {
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, q);
        float yaw = Yaw(forward);
        float pitch = Pitch(forward);
        if (MathF.Abs(forward.Y) > 0.99999f)
        {
            Vector3 up = Vector3.Transform(Vector3.UnitY, q);
            yaw = Yaw(forward.Y > 0f ? -up : up);
        }

        Vector3 right = Vector3.Transform(Vector3.UnitX, Quaternion.Concatenate(q, Quaternion.Inverse(Turn(yaw, pitch))));
        return new Vector3(pitch, yaw, MathF.Atan2(right.Y, right.X) * RadiansToDegrees);
    }

    /// <summary>The rotation that looks along <paramref name="forward"/>; identity where it has no length.</summary>
    public static Quaternion Look(Vector3 forward) => Look(forward, Vector3.UnitY);

    public static Quaternion Look(Vector3 forward, Vector3 up)
    {
        Vector3 z = Normalize(forward);
        if (z == Vector3.Zero)
        {
            return Quaternion.Identity;
        }

        Vector3 x = Normalize(Vector3.Cross(up, z));
        if (x == Vector3.Zero)
        {
            x = Normalize(Vector3.Cross(MathF.Abs(z.Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY, z));
        }

        Vector3 y = Vector3.Cross(z, x);
        return Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(new Matrix4x4(
            x.X, x.Y, x.Z, 0f, y.X, y.Y, y.Z, 0f, z.X, z.Y, z.Z, 0f, 0f, 0f, 0f, 1f)));
    }

    /// <summary>The shortest rotation that carries one direction onto another.</summary>
    public static Quaternion FromTo(Vector3 from, Vector3 to)
    {
        Vector3 a = Normalize(from);
        Vector3 b = Normalize(to);
        float dot = Vector3.Dot(a, b);
        if (a == Vector3.Zero || b == Vector3.Zero || dot > 0.999999f)
        {
            return Quaternion.Identity;
        }

        if (dot < -0.999999f)
        {
            Vector3 axis = Normalize(Vector3.Cross(MathF.Abs(a.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY, a));
            return Quaternion.CreateFromAxisAngle(axis, MathF.PI);
        }

        Vector3 cross = Vector3.Cross(a, b);
        return Quaternion.Normalize(new Quaternion(cross, 1f + dot));
    }

    /// <summary>The angle between two directions in degrees; 0 where one has no length.</summary>
    public static float Angle(Vector3 a, Vector3 b)
    {
        float lengths = MathF.Sqrt(a.LengthSquared() * b.LengthSquared());
        return lengths < 1e-15f ? 0f : MathF.Acos(Math.Clamp(Vector3.Dot(a, b) / lengths, -1f, 1f)) * RadiansToDegrees;
    }

    /// <summary>The same vector without its height.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3 Level(Vector3 v) => new(v.X, 0f, v.Z);

    public static bool IsFinite(Vector3 v) => float.IsFinite(v.X) && float.IsFinite(v.Y) && float.IsFinite(v.Z);
}
