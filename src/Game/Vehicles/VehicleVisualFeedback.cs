/*
 * Poses the drawn vehicle as a child of the body that really moves, and adds marks, dust, lamps,
 * streaks and knocks to it. Initialize has to come first: it measures where the wheels are and
 * makes the trails, and until then UpdateVisuals returns at once. Each update eases lean, dive,
 * slope and height from the values kept since the last one, writes them as one local pose, then
 * passes on to the effects. Ground and walls are felt from the parent, which carries none of this
 * tilt, so the pose never disturbs its own measurements.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Vehicles;

/// <summary>
/// Makes a ride look as heavy as it is: the vehicle leans into corners, dives and lifts, lies on slopes, leaves marks and dust,
/// lights its lamp while it brakes, and shows where it knocked against something.
/// </summary>
public sealed class VehicleVisualFeedback : Component
{
    private const string ImpactEffectName = "VehicleImpact", Dust = "RollDust", Streaks = "SpeedStreaks";

    /// <summary>From this share of full speed on the air is seen.</summary>
    private const float StreaksFrom = 0.85f;

    /// <summary>Degrees for each metre a second, every second; it lifts further than it dives.</summary>
    private const float Dive = -0.35f, LiftOfDive = 1.25f, DiveSeconds = 0.12f;

    /// <summary>
    /// The first two are time constants: after that many seconds about 63 per cent of the gap is
    /// closed, whatever the frame rate.
    /// </summary>
    private const float SlopeSeconds = 0.09f, HeightSeconds = 0.07f, SecondsBetweenDust = 0.09f;

    /// <summary>What the wheels climb without a leap, and how steep it may stand.</summary>
    private const float LargestStep = 0.7f, SteepestDegrees = 32f;

    /// <summary>Where the rider's head is, and how much room it needs beside a wall.</summary>
    private const float HeadHeight = 1.55f, HeadRoom = 0.32f;
    private const int Marks = 4;

    private static readonly (string Name, Vector3 Place)[] s_lights =
        [("HeadlightNear", new Vector3(0f, 0f, 3.8f)), ("HeadlightFar", new Vector3(0f, 0f, 8.2f)), ("Headlamp", new Vector3(0f, 0.95f, 0.72f)), ("TailLamp", new Vector3(0f, 0.72f, -0.98f))];

    public List<Renderer> brakeLampRenderers = [];
    public Color brakeLampEmission = new(1f, 0.05f, 0.02f);

    /// <summary>
    /// Used in turn, so that older marks can fade while a new skid draws its own.
    /// </summary>
    private readonly Trail[] _marks = new Trail[Marks];
    private MotorcycleRig? _rig;
    private VehicleVisualTuning _tuning;
    /// <summary>
    /// _rear and _front are the wheels' places along the vehicle's length, measured once; _height
    /// is the model's offset from its parent, not a height in the world.
    /// </summary>
    private float _smoothedLean, _smoothedDive, _slope, _height, _lastGround, _bobTime, _impactTimer, _dustTimer, _rear, _front;
    private bool _impactLatched, _isMarking, _isBraking;
    private int _mark;
    private Effect? _lastDust, _streaks;

    /// <summary>Degrees to the left.</summary>
    public float Lean => _smoothedLean;

    /// <summary>
    /// Both wheel pivots must be set in the rig, for their places are read here without a check.
    /// </summary>
    public void Initialize(MotorcycleRig rig, VehicleVisualTuning tuning)
    {
        (_rig, _tuning) = (rig, tuning);
        (_front, _rear) = (Transform.PointToLocal(rig.frontWheelPivot!.Position).Z, Transform.PointToLocal(rig.rearWheelPivot!.Position).Z);
        // Without this the first update would take the whole height of the place for a step.
        _lastGround = Transform.Position.Y;
        LightUp();
        _streaks = Host.Effects.PlayOn(Streaks, Transform);
        _streaks?.Rate = 0f;
        for (int i = 0; i < Marks; i++)
        {
            Trail mark = _marks[i] = World.Create("Mark", Transform.Parent).Add<Trail>();
            (mark.Lifetime, mark.StartWidth, mark.EndWidth, mark.IsEmitting) = (tuning.skidTime, tuning.skidWidth, tuning.skidWidth * 0.7f, false);
            (mark.LiesFlat, mark.LeastStep, mark.Color) = (true, 0.4f, new Color(0.10f, 0.10f, 0.13f, 0.55f));
        }
    }

    /// <summary>Its lamps burn as long as somebody rides it; by day nobody sees that.</summary>
    internal void LightUp()
    {
        foreach ((string name, Vector3 place) in s_lights)
        {
            Host.Effects.PlayOn(name, Transform, place);
        }
    }

    /// <param name="speed">The share of full speed.</param>
    /// <param name="acceleration">Metres a second, every second.</param>
    public void UpdateVisuals(float speed, float acceleration, float steering, bool isBraking, bool isGrounded, float impactStrength, Vector3? impactPoint, float time)
    {
        if (_rig == null || time <= 0f)
        {
            return;
        }

        speed = Maths.Clamp01(speed);
        Transform body = Transform.Parent!;
        // Steering to the right is positive and lean to the left is positive, hence the minus.
        // Standing still gives no lean, however far the handlebar is turned.
        float lean = LeanRoom(body, -Math.Clamp(steering, -1f, 1f) * speed * _tuning.maximumLeanDegrees);
        // A steady pace: from upright to the fullest lean takes 2 / responseSpeed seconds.
        _smoothedLean = Maths.MoveToward(_smoothedLean, lean, _tuning.maximumLeanDegrees * _tuning.responseSpeed * 0.5f * time);
        float mostDive = _tuning.maximumPitchDegrees;
        // Braking at 10 m/s² aims at 3.5 degrees nose down, and the same acceleration at 3.5
        // degrees nose up, if the tuning allows as much.
        _smoothedDive = Maths.Lerp(_smoothedDive, Math.Clamp(acceleration * Dive, -LiftOfDive * mostDive, mostDive), 1f - MathF.Exp(-time / DiveSeconds));
        // Sets _slope and _height, which the pose below reads, so it must run before it.
        LieOnGround(body, isGrounded, time);
        _bobTime += MathF.Max(speed, 0.15f) * time * _tuning.bobFrequency;
        float bob = isGrounded ? speed * _tuning.bobAmplitude * MathF.Sin(_bobTime) : 0f;

        // Braking it stands on its front wheel, else on the rear one.
        float stays = _smoothedDive > 0f ? _front : _rear, up = stays * MathF.Sin(_smoothedDive * Maths.DegreesToRadians);
        // The turn about the upright axis stays zero, because the heading belongs to the parent.
        Transform.LocalRotation = Maths.Turn(0f, _slope + _smoothedDive, _smoothedLean);
        Transform.LocalPosition = new Vector3(0f, _height + bob + up, 0f);

        bool isSkidding = isGrounded && speed >= _tuning.skidSpeedThreshold && (isBraking || MathF.Abs(steering) >= _tuning.steeringSkidThreshold);
        LeaveMarks(body, isSkidding, isSkidding || (isGrounded && speed >= _tuning.dustSpeedThreshold && speed > 0.05f && _tuning.dustSpeedThreshold < 1f), time);
        ShowLamps(isBraking);
        // Nothing up to 0.85 of full speed, then a jump to 0.4, and the full rate from 0.94 on:
        // 0.09 / 0.15 + 0.4 = 1.
        _streaks?.Rate = Maths.Clamp01((speed - StreaksFrom) / (1f - StreaksFrom) + (speed > StreaksFrom ? 0.4f : 0f));
        _streaks?.Direction = body.Forward;
        ShowImpact(impactStrength, impactPoint, acceleration, time);
    }

    /// <summary>A head leans into no wall.</summary>
    private float LeanRoom(Transform body, float lean)
    {
        // The wall is sought only as far as the head would get: 30 degrees of lean bring it 0.775
        // m aside, and with its room that makes 1.095 m.
        float side = lean > 0f ? -1f : 1f, reach = HeadHeight * MathF.Sin(MathF.Abs(lean) * Maths.DegreesToRadians) + HeadRoom;
        if (MathF.Abs(lean) < 2f || !Host.Physics.Ray(body.Position + Vector3.UnitY * HeadHeight, body.Right * side, reach, Layers.Closed, out Hit wall))
        {
            return lean;
        }

        // The same sum backwards: a wall 1.095 m away allows 30 degrees, one at 0.32 m or nearer
        // none.
        return -side * MathF.Asin(Maths.Clamp01((wall.Distance - HeadRoom) / HeadHeight)) * Maths.RadiansToDegrees;
    }

    /// <summary>Both wheels stand on what is under them, and a kerb is climbed in a moment, not at once.</summary>
    private void LieOnGround(Transform body, bool isGrounded, float time)
    {
        float ground = body.Position.Y;
        // When the parent jumps up a kerb of 0.1 m, the model is set 0.1 m lower and so stays
        // where it was drawn; the easing below then lifts it. Larger jumps, and those in the air,
        // are followed at once.
        _height = MathF.Abs(ground - _lastGround) > LargestStep || !isGrounded ? _height : _height - (ground - _lastGround);
        _lastGround = ground;
        float front = GroundUnder(body, _front), rear = GroundUnder(body, _rear), slope = 0f, lift = 0f;
        if (isGrounded && !float.IsNaN(front) && !float.IsNaN(rear))
        {
            // Ground that rises ahead gives a negative angle, nose up: 0.1 m over a wheelbase of
            // 1.4 m is about −4 degrees.
            slope = Math.Clamp(-MathF.Atan2(front - rear, _front - _rear) * Maths.RadiansToDegrees, -SteepestDegrees, SteepestDegrees);
            lift = (front + rear) * 0.5f - ground;
        }

        _slope = Maths.Lerp(_slope, slope, 1f - MathF.Exp(-time / SlopeSeconds));
        _height = Maths.Lerp(_height, Math.Clamp(lift, -LargestStep, LargestStep), 1f - MathF.Exp(-time / HeightSeconds));
    }

    /// <summary>
    /// The ray starts one step above the body, to find a kerb higher than it. NaN means no ground,
    /// and callers must test for it with IsNaN, since no comparison with NaN finds it.
    /// </summary>
    private float GroundUnder(Transform body, float ahead)
    {
        Vector3 from = body.Position + body.Forward * ahead + Vector3.UnitY * LargestStep;
        return Host.Physics.Ray(from, -Vector3.UnitY, 2f * LargestStep + _tuning.groundRayDistance, _tuning.groundMask, out Hit hit) ? hit.Point.Y : float.NaN;
    }

    private void LeaveMarks(Transform body, bool isSkidding, bool isDusty, float time)
    {
        const float Lift = 0.02f;
        float height = GroundUnder(body, _rear);
        Vector3 wheel = body.Position + body.Forward * _rear;
        wheel.Y = float.IsNaN(height) ? wheel.Y : height + Lift;
        if (isSkidding && !_isMarking)
        {
            // Only the first frame of a skid moves on to the next trail, and the oldest mark is
            // wiped before its trail is used again.
            _mark = (_mark + 1) % Marks;
            _marks[_mark].Clear();
        }

        _isMarking = isSkidding;
        for (int i = 0; i < Marks; i++)
        {
            // Idle trails travel along too, so that a new mark begins at the wheel and not where
            // the last one ended.
            _marks[i].Transform.Position = wheel;
            _marks[i].IsEmitting = isSkidding && i == _mark;
        }

        // It runs down without dust as well, so the first puff after a pause comes at once.
        _dustTimer -= time;
        if (isDusty && _dustTimer <= 0f)
        {
            _dustTimer = SecondsBetweenDust;
            _lastDust = Host.Effects.Play(Dust, wheel, -body.Forward, _lastDust);
            _lastDust?.Rate = 0.3f;
        }
    }

    internal void ShowLamps(bool isBraking)
    {
        // Lamps are coloured only when braking begins or ends.
        if (isBraking == _isBraking || !_tuning.lightsEnabled)
        {
            return;
        }

        _isBraking = isBraking;
        foreach (Renderer lamp in brakeLampRenderers)
        {
            (lamp.Override ??= new MaterialValues()).SetColor(Material.Emission, isBraking ? brakeLampEmission : Color.Black);
        }
    }

    /// <summary>
    /// One knock, one effect: while the timer runs strength is not looked at, and afterwards it
    /// must first fall below the threshold before another can show.
    /// </summary>
    private void ShowImpact(float strength, Vector3? point, float acceleration, float time)
    {
        if (_impactTimer > 0f)
        {
            _impactTimer -= time;
        }
        else if (strength < _tuning.impactThreshold)
        {
            _impactLatched = false;
        }
        else if (!_impactLatched)
        {
            (_impactLatched, _impactTimer) = (true, _tuning.impactPulseDuration);
            // Speeding up, the knock is put 0.3 m behind the rear wheel, otherwise 0.3 m before
            // the front one. A known point keeps its place but takes this height.
            Vector3 end = Transform.PointToWorld(new Vector3(0f, 0.45f, acceleration > 0f ? _rear - 0.3f : _front + 0.3f));
            Host.Effects.Play(ImpactEffectName, point is { } at ? at with { Y = end.Y } : end, Transform.Forward);
            Host.Devices.Tremble(strength > 0.75f ? Rumble.Medium : Rumble.Light);
        }
    }
}
