using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>One shake: it swings back and forth and dies away.</summary>
internal readonly record struct CameraImpulse(Vector3 Push, float Turn, float Seconds, float Swings, double Start)
{
    public bool IsOver(double now) => now - Start >= Seconds;

    public float SwingAt(double now)
    {
        float age = (float)(now - Start), left = 1f - age / Seconds;
        return left * left * MathF.Cos(age * Swings * MathF.Tau);
    }
}
