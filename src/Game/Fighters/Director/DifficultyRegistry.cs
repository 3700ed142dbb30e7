using Corvane.Engine;

namespace Corvane.Game.Fighters.Director;

/// <summary>Holds the scene's difficulty. Without one everybody fights by his own values.</summary>
public sealed class DifficultyRegistry
{
    private GameDifficultyManager? _instance;

    /// <summary>What was set, without the exceptions that quests make.</summary>
    public DifficultySettings? CurrentDifficulty => Instance?.CurrentDifficulty;

    private GameDifficultyManager? Instance => _instance.IsAlive() ? _instance : null;

    public void Register(GameDifficultyManager manager) => _instance = manager;

    public DifficultySettings? GetCurrentDifficulty() => Instance?.GetCurrentDifficulty();
}
