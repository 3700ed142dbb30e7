using Corvane.Engine.Animation;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Repeats a clip over whatever somebody does, for some time or until another one comes. Only his own playing of it loops.</summary>
public sealed class PlayAnimationClipLoopAction : ActionTask
{
    public MotionClip? animationClip;
    public float crossFadeDuration = 0.25f;

    /// <summary>0 goes on at once and leaves it playing.</summary>
    public float duration;
    public bool stopOnEnd;

    private ClipPlayer? _clips;

    public override string Summary => $"🔁 Loop [{animationClip?.Name ?? "NONE"}]{(duration > 0f ? $" {duration}s" : "")}{(stopOnEnd ? "" : " (keep)")}";

    protected override void Execute()
    {
        _clips = Agent.GetBelow<ClipPlayer>(true);
        if (animationClip == null || _clips == null)
        {
            Fail("AnimationClip is null!");
            return;
        }

        _clips.Play(animationClip, crossFadeDuration, ClipPlayer.StoryLayer).IsLooping = true;
        if (duration <= 0f)
        {
            _clips = null;
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        if (ElapsedTime >= duration)
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted)
    {
        if (stopOnEnd)
        {
            _clips?.Layers[ClipPlayer.StoryLayer].Stop();
        }
    }
}
