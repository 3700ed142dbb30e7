using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Save;
using Corvane.Game.UI;

namespace Corvane.Game.Tests.Save;

/// <summary>A screen that only remembers what was said, by the keys of its texts.</summary>
internal sealed class HeardDialogs(Texts texts) : IUIService
{
    public List<string> Messages { get; } = [];

    public void ShowMessageDialog(string message, Action? onConfirm) =>
        Messages.Add(SaveTexts.All.FirstOrDefault(key => Regex.Split(texts.Get(key), @"\{\d\}").All(message.Contains)) ?? message);

    public void SetCursorLock(bool value) { }

    public void ShowPlayerHUD(bool value) { }

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel) { }

    public void DisableInteractionUI() { }

    public void UpdatePlayerPortrait(string portrait) { }

    public void SetInteractableUIText(string text, InteractionType interactionType) { }

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) { }

    public void ShowLeaderboardToast(string message) { }

    public void InitializePlayerStatsUI(PlayerStats stats) { }

    public void ShowGameOver(Action revive) { }

    public Transform? GetUIRoot() => null;
}
