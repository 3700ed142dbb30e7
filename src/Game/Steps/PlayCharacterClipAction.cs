/*
 * Plays one clip on the agent's body and decides what becomes of the body afterwards. Execute
 * takes the body, may let the clip's root motion drive the agent, and either ends at once or
 * leaves OnFrame to wait for the clip. OnStop first restores the root motion settings, then keeps
 * the body or gives it back.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Steps;

/// <summary>Lets somebody play a clip in the place of what he does by himself.</summary>
public sealed class PlayCharacterClipAction : ClipTask
{
    public MotionClip? clip;
    public float fadeDuration = 0.25f;
    public float speed = 1f;
    public bool loop;
    public bool waitUntilFinish = true;

    /// <summary>Stays in the clip's last pose.</summary>
    public bool freezeLastPose;

    /// <summary>The clip's own way moves him.</summary>
    public bool applyRootMotionToAgent;

    private ClipState? _state;
    /// <summary>
    /// Null means that the settings weren't changed, so there is nothing to restore.
    /// </summary>
    private (bool Moves, Transform? Moved)? _before;

    /// <summary>
    /// A looping clip is never waited for, even with freezeLastPose set, as it has no end to wait
    /// for.
    /// </summary>
    public bool WaitForCompletion => !loop && (waitUntilFinish || freezeLastPose || applyRootMotionToAgent);

    public override string Summary =>
        $"Play: {clip?.Name ?? "?"}{(loop ? " (loop)" : "")}{(WaitForCompletion ? " [wait]" : "")}{(freezeLastPose ? " [freeze]" : "")}{(applyRootMotionToAgent ? " [root motion]" : "")}";

    protected override void Execute()
    {
        if (!TakeBody(clip, "clip"))
        {
            return;
        }

        if (applyRootMotionToAgent && WaitForCompletion)
        {
            // Saved before the next line overwrites them.
            _before = (Clips!.MovesBody, Clips.Moved);
            (Clips.MovesBody, Clips.Moved) = (true, Agent.Transform);
        }

        _state = Play(clip!, fadeDuration, speed, loop);
        if (!WaitForCompletion)
        {
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        // A clip that another has replaced ends the wait too.
        if (_state is not { IsCurrent: true } || _state.NormalizedTime >= 1f)
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted)
    {
        if (_before is { } before && Clips is { IsDestroyed: false })
        {
            (Clips.MovesBody, Clips.Moved) = before;
        }

        _before = null;
        // The action is over while its clip still plays, so giving the body back would cut it off.
        if (!WaitForCompletion)
        {
            KeepBody();
        }
        else if (freezeLastPose && !interrupted && _state is { IsCurrent: true } last)
        {
            // The largest float below 1 shows the last pose while the clip still counts as
            // unfinished.
            last.NormalizedTime = MathF.BitDecrement(1f);
            last.IsPaused = true;
            KeepBody();
        }
        else
        {
            GiveBodyBack();
        }
    }
}
