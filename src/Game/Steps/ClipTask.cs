using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>What tasks share that take somebody's body for a while.</summary>
public abstract class ClipTask : ActionTask
{
    private SimpleClipPlayer? _idle;

    protected ClipPlayer? Clips { get; private set; }

    /// <summary>Finds the agent's body; without one, or without a clip, the task fails.</summary>
    protected bool TakeBody(MotionClip? clip, string field)
    {
        Clips = Agent.GetBelow<ClipPlayer>(true);
        if (Clips == null)
        {
            Fail($"'{Agent.Name}' has no ClipPlayer.");
            return false;
        }

        if (clip == null)
        {
            Fail($"{field} is not assigned!");
            return false;
        }

        _idle = SimpleClipPlayer.Suspend(Clips);
        return true;
    }

    protected ClipState Play(MotionClip clip, float fade, float speed, bool loop, bool fromStart = false)
    {
        ClipState state = Clips!.Play(clip, MathF.Max(0f, fade), fromStart: fromStart);
        state.Events.Clear();
        (state.Speed, state.IsLooping, state.IsPaused) = (speed, loop, false);
        return state;
    }

    protected void GiveBodyBack()
    {
        SimpleClipPlayer.GoOn(_idle);
        _idle = null;
    }

    /// <summary>The body stays with the clip that it plays.</summary>
    protected void KeepBody() => _idle = null;

    protected static float Eased(EaseMode ease, float t) => ease switch
    {
        EaseMode.EaseInOut => t * t * (3f - 2f * t),
        EaseMode.EaseIn => t * t,
        EaseMode.EaseOut => t * (2f - t),
        _ => t,
    };

    protected static Quaternion TurnTowards(Quaternion from, Quaternion to, float degrees)
    {
        float angle = 2f * MathF.Acos(Math.Clamp(MathF.Abs(Quaternion.Dot(from, to)), 0f, 1f)) * Maths.RadiansToDegrees;
        return angle <= degrees ? to : Maths.Slerp(from, to, degrees / angle);
    }
}

/// <summary>How a way or a turn is spread over its time.</summary>
public enum EaseMode
{
    Linear = 0,
    EaseInOut = 1,
    EaseIn = 2,
    EaseOut = 3,
}
