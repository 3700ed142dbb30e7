using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>
/// Stands before the game manager and carries what everybody shares: the events of the scene flow, the claim on one
/// press of the interact key, the count of interaction locks, and the calls that open the screens.
/// </summary>
public sealed class GameRegistry(GameClock time) : IGameService
{
    private IGameService? _activeGameService;
    private long _interactClaimedFrame = -1;
    private int _interactionLockCount;

    public event Action? OnInteract;

    /// <summary>Raised for every request, also one that is then refused.</summary>
    public event Action<SceneSO>? OnBeforeSwitchScene;

    public event Action? OnSwitchScene;

    public event Action? OnLoadingComplete;

    /// <summary>Raised when walking on led into another place, without a switch.</summary>
    public event Action<SceneSO>? OnCurrentSceneChanged;

    public event Action? OnRequestPlayerCharacterRefresh;

    public event Action? OnInteractionUnlocked;

    public bool IsLoading => _activeGameService?.IsLoading ?? false;

    public SceneSO? CurrentScene => _activeGameService?.CurrentScene;

    public bool IsDebugMode => _activeGameService?.IsDebugMode ?? false;

    public bool MobileUI => _activeGameService?.MobileUI ?? true;

    public bool IsInteractionLocked => _interactionLockCount > 0;

    public void RegisterImplementation(IGameService service) => _activeGameService = service;

    public SceneObject? GetPlayer() => _activeGameService?.GetPlayer();

    public SceneSO? GetSceneData(string sceneName) => _activeGameService?.GetSceneData(sceneName);

    public void SwitchScene(SceneSO targetScene, int targetIndex, bool noAds, bool saveGame, string? physicalDestinationSceneName)
    {
        OnBeforeSwitchScene?.Invoke(targetScene);
        _activeGameService?.SwitchScene(targetScene, targetIndex, noAds, saveGame, physicalDestinationSceneName);
    }

    public void ReturnToMainMenu() => _activeGameService?.ReturnToMainMenu();

    public void LoadScene(string sceneName) => _activeGameService?.LoadScene(sceneName);

    public void ReloadScene(string sceneName) => _activeGameService?.ReloadScene(sceneName);

    public void PauseGame() => _activeGameService?.PauseGame();

    public void SetPaused(bool paused) => _activeGameService?.SetPaused(paused);

    public void UpdateCurrentSceneForStreaming(SceneSO? scene)
    {
        if (scene == null || CurrentScene == scene)
        {
            return;
        }

        _activeGameService?.UpdateCurrentSceneForStreaming(scene);
        if (CurrentScene == scene)
        {
            OnCurrentSceneChanged?.Invoke(scene);
        }
    }

    public void PrepareSceneForUnload(string sceneName) => _activeGameService?.PrepareSceneForUnload(sceneName);

    public void MovePlayerToBaseScene() => _activeGameService?.MovePlayerToBaseScene();

    public void RegisterSpawnPoint(SpawnPosition position, Transform place) => _activeGameService?.RegisterSpawnPoint(position, place);

    public void UnregisterSpawnPoint(SpawnPosition position) => _activeGameService?.UnregisterSpawnPoint(position);

    public Transform? GetSpawnPoint(SpawnPosition position) => _activeGameService?.GetSpawnPoint(position);

    public void StartGame(SceneSO scene, string playerTemplate, bool noAds, bool saveGame) =>
        _activeGameService?.StartGame(scene, playerTemplate, noAds, saveGame);

    public void StartGame() => _activeGameService?.StartGame();

    public void ActivateOneShot() => _activeGameService?.ActivateOneShot();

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

    /// <summary>Holds back play: no mounting, no pause menu. The reason is for whoever reads the code.</summary>
    public void PushInteractionLock(string reason) => _interactionLockCount++;

    public void PopInteractionLock(string reason)
    {
        if (_interactionLockCount > 0 && --_interactionLockCount == 0)
        {
            OnInteractionUnlocked?.Invoke();
        }
    }

    public void ClearInteractionLocks()
    {
        if (_interactionLockCount > 0)
        {
            _interactionLockCount = 0;
            OnInteractionUnlocked?.Invoke();
        }
    }

    public void OpenQuest() => LoadScene("Quest");

    public void OpenBackpack() => LoadScene("Backpack");

    public void OpenShop() => LoadScene("Shop");

    public void OpenParty() => LoadScene("Party");

    public void OpenCharSelection() => LoadScene("CharacterSelection");

    public void OpenSettings() => LoadScene("Settings");

    public void OpenExam() => LoadScene("Exam");

    public void OpenMusicGame() => LoadScene("RhythmGame");

    public void NotifyInteract() => OnInteract?.Invoke();

    public void RequestPlayerCharacterRefresh() => OnRequestPlayerCharacterRefresh?.Invoke();

    internal void NotifySwitchScene() => OnSwitchScene?.Invoke();

    internal void NotifyLoadingComplete() => OnLoadingComplete?.Invoke();
}
