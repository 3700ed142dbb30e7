using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Quests;
using Corvane.Game.UI;

namespace Corvane.Game.Tests.Save;

/// <summary>A screen that only remembers what was said.</summary>
internal sealed class HeardDialogs : IUIService
{
    private Action? _yes, _no;

    public List<string> Messages { get; } = [];

    /// <summary>Answers the last question.</summary>
    public void Answer(bool yes)
    {
        Action? answer = yes ? _yes : _no;
        _yes = _no = null;
        answer?.Invoke();
    }

    public void ShowMessageDialog(string message, Action? onConfirm) => Messages.Add(message);

    public void SetCursorLock(bool value) { }

    public void ShowPlayerHUD(bool value) { }

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel)
    {
        Messages.Add(message);
        (_yes, _no) = (onConfirm, onCancel);
    }

    public void DisableInteractionUI() { }

    public void UpdatePlayerPortrait(string portrait) { }

    public void SetInteractableUIText(string text, InteractionType interactionType) { }

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) { }

    public void ShowLeaderboardToast(string message) { }

    public void InitializePlayerStatsUI(PlayerStats stats) { }

    public void ShowGameOver(Action revive) { }

    public void ShowVictoryScreen(RuntimeQuest quest, Action onClose) => onClose();

    public void ShowChapterStart(string chapterNumber, string chapterTitle) { }

    public Transform? GetUIRoot() => null;
}
