/*
 * Plays a clip on the story layer and can carry the agent along for the clip's length. Execute
 * starts both and ends at once if it needn't wait; otherwise OnFrame ends the action when the
 * clip's time is up. OnStop finishes a move that is still held.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Plays a clip over whatever somebody does, and may carry him along. The last pose stays until another clip comes.</summary>
public sealed class PlayAnimationClipAction : ActionTask
{
    public MotionClip? animationClip;
    public float crossFadeDuration = 0.25f;
    public bool waitUntilFinish = true;
    public MoveDirection moveDirection;
    public float moveDistance;
    public bool useLocalSpace = true;
    public EaseKind moveEase = EaseKind.OutQuad;

    private ClipState? _state;
    private Tween? _move;

    public override string Summary =>
        $"▶ Clip [{animationClip?.Name ?? "NONE"}]{(moveDirection == MoveDirection.None ? "" : $" → {moveDirection} {moveDistance}m")}{(waitUntilFinish ? " (wait)" : "")}";

    protected override void Execute()
    {
        if (animationClip == null || Agent.GetBelow<ClipPlayer>(true) is not { } clips)
        {
            Fail("AnimationClip is null!");
            return;
        }

        _state = clips.Play(animationClip, crossFadeDuration, ClipPlayer.StoryLayer, true);
        Move();
        if (!waitUntilFinish)
        {
            // Let go before the end, so that OnStop finds nothing to finish and the move runs on
            // by itself.
            _move = null;
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        if (_state!.Time >= animationClip!.Length)
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted)
    {
        _move?.Finish();
        _move = null;
    }

    private void Move()
    {
        // A negative distance doesn't walk backwards; it means no move at all.
        if (moveDirection == MoveDirection.None || moveDistance <= 0f)
        {
            return;
        }

        Vector3 way = moveDirection switch { MoveDirection.Forward => Vector3.UnitZ, MoveDirection.Back => -Vector3.UnitZ, MoveDirection.Left => -Vector3.UnitX, _ => Vector3.UnitX };
        Transform body = Agent.Transform;
        // The goal is fixed here, so turning later doesn't bend the path. Forward by 2 in world
        // space leads from (1, 0, 3) to (1, 0, 5).
        _move = body.MoveTo(body.Position + (useLocalSpace ? body.DirectionToWorld(way) : way) * moveDistance, animationClip!.Length).WithEase(moveEase);
    }
}

public enum MoveDirection
{
    None = 0,
    Forward = 1,
    Back = 2,
    Left = 3,
    Right = 4,
}
