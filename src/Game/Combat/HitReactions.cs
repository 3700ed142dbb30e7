using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat;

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
