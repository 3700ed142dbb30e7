using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Kiosk;

/// <summary>How long somebody has waited for something rare.</summary>
internal record struct PullCounters(int SinceSR, int SinceSSR, int Total, bool IsFeaturedSure);

/// <summary>Draws prints, and reckons how often each kind comes in the long run, with all that is promised.</summary>
internal sealed class GachaRules(GachaPoolSO pool)
{
    /// <summary>Instead of something that he has already.</summary>
    private const int LeastInstead = 300, MostInstead = 500;

    private const float FeaturedShare = 0.5f;

    /// <summary>So many of all rarest prints show it in the long run, since whoever misses it gets it with the next one.</summary>
    private const float FeaturedInTheLongRun = 1f / (2f - FeaturedShare);

    private readonly float _rarest = pool.Kinds.Where(static kind => kind.Tier == GachaTier.SSR).Sum(static kind => kind.Share);

    /// <param name="isWanted">Whether something would be of any use to him.</param>
    public GachaReward Draw(ref PullCounters counters, Chance chance, Func<Asset, bool> isWanted)
    {
        counters = counters with { Total = counters.Total + 1, SinceSR = counters.SinceSR + 1, SinceSSR = counters.SinceSSR + 1 };
        PrintKind kind = DrawKind(counters, chance);
        if (kind.Tier == GachaTier.SSR)
        {
            counters = counters with { SinceSR = 0, SinceSSR = 0 };
            if (pool.featuredSSR is { } featured && isWanted(featured))
            {
                bool isFeatured = counters.IsFeaturedSure || chance.Happens(FeaturedShare);
                counters.IsFeaturedSure = !isFeatured;
                if (isFeatured)
                {
                    return new GachaReward(GachaRewardType.COSTUME, GachaTier.SSR, featured);
                }
            }
        }
        else if (kind.Tier == GachaTier.SR)
        {
            counters.SinceSR = 0;
        }

        return Print(kind, chance, isWanted);
    }

    /// <summary>Something to hang beside the real print. It counts for nothing.</summary>
    public GachaReward Decorate(Chance chance) => Print(pool.Kinds[chance.Whole(0, pool.Kinds.Count)], chance, static _ => true);

    /// <param name="isFeatured">Whether the print in the window is one that he hasn't got.</param>
    /// <returns>The share of each kind among very many prints, in the order of the pool.</returns>
    public float[] GetShares(bool isFeatured)
    {
        // Each of the rarest prints begins everything anew: what comes until then stands for all time.
        float[] waiting = new float[pool.srPityThreshold], sums = new float[pool.Kinds.Count];
        waiting[0] = 1f;
        float length = 0f;
        for (int sinceRarest = 1; sinceRarest <= pool.ssrPityThreshold; sinceRarest++)
        {
            float[] next = new float[pool.srPityThreshold];
            for (int since = 0; since < waiting.Length; since++)
            {
                length += waiting[since];
                for (int i = 0; i < sums.Length; i++)
                {
                    float share = waiting[since] * ShareOf(pool.Kinds[i], since + 1, sinceRarest);
                    sums[i] += share;
                    if (share > 0f && pool.Kinds[i].Tier != GachaTier.SSR)
                    {
                        next[pool.Kinds[i].Tier == GachaTier.SR ? 0 : since + 1] += share;
                    }
                }
            }

            waiting = next;
        }

        if (isFeatured)
        {
            int costume = pool.Kinds.ToList().FindIndex(static kind => kind is { Tier: GachaTier.SSR, Type: GachaRewardType.COSTUME });
            float rarest = 0f;
            for (int i = 0; i < sums.Length; i++)
            {
                if (pool.Kinds[i].Tier == GachaTier.SSR)
                {
                    rarest += sums[i];
                    sums[i] *= 1f - FeaturedInTheLongRun;
                }
            }

            sums[costume] += rarest * FeaturedInTheLongRun;
        }

        return [.. sums.Select(sum => sum / length)];
    }

    /// <summary>How often a kind comes at this moment.</summary>
    private float ShareOf(PrintKind kind, int sinceSR, int sinceSSR)
    {
        if (sinceSSR >= pool.ssrPityThreshold || sinceSR >= pool.srPityThreshold)
        {
            GachaTier due = sinceSSR >= pool.ssrPityThreshold ? GachaTier.SSR : GachaTier.SR;
            return kind.Tier == due ? kind.Share / pool.Kinds.Where(other => other.Tier == due).Sum(static other => other.Share) : 0f;
        }

        float wait = sinceSSR < pool.ssrSoftPityStart ? 0f : (sinceSSR - pool.ssrSoftPityStart) / (float)Math.Max(1, pool.ssrPityThreshold - pool.ssrSoftPityStart);
        float rarest = _rarest + (1f - _rarest) * wait;
        return kind.Share * (kind.Tier == GachaTier.SSR ? rarest / _rarest : (1f - rarest) / (1f - _rarest));
    }

    private PrintKind DrawKind(in PullCounters counters, Chance chance)
    {
        float left = chance.Value;
        PrintKind last = pool.Kinds[0];
        foreach (PrintKind kind in pool.Kinds)
        {
            float share = ShareOf(kind, counters.SinceSR, counters.SinceSSR);
            if (share > 0f)
            {
                last = kind;
                left -= share;
                if (left < 0f)
                {
                    break;
                }
            }
        }

        return last;
    }

    private static GachaReward Print(PrintKind kind, Chance chance, Func<Asset, bool> isWanted)
    {
        if (kind.IsAmount)
        {
            return new GachaReward(kind.Type, kind.Tier, null, chance.WholeThrough(kind.From, kind.Through));
        }

        Asset[] wanted = [.. kind.Pool.Where(isWanted)];
        return wanted.Length > 0 ? new GachaReward(kind.Type, kind.Tier, chance.Pick(wanted)) : new GachaReward(GachaRewardType.EXP, kind.Tier, null, chance.WholeThrough(LeastInstead, MostInstead));
    }
}
