/*
 * Reads the on-screen stick and buttons each frame and writes them into the player's PlayerInputs.
 * OnFrame first shows or hides the controls to suit fight, ride and display, then attaches to the
 * inputs if it has none that are alive. After that it either rests them, while the Move action is
 * off, or passes on the stick and hands over to Ride or Ask. Until the first touch has set off the
 * movement tutorial, the buttons are not passed on. OnDisable gives the inputs back at rest, with
 * mobile input off.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.UI.Menus;
using Corvane.Game.Vehicles;

namespace Corvane.Game.UI.Touch;

/// <summary>Turns what fingers do on the screen into what the player's character is asked to do.</summary>
[StepOrder(Frame = -99)]
public sealed class MobileCanvasController : Component
{
    /// <summary>A stick that is hardly pushed rests.</summary>
    private const float LeastPush = 0.1f;

    public MobileAnalogStick? mobileAnalogStick;
    public MobileTouchArea? mobileTouchArea;
    public MobileButton? jumpButton;
    public MobileButton? fireButton;
    public MobileButton? specialAttackButton;
    public MobileButton? dodgeButton;
    public MobileButton? guardButton;
    public MobileButton? motorcycleGasButton;
    public MobileButton? motorcycleBrakeButton;
    public MobileButton? motorcycleExitButton;
    public MobileButton? pauseButton;
    public MobileButton? inventoryButton;
    public PauseOpener? pauseOpener;

    /// <summary>Shows the stick and the rest, once somebody touches them for the first time.</summary>
    public UITutorialTrigger? movementTutorial;

    /// <summary>The display that these controls belong to: they are hidden with it.</summary>
    public UIManager? headsUp;

    [Inject] private UserInterface _interface = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private MotorcycleManager _ride = null!;

    /// <summary>
    /// Null until Attach finds the player's inputs, and perhaps no longer alive once the player is
    /// gone; hence IsAlive before each use.
    /// </summary>
    private PlayerInputs? _inputs;
    private Group? _group;
    /// <summary>
    /// Set by the first push or touch and never taken back, so this component sets off the tutorial
    /// once.
    /// </summary>
    private bool _hasTriggeredMovementTutorial;
    /// <summary>
    /// What IsNew saw at its last call for each button, to tell a new press from one that is still
    /// held.
    /// </summary>
    private bool _wasFire, _wasSpecialAttack, _wasPause, _wasExit;

    protected override void OnWake()
    {
        _group = Get<Group>();
        inventoryButton?.Object.SetActive(World.CanLoad(Screens.Backpack));
    }

    protected override void OnDisable()
    {
        if (_inputs.IsAlive())
        {
            // Without this the last push or held button would stay in the inputs after the
            // controls are gone.
            Rest(_inputs);
            (_inputs.useMobileInput, _inputs.cursorInputForLook) = (false, true);
        }

        _inputs = null;
    }

    protected override void OnFrame()
    {
        // With no display assigned, only the player's readiness counts.
        bool canPlay = _players.IsPlayerReady && headsUp is not { IsHudHidden: true };
        if (_group != null)
        {
            _group.Alpha = canPlay ? 1f : 0f;
            _group.BlocksClicks = canPlay;
        }

        // Strikes are hidden on the motorcycle even if combat mode is on.
        ShowForFight(_fights.IsCombatModeEnabled && !_ride.IsMounted);
        ShowForRide(_ride.IsMounted);
        // Looked for again each frame until found, and also when the player's inputs have been
        // replaced. The controls take effect from the frame after.
        if (!_inputs.IsAlive())
        {
            Attach();
            return;
        }

        ActionMap? actions = _interface.Actions[Actions.Player];
        if (actions != null && !actions.IsOn(actions["Move"]))
        {
            // A screen is open, or the story has the character.
            Rest(_inputs);
            return;
        }

        Vector2 push = mobileAnalogStick?.InputVector ?? Vector2.Zero;
        // Compares squares, which spares a root: a push of (0.05, 0.08) has 0.0089, below 0.01,
        // and counts as none. A stronger push passes unchanged, not rescaled from the threshold.
        _inputs.move = push.LengthSquared() > LeastPush * LeastPush ? push : Vector2.Zero;
        if (_ride.IsMounted)
        {
            Ride(_inputs);
        }
        else if (_hasTriggeredMovementTutorial)
        {
            Ask(_inputs);
        }
        else if (_inputs.move != Vector2.Zero || IsAnyTouched())
        {
            // The touch that sets this off reaches Ask only in the next frame. A strike button
            // still held then counts as new, because IsNew has not seen it yet.
            _hasTriggeredMovementTutorial = true;
            movementTutorial?.TriggerTutorial();
        }
    }

    /// <summary>The stick steers; both pedals together do nothing.</summary>
    private void Ride(PlayerInputs inputs)
    {
        // Gas alone gives 1, brake alone -1, both or neither 0. It replaces the stick's Y, so
        // pushing the stick forward does not drive.
        float throttle = (motorcycleGasButton is { IsPressed: true } ? 1f : 0f) - (motorcycleBrakeButton is { IsPressed: true } ? 1f : 0f);
        inputs.move = new Vector2(inputs.move.X, throttle);
        if (IsNew(motorcycleExitButton, ref _wasExit))
        {
            _ride.StopAndGetOff();
        }

        if (IsNew(pauseButton, ref _wasPause))
        {
            pauseOpener?.Open();
        }
    }

    private void ShowForRide(bool isRiding)
    {
        jumpButton?.Object.SetActive(!isRiding);
        motorcycleGasButton?.Object.SetActive(isRiding);
        motorcycleBrakeButton?.Object.SetActive(isRiding);
        motorcycleExitButton?.Object.SetActive(isRiding);
    }

    private void Attach()
    {
        _inputs = _players.GetComponent<PlayerInputs>();
        if (_inputs != null)
        {
            _inputs.useMobileInput = true;
            // Can only turn looking by cursor off, never on; OnDisable turns it on again.
            _inputs.cursorInputForLook &= !_inputs.disableLookOnMobile;
            _inputs.analogMovement = _inputs.mobileAnalogMovement;
            mobileTouchArea?.SetPlayerInputs(_inputs);
            Log.Info("MobileCanvasController successfully connected to PlayerInputs");
        }
    }

    private void Ask(PlayerInputs inputs)
    {
        // Jump, dodge and guard last as long as the button is held, while the two attacks are true
        // for one frame per press.
        inputs.jump = jumpButton is { IsPressed: true };
        inputs.fire = IsNew(fireButton, ref _wasFire);
        inputs.specialAttack = IsNew(specialAttackButton, ref _wasSpecialAttack);
        inputs.dodge = dodgeButton is { IsPressed: true };
        inputs.guard = guardButton is { IsPressed: true };
        if (IsNew(pauseButton, ref _wasPause))
        {
            pauseOpener?.Open();
        }

        if (inventoryButton is { IsPressed: true })
        {
            _screens.Open(Screens.Backpack);
        }
    }

    /// <summary>Whether it went down in this frame: a blow is asked for once with each press.</summary>
    private static bool IsNew(MobileButton? button, ref bool was)
    {
        // A button that is down, down, up, down over four calls gives true, false, false, true.
        // The call has to be made each frame, even if the answer is not needed, or was goes stale.
        // A missing button counts as up.
        bool isDown = button is { IsPressed: true };
        bool isNew = isDown && !was;
        was = isDown;
        return isNew;
    }

    /// <summary>Strikes and guards are only there in a fight; a button that goes is let go.</summary>
    private void ShowForFight(bool isFighting)
    {
        // Hiding a button disables its MobileButton, which lets go of the press unless it is a
        // toggle.
        fireButton?.Object.SetActive(isFighting);
        specialAttackButton?.Object.SetActive(isFighting);
        dodgeButton?.Object.SetActive(isFighting);
        guardButton?.Object.SetActive(isFighting);
    }

    private bool IsAnyTouched() => jumpButton is { IsPressed: true } || fireButton is { IsPressed: true } || dodgeButton is { IsPressed: true }
        || pauseButton is { IsPressed: true } || inventoryButton is { IsPressed: true };

    private static void Rest(PlayerInputs inputs)
    {
        (inputs.move, inputs.look) = (Vector2.Zero, Vector2.Zero);
        // All are cleared together, since the inputs keep their last values until somebody writes
        // to them.
        inputs.jump = inputs.fire = inputs.specialAttack = inputs.dodge = inputs.guard = false;
    }
}
