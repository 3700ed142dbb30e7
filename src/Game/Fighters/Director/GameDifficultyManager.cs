using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests;

namespace Corvane.Game.Fighters.Director;

/// <summary>How hard the others fight just now: as set, unless a quest that is played here has a difficulty of its own.</summary>
public sealed class GameDifficultyManager : Component
{
    [MustBeSet] public DifficultySettings? currentDifficulty;

    [Inject] private GameManager _game = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    /// <summary>Brawls and ambushes set their own and put the old one back.</summary>
    [NotAuthored]
    public DifficultySettings? CurrentDifficulty
    {
        get => currentDifficulty;
        set => currentDifficulty = value;
    }

    public DifficultySettings? GetCurrentDifficulty()
    {
        IReadOnlyList<RuntimeQuest> active = _quests.GetActiveQuests();
        for (int i = 0; i < active.Count; i++)
        {
            if (DefinitionOf(active[i]) is { overrideDifficulty: { } own } quest && IsCurrentSceneMatching(quest.questLocation))
            {
                return own;
            }
        }

        return currentDifficulty;
    }

    public bool IsCurrentSceneMatching(SpawnArea area) => _game.CurrentScene?.sceneArea == area;

    /// <summary>Gives everybody who is there the difficulty of this moment, with full health.</summary>
    public void RefreshAllEnemyDifficulty()
    {
        DifficultySettings? settings = GetCurrentDifficulty();
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            enemy.ApplyDifficultySettings(settings);
        }
    }

    protected override void OnWake()
    {
        _quests.QuestStarted += OnQuestStarted;
    }

    protected override void OnDestroy()
    {
        _quests.QuestStarted -= OnQuestStarted;
    }

    private void OnQuestStarted(RuntimeQuest quest)
    {
        if (DefinitionOf(quest) is { overrideDifficulty: not null })
        {
            Host.Routines.After(this, 0f, RefreshAllEnemyDifficulty);
        }
    }

    private QuestSO? DefinitionOf(RuntimeQuest quest) => _quests.FindDefinition(quest.questId);
}
