using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.UI;

namespace Corvane.Game.Interaction;

/// <summary>
/// A place where the interact key does something. It stands beside a volume that notices the player. The key belongs to the
/// game and not to the player's body, so places serve whoever comes, also after the character was changed.
/// </summary>
public abstract class Interactable : Component, IInteractable, IVisited
{
    /// <summary>A place that has just appeared isn't meant yet.</summary>
    private const float ReadyAfter = 0.5f;

    public InteractionType interactionType = InteractionType.INTERACT;

    /// <summary>What the prompt says.</summary>
    public string objName = "";

    [Inject] private GameRegistry _gameRegistry = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private ICombatModeService _combatMode = null!;
    [Inject] private PlayerRegistry _players = null!;

    private InputAction? _key;
    private Routine? _initialization;

    public bool IsPlayerInRange { get; private set; }

    protected PlayerManager? Player => _players.PlayerManager;

    public bool Interact(Interactor? interactor) =>
        IsPlayerInRange && !_gameRegistry.IsLoading && !_gameRegistry.IsInteractionLocked && Act();

    public void OnVisitorEntered(Collider visitor)
    {
        if (IsActiveAndEnabled && visitor.Object.Tag == "Player" && IsOpen())
        {
            IsPlayerInRange = true;
            ShowPrompt();
        }
    }

    public void OnVisitorLeft(Collider visitor)
    {
        if (visitor.Object.Tag == "Player")
        {
            Leave();
        }
    }

    /// <summary>What happens; true if it did.</summary>
    protected abstract bool Act();

    /// <summary>Whether a player who comes now is served. In a fight nobody is, until he comes again.</summary>
    protected virtual bool IsOpen() => _combatMode.GetCurrentCombatState() == CombatModeState.Normal;

    /// <summary>Says what the key does now.</summary>
    protected void ShowPrompt() => _uiRegistry.SetInteractableUIText(objName, interactionType);

    protected override void OnEnable() => _initialization = Host.Routines.After(this, ReadyAfter, Initialize);

    protected override void OnDisable()
    {
        _initialization?.Stop();
        if (_key != null)
        {
            _key.Performed -= OnKey;
            _key = null;
        }

        _gameRegistry.OnInteract -= OnButton;

        Leave();
    }

    private void Initialize()
    {
        _key = _interface.Actions[Actions.Player]["Interact"];
        if (_key != null)
        {
            _key.Performed += OnKey;
        }

        _gameRegistry.OnInteract += OnButton;
    }

    private void OnKey(InputAction key) => OnButton();

    /// <summary>One press does one thing, however many places share the ground.</summary>
    private void OnButton()
    {
        if (IsPlayerInRange && _gameRegistry.TryClaimInteract())
        {
            Interact(null);
        }
    }

    /// <summary>Takes the prompt away; the player has to come again.</summary>
    protected void Leave()
    {
        if (IsPlayerInRange)
        {
            IsPlayerInRange = false;
            _uiRegistry.DisableInteractionUI();
        }
    }
}
