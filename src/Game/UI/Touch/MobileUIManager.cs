/*
 * Shows or hides the touch controls and tells the interact button and the actions which way it
 * went, so that the three agree. SetupMobileUI does this from one flag of the game; Initialize,
 * the registry's request between OnStart and OnDestroy, and a key pressed on a device of fingers
 * alone lead to it.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit;

namespace Corvane.Game.UI.Touch;

/// <summary>Shows the controls for fingers where there are no keys, and until somebody finds some.</summary>
public sealed class MobileUIManager : Component
{
    public SceneObject? mobileUIRoot;
    public MobileButtonInteract? mobileButtonInteract;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private UserInterface _interface = null!;

    public void Initialize() => SetupMobileUI();

    public void SetupMobileUI()
    {
        // Without the root it stops before anything is changed: the button and the actions keep
        // their former state too.
        if (mobileUIRoot == null)
        {
            Log.Warning($"Mobile UI Root is not assigned in MobileUIManager on {Name}");
            return;
        }

        bool isShown = _game.MobileUI;
        if (mobileButtonInteract != null)
        {
            mobileButtonInteract.isMobile = isShown;
        }

        _interface.Actions.IsTouchForced = isShown;

        mobileUIRoot.SetActive(isShown);
        Log.Info($"Mobile UI {(isShown ? "enabled" : "disabled")} based on platform: {(Host.Platform.HasOnlyFingers ? "touch screen" : "desktop")}");
    }

    protected override void OnStart()
    {
        _uiRegistry.OnMobileUISetupRequested += SetupMobileUI;
    }

    protected override void OnFrame()
    {
        if (Host.Platform.HasOnlyFingers && Host.Devices.WasKeyPressed)
        {
            // Cleared first, so that further keys don't come here again and the log already names
            // the desktop.
            Host.Platform.HasOnlyFingers = false;
            SetupMobileUI();
        }
    }

    protected override void OnDestroy()
    {
        _uiRegistry.OnMobileUISetupRequested -= SetupMobileUI;
    }
}
