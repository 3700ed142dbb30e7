using System.Numerics;
using Corvane.ContentBuilder.People;

namespace Corvane.ContentBuilder.Animals;

/// <summary>One line of an animal: a ball, a tube or a slice, on the right half of the body or in its middle.</summary>
/// <param name="Color">A letter of the animal's own colours, or RRGGBB.</param>
/// <param name="If">The word that switches it on; nothing for always.</param>
internal sealed record AnimalShape(string Joint, string Kind, float[] Numbers, string Color, float Blend, bool IsLoose, bool IsEye, string If)
{
    private Vector3 First => new(Numbers[0], Numbers[1], Numbers[2]);

    private Vector3 Second => new(Numbers[3], Numbers[4], Numbers[5]);

    public Vector3 Middle => Kind == "ball" ? First : (First + Second) / 2f;

    public float Largest => Kind == "ball" ? MathF.Max(Numbers[3], MathF.Max(Numbers[4], Numbers[5])) : MathF.Max(Numbers[6], Numbers[^1]);

    public float HalfHeight => Numbers[4];

    public Vector3 Reach => Kind == "ball" ? Second : Vector3.Abs(Second - First) / 2f + new Vector3(Largest);

    /// <param name="p">On the right half.</param>
    public float Distance(Vector3 p)
    {
        switch (Kind)
        {
            case "ball":
                return Solid.Ellipsoid(p, First, Second);
            case "tube":
                return Solid.Bar(p, First, Second, Numbers[6], Numbers[7]);
            default:
                // A slice between two planes.
                Vector3 way = Second - First;
                float length = way.Length(), along = Vector3.Dot(p - First, way) / length;
                return MathF.Max(MathF.Max(-along, along - length), (p - First - way / length * along).Length() - Numbers[6]);
        }
    }
}
