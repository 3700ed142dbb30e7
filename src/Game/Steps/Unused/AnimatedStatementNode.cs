/*
 * A statement that also plays a clip on a chosen body. Execute suspends that body's simple player,
 * starts the clip and then lets the base node speak. GoOn resumes the player when the statement
 * finishes or the tree stops.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Somebody speaks while he, or somebody else, moves in a way of its own.</summary>
public sealed class AnimatedStatementNode : StatementNode
{
    /// <summary>Who moves; by default the speaker.</summary>
    public Transform? animationTarget;
    public MotionClip? animationClip;
    public float fadeDuration = 0.15f;
    public float animSpeed = 1f;

    private SimpleClipPlayer? _simplePlayer;

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        // The set target comes first, then the speaker's transform, then the agent's.
        Transform target = animationTarget ?? Tree.FinalActor(this).Transform ?? agent.Transform;
        // The player is sought below the target first, then above it; without one the line is
        // spoken unanimated.
        if (animationClip != null && (target.Object.GetBelow<ClipPlayer>() ?? target.Object.GetAbove<ClipPlayer>()) is { } clips)
        {
            _simplePlayer = SimpleClipPlayer.Suspend(clips);
            clips.Play(animationClip, fadeDuration).Speed = animSpeed;
        }

        return base.Execute(agent, blackboard);
    }

    protected internal override void OnTreeStopped() => GoOn();

    protected override void OnStatementFinish() => GoOn();

    private void GoOn()
    {
        SimpleClipPlayer.GoOn(_simplePlayer);
        // Cleared so that a second call doesn't resume the same player again.
        _simplePlayer = null;
    }
}
