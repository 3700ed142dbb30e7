using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.Engine.Animation.Animals;

/// <summary>A moment of an animal's movement, as its clips say it: lengths are shares of the hips' height, angles degrees.</summary>
[InlineArray(PartCount)]
internal struct AnimalStance
{
    public const int PartCount = (int)AnimalPart.LeftWing + 1;

    private Vector4 _first;

    public readonly Vector4 this[AnimalPart part] => this[(int)part];

    /// <summary>Goes over to another one.</summary>
    public void MoveTo(in AnimalStance other, float share)
    {
        for (int i = 0; i < PartCount; i++)
        {
            this[i] = Vector4.Lerp(this[i], other[i], share);
        }
    }
}
