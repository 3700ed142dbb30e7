using System.Numerics;
using Corvane.ContentBuilder.People;

namespace Corvane.ContentBuilder.Animals;

/// <summary>One line of an animal: a ball, a tube or a slice, on the right half of the body or in its middle.</summary>
/// <param name="Color">A letter of the animal's own colours, or RRGGBB.</param>
/// <param name="If">The word that switches it on; nothing for always.</param>
internal sealed record AnimalShape(string Joint, string Kind, float[] Numbers, string Color, float Blend, bool IsLoose, bool IsEye, string If)
{
    private readonly Vector3 _first = new(Numbers[0], Numbers[1], Numbers[2]), _second = new(Numbers[3], Numbers[4], Numbers[5]);
    private readonly bool _isBall = Kind == "ball", _isTube = Kind == "tube";

    public Vector3 Middle => _isBall ? _first : (_first + _second) / 2f;

    public float Largest => _isBall ? MathF.Max(Numbers[3], MathF.Max(Numbers[4], Numbers[5])) : MathF.Max(Numbers[6], Numbers[^1]);

    public float HalfHeight => Numbers[4];

    public Vector3 Reach => _isBall ? _second : Vector3.Abs(_second - _first) / 2f + new Vector3(Largest);

    /// <param name="p">On the right half.</param>
    public float Distance(Vector3 p)
    {
        if (_isBall)
        {
            return Solid.Ellipsoid(p, _first, _second);
        }

        if (_isTube)
        {
            return Solid.Bar(p, _first, _second, Numbers[6], Numbers[7]);
        }

        // A slice between two planes.
        Vector3 way = _second - _first;
        float length = way.Length(), along = Vector3.Dot(p - _first, way) / length;
        return MathF.Max(MathF.Max(-along, along - length), (p - _first - way / length * along).Length() - Numbers[6]);
    }
}
