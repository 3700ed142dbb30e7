namespace Corvane.Soak.Friends;

/// <summary>What somebody should have after so many hours: who goes straight through the story, and who does everything.</summary>
internal sealed class Plan((double Hours, double Level, double Gold)[] points)
{
    /// <summary>By how much somebody may be off.</summary>
    private const double Allowed = 0.2;

    public static readonly Plan Straight = new([(1.6, 6, 900), (2, 8, 4200), (4, 12, 6300), (6, 15, 10000), (8, 20, 14000), (10, 26, 18000)]);

    public static readonly Plan Everything = new([(1.6, 6, 900), (2, 8, 6900), (4, 11, 23000), (6, 14, 39000), (8, 17, 64000), (10, 20, 80000), (21, 30, 230000), (30, 35, 490000)]);

    /// <summary>What he has beside what he should have, with a mark where they don't agree.</summary>
    public string Compare(double hours, int level, int gold) =>
        $"{Compare(level, At(hours, static point => point.Level)),-10} {Compare(gold, At(hours, static point => point.Gold)),-18}";

    private static string Compare(double has, double should) => $"{has:0} ({should:0}){(Math.Abs(has - should) > should * Allowed ? " !" : "")}";

    private double At(double hours, Func<(double Hours, double Level, double Gold), double> value)
    {
        int next = Math.Max(1, Array.FindIndex(points, point => point.Hours >= hours) is var found and >= 0 ? found : points.Length - 1);
        (double from, double to) = (points[next - 1].Hours, points[next].Hours);
        double share = Math.Clamp((hours - from) / (to - from), 0.0, 1.0);
        return value(points[next - 1]) * (1.0 - share) + value(points[next]) * share;
    }
}
