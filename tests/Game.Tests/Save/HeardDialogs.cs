/*
 * Lets tests run without a real screen: texts passed to message, confirmation and answer calls are
 * recorded, and most drawing calls do nothing. ShowMessageDialog, ShowConfirmation and AnswerKey
 * feed one list through Hear, which turns a finished text back into its key. The two callbacks of
 * a confirmation wait until a test calls Answer, while the victory screen and the brawl result
 * call back at once.
 */
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Tests.Save;

/// <summary>A screen that only remembers what was said, by the keys of its texts.</summary>
internal sealed class HeardDialogs(Texts texts) : IUIService
{
    private Action? _yes, _no;

    public List<string> Messages { get; } = [];

    public int Defeats { get; private set; }

    /// <summary>What the interact key would do.</summary>
    public string Prompt { get; private set; } = "";

    /// <summary>Answers the last question.</summary>
    public void Answer(bool yes)
    {
        Action? answer = yes ? _yes : _no;
        // Both callbacks are cleared before the chosen one runs, so a question asked from inside
        // it keeps its own callbacks, and a second Answer without a new question does nothing.
        _yes = _no = null;
        answer?.Invoke();
    }

    public bool IsMessageShown => false;

    public void ShowMessageDialog(string message, Action? onConfirm) => Hear(message);

    public void SetCursorLock(bool value) { }

    public void ShowPlayerHUD(bool value) { }

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel)
    {
        Hear(message);
        (_yes, _no) = (onConfirm, onCancel);
    }

    public void DisableInteractionUI() => Prompt = "";

    public void UpdatePlayerPortrait(string portrait) { }

    public void SetInteractableUIText(string text, InteractionType interactionType) => Prompt = text;

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete) { }

    public void ShowLeaderboardToast(string message, bool isKept = false) { }

    public void AnswerKey(string message) => Hear(message);

    public void ShowDailyRewards() { }

    public void InitializePlayerStatsUI(PlayerStats stats) { }

    public void ShowGameOver(Action revive, RuntimeQuest? lost = null) => Defeats++;

    public void StartDialogue(DialogueTreeController dialogue, Action<bool>? onComplete) { }

    public void OpenDialogue() { }

    public void ShowVictoryScreen(RuntimeQuest quest, Action onClose) => onClose();

    public void ShowBrawlResult(BrawlResult result, Action onClaim) => onClaim();

    public void ShowStory(StoryBanner banner) { }

    public Transform? GetUIRoot() => null;

    public UITutorialController? GetTutorialController() => null;

    /// <summary>
    /// A text such as "Slot {0}: {1}" is split at its placeholders, and the first key whose fixed
    /// pieces all occur in the message is recorded; their order is not checked. A message that fits
    /// no key is recorded as it stands.
    /// </summary>
    private void Hear(string message) => Messages.Add(SaveTexts.All.FirstOrDefault(key => Regex.Split(texts.Get(key), @"\{\d\}").All(message.Contains)) ?? message);
}
