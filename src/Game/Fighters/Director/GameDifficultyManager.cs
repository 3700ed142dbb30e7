using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;

namespace Corvane.Game.Fighters.Director;

/// <summary>How hard the others fight just now: as set, unless a quest that is played here has a difficulty of its own.</summary>
public sealed class GameDifficultyManager : Component
{
    [MustBeSet] public DifficultySettings? currentDifficulty;

    [Inject] private GameManager _game = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;
    [Inject] private CombatModeRegistry _fights = null!;

    private DifficultySettings? _ofFight;

    /// <summary>What is in force where nothing else asks.</summary>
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

        return _ofFight ?? currentDifficulty;
    }

    /// <summary>
    /// From now until the fight is over, this gang fights as its place on the town's board says: the more places it stands above
    /// the player's, the harder. Those who are there already take it up, with full health.
    /// </summary>
    public void FightByRank(CharacterFaction gang, string map = GangRankDifficultyMap.StreetKey)
    {
        if (_fights.IsCombatModeEnabled)
        {
            // Whoever joins a fight fights as the others do.
            return;
        }

        int rank = _gangBoard.RankOf(gang);
        _ofFight = rank > 0 ? Host.Assets.Get<GangRankDifficultyMap>(map)?.ResolveByDelta(_gangBoard.PlayerRank, rank) : null;
        if (_ofFight != null)
        {
            RefreshAllEnemyDifficulty();
        }
    }

    /// <summary>From now until the fight is over everybody fights like that; nothing for as before.</summary>
    public void FightWith(DifficultySettings? settings) => _ofFight = settings;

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
        _fights.OnCombatDisabled += EndFight;
    }

    protected override void OnDestroy()
    {
        _quests.QuestStarted -= OnQuestStarted;
        _fights.OnCombatDisabled -= EndFight;
    }

    private void EndFight() => _ofFight = null;

    private void OnQuestStarted(RuntimeQuest quest)
    {
        if (DefinitionOf(quest) is { overrideDifficulty: not null })
        {
            Host.Routines.After(this, 0f, RefreshAllEnemyDifficulty);
        }
    }

    private QuestSO? DefinitionOf(RuntimeQuest quest) => _quests.FindDefinition(quest.questId);
}
