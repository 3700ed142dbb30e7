/*
 * Starts a tween that carries the agent's transform to a goal, in world or local space. With
 * waitForCompletion the tween is kept in _tween, OnFrame ends the action once it no longer runs,
 * and OnStop kills it. Otherwise the action ends at once and the tween runs on by itself.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Moves anything to a place. Whoever interrupts it leaves it where it is.</summary>
public sealed class MoveTransformTweenAction : ActionTask
{
    public SceneObject? targetObject;
    public Vector3 targetPosition;
    public float duration = 1f;
    public EaseKind ease = EaseKind.InOutSine;

    /// <summary>The place counts from the parent.</summary>
    public bool useLocalPosition;
    public bool waitForCompletion = true;

    private Tween? _tween;

    public override string Summary => string.Create(CultureInfo.InvariantCulture, $"Move→{targetObject?.Name ?? "pos"} in {duration:0.#}s ({ease})");

    protected override void Execute()
    {
        Transform moved = Agent.Transform;
        // Read once at the start, so a target that moves later isn't followed.
        Vector3 goal = targetObject?.Transform.Position ?? targetPosition;
        Tween tween = useLocalPosition
            ? Host.Tweens.Value(moved, "localPosition", () => moved.LocalPosition, place => moved.LocalPosition = place, goal, duration, Maths.Lerp).WithEase(ease)
            : moved.MoveTo(goal, duration).WithEase(ease);
        // The field stays null here, so OnStop has nothing to kill and the movement outlives the
        // action.
        if (!waitForCompletion)
        {
            EndAction();
            return;
        }

        _tween = tween;
    }

    protected override void OnFrame()
    {
        if (_tween is not { IsRunning: true })
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted)
    {
        _tween?.Kill();
        _tween = null;
    }
}
