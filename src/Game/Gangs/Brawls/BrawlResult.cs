using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>How a brawl was won.</summary>
/// <param name="TimeLeft">Seconds.</param>
/// <param name="Hits">Blows that the player himself landed.</param>
public sealed record BrawlResult(SceneSO Yard, float TimeLeft, int Hits, QuestReward Reward)
{
    /// <summary>So many seconds left make an S, an A, a B, a C.</summary>
    public const float SecondsForS = 240f, SecondsForA = 180f, SecondsForB = 120f, SecondsForC = 60f;

    public string Rank => TimeLeft switch
    {
        >= SecondsForS => "S",
        >= SecondsForA => "A",
        >= SecondsForB => "B",
        >= SecondsForC => "C",
        _ => "D",
    };

    public string Time => $"{(int)(TimeLeft / 60f):00}:{(int)(TimeLeft % 60f):00}";

    public int Score => (int)(TimeLeft * 100f) + Hits * 50;
}
