using System.Numerics;

namespace Corvane.Engine;

/// <summary>How far something is pushed out of its place, size and direction for a moment.</summary>
public readonly record struct Sway(Vector3 Move, Vector3 Grow, Vector3 Turn)
{
    /// <summary>The pose with this on top: growing and turning around its own origin, moving in its parent's space.</summary>
    public Matrix4x4 Over(Matrix4x4 pose)
    {
        Matrix4x4 result = Matrix4x4.CreateScale(Vector3.One + Grow) * Matrix4x4.CreateFromQuaternion(Maths.Turn(Turn.Y, Turn.X, Turn.Z)) * pose;
        result.Translation += Move;
        return result;
    }

    public static Sway operator +(Sway a, Sway b) => new(a.Move + b.Move, a.Grow + b.Grow, a.Turn + b.Turn);
}
