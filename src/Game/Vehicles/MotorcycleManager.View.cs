/*
 * Turns the handlebar and wheels of the ridden motorcycle and swings the view round behind its
 * rider. SetupMotorcycleVisuals must come first, because UpdateMotorcycleVisuals builds each
 * rotation from the resting ones stored there. UpdateCameraFollow works apart from the rig: it
 * takes the speed and the rider's yaw, waits after the player has looked round by hand, and leaves
 * the smoothing to CalculateAutoCameraYaw.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Vehicles;

/// <content>What steers and rolls, and the view that comes along.</content>
public sealed partial class MotorcycleManager
{
    /// <summary>A rider is never quite still: so much counts as a turn, and the view comes home behind him.</summary>
    private const float Stirring = 0.01f;

    public float cameraFollowSmoothTime = 0.35f;
    public float cameraFollowMaxSpeed = 120f;
    /// <summary>
    /// Seconds without looking round by hand before the view follows again.
    /// </summary>
    public float manualCameraCooldown = 0.6f;

    private MotorcycleRig? _rig;
    private Quaternion _handleBaseRotation, _frontSteeringBaseRotation, _frontWheelBaseRotation, _rearWheelBaseRotation;
    private float _currentHandleAngle, _frontWheelAngle, _rearWheelAngle, _frontWheelRadius, _rearWheelRadius;
    /// <summary>
    /// The yaw velocity is SmoothDampAngle's memory from one frame to the next and must be kept
    /// between calls.
    /// </summary>
    private float _manualCameraCooldownTimer, _cameraFollowYawVelocity;

    /// <summary>Degrees that a wheel turns on a way; less means forward.</summary>
    public static float CalculateWheelRotation(float travelled, float radius) => radius > 0f ? travelled / radius * -Maths.RadiansToDegrees : 0f;

    /// <summary>Draws the view behind whoever turns or goes back.</summary>
    public static float CalculateAutoCameraYaw(float current, float target, float frameYaw, bool isReversing, float cooldown, ref float velocity, float smoothTime, float maxSpeed, float time)
    {
        // Clearing the velocity lets the next swing start from rest and not with the pace of the
        // last one.
        if (cooldown > 0f || (MathF.Abs(frameYaw) <= 1e-4f && !isReversing))
        {
            velocity = 0f;
            return current;
        }

        return Maths.SmoothDampAngle(current, target, ref velocity, smoothTime, time, maxSpeed);
    }

    private void SetupMotorcycleVisuals(MotorcycleRig rig)
    {
        _rig = rig;
        // Whatever rotation the pivots have now counts as straight ahead, so the rig must not be
        // steered yet. All four pivots must be set.
        _handleBaseRotation = rig.handlePivot!.LocalRotation;
        _frontSteeringBaseRotation = rig.frontSteeringPivot!.LocalRotation;
        _frontWheelBaseRotation = rig.frontWheelPivot!.LocalRotation;
        _rearWheelBaseRotation = rig.rearWheelPivot!.LocalRotation;
        (_frontWheelRadius, _rearWheelRadius) = (rig.GetFrontWheelRadius(), rig.GetRearWheelRadius());
        _currentHandleAngle = _frontWheelAngle = _rearWheelAngle = 0f;
    }

    private void UpdateMotorcycleVisuals(float steering, float travelled, float time)
    {
        // Steering sets a goal and handleTurnSpeed limits the degrees per second towards it: at
        // 90, a frame of 0.02 seconds turns the bar by 1.8 at most.
        _currentHandleAngle = Maths.MoveToward(_currentHandleAngle, _activeMotorcycle!.maximumHandleAngle * steering, _activeMotorcycle.handleTurnSpeed * time);
        _rig!.handlePivot!.LocalRotation = _handleBaseRotation * Maths.Turn(_currentHandleAngle);
        // Where one transform is both pivots, the line above has already turned it.
        if (_rig.frontSteeringPivot != _rig.handlePivot)
        {
            _rig.frontSteeringPivot!.LocalRotation = _frontSteeringBaseRotation * Maths.Turn(_currentHandleAngle);
        }

        // A way of 0.6 on a radius of 0.3 is 2 radians, so about -115 degrees. The remainder keeps
        // the angle small, and with it exact, on long rides.
        _frontWheelAngle = (_frontWheelAngle + CalculateWheelRotation(travelled, _frontWheelRadius)) % 360f;
        _rearWheelAngle = (_rearWheelAngle + CalculateWheelRotation(travelled, _rearWheelRadius)) % 360f;
        _rig.frontWheelPivot!.LocalRotation = _frontWheelBaseRotation * Maths.Turn(0f, _frontWheelAngle);
        _rig.rearWheelPivot!.LocalRotation = _rearWheelBaseRotation * Maths.Turn(0f, _rearWheelAngle);
    }

    private void UpdateCameraFollow(Vector2 look, float frameYaw, float time)
    {
        if (_look == null || _activeMotorcycle is not { } bike)
        {
            return;
        }

        // Squared length, so the look input counts from 0.1 upwards.
        if (look.LengthSquared() >= 0.01f)
        {
            (_cameraFollowYawVelocity, _manualCameraCooldownTimer) = (0f, manualCameraCooldown);
            return;
        }

        if (!_wantsOff)
        {
            // Whoever looks round while he stops to get off goes that way next.
            _manualCameraCooldownTimer = MathF.Max(0f, _manualCameraCooldownTimer - time);
        }

        bool isReversing = bike.reverseCameraEnabled && _currentSpeed < -bike.reverseEngageSpeed;
        float target = _mountedPlayer!.Transform.Yaw + (isReversing ? bike.reverseCameraYawOffset : 0f);
        // Above a speed of 1 the value is lifted over the 1e-4 that CalculateAutoCameraYaw
        // ignores, so the view also comes home on a straight road. Slower than that, only a real
        // turn or reversing moves it.
        frameYaw = _currentSpeed > 1f ? MathF.Max(Stirring, MathF.Abs(frameYaw)) : frameYaw;
        _look.SetYaw(CalculateAutoCameraYaw(_look.GetYaw(), target, frameYaw, isReversing, _manualCameraCooldownTimer, ref _cameraFollowYawVelocity, cameraFollowSmoothTime, cameraFollowMaxSpeed, time));
    }
}
