using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>Walks the player somewhere without his hands, or puts him there.</summary>
public sealed class PlayerAutoMover : Component
{
    private const float TurnRate = 10f;

    /// <summary>Whoever is held up on the way, by a blow or by somebody in it, needs no longer than so many times as long, and some seconds.</summary>
    private const float Patience = 1.5f, HeldUp = 2f;

    private PlayerMovementConfig? _config;
    private CharacterBody? _controller;
    private PlayerAnimator? _animator;
    private Routine? _moveRoutine;

    public bool IsMoving { get; private set; }

    public Action? OnMoveStarted { get; set; }

    public Action? OnMoveCompleted { get; set; }

    public void Initialize(PlayerMovementConfig config, CharacterBody? controller, PlayerAnimator? animator)
    {
        _config = config;
        _controller = controller;
        _animator = animator;
    }

    public Routine? MoveToPosition(Transform? target, Action? onComplete)
    {
        if (target == null)
        {
            Log.Warning("[PlayerAutoMover] MoveToPosition called with null target!");
            onComplete?.Invoke();
            return null;
        }

        return Start(() => target.Object.IsAlive() ? target.Position : null, onComplete);
    }

    /// <param name="haste">How many times as fast as he goes to a chair.</param>
    public Routine? MoveToPosition(Vector3 target, Action? onComplete, float haste = 1f) => Start(() => target, onComplete, haste);

    public void Cancel()
    {
        _moveRoutine?.Stop();
        _moveRoutine = null;
        if (!IsMoving)
        {
            return;
        }

        IsMoving = false;
        SwitchController(true);
        OnMoveCompleted?.Invoke();
    }

    public void Teleport(Vector3 position, Quaternion rotation)
    {
        SwitchController(false);
        Transform.Place(position, rotation);
        SwitchController(true);
    }

    public void TeleportToTransform(Transform? target, Vector3 offset = default)
    {
        if (target == null)
        {
            Log.Warning("[PlayerAutoMover] TeleportToTransform called with null target!");
            return;
        }

        Teleport(target.Position + target.DirectionToWorld(offset), target.Rotation);
    }

    protected override void OnDisable() => Cancel();

    private Routine? Start(Func<Vector3?> target, Action? onComplete, float haste = 1f)
    {
        Cancel();
        return _moveRoutine = Run(Walk(target, onComplete, haste));
    }

    private IEnumerator Walk(Func<Vector3?> target, Action? onComplete, float haste)
    {
        float speed = _config!.MoveToTargetSpeed * haste;
        IsMoving = true;
        OnMoveStarted?.Invoke();
        bool wasOn = _controller?.Enabled ?? false;
        SwitchController(false);
        yield return null;
        double latest = target() is { } end ? Time.Now + Vector3.Distance(end, Transform.Position) / speed * Patience + HeldUp : 0.0;
        while (target() is { } goal)
        {
            Vector3 way = Maths.Level(goal - Transform.Position);
            if (way.Length() <= _config!.ArrivalThreshold || Time.Now > latest)
            {
                break;
            }

            Transform.Rotation = Maths.Slerp(Transform.Rotation, Maths.Look(way), Time.FrameTime * TurnRate);
            _animator?.PlayLocomotion(speed);
            Transform.Position = OnGround(Transform.Position + Maths.Normalize(way) * (speed * Time.FrameTime));
            yield return null;
        }

        if (wasOn)
        {
            SwitchController(true);
        }

        _moveRoutine = null;
        IsMoving = false;
        _animator?.ForceIdle(0.2f);
        OnMoveCompleted?.Invoke();
        onComplete?.Invoke();
    }

    /// <summary>The body is moved without its capsule, so the ground under it is looked up.</summary>
    private Vector3 OnGround(Vector3 place) => Host.Physics.OnGround(place, 0.5f, _config!.GroundLayers);

    private void SwitchController(bool on)
    {
        if (_controller != null)
        {
            _controller.Enabled = on;
        }
    }
}
