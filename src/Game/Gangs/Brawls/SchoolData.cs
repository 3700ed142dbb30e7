using Corvane.Engine.Content;
using Corvane.Game.Fighters.Director;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>A school that can be challenged. Names are keys of texts.</summary>
public sealed class SchoolData
{
    public string schoolName = "";
    public string schoolDescription = "";
    public DifficultySettings? difficulty;
    [MustBeSet] public BrawlSO? brawlConfig;
    [AtLeast(0)] public int xpReward;
    [AtLeast(0)] public int moneyReward;
}
