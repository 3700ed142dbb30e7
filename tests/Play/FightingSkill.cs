namespace Corvane.Play;

/// <summary>How somebody at the keys fights: how soon he answers a blow that he sees coming, and how often rightly.</summary>
public sealed record FightingSkill(double Reaction, double StrikesEvery, double AtFirst, double Learns, double AtBest)
{
    /// <summary>Guards whatever comes, and strikes in between.</summary>
    public static readonly FightingSkill Steady = new(0.0, 0.3, 1.0, 0.0, 1.0);

    /// <summary>Hammers one key, hardly answers at first, and learns a little from each blow; also from those that knocked him out.</summary>
    public static readonly FightingSkill Clumsy = new(0.38, 0.32, 0.1, 0.03, 0.75);

    /// <summary>Has played such games before.</summary>
    public static readonly FightingSkill Able = new(0.22, 0.22, 0.8, 0.02, 0.95);

    public static FightingSkill Named(string name) => name switch
    {
        "clumsily" => Clumsy,
        "ably" => Able,
        _ => throw new FormatException($"nobody fights '{name}'; there are clumsily, ably and, for talks, curiously and slowly"),
    };

    /// <summary>How likely he does the right thing at the sign with this number.</summary>
    public double Knows(int sign) => Math.Min(AtBest, AtFirst + Learns * sign);
}
