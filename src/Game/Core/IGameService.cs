using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>The flow between places: starting, switching, pausing, and where one can arrive.</summary>
public interface IGameService
{
    SceneObject? GetPlayer();

    bool IsLoading { get; }

    SceneSO? CurrentScene { get; }

    SceneSO? GetSceneData(string sceneName);

    bool IsDebugMode { get; }

    /// <summary>Whether the touch layer is forced on.</summary>
    bool MobileUI { get; }

    void SwitchScene(SceneSO targetScene, int targetIndex, bool noAds, bool saveGame, string? physicalDestinationSceneName);

    void ReturnToMainMenu();

    /// <summary>Goes to a place of the catalogue; any other name is a screen, which opens when it is closed and closes when it is open.</summary>
    void LoadScene(string sceneName);

    void ReloadScene(string sceneName);

    void PauseGame();

    void SetPaused(bool paused);

    void UpdateCurrentSceneForStreaming(SceneSO scene);

    void PrepareSceneForUnload(string sceneName);

    void MovePlayerToBaseScene();

    void RegisterSpawnPoint(SpawnPosition position, Transform place);

    void UnregisterSpawnPoint(SpawnPosition position);

    Transform? GetSpawnPoint(SpawnPosition position);

    /// <summary>Goes to a scene and spawns the player there from a character's template.</summary>
    void StartGame(SceneSO scene, string playerTemplate, bool noAds, bool saveGame);

    /// <summary>Starts the selected slot: its saved game, or a new one.</summary>
    void StartGame();

    /// <summary>One-hit kills for the rest of the run.</summary>
    void ActivateOneShot();
}
