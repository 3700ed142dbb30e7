using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Core;

/// <summary>
/// Brings the player from place to place: behind a loading screen, one switch at a time, always to a place where the
/// game can go on.
/// </summary>
public sealed partial class GameManager : Component
{
    private const string BaseScene = "BaseScene";
    private const string CollisionScene = "World_Collision";

    /// <summary>The main menu.</summary>
    public SceneSO? defaultScene;

    /// <summary>Where a new game starts.</summary>
    public SceneSO? firstScene;

    /// <summary>Places on the way to which an advertisement may come, where there are any.</summary>
    public List<SceneSO> adsScenes = [];

    public GameDebugConfig? gameDebugConfig;
    public SceneDatabaseSO? sceneDatabase;

    /// <summary>Whether scenes left over from before are unloaded at the start.</summary>
    public bool UnloadSceneAtStart = true;

    public LoadingUI? loadingCanvas;

    /// <summary>Whether the game keeps to the display's own rate until the player's settings are read.</summary>
    public bool limitFramerate;

    private readonly Dictionary<SpawnPosition, Transform> _availableSpawnPoints = [];

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private Elbowroom _elbowroom = null!;

    /// <summary>What plays where the player is, so that a border between areas with the same music is not heard.</summary>
    private SoundClip? _areaMusic;

    private SceneObject? _player;
    private Routine? _switch;
    private bool _isSceneOperationInProgress;
    private bool _isStartingFromMenu;

    public bool IsLoading { get; private set; }

    public SceneSO? CurrentScene { get; private set; }

    /// <summary>Where a game that is saved now goes on, when that isn't where the player is.</summary>
    public SceneSO? GoesOnIn { get; set; }

    /// <summary>The same for whoever has got on something that a quest lends: where he did, since there it stands again.</summary>
    internal (SceneSO Scene, float[] Place)? GotOnAt { get; set; }

    public bool IsDebugMode => gameDebugConfig is { debugTesting: true };

    /// <summary>Whether one plays with fingers: on a computer without keys, or because a tester wants to.</summary>
    public bool MobileUI => Host.Platform.HasOnlyFingers || gameDebugConfig is { forceMobileUI: true };

    public void Initialize()
    {
        Log.Info("[GameManager] Initializing...");
        if (UnloadSceneAtStart)
        {
            foreach (Scene scene in World.Scenes.ToArray())
            {
                if (scene.Name is not (BaseScene or CollisionScene))
                {
                    World.Unload(scene.Name);
                }
            }
        }

        if (defaultScene == null)
        {
            Log.Error("[GameManager] There is no main menu to start with.");
            return;
        }

        Switch(defaultScene, 0, false, null);
    }

    public SceneObject? GetPlayer() => _player.IsAlive() ? _player : null;

    public SceneSO? GetSceneData(string sceneName) =>
        firstScene != null && firstScene.sceneName == sceneName ? firstScene : sceneDatabase?.GetSceneByName(sceneName);

    public void PauseGame()
    {
        if (!IsLoading)
        {
            SetPaused(!Time.HasHold(PauseHold));
        }
    }

    public void SetPaused(bool paused)
    {
        if (IsLoading)
        {
            return;
        }

        if (paused)
        {
            Time.TakeHold(PauseHold);
        }
        else
        {
            Time.ReleaseHold(PauseHold);
        }
    }

    /// <summary>One-hit kills for the rest of the run.</summary>
    public void ActivateOneShot()
    {
        _switches.OneHitKill = true;
        if (gameDebugConfig != null)
        {
            gameDebugConfig.oneHitKill = true;
        }
    }

    public void MovePlayerToBaseScene()
    {
        if (GetPlayer() is { } player && World.GetScene(BaseScene) is { } home)
        {
            World.MoveToScene(player, home);
        }
    }

    protected override void OnWake()
    {
        _switches.Config ??= gameDebugConfig;
        OnCurrentSceneChanged += RefreshAfterStreaming;

        Host.Picture.Settings.TargetFrameRate = limitFramerate ? Host.Platform.DisplayRate : 60;
        if (sceneDatabase != null)
        {
            sceneDatabase.Log = Log;
        }
    }

    private const string PauseHold = "pause";

    private void RefreshAfterStreaming(SceneSO scene)
    {
        RefreshPlayerCharacterInPlace();
        if (scene.sceneBGM != _areaMusic && !IsLoading && _fights.GetCurrentCombatState() == CombatModeState.Normal)
        {
            _audio.PlayMusic(scene.sceneBGM);
        }

        _areaMusic = scene.sceneBGM;
    }
}
