using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI;

/// <summary>Owns what lies over the picture while playing: the display, the prompt, dialogs.</summary>
public sealed class UIManager : Component, IUIService
{
    public Label? interactableUI;
    public List<Group?> playerHud = [];

    [Inject] private UIRegistry? _uiRegistry = null;
    [Inject] private UserInterface? _interface = null;

    public bool IsHudHidden { get; private set; }

    public void SetCursorLock(bool value)
    {
        // The cursor follows the open screens; see UserInterface.IsCursorFree.
    }

    public void ShowPlayerHUD(bool value)
    {
        foreach (Group? panel in playerHud)
        {
            if (panel != null)
            {
                panel.Alpha = value ? 1f : 0f;
                panel.BlocksClicks = value;
            }
        }

        IsHudHidden = !value;
    }

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel) { }

    public void DisableInteractionUI()
    {
        interactableUI?.Object.SetActive(false);
        _interface?.Actions.SetSituation(Engine.Input.Actions.PromptSituation, false);
    }

    public void UpdatePlayerPortrait(string portrait) { }

    public void ShowMessageDialog(string message, Action? onConfirm) { }

    public void SetInteractableUIText(string text, InteractionType interactionType)
    {
        if (IsHudHidden || interactableUI == null)
        {
            return;
        }

        interactableUI.Object.SetActive(true);
        interactableUI.Text = text;
        _interface?.Actions.SetSituation(Engine.Input.Actions.PromptSituation, true);
    }

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) => onComplete?.Invoke();

    public void ShowLeaderboardToast(string message) { }

    public Transform? GetUIRoot() => Transform;

    protected override void OnWake() => _uiRegistry?.RegisterImplementation(this);
}
