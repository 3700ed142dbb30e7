using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Kit;

/// <summary>Stands before the screens, and keeps the heads-up display hidden while a dialogue is open.</summary>
public sealed class UIRegistry : Registry<IUIService>, IUIService
{
    private bool _dialogueHUDHidden;

    public event Action? OnMobileUISetupRequested;

    public event Action? OnDialogueComplete;

    /// <summary>Hides the display for a dialogue. Whoever ends the dialogue shows it again.</summary>
    public void SetDialogueHUDHidden(bool hidden)
    {
        _dialogueHUDHidden = hidden;
        if (hidden)
        {
            Service?.ShowPlayerHUD(false);
            Service?.DisableInteractionUI();
        }
    }

    public void SetupMobileUI() => OnMobileUISetupRequested?.Invoke();

    public void NotifyDialogueComplete() => OnDialogueComplete?.Invoke();

    public void SetCursorLock(bool value) => Service?.SetCursorLock(value);

    public void ShowPlayerHUD(bool value) => Service?.ShowPlayerHUD(value && !_dialogueHUDHidden);

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel) => Service?.ShowConfirmation(message, onConfirm, onCancel);

    public void DisableInteractionUI() => Service?.DisableInteractionUI();

    public void UpdatePlayerPortrait(string portrait) => Service?.UpdatePlayerPortrait(portrait);

    public bool IsMessageShown => Service?.IsMessageShown == true;

    public void ShowMessageDialog(string message, Action? onConfirm) => Service?.ShowMessageDialog(message, onConfirm);

    public void SetInteractableUIText(string text, InteractionType interactionType) => Service?.SetInteractableUIText(text, interactionType);

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) =>
        Service?.TriggerFadeUI(text, time, color, textColor, onComplete);

    public void ShowLeaderboardToast(string message, bool isKept = false) => Service?.ShowLeaderboardToast(message, isKept);

    public void AnswerKey(string message) => Service?.AnswerKey(message);

    public void InitializePlayerStatsUI(PlayerStats stats) => Service?.InitializePlayerStatsUI(stats);

    public void ShowGameOver(Action revive, RuntimeQuest? lost = null) => Service?.ShowGameOver(revive, lost);

    /// <summary>Without screens a talk is over before it has begun, and whoever waits for its end hears so.</summary>
    public void StartDialogue(DialogueTreeController dialogue, Action<bool>? onComplete)
    {
        if (Service == null)
        {
            onComplete?.Invoke(false);
            return;
        }

        Service.StartDialogue(dialogue, onComplete);
    }

    public void OpenDialogue() => Service?.OpenDialogue();

    /// <summary>The story goes on behind it, so it may not end where there is no screen.</summary>
    public void ShowVictoryScreen(RuntimeQuest quest, Action onClose)
    {
        if (Service == null)
        {
            onClose();
        }
        else
        {
            Service.ShowVictoryScreen(quest, onClose);
        }
    }

    /// <summary>Behind it lies the way home, which may not depend on a screen.</summary>
    public void ShowBrawlResult(BrawlResult result, Action onClaim)
    {
        if (Service == null)
        {
            onClaim();
        }
        else
        {
            Service.ShowBrawlResult(result, onClaim);
        }
    }

    public void ShowStory(StoryBanner banner) => Service?.ShowStory(banner);

    public void ShowDailyRewards() => Service?.ShowDailyRewards();

    public Transform? GetUIRoot() => Service?.GetUIRoot();

    public UITutorialController? GetTutorialController() => Service?.GetTutorialController();

    protected override void Connect(IUIService service)
    {
        if (_dialogueHUDHidden)
        {
            service.ShowPlayerHUD(false);
        }
    }
}
