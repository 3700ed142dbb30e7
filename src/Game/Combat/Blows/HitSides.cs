using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat.Blows;

internal static class HitSides
{
    /// <summary>Quarters of a circle, each with its left border and without its right one.</summary>
    public static HitSide Of(Vector3 direction, Transform character)
    {
        Vector3 way = Maths.Level(direction), ahead = Maths.Level(character.Forward);
        if (way.LengthSquared() < 1e-10f || ahead.LengthSquared() < 1e-10f)
        {
            return HitSide.Front;
        }

        return Of(Maths.DeltaAngle(Maths.Yaw(ahead), Maths.Yaw(way)));
    }

    public static HitSide Of(float angle) => angle switch
    {
        >= -45f and < 45f => HitSide.Front,
        >= 45f and < 135f => HitSide.Right,
        >= -135f and < -45f => HitSide.Left,
        >= 135f or < -135f => HitSide.Back,
        _ => HitSide.Front,
    };
}

/// <summary>From which side something comes, seen by whom it meets.</summary>
public enum HitSide
{
    Front,
    Right,
    Back,
    Left,
}
