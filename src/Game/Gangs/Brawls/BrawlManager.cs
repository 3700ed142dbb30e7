using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>
/// Runs one brawl in a school's yard at a time: the way there, the fight, what it pays and the way back. Whoever leaves it in
/// any other way has used up the day's challenge and owes nothing else.
/// </summary>
public sealed partial class BrawlManager : Component
{
    private const string Source = "Brawl";

    /// <summary>The party begins around the player, so many metres from him.</summary>
    private const float Circle = 2f;

    /// <summary>The last one falls before the card covers him.</summary>
    private const float BeforeCard = 1.6f;

    /// <summary>Where whoever has lost gets up.</summary>
    [MustBeSet] public SceneSO? schoolScene;
    [MustBeSet] public BrawlController? brawlController;

    [Inject] private GameManager _game = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private GameDifficultyManager _difficulty = null!;
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private BrawlObjectiveTracker _tracker = null!;

    private Stage _stage;
    private BrawlSO? _config;
    private DifficultySettings? _opponentsDifficulty;
    private CharacterCombat? _playerCombat;
    private int _totalHits;

    private enum Stage
    {
        None,
        OnTheWay,
        Fighting,
        Over,
        GoingBack,
    }

    public event Action? BrawlStarted;

    public event Action? BrawlEnded;

    /// <summary>Raised with the id of whoever comes out to fight.</summary>
    public event Action<string>? EnemyCame;

    /// <summary>Raised when one opponent less is left.</summary>
    public event Action? EnemyDefeated;

    /// <summary>From the moment a challenge is accepted until it is won or lost.</summary>
    public bool IsBrawlActive => _stage is Stage.OnTheWay or Stage.Fighting;

    public BrawlSO? GetCurrentBrawlConfig() => _config;

    /// <summary>Takes the player and his party to a yard.</summary>
    /// <param name="difficulty">How hard its school fights; nothing for as hard as everybody.</param>
    /// <returns>Whether they are on their way. Otherwise nothing has changed, and no challenge is used up.</returns>
    public bool StartBrawl(BrawlSO? config, DifficultySettings? difficulty = null)
    {
        if (config is not { brawlScene: { } yard, enemySpawnPoints.Count: > 0 })
        {
            Log.Error($"[BrawlManager] '{config?.Key}' needs a yard and somebody to fight there.");
            return false;
        }

        if (_stage != Stage.None)
        {
            Log.Warning("A brawl is already active. Cannot start another brawl.");
            return false;
        }

        if (GetRemainingChallenges() <= 0)
        {
            Log.Info("Player has reached daily brawl limit.");
            return false;
        }

        SceneSO? from = _game.CurrentScene;
        _saves.SaveGame();
        _game.SwitchScene(yard, 0, true, false, null);
        if (!_game.IsLoading)
        {
            return false;
        }

        // However he leaves the yard, and whatever happens to the program there, he is found at home again.
        _game.GoesOnIn = from is { IsMainMenu: false } ? from : schoolScene;
        (_config, _opponentsDifficulty, _totalHits, _processedSpawnPointsCount, _stage) = (config, difficulty, 0, 0, Stage.OnTheWay);
        RecordChallenge();
        BrawlStarted?.Invoke();
        return true;
    }

    /// <summary>Ends the brawl as lost and brings everybody home.</summary>
    public void OnBrawlLost()
    {
        if (IsBrawlActive)
        {
            End();
            GoBack(schoolScene);
        }
    }

    /// <summary>Time is up: whoever had to beat them all has lost.</summary>
    internal void OnTimeOver()
    {
        if (_config is { requireAllEnemiesDefeatedToWin: false })
        {
            OnBrawlWon(_config);
        }
        else
        {
            _uiRegistry.ShowGameOver(static () => { });
        }
    }

    /// <summary>Back to where the challenge was sent, once the card has been read.</summary>
    public void ReturnToPreviousScenePublic()
    {
        if (_stage == Stage.Over)
        {
            GoBack(_game.GoesOnIn);
        }
    }

    protected override void OnWake() => _game.OnLoadingComplete += Arrive;

    protected override void OnDestroy() => _game.OnLoadingComplete -= Arrive;

    protected override void OnFrame()
    {
        if (_stage == Stage.OnTheWay && !_game.IsLoading)
        {
            Log.Error($"[BrawlManager] '{_config?.Key}' can't be reached.");
            CallOff();
        }
        else if (_stage is Stage.Fighting or Stage.Over && _game.IsLoading)
        {
            // He has gone to the menu, or plays another saved game.
            End();
            CleanUp();
        }
        else if (_stage == Stage.GoingBack && !_game.IsLoading)
        {
            CleanUp();
        }
        else if (_stage == Stage.Fighting)
        {
            Watch();
        }
    }

    private void Arrive()
    {
        if (_stage == Stage.OnTheWay && SceneSO.IsSame(_game.CurrentScene, _config!.brawlScene) && _players.PlayerManager is { } player)
        {
            _stage = Stage.Fighting;
            player.Teleport(_config.playerSpawnPosition, Maths.Turn(_config.playerSpawnRotation.Y));
            player.LookAhead();
            _companions.StandAround(player.Transform.Position, player.Transform.Yaw, Circle);
            _difficulty.FightWith(_opponentsDifficulty);
            _fights.SetForceCombatMode(true, Source);
            _playerCombat = _players.GetComponent<PlayerCombat>();
            if (_playerCombat != null)
            {
                _playerCombat.OnHitConfirmed += OnPlayerHit;
            }

            brawlController?.InitializeBrawl();
            _waves = Run(SpawnEnemies(_config));
        }
    }

    private void OnPlayerHit() => _totalHits++;

    /// <summary>Nobody came: neither side owes the other anything.</summary>
    private void CallOff()
    {
        GiveChallengeBack();
        End();
        if (SceneSO.IsSame(_game.CurrentScene, _config?.brawlScene))
        {
            GoBack(_game.GoesOnIn);
        }
        else
        {
            CleanUp();
        }
    }

    private void OnBrawlWon(BrawlSO config)
    {
        float left = config.timeLimit > 0f ? MathF.Max(0f, brawlController?.TimeRemaining ?? 0f) : 0f;
        End();
        _tracker.OnBrawlWon();
        var reward = new QuestReward { experience = config.xpReward, gold = config.moneyReward, itemRewards = [config.itemReward] };
        _players.GetComponent<PlayerStats>()?.GainXp(reward.experience);
        _money.AddCurrency(CurrencyType.Gold, reward.gold);
        if (config.itemReward != null)
        {
            _inventory.AddItem(config.itemReward);
        }

        _saves.SaveSoon();
        int hits = _totalHits;
        Host.Routines.After(this, BeforeCard, () =>
        {
            // Whoever still falls over something is carried home without it.
            if (_stage == Stage.Over && _players.PlayerManager is { Stats.CurrentHealth: > 0f })
            {
                _uiRegistry.ShowBrawlResult(new BrawlResult(config.brawlScene!, left, hits, reward), ReturnToPreviousScenePublic);
            }
        });
    }

    /// <summary>It is decided. Whoever is still there stays until everybody leaves.</summary>
    private void End()
    {
        if (!IsBrawlActive)
        {
            return;
        }

        _stage = Stage.Over;
        _waves?.Stop();
        brawlController?.StopTimer();
        if (_playerCombat != null)
        {
            _playerCombat.OnHitConfirmed -= OnPlayerHit;
            _playerCombat = null;
        }

        BrawlEnded?.Invoke();
    }

    private void GoBack(SceneSO? home)
    {
        LetGo();
        if (home != null)
        {
            _game.SwitchScene(home, _config?.returnSpawnPosition ?? 0, true, true, null);
        }

        _stage = _game.IsLoading ? Stage.GoingBack : _stage;
        if (_stage != Stage.GoingBack)
        {
            Log.Error($"[BrawlManager] There is no way back to '{home?.sceneName}'.");
            CleanUp();
        }
    }

    private void LetGo()
    {
        _fights.SetForceCombatMode(false, Source);
        _fights.ExitCombat();
    }

    private void CleanUp()
    {
        LetGo();
        _spawnedEnemies.Clear();
        (_config, _game.GoesOnIn, _opponentsDifficulty, _stage) = (null, null, null, Stage.None);
    }
}
