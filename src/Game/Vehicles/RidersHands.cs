using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Vehicles;

/// <summary>
/// What a good rider makes of keys and stick: he eases into a corner, no tighter than his tyres hold, keeps off walls, settles
/// before he gets there, and lets the motorcycle roll when nobody asks for more.
/// </summary>
public sealed class RidersHands(PhysicsWorld physics, SettingManager settings)
{
    private const int Felt = Layers.Closed | (1 << Layers.Prop), Slim = (1 << Layers.Furniture) | (1 << Layers.Prop);
    private const float Beside = 0.16f;
    private const float FeelerDegrees = 32f, FarthestSeen = 50f, FeelerHeight = 0.75f;

    /// <summary>From these speeds on he looks for walls, goes round things and brakes before corners.</summary>
    private const float FeelsFromSpeed = 4f, PassesFromSpeed = 6f, SettlesFromSpeed = 9f;

    /// <summary>Ground that rises ahead is no wall.</summary>
    private const float SteepestGround = 0.55f;

    /// <summary>Whoever goes round something by himself turns no farther aside than this, and back as soon as so many metres are free there.</summary>
    private const float FarthestAsideDegrees = 32f, ReturnWithinDegrees = 22f, FreeToReturn = 5f;

    private float _free = FarthestSeen;

    /// <summary>From −1, left, to 1.</summary>
    public float Steering { get; private set; }

    public void Rest() => (Steering, _free) = (0f, FarthestSeen);

    /// <summary>Diagonal keys mean both to the full.</summary>
    public static Vector2 Unfold(Vector2 stick) =>
        MathF.Max(MathF.Abs(stick.X), MathF.Abs(stick.Y)) is > 0.01f and var longer ? stick * (stick.Length() / longer) : Vector2.Zero;

    /// <summary>Brings the handlebar one frame further.</summary>
    /// <param name="wanted">Where to, −1 to 1.</param>
    /// <param name="course">In which direction he goes on while he wants neither.</param>
    public void Steer(float wanted, bool hasThrottle, MotorcycleDataSO bike, Transform body, float course, float speed, float time)
    {
        _free = FarthestSeen;
        if (settings.RidingHelp == RidingHelp.Off)
        {
            Steering = wanted;
            return;
        }

        float v = MathF.Abs(speed), rate = bike.turnSpeed * Maths.DegreesToRadians;
        float limit = MathF.Min(1f, MathF.Min(bike.grip / MathF.Max(0.1f, v * rate), MathF.Max(v, 0.35f) / (bike.smallestRadius * rate)));
        limit = !hasThrottle && v > 6f ? MathF.Min(1f, limit * 1.25f) : limit;
        float target = wanted * limit;
        if (speed > FeelsFromSpeed && settings.RidingHelp == RidingHelp.Full)
        {
            float passing = PassBy(bike, body, v), felt = Feel(wanted, limit, bike, body, v);
            target = Math.Clamp(wanted == 0f ? KeepCourse(felt, passing * limit, limit, body, course) : felt + passing * limit, -1f, 1f);

            // Past something on the side to which he steers he may straighten up, and never turns to the other one.
            target = wanted * target < 0f ? 0f : target;
        }

        if (MathF.Abs(target) > MathF.Abs(Steering) && target * Steering >= 0f)
        {
            float reached = MathF.Abs(Steering) / MathF.Max(limit, 0.01f);
            Steering = Maths.MoveToward(Steering, target, limit / bike.ease * (0.35f + 1.3f * reached) * time);
        }
        else
        {
            Steering += (target - Steering) * (1f - MathF.Exp(-time / (0.45f * bike.ease)));
        }
    }

    /// <summary>The speed after this frame.</summary>
    /// <param name="throttle">From −1, the brake, to 1.</param>
    /// <param name="allowed">How fast he may come to whatever is before him.</param>
    public float Drive(float throttle, float speed, MotorcycleDataSO bike, float allowed, float time)
    {
        float top = bike.forwardSpeed, next;
        bool isReversing = speed < -bike.reverseEngageSpeed || (throttle < 0f && speed <= bike.reverseEngageSpeed);
        if (isReversing || settings.RidingHelp == RidingHelp.Off)
        {
            next = MotorcycleManager.CalculateNextSpeed(speed, throttle, time, top, bike.reverseSpeed, bike.acceleration, bike.deceleration, bike.reverseEngageSpeed);
            return isReversing ? next : KeepTo(allowed, next, speed, bike, time);
        }

        float corner = MathF.Sqrt(0.95f * bike.grip * MathF.Max(0f, _free - 2.5f));
        if (throttle < 0f)
        {
            next = Maths.MoveToward(speed, 0f, bike.deceleration * time);
        }
        else if (speed > SettlesFromSpeed && speed > corner)
        {
            // With or without throttle: nobody rolls into a wall.
            next = speed - MathF.Min(bike.deceleration, 0.9f * bike.acceleration + 4f * (speed - corner)) * time;
        }
        else if (throttle == 0f || speed > throttle * top)
        {
            next = Maths.MoveToward(speed, 0f, bike.coast * time);
        }
        else
        {
            next = MathF.Min(throttle * top, speed + bike.acceleration * (1f - 0.55f * MathF.Pow(MathF.Max(0f, speed) / top, 2.5f)) * time);
        }

        return KeepTo(allowed, next, speed, bike, time);
    }

    /// <summary>Whoever stands in the way is never run into, whatever else he leaves to the player.</summary>
    private static float KeepTo(float allowed, float next, float speed, MotorcycleDataSO bike, float time) =>
        next > allowed ? MathF.Max(allowed, speed - bike.deceleration * 1.25f * time) : next;

    private float Feel(float wanted, float limit, MotorcycleDataSO bike, Transform body, float speed)
    {
        float length = MathF.Max(6f, 0.8f * speed), yaw = body.Yaw;
        float right = See(body, yaw + FeelerDegrees, length) / length, left = See(body, yaw - FeelerDegrees, length) / length;
        _free = See(body, yaw + Steering * bike.turnSpeed * 0.25f, FarthestSeen);
        limit *= 1f + 0.5f * Maths.Clamp01((0.75f - _free / speed) / 0.5f);
        float open = right - left;
        if (wanted == 0f)
        {
            return Math.Clamp(0.42f * open, -0.6f, 0.6f) * limit;
        }

        // Into a corner he turns as sharply as he can, though its inner wall is near: only along a wall he keeps away from it.
        float keepsOff = 0.5f * MathF.Min(1f, 1.5f * MathF.Abs(open)) * Maths.SmoothStep(0.6f, 1.4f, _free / speed);
        return Math.Clamp(wanted * limit * (wanted * open < 0f ? 1f - keepsOff : 1f), -1f, 1f);
    }

    /// <summary>Steers past a pole, a trunk or a parked car right ahead, on the side where it lies less in the way.</summary>
    private float PassBy(MotorcycleDataSO bike, Transform body, float speed)
    {
        (float wide, float length) = StandingVehicle.HalfOf(bike);
        float far = MathF.Max(3f, 0.7f * speed - 1f) + length;
        if (speed < PassesFromSpeed || !physics.SweepSphere(body.Position + Vector3.UnitY * FeelerHeight, wide + Beside, body.Forward, far, Slim, out Hit hit))
        {
            return 0f;
        }

        float aside = Vector3.Dot(hit.Point - body.Position, body.Right);
        return -MathF.Sign(aside == 0f ? 1f : aside) * 0.7f * (1f - 0.6f * hit.Distance / far);
    }

    /// <summary>He keeps off walls and goes round things, but no open side draws him into it: he turns back to his course once nothing is there any more.</summary>
    private float KeepCourse(float felt, float passing, float limit, Transform body, float course)
    {
        float back = Maths.DeltaAngle(body.Yaw, course), aside = felt + passing;
        if (MathF.Abs(back) > FarthestAsideDegrees && aside * back < 0f)
        {
            return 0f;
        }

        return passing != 0f || See(body, course, FreeToReturn) < FreeToReturn ? aside : aside + Math.Clamp(back / ReturnWithinDegrees, -0.7f, 0.7f) * limit;
    }

    private float See(Transform body, float yaw, float length)
    {
        Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
        return physics.Ray(body.Position + Vector3.UnitY * FeelerHeight, way, length, Felt, out Hit hit) && hit.Normal.Y < SteepestGround ? hit.Distance : length;
    }
}
