using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Player.Feet;

/// <summary>
/// Fits the pose of the clips to the ground: soles on their steps, hips low enough for both legs, knees forward. In the air,
/// and whenever somebody says so, it fades out and leaves the clips alone.
/// </summary>
public sealed partial class FootIK : Component
{
    /// <summary>Before hit-stops and riders, who have the last word.</summary>
    private const int HookOrder = 0;

    /// <summary>A body that rose farther than this in one frame was put somewhere else.</summary>
    private const float LargestStep = 0.6f;

    [LayerMask] public int collisionLayers = Layers.Ground;

    /// <summary>Where one of these lies under a foot, it hides the slope on which the body walks.</summary>
    [LayerMask] public int stepLayers = 1 << Layers.Steps;

    /// <summary>How quickly placing fades in and out, as a factor.</summary>
    public float resetSpeed = 1f;

    /// <summary>Clips that keep their feet, by name.</summary>
    public List<string> clipsWithOwnFeet = [];

    /// <summary>Clips that crouch, by name: their hips come down when a foot stands high.</summary>
    public List<string> crouchingClips = [];

    /// <summary>Reach of the test for ground, upwards and downwards.</summary>
    public float checkGroundedDistance = 0.7f;
    public float checkGroundedRadius = 0.2f;

    /// <summary>Who rises faster than this has left the ground; below 0 nobody does.</summary>
    public float autoUngroundUpwardsVelocity = -1f;

    /// <summary>How quickly the body makes up for the height of a step that its capsule took at once, a second.</summary>
    public float stepSmoothing = 16f;

    private readonly Foot _left = new(), _right = new();
    private ClipPlayer? _player;
    private GroundedResult _ground;
    private Transform? _lastGround;
    private int _lastGroundVersion;
    private bool _isGrounded;
    private float _feetBlend;
    private float _bodyBlend;
    private float _stepLag;
    private Vector3 _lastPlace;

    /// <summary>Raised when the body begins to stand validly, with what it stands on, and when it ends.</summary>
    public event Action<GroundedResult>? GroundedEntered;

    public event Action? GroundedExited;

    public ValidationType Validation { get; set; }

    public GroundedResult Ground => _ground;

    public IKResult Left => _left.Result;

    public IKResult Right => _right.Result;

    protected override void OnWake() => _lastPlace = Transform.Position;

    protected override void OnEnable()
    {
        _player = Get<ClipPlayer>();
        _player?.AddHook(Place, HookOrder);
    }

    protected override void OnDisable() => _player?.RemoveHook(Place);

    protected override void OnFixedStep() => _isSlopeSampleDue = true;

    private void Place(BodyGoals goals)
    {
        // While time stands still all shares are 0 and all speeds too, so the pose stays as it is.
        float time = Time.FrameTime;
        Vector3 place = Transform.Position;
        Vector3 moved = place - _lastPlace;
        SmoothStep(moved.Y, time);
        _ground = FindGround(place, moved.Y, time);
        if (_ground is { IsValid: true, IsGrounded: true })
        {
            if (!_isGrounded)
            {
                _isGrounded = true;
                _left.Weaken(_feetBlend);
                _right.Weaken(_feetBlend);
                GroundedEntered?.Invoke(_ground);
            }

            PlaceFeet(goals, place, moved, time);
        }
        else
        {
            if (_isGrounded)
            {
                _isGrounded = false;
                GroundedExited?.Invoke();
            }

            Release(goals, time);
        }

        Lean(goals, place, time <= 0f ? Vector3.Zero : Maths.Level(moved) / time, time);
        _lastPlace = place;
        (_lastGround, _lastGroundVersion) = (_ground.Ground, _ground.Ground?.Version ?? 0);
    }

    /// <summary>The capsule takes a kerb in one frame; the person needs a moment.</summary>
    private void SmoothStep(float rise, float time)
    {
        _stepLag = MathF.Abs(rise) > LargestStep || !_isGrounded ? _stepLag : _stepLag - rise;
        _stepLag = Maths.Lerp(_stepLag, 0f, 1f - MathF.Exp(-stepSmoothing * time));
    }

    private GroundedResult FindGround(Vector3 place, float rise, float time)
    {
        if (Validation == ValidationType.ForceValid)
        {
            return new GroundedResult(true, true, Transform, place, place, Vector3.UnitY);
        }

        bool isValid = Validation == ValidationType.CheckIsGrounded && !PlaysOneOf(clipsWithOwnFeet);
        if (autoUngroundUpwardsVelocity > 0f && time > 0f && rise / time > autoUngroundUpwardsVelocity)
        {
            return new GroundedResult(isValid, false, null, default, default, default);
        }

        float height = checkGroundedRadius + checkGroundedDistance;
        return Host.Physics.SweepSphere(place + Vector3.UnitY * height, checkGroundedRadius, -Vector3.UnitY, 2f * checkGroundedDistance, collisionLayers, out Hit hit)
            ? new GroundedResult(isValid, true, hit.Object.Transform, hit.Point, place + Vector3.UnitY * (height - hit.Distance - checkGroundedRadius), hit.Normal)
            : new GroundedResult(isValid, false, null, default, default, default);
    }

    private bool PlaysOneOf(List<string> clips) => clips.Count > 0 && _player?.Current is { } current && clips.Contains(current.Motion.Name);
}
