namespace Corvane.Game.Gangs.Boards;

/// <summary>What the other gangs make of a week: the same gang in the same week always makes the same.</summary>
public static class NpcGangSimulator
{
    /// <summary>They grow for so many weeks, by this share in all; and each week has its own luck, up to that share.</summary>
    public const int TotalStoryWeeks = 12;
    public const double MaxProgressionBonus = 0.2, JitterAmplitude = 0.15;

    public static int GetWeeklyScore(Gang gang, int weekNum) =>
        (int)(ComputeWeekProgression(weekNum) * ((1.0 + JitterAmplitude * Fnv1aHash01(gang.BoardId, weekNum)) * gang.Baseline));

    public static double ComputeWeekProgression(int weekNum) =>
        weekNum < 0 ? 1.0 : 1.0 + MaxProgressionBonus * Math.Min(weekNum, TotalStoryWeeks) / TotalStoryWeeks;

    /// <summary>From 0 to 1.</summary>
    public static double Fnv1aHash01(string boardId, int weekNum)
    {
        uint hash = 2166136261;
        foreach (char letter in $"{boardId}:{Math.Max(0, weekNum)}")
        {
            hash = (hash ^ letter) * 16777619;
        }

        return hash / (double)uint.MaxValue;
    }
}
