using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Quests;

namespace Corvane.Game.Core;

/// <summary>Switches between places, and screens that open over them.</summary>
public sealed partial class GameManager
{
    /// <summary>The loading screen stays at least this long, so that it never flashes.</summary>
    private const double ShortestLoading = 2.0;

    /// <summary>So many pictures of a place are drawn behind the loading screen: the first three wait for everybody who is in them.</summary>
    private const int Rehearsals = 4;

    private const string ScreenLock = "LoadScene";

    private const double LongestWaitForSurroundings = 10.0, LongestWaitForStory = 1.0;

    /// <summary>Answers whether everything that would be seen on arrival is there; asked while the loading screen is up.</summary>
    public Func<bool>? AreSurroundingsReady { get; set; }

    /// <summary>What lies over the place: whoever travels leaves it.</summary>
    private readonly List<string> _openScreens = [];

    /// <summary>One way from a place to another.</summary>
    private sealed record Journey(SceneSO Target, string PhysicalScene, bool SaveGame, bool IsStart, Action Arrive, Task? Preparing = null, Vector3? StandsAt = null, SpawnPosition? Arrival = null, bool IsWalk = false);

    /// <param name="lookAt">What the player has come for and sees first; by default he looks as if he came out of the door behind him.</param>
    /// <param name="standAt">Where he arrives, if at none of the place's own points.</param>
    /// <param name="isWalk">Whether he leaves on his own legs, through a door or round a corner.</param>
    public void SwitchScene(SceneSO targetScene, int targetIndex, bool noAds, bool saveGame, string? physicalDestinationSceneName, Vector3? lookAt = null, Vector3? standAt = null, bool isWalk = false)
    {
        OnBeforeSwitchScene?.Invoke(targetScene);
        bool mayShowAd = !noAds && !IsSwitching && adsScenes.Exists(place => SceneSO.IsSame(place, targetScene));
        Switch(targetScene, targetIndex, saveGame, physicalDestinationSceneName, lookAt, standAt, isWalk);
        if (mayShowAd)
        {
            OnInterruptibleJourney?.Invoke();
        }
    }

    private void Switch(SceneSO targetScene, int targetIndex, bool saveGame, string? physicalDestinationSceneName, Vector3? lookAt = null, Vector3? standAt = null, bool isWalk = false)
    {
        if (IsLoading || _isSceneOperationInProgress)
        {
            return;
        }

        string physicalScene = string.IsNullOrWhiteSpace(physicalDestinationSceneName) ? targetScene.sceneName : physicalDestinationSceneName;
        if (!CanArrive(targetScene, physicalScene))
        {
            return;
        }

        SpawnPosition[] places = targetScene.spawnPos;
        SpawnPosition? place = targetScene.IsMainMenu ? null : places[targetIndex >= 0 && targetIndex < places.Length ? targetIndex : 0];
        Set(new Journey(targetScene, physicalScene, saveGame, false, () =>
        {
            if (place is { } spawn)
            {
                PlacePlayer(targetScene, spawn, physicalScene, lookAt, standAt);
            }
        }, StandsAt: standAt, Arrival: place, IsWalk: isWalk), "SwitchScene");
    }

    public void ReturnToMainMenu()
    {
        if (IsLoading || _isSceneOperationInProgress || defaultScene == null)
        {
            return;
        }

        _saves.LeaveGame();
        GetPlayer()?.Destroy();
        _player = null;
        Switch(defaultScene, 0, false, null);
    }

    /// <summary>Goes to a place of the catalogue.</summary>
    public void LoadScene(string sceneName)
    {
        if (GetSceneData(sceneName) is { } place)
        {
            SwitchScene(place, 0, false, true, null);
        }
        else
        {
            Log.Error($"[GameManager] There is no place '{sceneName}'.");
        }
    }

    internal void OpenScreen(string name)
    {
        if (!World.CanLoad(name))
        {
            Log.Error($"[GameManager] There is no screen '{name}'.");
        }
        else if (!IsSwitching)
        {
            _openScreens.Add(name);
            Operate(World.Load, name);
        }
    }

    internal void CloseScreen(string name)
    {
        if (!IsSwitching)
        {
            _openScreens.Remove(name);
            Operate(World.Unload, name);
        }
    }

    public void PrepareSceneForUnload(string sceneName)
    {
        // Whoever draws crowds lets go of them in the disable callbacks; nothing needs to be told before.
    }

    private bool CanArrive(SceneSO target, string physicalScene)
    {
        if (!World.CanLoad(physicalScene))
        {
            Log.Error($"[GameManager] There is no scene '{physicalScene}' to go to.");
            return false;
        }

        if (!target.IsMainMenu && target.spawnPos.Length == 0)
        {
            Log.Error($"[GameManager] targetScene '{target.sceneName}' has no spawn positions!");
            return false;
        }

        return true;
    }

    private void Set(Journey journey, string reason)
    {
        IsLoading = true;
        Time.ClearHolds();
        PushInteractionLock(reason);
        _switch = Run(Travel(journey));
    }

    private IEnumerator Travel(Journey journey)
    {
        bool hasArrived = false;
        try
        {
            _uiRegistry.DisableInteractionUI();
            if (!journey.IsStart)
            {
                MovePlayerToBaseScene();
            }

            double start = Time.RealNow;
            bool keepsPicture = !journey.IsStart && CurrentScene is { IsMainMenu: false } && !journey.Target.IsMainMenu;
            if (keepsPicture && journey.IsWalk)
            {
                OnLastPicture?.Invoke();
            }

            loadingCanvas?.Show(journey.PhysicalScene, keepsPicture, journey.StandsAt, journey.Arrival);
            yield return Wait.UnscaledSeconds(0.1f);

            foreach (string screen in _openScreens)
            {
                yield return Leave(screen);
            }

            _openScreens.Clear();

            if (CurrentScene != null && CurrentScene.sceneName != journey.PhysicalScene)
            {
                yield return Leave(CurrentScene.sceneName);
            }

            yield return Leave(journey.PhysicalScene);
            SceneOperation load = World.Load(journey.PhysicalScene);
            CurrentScene = journey.Target;
            Guard(() => ChangeMusic(journey.Target), "[GameManager] Error while the music changed: {0}");
            while (!load.IsDone)
            {
                loadingCanvas?.SetLoadingBar(load.Progress * 0.5f + 0.5f);
                yield return null;
            }

            yield return null;
            if (load.Scene == null)
            {
                yield return GoToSafety(journey);
                yield break;
            }

            // The town's solid ground is read since the start; whoever arrives stands on it.
            while (journey.Preparing is { IsCompleted: false } || (!journey.Target.IsMainMenu && World.IsLoading(CollisionScene)))
            {
                yield return null;
            }

            World.SetActive(load.Scene);
            Guard(journey.Arrive, journey.IsStart ? "[GameManager] Error during SwitchSceneAction callback: {0}" : "[GameManager] Error during player spawning/init: {0}");
            if (journey.IsStart)
            {
                Guard(() => NotifySwitchScene(), "[GameManager] Error during OnSwitchScene: {0}");
            }

            loadingCanvas?.SetLoadingBar(0.95f);
            Host.Assets.FreeUnused();
            yield return null;
            if (!journey.IsStart)
            {
                Guard(() => NotifySwitchScene(), "[GameManager] Error during OnSwitchScene: {0}");
            }

            for (bool isReady = false; Time.RealNow - start < ShortestLoading || (!isReady && Time.RealNow - start < LongestWaitForSurroundings);)
            {
                isReady = AreSurroundingsReady?.Invoke() != false;
                Host.Picture.RehearsalsLeft = isReady ? Rehearsals : 0;
                yield return null;
            }

            // Before the picture is there, so that gathering everything makes no step falter.
            if (journey.SaveGame && !journey.Target.IsMainMenu)
            {
                _saves.SaveGame();
            }

            for (Host.Picture.RehearsalsLeft = Rehearsals; Host.Picture.IsRehearsed; Host.Picture.RehearsalsLeft--)
            {
                yield return null;
            }

            EndLoading();
            if (!journey.IsStart)
            {
                RefreshPlayerCharacterInPlace();
            }

            hasArrived = true;
            Guard(() => NotifyLoadingComplete(), "[GameManager] Error during OnLoadingComplete: {0}");

            // Whatever has waited for the arrival does its first work now, and the save is written: not in the first picture.
            yield return null;
            StepOutOfOthers();

            // A quest that begins with a scene of its own: nobody should see the street before it.
            QuestActionHandler? story = Host.Services.Resolve<QuestActionHandler>();
            for (double arrived = Time.RealNow; !IsLoading && story is { IsOpeningDue: true } && Time.RealNow - arrived < LongestWaitForStory;)
            {
                yield return null;
            }

            if (!IsLoading)
            {
                loadingCanvas?.Hide();
            }
        }
        finally
        {
            Host.Picture.RehearsalsLeft = 0;
            if (!hasArrived && IsLoading)
            {
                loadingCanvas?.Hide();
                EndLoading();
                Log.Warning("[GameManager] Force recovered from stuck loading screen (finally block).");
            }
        }
    }

    private void ChangeMusic(SceneSO place)
    {
        _audio.StopMusic();
        _audio.PlayMusic(place.sceneBGM, rests: !place.IsMainMenu);
        _areaMusic = place.sceneBGM;
    }

    private IEnumerator Leave(string sceneName)
    {
        if (World.GetScene(sceneName) == null && !World.IsLoading(sceneName))
        {
            yield break;
        }

        SceneOperation unload = World.Unload(sceneName);
        while (!unload.IsDone)
        {
            loadingCanvas?.SetLoadingBar(unload.Progress * 0.5f);
            yield return null;
        }
    }

    /// <summary>The target's file turned out to be broken, and the old place is gone: the menu always works.</summary>
    private IEnumerator GoToSafety(Journey journey)
    {
        Log.Error($"[GameManager] Scene '{journey.PhysicalScene}' can't be entered; going back to the main menu.");
        GetPlayer()?.Destroy();
        _player = null;
        CurrentScene = defaultScene;
        if (defaultScene != null && defaultScene != journey.Target)
        {
            SceneOperation load = World.Load(defaultScene.sceneName);
            yield return load;
            if (load.Scene != null)
            {
                World.SetActive(load.Scene);
            }
        }

        loadingCanvas?.Hide();
        EndLoading();
    }

    private void EndLoading()
    {
        if (!IsLoading)
        {
            return;
        }

        IsLoading = false;
        ClearInteractionLocks();
        if (CurrentScene is { IsMainMenu: false })
        {
            _uiRegistry.ShowPlayerHUD(true);
            _playerRegistry.EnableAllPlayerInput();
        }
    }

    private void Operate(Func<string, SceneOperation> begin, string sceneName)
    {
        _isSceneOperationInProgress = true;
        PushInteractionLock(ScreenLock);
        Run(Steps());

        IEnumerator Steps()
        {
            try
            {
                yield return begin(sceneName);
            }
            finally
            {
                _isSceneOperationInProgress = false;
                PopInteractionLock(ScreenLock);
            }
        }
    }

    private void Guard(Action action, string message)
    {
        try
        {
            action();
        }
        catch (Exception failure)
        {
            Log.Error(string.Format(message, failure));
        }
    }
}
