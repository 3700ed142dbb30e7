using System.Numerics;

namespace Corvane.Engine.Animation;

public sealed partial class ClipPlayer
{
    private int _bodyVersion = -1;

    /// <summary>Goes by the clock that runs on while the game is paused, for previews.</summary>
    public bool IsUnscaled { get; set; }

    /// <summary>Whether the clips' own way moves the body. Whoever switches it on has switched the body's controller off.</summary>
    public bool MovesBody { get; set; }

    /// <summary>What the clips' way moves instead of this object.</summary>
    public Transform? Moved { get; set; }

    /// <summary>How far the clips have carried the body since it was last moved.</summary>
    public RootStep PendingMove => _rootStep;

    private bool IsOnObject => IsWoken;

    protected internal override void OnEnable() => Host.Animation.Add(this);

    protected internal override void OnDisable()
    {
        Host.Animation.Remove(this);
        _footing.Forget();
        _balance.Forget();
    }

    /// <summary>The last word on this frame's pose, after the body has moved.</summary>
    internal void FinishFrame()
    {
        if (Transform.Version != _bodyVersion && !IsPaused)
        {
            // Planted feet stay behind when the body moves.
            _isSolved = false;
            _bodyVersion = Transform.Version;
        }

        Solve();
    }

    internal void MoveBody()
    {
        if (!_rootStep.IsNothing && MovesBody && (Moved ?? (IsOnObject ? Transform : null)) is { } body)
        {
            body.Position += Vector3.Transform(_rootStep.Move * (Height / Skeleton.Height), body.Rotation);
            if (_rootStep.Yaw != 0f)
            {
                body.Rotation = Quaternion.Normalize(body.Rotation * Maths.Turn(_rootStep.Yaw));
            }
        }

        _rootStep = default;
    }

    private void GetBody(out Vector3 place, out float yaw, out float scale)
    {
        scale = Height / Skeleton.Height;
        if (IsOnObject)
        {
            place = Transform.Position;
            yaw = Transform.Yaw;
            scale *= Transform.Scale.Y;
        }
        else
        {
            (place, yaw) = (Vector3.Zero, 0f);
        }
    }
}
