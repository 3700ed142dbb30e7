/*
 * Moves the agent from where it stands to a goal over a set time while a looping clip plays.
 * Execute takes the body, starts the clip and records the start position and the camera's offset,
 * which OnFrame then relies on. Each frame places the agent anew between start and goal, and once
 * the time is up it may keep turning before the action ends. OnStop gives the body back however it
 * ended.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Steps;

/// <summary>Takes somebody to a place in a given time, with a clip for the way. A camera may go with him.</summary>
public sealed class MoveToTargetClipAction : ClipTask
{
    /// <summary>
    /// TooNear is compared with a squared length, so it means 0.01 units; NearlyTurned is in
    /// degrees.
    /// </summary>
    private const float TooNear = 1e-4f, NearlyTurned = 0.5f;

    public SceneObject? targetObject;
    public Vector3 targetPosition;

    /// <summary>In the target's own axes.</summary>
    public Vector3 targetLocalOffset;
    public MotionClip? moveClip;
    public float duration = 1.5f;
    public float fadeDuration = 0.25f;
    public float clipSpeed = 1f;
    public EaseMode ease = EaseMode.Linear;
    public bool ignoreYAxis = true;
    public bool faceMovementDirection = true;
    public bool matchTargetRotation;

    /// <summary>Degrees a second.</summary>
    public float turnSpeed = 720f;
    public SceneObject? followCamera;

    private Vector3 _startPosition, _cameraOffset;

    public override string Summary => string.Create(CultureInfo.InvariantCulture, $"Move→{targetObject?.Name ?? "pos"} in {duration:0.#}s | {moveClip?.Name ?? "?"}");

    protected override void Execute()
    {
        if (!TakeBody(moveClip, "moveClip"))
        {
            return;
        }

        Play(moveClip!, fadeDuration, clipSpeed, true);
        _startPosition = Agent.Transform.Position;
        // Taken once, before the first move, so the camera keeps this distance all the way and
        // isn't turned.
        _cameraOffset = followCamera == null ? Vector3.Zero : followCamera.Transform.Position - _startPosition;
        // Ending here also keeps OnFrame from dividing by a duration of zero.
        if (duration <= 0f)
        {
            Put(Goal());
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        // With a duration of 1.5, 0.75 seconds give 0.5; anything past 1.5 stays at 1.
        float t = Maths.Clamp01(ElapsedTime / duration);
        // Asked anew each frame, so a moving target is followed, while the start of the
        // interpolation stays fixed.
        Vector3 goal = Goal();
        if (t < 1f)
        {
            Put(Vector3.Lerp(_startPosition, goal, Eased(ease, t)));
            Vector3 way = Maths.Level(goal - Agent.Transform.Position);
            if (faceMovementDirection && way.LengthSquared() > TooNear)
            {
                Turn(Maths.Yaw(way));
            }

            return;
        }

        Put(goal);
        // The time is up but the action may not be over: with matchTargetRotation it runs on,
        // holding him at the goal, until Turn reports that he faces as the target does.
        if (!matchTargetRotation || targetObject == null || Turn(targetObject.Transform.Yaw))
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted) => GiveBodyBack();

    private Vector3 Goal()
    {
        // A target destroyed on the way is replaced by targetPosition, without the offset.
        Vector3 goal = targetObject is { IsDestroyed: false } ? targetObject.Transform.PointToWorld(targetLocalOffset) : targetPosition;
        // The height kept is that of the start, not the current one.
        return ignoreYAxis ? goal with { Y = _startPosition.Y } : goal;
    }

    private void Put(Vector3 place)
    {
        Agent.Transform.Position = place;
        if (followCamera is { IsDestroyed: false })
        {
            followCamera.Transform.Position = place + _cameraOffset;
        }
    }

    /// <returns>Whether he faces there now.</returns>
    private bool Turn(float yaw)
    {
        Quaternion wanted = Maths.Turn(yaw);
        // The step depends on the frame time: at 720 degrees a second and 1/60 second, at most 12
        // degrees.
        Quaternion turned = TurnTowards(Agent.Transform.Rotation, wanted, turnSpeed * Host.Time.FrameTime);
        // Within half a degree he is set exactly to the wanted rotation, so the turn ends cleanly.
        bool isThere = MathF.Abs(Maths.DeltaAngle(Maths.Yaw(Vector3.Transform(Vector3.UnitZ, turned)), yaw)) <= NearlyTurned;
        Agent.Transform.Rotation = isThere ? wanted : turned;
        return isThere;
    }
}
