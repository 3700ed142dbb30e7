using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.UI.Touch;

/// <summary>Shows the controls for fingers when the game is told to use them; a desktop has keys.</summary>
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
        if (mobileUIRoot == null)
        {
            Log.Warning($"Mobile UI Root is not assigned in MobileUIManager on {Name}");
            return;
        }

        bool isForced = _game.MobileUI;
        if (mobileButtonInteract != null)
        {
            mobileButtonInteract.isMobile = isForced;
        }

        _interface.Actions.IsTouchForced = isForced;

        mobileUIRoot.SetActive(isForced);
        Log.Info($"Mobile UI {(isForced ? "enabled" : "disabled")} based on platform: desktop");
    }

    protected override void OnStart()
    {
        _uiRegistry.OnMobileUISetupRequested += SetupMobileUI;
    }

    protected override void OnDestroy()
    {
        _uiRegistry.OnMobileUISetupRequested -= SetupMobileUI;
    }
}
