/*
 * Looks for floor under the body with a sphere, then a ray, then the body's own contact, and keeps
 * him standing through a short loss of it. Initialize has to come first: until then a check
 * changes nothing. CheckGround stores the last answer before it finds the new one, so a landing or
 * a leaving shows only until the next check.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>Decides whether the player stands, with a little patience for stairs.</summary>
public sealed class PlayerGroundDetector : Component
{
    private const float ProbeStart = 0.5f;

    private PlayerMovementConfig? _config;
    private CharacterBody? _controller;
    private bool _wasGrounded = true;
    private float _ungroundedTimer;

    public bool Grounded { get; private set; } = true;

    public bool JustLanded => Grounded && !_wasGrounded;

    public bool JustLeftGround => !Grounded && _wasGrounded;

    public void Initialize(CharacterBody? controller, PlayerMovementConfig config)
    {
        _controller = controller;
        _config = config;
        _ungroundedTimer = 0f;
        Grounded = _wasGrounded = true;
    }

    public void ForceGroundedState() => CheckGround();

    /// <summary>After a jump the ground is gone without patience.</summary>
    public void ForceUngrounded()
    {
        _wasGrounded = Grounded;
        Grounded = false;
        // The patience starts used up, so the next check stays ungrounded unless it finds floor.
        _ungroundedTimer = _config?.GroundedGracePeriod ?? 0f;
    }

    public void CheckGround()
    {
        if (_config == null)
        {
            return;
        }

        _wasGrounded = Grounded;
        if (FindsGround())
        {
            Grounded = true;
            _ungroundedTimer = 0f;
            return;
        }

        _ungroundedTimer += Time.FrameTime;
        // With 0.1 s of patience and frames of 0.04 s he stands for two frames without floor and
        // falls in the third.
        Grounded = _ungroundedTimer < _config.GroundedGracePeriod;
    }

    private bool FindsGround()
    {
        Vector3 from = Transform.Position + Vector3.UnitY * ProbeStart;
        float distance = ProbeStart + _config!.GroundedOffset;
        distance = distance < 0f ? ProbeStart : distance;
        // On the edge of a step the sphere's normal is slanted, so the ray asks how level the
        // floor below his middle is.
        if (Host.Physics.SweepSphere(from, _config.GroundedRadius, -Vector3.UnitY, distance, _config.GroundLayers, out Hit hit) && (IsLevel(hit)
            || (Host.Physics.Ray(from, -Vector3.UnitY, distance + _config.GroundedRadius, _config.GroundLayers, out Hit below) && IsLevel(below))))
        {
            return true;
        }

        return _controller is { IsGrounded: true };
    }

    private bool IsLevel(in Hit hit) => Maths.Angle(hit.Normal, Vector3.UnitY) <= (_controller?.SlopeLimit ?? 45f);
}
