using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Talk.Staging;

/// <summary>Something round that gets away at the top of a street, rolls down it faster and faster, and falls over at its foot.</summary>
public sealed class RollsDownhill : Component
{
    /// <summary>How much higher or lower the street may be at its other end.</summary>
    private const float Above = 20f;

    /// <summary>From where it stands to where it falls over, in metres along the axes of its stage.</summary>
    public Vector3 way;
    public float radius = 0.42f, height = 0.78f, gain = 0.7f, fastest = 7f;

    private Vector3 _from, _along;
    private float _speed, _rolled;
    private bool _rolls;

    [Callable]
    public void LetGo()
    {
        (_from, _rolls) = (Transform.Position, true);
        _along = Vector3.Transform(way, Transform.Parent?.Rotation ?? Quaternion.Identity);
    }

    /// <summary>It lies at the foot of the street.</summary>
    [Callable]
    public void FallOver() => _rolled = _along.Length();

    protected override void OnFrame()
    {
        if (!_rolls)
        {
            return;
        }

        float length = _along.Length();
        _speed = MathF.Min(fastest, _speed + gain * Time.FrameTime);
        _rolled = MathF.Min(length, _rolled + _speed * Time.FrameTime);
        _rolls = _rolled < length;
        Vector3 ahead = Maths.Normalize(_along), axle = Vector3.Cross(Vector3.UnitY, ahead), ground = Host.Physics.OnGround(_from + ahead * _rolled, Above, 1 << Layers.Default);
        if (_rolls)
        {
            // Upright it would only slide: it lies on its side, and its skins look left and right.
            Quaternion onSide = Quaternion.CreateFromAxisAngle(ahead, -MathF.PI * 0.5f), turned = Quaternion.CreateFromAxisAngle(axle, _rolled / radius);
            Transform.Place(ground + Vector3.UnitY * radius - axle * (height * 0.5f), turned * onSide);
        }
        else
        {
            Transform.Place(ground, Quaternion.Identity);
        }
    }
}
