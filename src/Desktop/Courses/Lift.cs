using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Courses;

/// <summary>Goes to and fro between where it stands and another place.</summary>
internal sealed class Lift : Component
{
    public Vector3 Way = new(0f, 2f, 0f);
    public float Seconds = 6f;

    private Vector3 _start;

    protected override void OnWake() => _start = Transform.Position;

    protected override void OnFrame() =>
        Transform.Position = _start + Way * (0.5f - 0.5f * MathF.Cos((float)(Time.Now / Seconds) * MathF.Tau));
}
