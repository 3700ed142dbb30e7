using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Director;

/// <summary>Holds the scene's difficulty. Without one everybody fights by his own values.</summary>
public sealed class DifficultyRegistry : ManagerRegistry<GameDifficultyManager>
{
    /// <summary>What was set, without the exceptions that quests make.</summary>
    public DifficultySettings? CurrentDifficulty => Instance?.CurrentDifficulty;

    public DifficultySettings? GetCurrentDifficulty() => Instance?.GetCurrentDifficulty();
}
