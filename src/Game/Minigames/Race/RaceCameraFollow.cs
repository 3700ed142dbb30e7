using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Minigames.Race;

/// <summary>Keeps the camera on its object beside somebody who runs, a little late.</summary>
public sealed class RaceCameraFollow : Component
{
    private Transform? _target;
    private Vector3 _offset;

    /// <summary>Where it stands at the start, for the next race too.</summary>
    private Vector3? _home;

    public float smoothSpeed = 5f;

    public void StartFollowing(Transform target, float speed)
    {
        (_target, smoothSpeed) = (target, speed);
        Transform.Position = _home ??= Transform.Position;
        _offset = Transform.Position - target.Position;
    }

    public void StopFollowing() => _target = null;

    protected override void OnLateFrame()
    {
        if (_target.IsAlive())
        {
            Transform.Position = Vector3.Lerp(Transform.Position, _target.Position + _offset, Maths.Clamp01(smoothSpeed * Time.FrameTime));
        }
    }
}
