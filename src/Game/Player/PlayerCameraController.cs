using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Player;

/// <summary>Turns the object that the player's camera follows.</summary>
public sealed class PlayerCameraController : Component
{
    private const float Threshold = 0.01f;

    private PlayerMovementConfig? _config;
    private float _yaw;
    private float _pitch;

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

        // The smallest movement of a mouse counts; a stick at rest trembles.
        if ((isMouseDevice || look.LengthSquared() >= Threshold) && !_config.LockCameraPosition && allowLook)
        {
            float scale = isMouseDevice ? 1f : Time.FrameTime;
            _yaw += look.X * scale;
            _pitch += look.Y * scale;
        }

        _yaw = Wrap(_yaw);
        _pitch = Math.Clamp(Wrap(_pitch), _config.BottomClamp, _config.TopClamp);
        CameraTarget.Transform.Rotation = Maths.Turn(_yaw, _pitch + _config.CameraAngleOverride);
    }

    private static float Wrap(float angle) => angle < -360f ? angle + 360f : angle > 360f ? angle - 360f : angle;
}
