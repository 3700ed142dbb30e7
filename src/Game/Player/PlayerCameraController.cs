using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Player.Cameras;

namespace Corvane.Game.Player;

/// <summary>Turns the object that the player's camera follows.</summary>
public sealed class PlayerCameraController : Component
{
    private const float Threshold = 0.01f;

    /// <summary>Degrees that the pitch may leave the one that the camera holds in a fight.</summary>
    private const float CombatPitchSlack = 0.5f;

    private PlayerMovementConfig? _config;
    private float _yaw;
    private float _pitch;
    private CombatCenteredCamera? _combatCamera;
    private bool _combatCameraLookedUp;

    public SceneObject? CameraTarget { get; private set; }

    public void Initialize(PlayerMovementConfig config, SceneObject? cameraTarget)
    {
        _config = config;
        CameraTarget = cameraTarget;
        _yaw = cameraTarget?.Transform.Yaw ?? 0f;
    }

    public float GetYaw() => _yaw;

    public float GetPitch() => _pitch;

    public void SetYaw(float yaw) => _yaw = yaw;

    public void SetPitch(float pitch) => _pitch = pitch;

    public void UpdateRotation(Vector2 look, bool isMouseDevice, bool allowLook)
    {
        if (CameraTarget == null || _config == null)
        {
            return;
        }

        if (!_combatCameraLookedUp)
        {
            _combatCamera = World.Find<CombatCenteredCamera>();
            _combatCameraLookedUp = true;
        }

        if (_combatCamera is { HoldsPivot: true })
        {
            return;
        }

        CombatCenteredCamera? fight = _combatCamera is { IsInCombatMode: true } ? _combatCamera : null;

        // The smallest movement of a mouse counts; a stick at rest trembles.
        if ((isMouseDevice ? look != Vector2.Zero : look.LengthSquared() >= Threshold) && !_config.LockCameraPosition && allowLook)
        {
            Turn(look * (isMouseDevice ? 1f : Time.FrameTime), fight);
        }

        _yaw = Wrap(_yaw);
        _pitch = fight == null ? Math.Clamp(Wrap(_pitch), _config.BottomClamp, _config.TopClamp) : _pitch;
        CameraTarget.Transform.Rotation = Maths.Turn(_yaw, _pitch + _config.CameraAngleOverride);
    }

    private void Turn(Vector2 degrees, CombatCenteredCamera? fight)
    {
        float weight = fight?.GetManualInputWeight() ?? 1f;
        if (fight != null && weight > 0.1f)
        {
            fight.NotifyManualCameraInput();
        }

        float yaw = _yaw + weight * degrees.X;
        if (fight == null || !fight.WouldYawBeObstructed(yaw))
        {
            _yaw = yaw;
        }

        // In a fight the camera holds the pitch: the hand may nudge it, but neither take it away nor bring it there in one jump.
        float held = fight?.CombatPitchTarget ?? 0f;
        _pitch = fight == null ? _pitch + degrees.Y
            : Math.Clamp(_pitch + degrees.Y, MathF.Min(_pitch, held - CombatPitchSlack), MathF.Max(_pitch, held + CombatPitchSlack));
    }

    private static float Wrap(float angle) => angle < -360f ? angle + 360f : angle > 360f ? angle - 360f : angle;
}
