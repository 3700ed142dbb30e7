using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

public sealed class Street(string name, string title, StreetKind kind, Route line, float?[] heights, PlanLine source)
{
    public string Name { get; } = name;

    public string Title { get; } = title;

    public StreetKind Kind { get; } = kind;

    public Route Line { get; } = line;

    public PlanLine Source { get; } = source;

    /// <summary>Heights at the line's points; where the plan gives none, the land decides.</summary>
    public float?[] Heights { get; } = heights;

    public float HalfLanes => Kind.Lanes / 2f;

    /// <summary>From the middle to the house fronts.</summary>
    public float HalfWidth => Kind.Lanes / 2f + Kind.Walk;

    public float HeightAt(float passed)
    {
        for (int i = 1; i < Line.Points.Count; i++)
        {
            if (passed <= Line.Passed(i) || i == Line.Points.Count - 1)
            {
                float from = Line.Passed(i - 1), length = Line.Passed(i) - from;
                float t = length > 0f ? Math.Clamp((passed - from) / length, 0f, 1f) : 0f;
                return (Heights[i - 1] ?? 0f) * (1f - t) + (Heights[i] ?? 0f) * t;
            }
        }

        return Heights[0] ?? 0f;
    }

    /// <summary>1 if a compass letter means the right side, −1 for the left one, 0 for the middle.</summary>
    public int Side(string letter, float from, float to, PlanLine line)
    {
        switch (letter)
        {
            case "mid":
                return 0;
            case "right":
                return 1;
            case "left":
                return -1;
        }

        Vector2 wanted = Compass.Direction(letter, line);
        float sum = 0f;
        for (int i = 0; i <= 8; i++)
        {
            sum += Vector2.Dot(Line.Right(from + (to - from) * i / 8f), wanted);
        }

        return sum >= 0f ? 1 : -1;
    }
}
