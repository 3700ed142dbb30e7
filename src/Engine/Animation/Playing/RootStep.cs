using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>How far a clip has carried the body: metres in the body's own axes, and degrees to the right.</summary>
public readonly record struct RootStep(Vector3 Move, float Yaw)
{
    public bool IsNothing => Move == Vector3.Zero && Yaw == 0f;

    public RootStep Then(in RootStep next) =>
        new(Move + (Yaw == 0f ? next.Move : Vector3.Transform(next.Move, Maths.Turn(Yaw))), Yaw + next.Yaw);

    public static RootStep operator *(in RootStep step, float share) => new(step.Move * share, step.Yaw * share);

    public static RootStep operator +(in RootStep a, in RootStep b) => new(a.Move + b.Move, a.Yaw + b.Yaw);
}
