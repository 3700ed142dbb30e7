/*
 * Turns the agent over a set time while a clip plays. Execute takes the body, starts the clip and
 * keeps the starting rotation; OnFrame blends from there towards Goal and ends when the time is
 * up. OnStop gives the body back.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Steps.Unused;

/// <summary>Turns somebody while he plays a clip.</summary>
public sealed class PlayAnimationRotateAction : ClipTask
{
    /// <summary>
    /// Compared with a squared length, so it stands for a distance of 0.01.
    /// </summary>
    private const float TooNear = 1e-4f;

    public MotionClip? animClip;
    public bool loopClip = true;
    public float duration = 1.5f;
    public float fadeDuration = 0.25f;
    public float clipSpeed = 1f;
    public RotateMode rotateMode = RotateMode.FaceTarget;
    public SceneObject? faceTargetObject;
    /// <summary>
    /// Used only when faceTargetObject is null.
    /// </summary>
    public Vector3 faceTargetPosition;
    public float deltaYaw = 180f;
    public float targetYaw;
    public EaseMode ease = EaseMode.EaseInOut;

    private Quaternion _start;

    public override string Summary => string.Create(CultureInfo.InvariantCulture, $"{animClip?.Name ?? "?"} + rotate {Aim} in {duration:0.#}s");

    private string Aim => string.Create(CultureInfo.InvariantCulture, $"{rotateMode switch
    {
        RotateMode.AbsoluteYaw => $"yaw {targetYaw:0.#}°",
        RotateMode.DeltaDegrees => $"Δ{deltaYaw:0.#}°",
        _ => "face " + (faceTargetObject?.Name ?? "pos"),
    }}");

    protected override void Execute()
    {
        if (!TakeBody(animClip, "animClip"))
        {
            return;
        }

        Play(animClip!, fadeDuration, clipSpeed, loopClip);
        _start = Agent.Transform.Rotation;
        // Without a duration the turn happens at once, which also keeps OnFrame from dividing by
        // zero.
        if (duration <= 0f)
        {
            Agent.Transform.Rotation = Goal();
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        float t = Maths.Clamp01(ElapsedTime / duration);
        // Goal is worked out anew each frame, so FaceTarget follows an object that moves. With a
        // duration of 1.5, t is 0.5 after 0.75 seconds; at 1 the goal is set exactly.
        Agent.Transform.Rotation = t < 1f ? Maths.Slerp(_start, Goal(), Eased(ease, t)) : Goal();
        if (t >= 1f)
        {
            EndAction();
        }
    }

    protected override void OnStop(bool interrupted) => GiveBodyBack();

    private Quaternion Goal()
    {
        switch (rotateMode)
        {
            case RotateMode.AbsoluteYaw:
                Vector3 angles = Maths.Angles(_start);
                return Maths.Turn(targetYaw, angles.X, angles.Z);
            case RotateMode.DeltaDegrees:
                // Reckoned from the starting rotation and not the current one, or the turn would
                // add up frame by frame.
                return _start * Maths.Turn(deltaYaw);
            default:
                Vector3 way = Maths.Level((faceTargetObject?.Transform.Position ?? faceTargetPosition) - Agent.Transform.Position);
                // A target too near to give a direction leaves the starting rotation.
                return way.LengthSquared() > TooNear ? Maths.Look(way) : _start;
        }
    }

    public enum RotateMode
    {
        FaceTarget = 0,
        DeltaDegrees = 1,
        AbsoluteYaw = 2,
    }
}
