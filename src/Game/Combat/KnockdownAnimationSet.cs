/*
 * Chooses the clips for a fall and for getting up by the side a direction has relative to the
 * character. Both lookups sort it through HitSides.Of, so the fall and the rise match only if both
 * are asked with the same direction and an unturned character.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Combat;

/// <summary>How somebody falls and gets up, by the side the blow came from.</summary>
public sealed class KnockdownAnimationSet
{
    public ClipTransition? Front;
    public ClipTransition? Back;
    public ClipTransition? Left;
    public ClipTransition? Right;
    public ClipTransition? StandUpFront;
    public ClipTransition? StandUpBack;
    public ClipTransition? StandUpLeft;
    public ClipTransition? StandUpRight;

    /// <summary>
    /// A slot left empty gives null; no other side stands in for it.
    /// </summary>
    public ClipTransition? GetKnockdownClip(Vector3 hitDirection, Transform character) => HitSides.Of(hitDirection, character) switch
    {
        HitSide.Right => Right,
        HitSide.Back => Back,
        HitSide.Left => Left,
        _ => Front,
    };

    public ClipTransition? GetStandUpClip(Vector3 knockdownDirection, Transform character) => HitSides.Of(knockdownDirection, character) switch
    {
        HitSide.Right => StandUpRight,
        HitSide.Back => StandUpBack,
        HitSide.Left => StandUpLeft,
        _ => StandUpFront,
    };
}
