/*
 * Passes calls on to the one registered screen service, so that callers needn't know whether there
 * is one yet; until then the calls go nowhere, except that a victory screen is closed at once. A
 * flag for dialogues outranks wishes to show the display. Its two events run beside this and reach
 * their subscribers with or without a service.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Quests;

namespace Corvane.Game.UI;

/// <summary>Stands before the screens, and keeps the heads-up display hidden while a dialogue is open.</summary>
public sealed class UIRegistry : IUIService
{
    private IUIService? _activeUIService;
    private bool _dialogueHUDHidden;

    public event Action? OnMobileUISetupRequested;

    public event Action? OnDialogueComplete;

    public bool HasScreens => _activeUIService != null;

    /// <summary>
    /// UIManager calls this as it wakes; whoever registers last gets the calls. A dialogue may have
    /// hidden the display before there was a service, so that is made good here.
    /// </summary>
    public void RegisterImplementation(IUIService service)
    {
        _activeUIService = service;
        if (_dialogueHUDHidden)
        {
            service.ShowPlayerHUD(false);
        }
    }

    /// <summary>Hides the display for a dialogue. Whoever ends the dialogue shows it again.</summary>
    public void SetDialogueHUDHidden(bool hidden)
    {
        // Taking the flag back shows nothing by itself. ShowPlayerHUD(true) has to come after
        // SetDialogueHUDHidden(false): the other way round the flag still turns it into false, and
        // the display stays hidden.
        _dialogueHUDHidden = hidden;
        if (hidden)
        {
            _activeUIService?.ShowPlayerHUD(false);
            // UIManager keeps a prompt offered while the display is hidden and brings it back with
            // that; this makes it forget the prompt.
            _activeUIService?.DisableInteractionUI();
        }
    }

    /// <summary>
    /// MobileUIManager listens from its OnStart on; a request before that isn't made up for.
    /// </summary>
    public void SetupMobileUI() => OnMobileUISetupRequested?.Invoke();

    public void NotifyDialogueComplete() => OnDialogueComplete?.Invoke();

    public void SetCursorLock(bool value) => _activeUIService?.SetCursorLock(value);

    /// <summary>
    /// During a dialogue true arrives as false, so the service hides the display once more instead
    /// of skipping the call.
    /// </summary>
    public void ShowPlayerHUD(bool value) => _activeUIService?.ShowPlayerHUD(value && !_dialogueHUDHidden);

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel) => _activeUIService?.ShowConfirmation(message, onConfirm, onCancel);

    public void DisableInteractionUI() => _activeUIService?.DisableInteractionUI();

    public void UpdatePlayerPortrait(string portrait) => _activeUIService?.UpdatePlayerPortrait(portrait);

    public void ShowMessageDialog(string message, Action? onConfirm) => _activeUIService?.ShowMessageDialog(message, onConfirm);

    public void SetInteractableUIText(string text, InteractionType interactionType) => _activeUIService?.SetInteractableUIText(text, interactionType);

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) =>
        _activeUIService?.TriggerFadeUI(text, time, color, textColor, onComplete);

    public void ShowLeaderboardToast(string message) => _activeUIService?.ShowLeaderboardToast(message);

    public void InitializePlayerStatsUI(PlayerStats stats) => _activeUIService?.InitializePlayerStatsUI(stats);

    public void ShowGameOver(Action revive) => _activeUIService?.ShowGameOver(revive);

    /// <summary>The story goes on behind it, so it may not end where there is no screen.</summary>
    public void ShowVictoryScreen(RuntimeQuest quest, Action onClose)
    {
        if (_activeUIService == null)
        {
            onClose();
        }
        else
        {
            _activeUIService.ShowVictoryScreen(quest, onClose);
        }
    }

    public void ShowChapterStart(string chapterNumber, string chapterTitle) => _activeUIService?.ShowChapterStart(chapterNumber, chapterTitle);

    public Transform? GetUIRoot() => _activeUIService?.GetUIRoot();
}
