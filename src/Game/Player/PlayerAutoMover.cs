using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>Walks the player somewhere without his hands, or puts him there.</summary>
public sealed class PlayerAutoMover : Component
{
    private const float TurnRate = 10f;

    /// <summary>Whoever is held up on the way, by a blow or by somebody in it, needs no longer than so many times as long, and some seconds.</summary>
    private const float Patience = 1.5f, HeldUp = 2f;

    private readonly NavigationPath _path = new();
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
        double latest = target() is { } end ? Time.Now + FindWay(end) / speed * Patience + HeldUp : 0.0;
        int corner = 1;
        while (target() is { } goal)
        {
            // Around tables, not over them: the last corner is the goal itself.
            bool isLast = corner >= _path.Corners.Count - 1;
            Vector3 way = Maths.Level((isLast ? goal : _path.Corners[corner]) - Transform.Position);
            if (Time.Now > latest || (isLast && way.Length() <= _config!.ArrivalThreshold))
            {
                break;
            }

            if (!isLast && way.Length() <= _config!.ArrivalThreshold)
            {
                corner++;
                continue;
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

    /// <summary>Looks for the corners of the way there, and tells how long it is. Where none leads there he goes straight.</summary>
    private float FindWay(Vector3 goal)
    {
        if (Host.Navigation.FindPath(Transform.Position, goal, _path) && _path.Status == PathStatus.Complete)
        {
            return MathF.Max(_path.Length, Vector3.Distance(goal, Transform.Position));
        }

        _path.Clear();
        return Vector3.Distance(goal, Transform.Position);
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
