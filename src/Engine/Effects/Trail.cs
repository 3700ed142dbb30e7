using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Effects;

/// <summary>Leaves a ribbon behind its object that fades with age.</summary>
public sealed class Trail : Ribbon
{
    private const int Most = 64;

    private readonly (Vector3 Place, float Age)[] _points = new (Vector3, float)[Most];
    private int _count;

    /// <summary>Seconds until a point has gone.</summary>
    public float Lifetime { get; set; } = 0.4f;

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; }

    public bool IsEmitting { get; set; } = true;

    /// <summary>Whether it is a mark on the ground; otherwise it turns to the eye.</summary>
    public bool LiesFlat { get; set; }

    /// <summary>How far its points lie apart: it has only so many.</summary>
    public float LeastStep { get; set; } = 0.02f;

    [NotAuthored]
    public bool IsEmpty => _count == 0;

    internal override bool IsFlat => LiesFlat;

    internal override int Count => _count;

    public void Clear() => _count = 0;

    internal override (Vector3 Place, float Half, float Strength) At(int index)
    {
        (Vector3 place, float age) = _points[index];
        float share = Maths.Clamp01(age / MathF.Max(0.01f, Lifetime));
        return (place, float.Lerp(StartWidth, EndWidth, share) * 0.5f, 1f - share);
    }

    protected internal override void OnLateFrame()
    {
        for (int i = 0; i < _count; i++)
        {
            _points[i].Age += Time.FrameTime;
        }

        while (_count > 0 && _points[_count - 1].Age >= Lifetime)
        {
            _count--;
        }

        if (!IsEmitting || (_count > 0 && Vector3.Distance(_points[0].Place, Transform.Position) < LeastStep))
        {
            return;
        }

        _count = Math.Min(_count + 1, Most);
        Array.Copy(_points, 0, _points, 1, _count - 1);
        _points[0] = (Transform.Position, 0f);
    }

    protected internal override void OnDisable()
    {
        base.OnDisable();
        Clear();
    }
}
