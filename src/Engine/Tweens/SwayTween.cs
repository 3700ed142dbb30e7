/*
 * Works out a push that fades to nothing, without writing to the transform's own place, scale or
 * rotation. Begin enters the tween in its Room, and Run stores the push in Now. After all tweens
 * have advanced, Tweens adds up Now for each transform and sets its Sway. Leave takes the tween
 * out, which makes Tweens add up the rest again.
 */
using System.Numerics;

namespace Corvane.Engine;

/// <summary>Pushes something out of its place for a moment, on top of whatever else moves it.</summary>
public sealed class SwayTween : Tween
{
    private readonly Transform _transform;
    private readonly Vector3 _strength;
    private readonly float _duration;
    private readonly float _vibrato;
    private readonly float _elasticity;
    private readonly SwayKind _kind;
    private readonly bool _isShake;
    private Vector3[] _directions = [];

    internal SwayTween(Transform transform, SwayKind kind, Vector3 strength, float duration, float vibrato, float elasticity, bool isShake)
    {
        Target = transform;
        _transform = transform;
        _kind = kind;
        _strength = strength;
        _duration = MathF.Max(0f, duration);
        _vibrato = vibrato;
        _elasticity = elasticity;
        _isShake = isShake;
    }

    internal Transform Moved => _transform;

    internal Sway Now { get; private set; }

    internal override float PassLength => _duration;

    protected override void Begin()
    {
        Room.Add(this);
        if (!_isShake)
        {
            return;
        }

        if (_directions.Length == 0)
        {
            // A vibrato of 20 over 0.5 seconds gives 11 directions, so 10 legs between them. Shake
            // reads two neighbours, hence at least 2.
            _directions = new Vector3[Math.Max(2, (int)MathF.Ceiling(_vibrato * _duration) + 1)];
        }

        // The first direction stays zero, so that a shake sets out from its place without a jump.
        for (int i = 1; i < _directions.Length; i++)
        {
            Vector3 direction = _strength.Z == 0f ? new Vector3(Room.Chance.InDisc(), 0f) : Room.Chance.OnSphere();
            _directions[i] = Maths.Normalize(direction);
        }
    }

    protected override void Run(float from, float to)
    {
        float share = _duration <= 0f ? 1f : to / _duration;
        // Only the time reached counts, not from or the EaseKind. At the end the push is exactly
        // zero, which a rounded sine would miss.
        Vector3 push = share >= 1f ? Vector3.Zero : _isShake ? Shake(share) : Punch(share);
        Now = _kind switch
        {
            SwayKind.Move => new Sway(push, default, default),
            SwayKind.Grow => new Sway(default, push, default),
            _ => new Sway(default, default, push),
        };
    }

    protected override void Leave()
    {
        Now = default;
        Room.Remove(this);
    }

    private Vector3 Punch(float share)
    {
        int swings = Math.Max(2, (int)(_vibrato * _duration));
        float at = share * swings;
        int swing = Math.Min((int)at, swings - 1);
        // Each swing is half a sine wave, smaller than the last. With 10 swings, a share of 0.25
        // is the middle of swing 2 and gives 0.8 of the strength; 0.35 gives -0.7 times the
        // elasticity.
        float size = MathF.Sin((at - swing) * MathF.PI) * (1f - (float)swing / swings);
        return _strength * (swing % 2 == 0 ? size : -size * _elasticity);
    }

    private Vector3 Shake(float share)
    {
        float at = share * (_directions.Length - 1);
        // Keeps step + 1 inside the array.
        int step = Math.Min((int)at, _directions.Length - 2);
        return Vector3.Lerp(_directions[step], _directions[step + 1], at - step) * _strength * (1f - share);
    }
}
