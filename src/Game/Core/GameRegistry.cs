using Corvane.Engine;
using Corvane.Game.Things;

namespace Corvane.Game.Core;

/// <summary>
/// Stands before the game manager and carries what everybody shares: the events of the scene flow, the claim on one
/// press of the interact key, what holds play back, and the calls that open the screens.
/// </summary>
public sealed class GameRegistry(GameClock time) : Registry<IGameService>, IGameService
{
    /// <summary>The hold of a conversation.</summary>
    public const string TalkLock = "Dialogue";

    private readonly List<string> _interactionLocks = [];
    private long _interactClaimedFrame = -1;

    public event Action? OnInteract;

    /// <summary>Raised for every request, also one that is then refused.</summary>
    public event Action<SceneSO>? OnBeforeSwitchScene;

    public event Action? OnSwitchScene;

    public event Action? OnLoadingComplete;

    /// <summary>Raised when walking on led into another place, without a switch.</summary>
    public event Action<SceneSO>? OnCurrentSceneChanged;

    public event Action? OnRequestPlayerCharacterRefresh;

    public event Action? OnInteractionUnlocked;

    public bool IsLoading => Service?.IsLoading ?? false;

    public SceneSO? CurrentScene => Service?.CurrentScene;

    public bool IsDebugMode => Service?.IsDebugMode ?? false;

    public bool MobileUI => Service?.MobileUI ?? true;

    public bool IsInteractionLocked => _interactionLocks.Count > 0;

    /// <summary>Whether a break is possible: nothing holds play back, or only a talk, which can wait.</summary>
    public bool MayPause
    {
        get
        {
            for (int i = 0; i < _interactionLocks.Count; i++)
            {
                if (_interactionLocks[i] != TalkLock)
                {
                    return false;
                }
            }

            return !IsLoading;
        }
    }

    public SceneObject? GetPlayer() => Service?.GetPlayer();

    public SceneSO? GetSceneData(string sceneName) => Service?.GetSceneData(sceneName);

    public void SwitchScene(SceneSO targetScene, int targetIndex, bool noAds, bool saveGame, string? physicalDestinationSceneName)
    {
        OnBeforeSwitchScene?.Invoke(targetScene);
        Service?.SwitchScene(targetScene, targetIndex, noAds, saveGame, physicalDestinationSceneName);
    }

    public void ReturnToMainMenu() => Service?.ReturnToMainMenu();

    public void LoadScene(string sceneName) => Service?.LoadScene(sceneName);

    public void ReloadScene(string sceneName) => Service?.ReloadScene(sceneName);

    public void PauseGame() => Service?.PauseGame();

    public void SetPaused(bool paused) => Service?.SetPaused(paused);

    public void UpdateCurrentSceneForStreaming(SceneSO? scene)
    {
        if (scene == null || CurrentScene == scene)
        {
            return;
        }

        Service?.UpdateCurrentSceneForStreaming(scene);
        if (CurrentScene == scene)
        {
            OnCurrentSceneChanged?.Invoke(scene);
        }
    }

    public void PrepareSceneForUnload(string sceneName) => Service?.PrepareSceneForUnload(sceneName);

    public void MovePlayerToBaseScene() => Service?.MovePlayerToBaseScene();

    public void RegisterSpawnPoint(SpawnPosition position, Transform place) => Service?.RegisterSpawnPoint(position, place);

    public void UnregisterSpawnPoint(SpawnPosition position) => Service?.UnregisterSpawnPoint(position);

    public Transform? GetSpawnPoint(SpawnPosition position) => Service?.GetSpawnPoint(position);

    public void StartGame(SceneSO scene, string playerTemplate, bool noAds, bool saveGame) =>
        Service?.StartGame(scene, playerTemplate, noAds, saveGame);

    public void StartGame() => Service?.StartGame();

    public void ActivateOneShot() => Service?.ActivateOneShot();

    /// <summary>True for the first who asks in a frame, so that one press does one thing.</summary>
    public bool TryClaimInteract()
    {
        if (_interactClaimedFrame == time.FrameNumber)
        {
            return false;
        }

        _interactClaimedFrame = time.FrameNumber;
        return true;
    }

    /// <summary>Holds back play: no mounting, no pause menu.</summary>
    public void PushInteractionLock(string reason) => _interactionLocks.Add(reason);

    public void PopInteractionLock(string reason)
    {
        if (_interactionLocks.Remove(reason) && _interactionLocks.Count == 0)
        {
            OnInteractionUnlocked?.Invoke();
        }
    }

    public void ClearInteractionLocks()
    {
        if (_interactionLocks.Count > 0)
        {
            _interactionLocks.Clear();
            OnInteractionUnlocked?.Invoke();
        }
    }

    public void OpenQuest() => LoadScene("Quest");

    public void OpenBackpack() => LoadScene("Backpack");

    public void OpenShop() => LoadScene("Shop");

    /// <summary>The shop whose goods the item shop's screen shows.</summary>
    public string ActiveItemShopName { get; private set; } = "";

    public IReadOnlyList<ItemSO> ActiveItemShopItems { get; private set; } = [];

    public IReadOnlyList<string> ActiveItemShopCategoryNames { get; private set; } = [];

    public void OpenItemShop(string shopName, IReadOnlyList<ItemSO> items, IReadOnlyList<string> categoryNames)
    {
        (ActiveItemShopName, ActiveItemShopItems, ActiveItemShopCategoryNames) = (shopName, items, categoryNames);
        LoadScene("Item Shop");
    }

    /// <summary>Leaves the shop.</summary>
    public void OpenItemShop() => OpenItemShop("", [], []);

    public void OpenParty() => LoadScene("Party");

    public void OpenCharSelection() => LoadScene("CharacterSelection");

    /// <summary>Opens the settings, or closes them when they are open.</summary>
    public void OpenSettings() => LoadScene("Settings");

    public void CloseSettings() => OpenSettings();

    public void OpenExam() => LoadScene("Exam");

    public void OpenMusicGame() => LoadScene("RhythmGame");

    public void NotifyInteract() => OnInteract?.Invoke();

    public void RequestPlayerCharacterRefresh() => OnRequestPlayerCharacterRefresh?.Invoke();

    internal void NotifySwitchScene() => OnSwitchScene?.Invoke();

    internal void NotifyLoadingComplete() => OnLoadingComplete?.Invoke();
}
