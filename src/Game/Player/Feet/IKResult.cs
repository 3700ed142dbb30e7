using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Player.Feet;

/// <summary>The ground under one foot. Feet are only ever moved up and down, so all but the normal are heights in the world.</summary>
/// <param name="IsGlued">Whether the foot rests on the ground.</param>
/// <param name="Ankle">The ankle as proposed.</param>
/// <param name="GluedAnkle">The ankle of a foot that rests on this ground.</param>
/// <param name="Bottom">The middle of the sole.</param>
/// <param name="Surface">The ground below the ankle.</param>
/// <param name="Ground">What the sole touches; none where there is no ground for it.</param>
public readonly record struct IKResult(bool IsGlued, float Ankle, float GluedAnkle, float Bottom, float Surface, Vector3 Normal, Transform? Ground)
{
    /// <summary>No ground: the foot stays as the clip has it, above the level of the body's own feet.</summary>
    public static IKResult None(float ankle, float floor) => new(false, ankle, ankle, floor, floor, Vector3.UnitY, null);
}
