using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>The player's body: walks where the controls and the camera say.</summary>
public sealed class PlayerManager : Component
{
    private const float Gravity = 15f;

    /// <summary>Who this body is.</summary>
    public CharacterBaseStats? Character;

    public float SprintSpeed = 5.5f;

    /// <summary>Seconds in which the speed and the body's direction follow the controls.</summary>
    public float SpeedChangeTime = 0.12f;

    [Inject] private UserInterface? _interface = null;

    private CharacterBody? _body;
    private ClipPlayer? _clips;
    private Mixer? _moving;
    private Vector3 _velocity;
    private Vector3 _velocityChange;
    private float _fall;
    private float _yawChange;

    public bool IsMovementEnabled { get; private set; } = true;

    public bool Grounded => _body?.IsGrounded ?? false;

    /// <summary>How fast the body really moves over the ground.</summary>
    public float Speed => _body == null ? 0f : Maths.Level(_body.Velocity).Length();

    /// <summary>Where the view looks; steps go that way.</summary>
    public float ViewYaw { get; set; }

    public void SetMovementEnabled(bool enabled)
    {
        IsMovementEnabled = enabled;
        if (!enabled)
        {
            _velocity = Vector3.Zero;
            _velocityChange = Vector3.Zero;
        }
    }

    public void DisableAllPlayerInput() => SetMovementEnabled(false);

    public void EnableAllPlayerInput() => SetMovementEnabled(true);

    public void Teleport(Vector3 position, Quaternion rotation)
    {
        Transform.Place(position, rotation);
        _velocity = Vector3.Zero;
        _fall = 0f;
    }

    protected override void OnWake()
    {
        _body = Get<CharacterBody>();
        _clips = Get<ClipPlayer>();
        if (_clips != null && Clip("idle") is { } idle && Clip("walk") is { } walk && Clip("run") is { } run && Clip("sprint") is { } sprint)
        {
            _moving = Mixer.BySpeed(SprintSpeed, idle, walk, run, sprint);
            _clips.Play(_moving);
        }
    }

    private MotionClip? Clip(string name) => Host.Assets.Get<MotionClip>(name);

    protected override void OnFrame()
    {
        if (_body == null)
        {
            return;
        }

        Vector2 wish = IsMovementEnabled && _interface != null ? _interface.Actions[Actions.Player]["Move"].Value : Vector2.Zero;
        Vector3 goal = Vector3.Transform(new Vector3(wish.X, 0f, wish.Y), Maths.Turn(ViewYaw)) * SprintSpeed;
        _velocity = Maths.SmoothDamp(_velocity, goal, ref _velocityChange, SpeedChangeTime, Time.FrameTime);
        if (goal != Vector3.Zero)
        {
            Transform.Yaw = Maths.SmoothDampAngle(Transform.Yaw, Maths.Yaw(goal), ref _yawChange, SpeedChangeTime, Time.FrameTime);
        }

        _fall = Grounded ? 2f : _fall + Gravity * Time.FrameTime;
        if (_moving != null)
        {
            _clips!.StateOf(_moving).Direction = new Vector2(0f, Speed / SprintSpeed);
        }

        _body.Move((_velocity - Vector3.UnitY * _fall) * Time.FrameTime);
    }
}
