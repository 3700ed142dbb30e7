using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Kit;

/// <summary>Everything that the rest of the game shows on the screen.</summary>
public interface IUIService
{
    /// <summary>A wish: open screens keep the cursor free whatever is asked for.</summary>
    void SetCursorLock(bool value);

    void ShowPlayerHUD(bool value);

    void ShowConfirmation(string message, Action? onConfirm, Action? onCancel);

    void DisableInteractionUI();

    void UpdatePlayerPortrait(string portrait);

    void ShowMessageDialog(string message, Action? onConfirm);

    /// <summary>Whether such a message is still being read.</summary>
    bool IsMessageShown { get; }

    void SetInteractableUIText(string text, InteractionType interactionType);

    void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete);

    /// <param name="isKept">Whether it waits for other news instead of being dropped.</param>
    void ShowLeaderboardToast(string message, bool isKept = false);

    /// <summary>Tells what comes of a key that has just been pressed. News that stand there make way for it.</summary>
    void AnswerKey(string message);

    void InitializePlayerStatsUI(PlayerStats stats);

    /// <summary>Tells that the player was knocked out; his answer gets him up again.</summary>
    void ShowGameOver(Action revive, RuntimeQuest? lost = null);

    /// <summary>Runs a talk on the dialogue screen; the answer comes once, when it is over.</summary>
    void StartDialogue(DialogueTreeController dialogue, Action<bool>? onComplete);

    /// <summary>Gets the dialogue screen ready for a talk that begins or goes on.</summary>
    void OpenDialogue();

    /// <summary>Tells that a quest is done and what it paid; the callback runs once the player has read it.</summary>
    void ShowVictoryScreen(RuntimeQuest quest, Action onClose);

    /// <summary>Shows how a brawl was won and what it paid; the callback runs once the player has read it.</summary>
    void ShowBrawlResult(BrawlResult result, Action onClaim);

    void ShowStory(StoryBanner banner);

    /// <summary>Opens the fridge at home with its presents, or closes it.</summary>
    void ShowDailyRewards();

    Transform? GetUIRoot();

    /// <summary>The overlay that points at controls.</summary>
    UITutorialController? GetTutorialController();
}
