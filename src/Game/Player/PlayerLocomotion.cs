/*
 * Eases speed and facing toward what the stick asks for, seen from the camera, and moves the body
 * by the result. On the ground CalculateMovement comes first: it sets the speed that ApplyMovement
 * uses and the changes in speed and yaw from which UpdateLean makes the lean. In the air
 * BeginAirMovement takes over the ground speed and facing once, and ApplyAirMovement goes on from
 * them. After a reset or a return of control, one CalculateMovement stands still before the stick
 * counts again.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>Turns what the stick asks for into speed, direction and lean, and moves the body.</summary>
public sealed class PlayerLocomotion(PlayerMovementConfig config, CharacterBody body, PlayerGlide glide, Func<float> cameraYaw, GameClock time, float initialYaw)
{
    /// <summary>
    /// Compared with the squared length, so a stick counts from about 0.00001 on.
    /// </summary>
    private const float NoInput = 1e-10f;

    private float _rotationVelocity;
    private bool _forceStop;
    private bool _justReenabled;
    private float _stateChangeRecoveryTimer;
    private float _previousYaw = initialYaw;
    private float _turnDeltaDegrees;
    private float _previousSpeed;
    private float _speedDelta;
    private bool _isTurnBraking;
    private float _airSpeed;
    private Vector3 _airWay;

    public float Speed { get; private set; }

    /// <summary>The smoothed speed that the clips are mixed by, without any buff.</summary>
    public float AnimationBlend { get; private set; }

    /// <summary>Where <see cref="AnimationBlend"/> is on its way to.</summary>
    public float AnimationGoal { get; private set; }

    public float SpeedMultiplier { get; set; } = 1f;

    public float TargetRotation { get; private set; } = initialYaw;

    public float SideLeanAngle { get; private set; }

    public float ForwardLeanAngle { get; private set; }

    public bool IsInRecovery => _stateChangeRecoveryTimer > 0f;

    private float SpeedRatio => config.SprintSpeed <= 0.01f ? 0f : Speed / config.SprintSpeed;

    public static bool HasInput(Vector2 move) => move.LengthSquared() >= NoInput;

    /// <summary>Brings speed and facing one frame further and returns the way to go: always where the body faces.</summary>
    public Vector3 CalculateMovement(Vector2 moveInput, bool analogMovement, bool rotationEnabled, Transform player)
    {
        float yaw = player.Yaw;
        // One standing frame. After a reset the blend drops to 0; after a return of control it
        // stays and eases out from the next frame on. Taking the yaw over here keeps a turn made
        // meanwhile from counting as his own.
        if (_forceStop || _justReenabled)
        {
            AnimationBlend = _forceStop ? 0f : AnimationBlend;
            AnimationGoal = 0f;
            _turnDeltaDegrees = _forceStop ? 0f : _turnDeltaDegrees;
            _forceStop = _justReenabled = false;
            Speed = 0f;
            _previousYaw = yaw;
            return Vector3.Zero;
        }

        bool hasInput = HasInput(moveInput);
        float target = hasInput ? config.SprintSpeed * SpeedMultiplier : 0f;
        float ratio = SpeedRatio;
        target *= TurnBrake(hasInput, hasInput ? MathF.Abs(Maths.DeltaAngle(yaw, InputYaw(moveInput))) : 0f, ratio);

        float magnitude = analogMovement ? moveInput.Length() : 1f;
        // What lies beyond the dead zone is stretched to 0 to 1 and then bent: with a dead zone of
        // 0.2 and an exponent of 2, a stick at 0.6 gives (0.4 / 0.8)² = 0.25 of the target.
        float response = magnitude <= config.MoveDeadzone ? 0f : MathF.Pow((magnitude - config.MoveDeadzone) / (1f - config.MoveDeadzone), config.MoveResponseExponent);
        float desired = response * target;
        float rate = _isTurnBraking && desired < Speed ? config.TurnBrakeRate : desired >= Speed ? config.SpeedChangeRate : config.DecelerationRate;
        // The measured speed, not the one asked for last: whoever was stopped by something builds
        // up again from what is left.
        float current = Maths.Level(body.Velocity).Length();
        Speed = _isTurnBraking || MathF.Abs(current - target) > 0.1f
            ? MathF.Round(Maths.Lerp(current, desired, Share(rate)) * 1000f, MidpointRounding.ToEven) / 1000f
            : desired;
        _speedDelta = Speed - _previousSpeed;
        _previousSpeed = Speed;

        // Whoever stands against a wall doesn't run on the spot.
        AnimationGoal = hasInput && glide.IsStopped ? 0f : desired / SpeedMultiplier;
        // The blend sinks at the rate chosen for the body, so a turn brake slows the clips as
        // well. Easing alone would never quite reach 0, hence the cut below 0.01.
        AnimationBlend = Maths.Lerp(AnimationBlend, AnimationGoal, Share(AnimationGoal >= AnimationBlend ? config.SpeedChangeRate : rate));
        AnimationBlend = AnimationBlend < 0.01f ? 0f : AnimationBlend;

        if (rotationEnabled)
        {
            Turn(moveInput, hasInput, ratio, player);
        }

        // Comes after Turn, so the way follows this frame's facing. Lead gets the desired speed
        // because it judges by the gap to the real one whether something holds him; IsStopped,
        // read above, is therefore from the frame before.
        return hasInput ? glide.Lead(player.Forward, desired) : player.Forward;
    }

    public void ApplyMovement(Vector3 direction, float verticalVelocity) =>
        body.Move((Maths.Normalize(direction) * Speed + Vector3.UnitY * verticalVelocity) * time.FrameTime);

    public void ApplyGravityOnly(float verticalVelocity) => body.Move(Vector3.UnitY * (verticalVelocity * time.FrameTime));

    public void UpdateLean()
    {
        float side = 0f;
        float forward = 0f;
        float ratio = SpeedRatio;
        if (ratio > config.LeanSpeedThreshold)
        {
            // Lean grows in from the threshold: with 0.4, a speed ratio of 0.7 gives a share of
            // 0.5.
            float share = config.LeanSpeedThreshold == 1f ? 0f : Maths.Clamp01((ratio - config.LeanSpeedThreshold) / (1f - config.LeanSpeedThreshold));
            float turnRate = time.FrameTime <= 1e-4f ? 0f : _turnDeltaDegrees / time.FrameTime;
            // 200 degrees a second is the full lean. At 100, with a share of 0.5 and a maximum of
            // 10 degrees, he leans 2.5.
            side = Math.Clamp(turnRate / 200f, -1f, 1f) * share * config.MaxSideLeanAngle;

            // A start from standing is the strongest push, and the least one that shows is a tenth of it.
            float push = time.FrameTime <= 1e-4f || config.SprintSpeed <= 0.01f ? 0f : _speedDelta / time.FrameTime / (config.SprintSpeed * config.SpeedChangeRate) * 2f;
            // On a full-stick start without a buff, push is about twice the part of sprint speed
            // still missing: at three quarters of the speed it is 0.5. Slowing down makes it
            // negative and leans him back.
            forward = MathF.Abs(push) < 0.1f ? 0f : Math.Clamp(push, -1f, 1f) * share * (push > 0f ? config.MaxForwardLeanAngle : config.MaxBackLeanAngle);
        }

        SideLeanAngle = Lean(SideLeanAngle, side);
        ForwardLeanAngle = Lean(ForwardLeanAngle, forward);
    }

    public void DecayLean()
    {
        SideLeanAngle = Lean(SideLeanAngle, 0f);
        ForwardLeanAngle = Lean(ForwardLeanAngle, 0f);
        // Cleared so that a later UpdateLean doesn't lean him by an old turn or push.
        _turnDeltaDegrees = 0f;
        _speedDelta = 0f;
    }

    /// <summary>
    /// Has to run before the first ApplyAirMovement of a flight, which otherwise goes on with the
    /// speed and way of the last one.
    /// </summary>
    public void BeginAirMovement(Transform player)
    {
        _airSpeed = Speed;
        _airWay = player.Forward;
    }

    /// <summary>Without input the body flies on and loses its way slowly: nobody stops dead in the air.</summary>
    public void ApplyAirMovement(Vector2 moveInput, bool rotationEnabled, Transform player, float verticalVelocity)
    {
        bool hasInput = HasInput(moveInput);
        // Here SpeedChangeRate is a steady change in speed per second, not an easing rate as on
        // the ground: at 10, a speed of 5 is gone after half a second.
        _airSpeed = Maths.MoveToward(_airSpeed, hasInput ? config.MoveSpeed : 0f, config.SpeedChangeRate * time.FrameTime);
        if (hasInput)
        {
            TargetRotation = InputYaw(moveInput);
            // The flight takes the new way at once, while the body only turns after it; when the
            // stick is let go, this way remains.
            _airWay = Vector3.Transform(Vector3.UnitZ, Maths.Turn(TargetRotation));
        }
        else
        {
            _rotationVelocity = 0f;
        }

        if (hasInput && rotationEnabled)
        {
            player.Yaw = Maths.SmoothDampAngle(player.Yaw, TargetRotation, ref _rotationVelocity, config.RotationSmoothTime, time.FrameTime);
        }

        body.Move((_airWay * _airSpeed + Vector3.UnitY * verticalVelocity) * time.FrameTime);
    }

    /// <summary>
    /// Nothing else counts the recovery down, so it lasts until this has been called for long
    /// enough.
    /// </summary>
    public void UpdateRecoveryTimer()
    {
        if (_stateChangeRecoveryTimer > 0f)
        {
            _stateChangeRecoveryTimer -= time.FrameTime;
        }
    }

    public void SetStateChangeRecovery() => _stateChangeRecoveryTimer = config.StateChangeRecoveryTime;

    public void MarkJustReenabled() => _justReenabled = true;

    public void Reset()
    {
        StopImmediate();
        TargetRotation = 0f;
        _rotationVelocity = 0f;
        // StopImmediate has set the previous yaw to 0; the standing frame that this forces puts
        // the real one back.
        _forceStop = true;
    }

    /// <summary>
    /// For a yaw that was set from outside: the jump is not measured as a turn, and no old swing
    /// carries on.
    /// </summary>
    public void ResetRotation(float yaw)
    {
        _rotationVelocity = 0f;
        TargetRotation = yaw;
        _previousYaw = yaw;
    }

    /// <summary>
    /// Leaves the previous yaw at 0, so ResetRotation or a standing frame has to follow before the
    /// next turn is measured.
    /// </summary>
    public void StopImmediate()
    {
        Speed = 0f;
        AnimationBlend = AnimationGoal = 0f;
        _previousYaw = _turnDeltaDegrees = SideLeanAngle = ForwardLeanAngle = _previousSpeed = _speedDelta = 0f;
        _isTurnBraking = false;
    }

    /// <summary>
    /// Forward on the stick is 0 degrees and right is 90: with the camera at 30, right leads to
    /// 120.
    /// </summary>
    private float InputYaw(Vector2 input) => cameraYaw() + MathF.Atan2(input.X, input.Y) * Maths.RadiansToDegrees;

    /// <summary>The share of full speed that a sharp turn leaves.</summary>
    private float TurnBrake(bool hasInput, float angle, float ratio)
    {
        float threshold = config.TurnDecelAngleThreshold;
        // Begins and ends at different angles so that it doesn't flicker: with a threshold of 90
        // it starts above 90 and holds until below 45. Speed matters only for the start.
        if (!_isTurnBraking)
        {
            _isTurnBraking = hasInput && ratio > config.TurnDecelSpeedThreshold && angle > threshold;
        }
        else if (!hasInput || angle < threshold * 0.5f)
        {
            _isTurnBraking = false;
        }

        // With a threshold of 90 and a least ratio of 0.4, a turn of 135 degrees leaves 1 - 0.6 *
        // 0.5 = 0.7.
        return _isTurnBraking
            ? 1f + (config.TurnDecelMinSpeedRatio - 1f) * (threshold == 180f ? 0f : Maths.Clamp01((angle - threshold) / (180f - threshold)))
            : 1f;
    }

    private void Turn(Vector2 moveInput, bool hasInput, float ratio, Transform player)
    {
        if (hasInput)
        {
            float smooth = Maths.Lerp(config.WalkRotationSmoothTime, config.RunRotationSmoothTime, ratio);
            TargetRotation = InputYaw(moveInput);
            player.Yaw = Maths.SmoothDampAngle(player.Yaw, TargetRotation, ref _rotationVelocity, smooth, time.FrameTime);
        }
        else
        {
            _rotationVelocity = 0f;
        }

        float yaw = player.Yaw;
        _turnDeltaDegrees = hasInput ? Maths.DeltaAngle(_previousYaw, yaw) : 0f;
        _previousYaw = yaw;
    }

    /// <summary>How much of a gap is made up in this frame, the same in a second at every frame rate.</summary>
    private float Share(float rate) => 1f - MathF.Exp(-rate * time.FrameTime);

    private float Lean(float current, float target)
    {
        // Only the sizes are compared, so a swing to an equal lean on the other side goes at the
        // quicker or slower LeanInSpeed, not at the recovery's.
        float rate = MathF.Abs(target) >= MathF.Abs(current) && target != 0f ? config.LeanInSpeed : config.LeanRecoverySpeed;
        float lean = Maths.Lerp(current, target, Share(rate));
        return MathF.Abs(lean) < 0.1f ? 0f : lean;
    }
}
