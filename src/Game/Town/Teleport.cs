using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.UI;

namespace Corvane.Game.Town;

/// <summary>A door: whoever stands in it is told where it leads, and the interact key goes there.</summary>
public sealed class Teleport : Component, IVisited, IMarkedPlace
{
    private const float ArmingSeconds = 1f;
    private const string MarkerTemplate = "places/door-marker", BoardTemplate = "places/closed-board";

    [MustBeSet] public SceneSO? targetScene;
    public int targetSpawnIndex;

    /// <summary>The part of the town in which the arrival point lies, where that is not the target's own scene.</summary>
    public string physicalDestinationSceneName = "";

    /// <summary>Shown while the door is open to the player.</summary>
    public SceneObject? marker;

    /// <summary>Tells where it will lead one day, and stays shut.</summary>
    public bool comingSoon;

    /// <summary>Shut until the story opens it.</summary>
    public bool isLocked;

    /// <summary>Outside these hours it is shut.</summary>
    public OpeningHours hours;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameRegistry _gameRegistry = null!;
    [Inject] private TimeRegistry _timeRegistry = null!;
    [Inject] private ICombatModeService _combatModeService = null!;
    [Inject] private UserInterface _interface = null!;

    private Routine? _arming;
    private InputAction? _interact;
    private bool _playerInRange;
    private bool _canTrigger;
    private bool _isShut;
    private SceneObject? _board;

    public SceneSO? TargetScene => targetScene;

    /// <summary>Whether the interact key would open this door now.</summary>
    public bool IsInteractionAvailable => _canTrigger && _playerInRange && !comingSoon && !IsFighting && !IsShut;

    private bool IsFighting => _combatModeService.GetCurrentCombatState() != CombatModeState.Normal;

    private bool IsShut => (isLocked && GameDebugConfig.Active is not { debugTesting: true }) || !hours.IsOpenAt(_timeRegistry.CurrentTime);

    /// <summary>Hangs the sign over the door, so many metres above the middle of its volume and before it.</summary>
    public void AddMarker(float above, float before = 0f)
    {
        if (Host.Assets.Get<Template>(MarkerTemplate) is { } template)
        {
            marker = World.Copy(template, Transform, Transform.Position + Vector3.UnitY * above + Transform.Forward * before, Transform.Rotation, true);
        }
    }

    public void OnVisitorEntered(Collider visitor)
    {
        if (_canTrigger && visitor.Object.Tag == "Player" && !IsFighting)
        {
            _playerInRange = true;
            ShowPrompt();
        }
    }

    public void OnVisitorLeft(Collider visitor)
    {
        if (_playerInRange && visitor.Object.Tag == "Player")
        {
            HidePrompt();
        }
    }

    protected override void OnStart() => ShowWhetherOpen();

    protected override void OnFrame()
    {
        // From its far side a gate is no door: one is already where it leads.
        bool isSeen = !IsShut && _gameRegistry.CurrentScene != targetScene;
        if (marker.IsAlive() && marker.ActiveSelf != isSeen)
        {
            marker.SetActive(isSeen);
        }

        if (IsShut != _isShut)
        {
            ShowWhetherOpen();
            if (_playerInRange && _isShut)
            {
                _uiRegistry.DisableInteractionUI();
            }
            else if (_playerInRange)
            {
                ShowPrompt();
            }
        }
    }

    protected override void OnEnable()
    {
        if (_gameRegistry.IsLoading)
        {
            _gameRegistry.OnLoadingComplete += Initialize;
        }
        else
        {
            Initialize();
        }
    }

    protected override void OnDisable()
    {
        _arming?.Stop();
        _canTrigger = false;
        _gameRegistry.OnLoadingComplete -= Initialize;
        _gameRegistry.OnInteract -= Interact;

        if (_interact != null)
        {
            _interact.Performed -= InteractByKey;
        }

        // Switched on again it must not open for somebody who is long gone.
        if (_playerInRange)
        {
            HidePrompt();
        }
    }

    private void Initialize()
    {
        _gameRegistry.OnLoadingComplete -= Initialize;
        _gameRegistry.OnInteract += Interact;

        _interact = _interface.Actions[Actions.Player]["Interact"];
        if (_interact != null)
        {
            _interact.Performed += InteractByKey;
        }

        _arming = Host.Routines.After(this, ArmingSeconds, () => _canTrigger = true);
    }

    private void InteractByKey(InputAction action) => Interact();

    private void Interact()
    {
        if (!IsInteractionAvailable || targetScene == null || _gameRegistry.IsLoading || _gameRegistry.IsInteractionLocked)
        {
            return;
        }

        HidePrompt();
        _gameRegistry.SwitchScene(targetScene, targetSpawnIndex, false, true, physicalDestinationSceneName);
    }

    private void ShowWhetherOpen()
    {
        _isShut = IsShut;
        if (_isShut && _board == null && Host.Assets.Get<Template>(BoardTemplate) is { } template)
        {
            _board = World.Copy(template, Transform, Transform.Position, Transform.Rotation, true);
        }

        _board?.SetActive(_isShut);
    }

    private void ShowPrompt()
    {
        if (targetScene != null && !IsShut)
        {
            _uiRegistry.SetInteractableUIText(targetScene.sceneName, InteractionType.TELEPORT);
        }
    }

    private void HidePrompt()
    {
        _playerInRange = false;
        _uiRegistry.DisableInteractionUI();
    }
}
