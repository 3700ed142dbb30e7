/*
 * Holds one clip for each height and side of a blow and picks among them. HitReactions chooses the
 * set by Power, asks GetClip for the clip and blends it in with Weight.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Combat;

/// <summary>How somebody takes blows of one strength, by height and side.</summary>
public sealed class HitAnimationSet
{
    /// <summary>
    /// If two sets share a strength, HitReactions takes the first; if none fits, it takes the first
    /// of its list.
    /// </summary>
    public HitPower Power;
    public ClipTransition? MidFront;
    public ClipTransition? MidBack;
    public ClipTransition? MidLeft;
    public ClipTransition? MidRight;
    public ClipTransition? TopFront;
    public ClipTransition? TopBack;
    public ClipTransition? TopLeft;
    public ClipTransition? TopRight;
    public ClipTransition? LowFront;
    public ClipTransition? LowBack;
    public ClipTransition? LowLeft;
    public ClipTransition? LowRight;

    /// <summary>How much of the clips shows over the fighting stance.</summary>
    public float Weight = 1f;

    /// <summary>
    /// A low blow from behind gives LowBack. An empty field gives null, not a substitute, and
    /// HitReactions then plays nothing. MidFront serves mid blows from the front and any value not
    /// listed.
    /// </summary>
    public ClipTransition? GetClip(HitPosition position, Vector3 hitDirection, Transform character) =>
        (position, HitSides.Of(hitDirection, character)) switch
        {
            (HitPosition.Top, HitSide.Front) => TopFront,
            (HitPosition.Top, HitSide.Right) => TopRight,
            (HitPosition.Top, HitSide.Back) => TopBack,
            (HitPosition.Top, HitSide.Left) => TopLeft,
            (HitPosition.Low, HitSide.Front) => LowFront,
            (HitPosition.Low, HitSide.Right) => LowRight,
            (HitPosition.Low, HitSide.Back) => LowBack,
            (HitPosition.Low, HitSide.Left) => LowLeft,
            (HitPosition.Mid, HitSide.Right) => MidRight,
            (HitPosition.Mid, HitSide.Back) => MidBack,
            (HitPosition.Mid, HitSide.Left) => MidLeft,
            _ => MidFront,
        };
}
