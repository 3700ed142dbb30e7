namespace Corvane.Soak.Friends;

/// <summary>
/// What somebody should have after all that he has done: the story brings what it brings to whoever goes straight through it, and
/// everything else adds what it was planned to bring, in gold and in shares of a level.
/// </summary>
internal sealed class Plan
{
    /// <summary>By how much somebody may be off.</summary>
    private const double Allowed = 0.2;

    /// <summary>Experience for the second level, and how much more each next one needs.</summary>
    private const double FirstLevel = 100.0, NextLevel = 1.12;

    /// <summary>Somebody who goes straight through the story: hours, level, gold.</summary>
    private static readonly (double Hours, double Level, double Gold)[] s_story =
        [(0, 1, 0), (1.6, 6, 1700), (2, 8, 4000), (4, 12, 14500), (6, 15, 27500), (8, 20, 41000), (10, 26, 48000)];

    /// <summary>Fifteen talks win a friend, who comes along from 75 on.</summary>
    private const double ByTalk = 75.0 / 15.0;

    private double _hours, _gold, _experience, _friendship;

    /// <param name="hours">So far he has come in the story.</param>
    public Plan(double hours)
    {
        Follow(hours);
    }

    /// <summary>So many more hours of the story.</summary>
    public void Follow(double hours)
    {
        (double level, double gold) before = At(_hours), after = At(_hours += hours);
        _experience += ExperienceOf(after.level) - ExperienceOf(before.level);
        _gold += after.gold - before.gold;
    }

    public void Add(double gold, double experience = 0.0, double share = 0.0)
    {
        _gold += gold;
        _experience += experience + share * FirstLevel * Math.Pow(NextLevel, Math.Floor(Level) - 1.0);
    }

    /// <summary>An hour with a friend.</summary>
    public void Talk() => _friendship += ByTalk;

    /// <summary>What the story brings two people who go through it together.</summary>
    public void Share(int points) => _friendship += points;

    /// <summary>What he has beside what he should have, with a mark where they don't agree.</summary>
    public string Compare(int level, int gold, int friendship) => $"{Compare(level, Level),-10} {Compare(gold, _gold),-18} {Compare(friendship, _friendship),-12}";

    private double Level => 1.0 + Math.Log(1.0 + _experience * (NextLevel - 1.0) / FirstLevel) / Math.Log(NextLevel);

    private static double ExperienceOf(double level) => FirstLevel * (Math.Pow(NextLevel, level - 1.0) - 1.0) / (NextLevel - 1.0);

    private static string Compare(double has, double should) => $"{has:0} ({should:0}){(Math.Abs(has - should) > should * Allowed ? " !" : "")}";

    private static (double Level, double Gold) At(double hours)
    {
        int next = Math.Max(1, Array.FindIndex(s_story, point => point.Hours >= hours) is var found and >= 0 ? found : s_story.Length - 1);
        (double Hours, double Level, double Gold) from = s_story[next - 1], to = s_story[next];
        double share = Math.Clamp((hours - from.Hours) / (to.Hours - from.Hours), 0.0, 1.0);
        return (from.Level + share * (to.Level - from.Level), from.Gold + share * (to.Gold - from.Gold));
    }
}
