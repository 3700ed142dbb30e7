/*
 * Walks a group of characters to one mark each while they loop a shared clip. Execute checks them
 * all and fills _going before it touches anybody's clip. OnFrame then steps each walk until all
 * have arrived, and a single failed walk ends the action for everybody. Clean tidies up a mover
 * once, on arrival or from OnStop.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Navigation;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Walks several people to a mark each. Either all can go, or nobody does.</summary>
public sealed class MoveAgentGroupAction : ActionTask
{
    public List<SceneObject?> movers = [];
    public List<SceneObject?> destinationSlots = [];
    public MotionClip? moveClip;
    public float fadeDuration = 0.25f;
    public float clipSpeed = 1f;
    public float arrivalTolerance = 0.1f;

    private readonly List<MoverState> _going = [];

    private sealed class MoverState(AgentWay way, ClipPlayer clips)
    {
        public AgentWay Way { get; } = way;

        public ClipPlayer Clips { get; } = clips;

        public SimpleClipPlayer? SimplePlayer { get; set; }

        public bool Cleaned { get; set; }
    }

    public override string Summary => $"Move group ({movers.Count}) | {moveClip?.Name ?? "NONE"}";

    protected override void Execute()
    {
        _going.Clear();
        // Movers and marks are paired by index, so the counts must match. Distinct turns away
        // repeats: three movers with one listed twice give 2 < 3.
        if (moveClip == null || movers.Count == 0 || movers.Count != destinationSlots.Count || movers.Contains(null) || destinationSlots.Contains(null)
            || movers.Distinct().Count() < movers.Count || destinationSlots.Distinct().Count() < movers.Count)
        {
            EndAction(false);
            return;
        }

        for (int i = 0; i < movers.Count; i++)
        {
            // One mover without a usable agent that avoids others, or without a ClipPlayer, ends
            // the action before any walk is stepped.
            if (movers[i]!.Get<NavigationAgent>() is not { AvoidsOthers: true } walker || !AgentWay.IsUsable(walker) || movers[i]!.GetBelow<ClipPlayer>() is not { } clips)
            {
                _going.Clear();
                EndAction(false);
                return;
            }

            _going.Add(new MoverState(new AgentWay(walker, destinationSlots[i]!.Transform), clips));
        }

        foreach (MoverState mover in _going)
        {
            // Null means that a walk has failed. The movers stay in _going here, so that OnStop
            // can still stop those already stepped.
            if (mover.Way.Step(arrivalTolerance) == null)
            {
                EndAction(false);
                return;
            }
        }

        foreach (MoverState mover in _going)
        {
            // Kept so that Clean can hand it to GoOn when this mover is finished.
            mover.SimplePlayer = SimpleClipPlayer.Suspend(mover.Clips);
            ClipState state = mover.Clips.Play(moveClip, MathF.Max(0f, fadeDuration));
            (state.Speed, state.IsLooping) = (clipSpeed, true);
        }
    }

    protected override void OnFrame()
    {
        // Stays true only if no mover is still walking; those already cleaned don't count.
        bool isDone = true;
        foreach (MoverState mover in _going)
        {
            if (mover.Cleaned)
            {
                continue;
            }

            switch (mover.Way.Step(arrivalTolerance))
            {
                case null:
                    EndAction(false);
                    return;
                case true:
                    Clean(mover);
                    break;
                default:
                    isDone = false;
                    break;
            }
        }

        if (isDone)
        {
            EndAction();
        }
    }

    protected override void OnPause()
    {
        foreach (MoverState mover in _going)
        {
            if (!mover.Cleaned)
            {
                mover.Way.Pause();
            }
        }
    }

    protected override void OnStop(bool interrupted)
    {
        _going.ForEach(Clean);
        _going.Clear();
    }

    private void Clean(MoverState mover)
    {
        if (mover.Cleaned)
        {
            return;
        }

        mover.Cleaned = true;
        mover.Way.Stop();
        // The body layer is stopped only while it is still this clip that plays, so a clip begun
        // by others meanwhile isn't cut off.
        if (!mover.Clips.IsDestroyed && mover.Clips.IsPlaying(moveClip!))
        {
            mover.Clips.Layers[ClipPlayer.BodyLayer].Stop();
        }

        SimpleClipPlayer.GoOn(mover.SimplePlayer);
    }
}
