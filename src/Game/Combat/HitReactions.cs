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

    /// <summary>Plays the answer to a blow over whatever the body does.</summary>
    public ClipState? Play(ClipPlayer clips, in HitData hit, Transform character)
    {
        HitAnimationSet? set = SetFor(hit.Power);
        if (set?.GetClip(hit.Position, hit.HitDirection, character)?.Motion is not { } clip)
        {
            return null;
        }

        // Time stands still in the next frame: a fade would hide the answer until it goes on.
        ClipState state = clips.Play(clip, 0f, ClipPlayer.HitLayer, fromStart: true);
        state.Time = StartsAt;
        clips.Layers[ClipPlayer.HitLayer].FadeTo(set.Weight, 0f);
        return state;
    }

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
