using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine;

namespace Corvane.Game.Combat.Blows;

/// <summary>All clips with which one kind of fighter takes blows.</summary>
public sealed class HitReactions : Asset
{
    /// <summary>A blow has begun to move its victim when it is seen to touch.</summary>
    public float StartsAt = 0.04f;
    public List<HitAnimationSet> Hits = [];
    public KnockdownAnimationSet Knockdown = new();

    /// <summary>Reels back from a blow from the front that pushes him farther than planted feet can bear.</summary>
    public ClipTransition? Reeling;

    /// <summary>How far that is, in metres.</summary>
    public float FarthestPush = 0.4f;

    /// <summary>Back or face first into a wall that stood in the way of a push.</summary>
    public ClipTransition? WallSplatBack;
    public ClipTransition? WallSplatFront;

    /// <summary>Plays the answer to a blow over whatever the body does.</summary>
    public ClipState? Play(ClipPlayer clips, in HitData hit, Transform character)
    {
        HitAnimationSet? set = SetFor(hit.Power);
        bool isReeling = IsReeling(hit, character);
        if ((isReeling ? Reeling : set?.GetClip(hit.Position, hit.HitDirection, character))?.Motion is not { } clip)
        {
            return null;
        }

        // Time stands still in the next frame: a fade would hide the answer until it goes on.
        ClipState state = clips.Play(clip, 0f, ClipPlayer.HitLayer, fromStart: true);
        state.Time = StartsAt;
        clips.Layers[ClipPlayer.HitLayer].FadeTo(isReeling ? 1f : set!.Weight, 0f);
        return state;
    }

    /// <summary>The push that is left to do beside the way which the answer goes by itself.</summary>
    public Vector3 PushOf(in HitData hit, Transform character)
    {
        float way = WayOf(hit);
        return IsReeling(hit, character) ? hit.KnockbackForce * MathF.Max(0f, 1f - Reeling!.Clip!.Move(0.0, 1.0, false).Move.Length() / way) : hit.KnockbackForce;
    }

    private bool IsReeling(in HitData hit, Transform character) =>
        Reeling?.Clip != null && WayOf(hit) > FarthestPush && HitSides.Of(hit.HitDirection, character) == HitSide.Front;

    /// <summary>A push slows down to nothing, so it goes two thirds of the way.</summary>
    private static float WayOf(in HitData hit) => hit.KnockbackForce.Length() * hit.KnockbackDuration * 2f / 3f;

    private HitAnimationSet? SetFor(HitPower power)
    {
        foreach (HitAnimationSet set in Hits)
        {
            if (set.Power == power)
            {
                return set;
            }
        }

        return Hits.Count > 0 ? Hits[0] : null;
    }
}

/// <summary>How somebody takes blows of one strength, by height and side.</summary>
public sealed class HitAnimationSet
{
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

    public ClipTransition? GetKnockdownClip(Vector3 hitDirection, Transform character) => HitSides.Of(hitDirection, character) switch
    {
        HitSide.Right => Right,
        HitSide.Back => Back,
        HitSide.Left => Left,
        _ => Front,
    };

    public ClipTransition? GetStandUpClip(Vector3 knockdownDirection, Transform character) => StandUpFrom(HitSides.Of(knockdownDirection, character));

    /// <param name="side">From where the blow came after which somebody lies so: from the front on his back.</param>
    public ClipTransition? StandUpFrom(HitSide side) => side switch
    {
        HitSide.Right => StandUpRight,
        HitSide.Back => StandUpBack,
        HitSide.Left => StandUpLeft,
        _ => StandUpFront,
    };
}
