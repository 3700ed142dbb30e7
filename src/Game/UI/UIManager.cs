using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI;

/// <summary>Owns what lies over the picture while playing: the display, the prompt, dialogs, fades and news.</summary>
public sealed class UIManager : Component, IUIService
{
    private const string ToastTemplate = "ui/leaderboard/weekly-reset-notif";

    public InteractableUI? interactableUI;
    public List<Group?> playerHud = [];
    public ConfirmationUI? confirmationCanvas;
    public MessageDialogUI? messageDialogCanvas;
    public FadeUI? fadeUI;
    public GameOverUI? gameOverUI;
    public VictoryScreenUI? victoryScreenUI;
    public ResultUI? resultCanvas;

    /// <summary>A new chapter sweeps over the picture like a new day.</summary>
    public DayTransitionUI? chapterBanner;
    public PlayerStatsUI? playerStatsUI;
    public DialogueScreen? dialogueScreen;
    public UITutorialController? tutorialController;

    [Authored] private Transform? _leaderboardToastRoot = null;
    [Authored] private float _leaderboardToastHold = 4f;
    [Authored] private float _leaderboardToastFade = 0.5f;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private ICombatModeService _fights = null!;

    private const float BeforeToast = 0.12f;

    /// <summary>Whoever has seen a piece of news for so long has read it: it doesn't come again after what has interrupted it.</summary>
    private const float ReadsNews = 1.2f;

    /// <summary>So much room is there for words between his health and the clock, in interface units: what is longer has two lines, each with somewhat more than half of it.</summary>
    private const float WidestNews = 610f, ShareOfLine = 0.6f;

    private readonly Queue<string> _keptNews = new();
    private SceneObject? _toast;
    private Routine? _showsToast;

    /// <summary>What stands there and has to be read to the end, if it can wait for that.</summary>
    private string _toldAgain = "";
    private (string Text, InteractionType Type) _prompt;

    /// <summary>Whether something was offered while the display was hidden: its sign comes with that.</summary>
    private bool _awaitsHud;

    public bool IsHudHidden { get; private set; }

    public void SetCursorLock(bool value)
    {
        // Fingers need no cursor, and the mouse may be the finger.
        if (!_game.MobileUI)
        {
            _interface.IsCursorWanted = !value;
        }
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

        playerStatsUI?.SetStatsUIVisibility(value);
        SetCursorLock(value);
        IsHudHidden = !value;
        if (value && _awaitsHud)
        {
            SetInteractableUIText(_prompt.Text, _prompt.Type);
        }
    }

    public void ShowConfirmation(string message, Action? onConfirm, Action? onCancel) =>
        confirmationCanvas?.ShowConfirmation(message, onConfirm, onCancel);

    public bool IsMessageShown => messageDialogCanvas is { Object.ActiveSelf: true };

    public void ShowMessageDialog(string message, Action? onConfirm) => messageDialogCanvas?.ShowMessageDialog(message, onConfirm);

    public void UpdatePlayerPortrait(string portrait) => playerStatsUI?.UpdatePortrait(portrait);

    public void DisableInteractionUI()
    {
        _awaitsHud = false;
        interactableUI?.Object.SetActive(false);
        _interface.Actions.SetSituation(Actions.PromptSituation, false);
    }

    public void SetInteractableUIText(string text, InteractionType interactionType)
    {
        _awaitsHud = IsHudHidden;
        if (IsHudHidden || interactableUI == null)
        {
            _prompt = (text, interactionType);
            return;
        }

        interactableUI.Object.SetActive(true);
        _interface.Actions.SetSituation(Actions.PromptSituation, true);
        if (interactionType is InteractionType.TELEPORT or InteractionType.DIALOGUE or InteractionType.COMBAT or InteractionType.INTERACT)
        {
            _prompt = (text, interactionType);
            WritePrompt();
        }
    }

    public void TriggerFadeUI(string? text, float time, Color color, Color textColor, Action? onComplete)
    {
        if (fadeUI == null)
        {
            Log.Warning("FadeUI reference is missing in UIManager!");
            onComplete?.Invoke();
            return;
        }

        fadeUI.Show(text, time, color, textColor, onComplete);
    }

    /// <summary>Where news stand to be read just now.</summary>
    internal Rectangle? News => _toast.IsAlive() ? _toast.Transform as Rectangle : null;

    /// <summary>Tells something at the right edge; while one piece of news is there, or a game of its own, others are dropped or kept for later. In a fight those are kept that can wait: there faces and signs are looked at.</summary>
    public void ShowLeaderboardToast(string message, bool isKept = false)
    {
        if (_toast != null || !IsActiveAndEnabled || _game.IsInMinigame)
        {
            if (isKept)
            {
                _keptNews.Enqueue(message);
            }

            return;
        }

        if (Host.Assets.Get<Template>(ToastTemplate) is not { } template)
        {
            Log.Warning($"[UIManager] Leaderboard toast can't be loaded: {ToastTemplate}");
            return;
        }

        _toast = World.Copy(template, _leaderboardToastRoot ?? Transform, active: true);
        if (_toast.GetBelow<Label>(true) is { } label)
        {
            label.Text = message;
            if (label.ContentWidth > WidestNews)
            {
                label.Wraps = true;
                label.Rectangle.FitsWidth = false;
                label.Rectangle.Width = MathF.Min(WidestNews, label.ContentWidth * ShareOfLine);
            }
        }

        (_showsToast, _toldAgain) = (Run(ShowToast(_toast, isKept)), isKept ? message : "");
    }

    public void AnswerKey(string message)
    {
        if (_toast != null)
        {
            _showsToast?.Stop();
            _toast.Destroy();
            _toast = null;
            if (_toldAgain.Length > 0)
            {
                _keptNews.Enqueue(_toldAgain);
            }
        }

        ShowLeaderboardToast(message);
    }

    public void InitializePlayerStatsUI(PlayerStats stats) => playerStatsUI?.ConnectToPlayerStats(stats);

    public void ShowGameOver(Action revive, RuntimeQuest? lost = null)
    {
        if (gameOverUI == null)
        {
            // Nobody may lie there for ever because a screen is missing.
            Log.Warning("GameOverUI reference is missing in UIManager!");
            revive();
            return;
        }

        gameOverUI.Show(revive, lost);
    }

    public void StartDialogue(DialogueTreeController dialogue, Action<bool>? onComplete) => dialogue.StartDialogue(this, onComplete);

    /// <summary>Switched off and on, the screen begins each talk afresh.</summary>
    public void OpenDialogue()
    {
        dialogueScreen?.Object.SetActive(false);
        dialogueScreen?.Object.SetActive(true);
    }

    public void ShowVictoryScreen(RuntimeQuest quest, Action onClose)
    {
        if (victoryScreenUI == null)
        {
            // The story goes on without the screen.
            Log.Warning("VictoryScreenUI reference is missing in UIManager!");
            onClose();
            return;
        }

        victoryScreenUI.Show(quest, onClose);
    }

    public void ShowBrawlResult(BrawlResult result, Action onClaim)
    {
        if (resultCanvas == null)
        {
            Log.Warning("ResultUI reference is missing in UIManager!");
            onClaim();
            return;
        }

        resultCanvas.Setup(result, onClaim);
    }

    public void ShowStory(StoryBanner banner) => chapterBanner?.Play(banner);

    public void ShowDailyRewards() => _screens.Open(Screens.Fridge);

    public Transform? GetUIRoot() => Transform;

    public UITutorialController? GetTutorialController() => tutorialController;

    protected override void OnWake()
    {
        _uiRegistry.RegisterImplementation(this);
        Host.Texts.LanguageChanged += TranslatePrompt;
        SetCursorLock(false);
    }

    protected override void OnDisable()
    {
        _toast?.Destroy();
        _toast = null;
        _keptNews.Clear();
    }

    protected override void OnDestroy() => Host.Texts.LanguageChanged -= TranslatePrompt;

    private void TranslatePrompt(int language)
    {
        if (_prompt.Text != null)
        {
            WritePrompt();
        }
    }

    private void WritePrompt()
    {
        Texts texts = Host.Texts;
        string name = _prompt.Type switch
        {
            InteractionType.TELEPORT => PlaceNames.Of(_prompt.Text, texts),
            InteractionType.INTERACT => texts.Get(_prompt.Text, fallback: _prompt.Text),
            _ => texts.Get(_prompt.Text, "Character Name", fallback: texts.Get(_prompt.Text, fallback: _prompt.Text)),
        };

        // A name alone would promise a word with him.
        name = _prompt.Type == InteractionType.COMBAT && !texts.Has(_prompt.Text) ? texts.Get("FIGHT_WITH", values: [name]) : name;
        interactableUI?.SetInteractText(name, _prompt.Type == InteractionType.TELEPORT ? "TELEPORT" : "ENGAGE", _prompt.Type);
    }

    private IEnumerator ShowToast(SceneObject toast, bool canWait)
    {
        Group? group = toast.GetBelow<Group>();
        group?.Alpha = 0f;
        yield return Wait.UnscaledSeconds(BeforeToast);

        // A scene has the picture for itself, and so have the page of a quest and a note that explains something, whether it runs already or begins while somebody reads.
        bool isShown = false;
        float length = _leaderboardToastFade + _leaderboardToastHold;
        for (float left = length; left > 0f; left -= isShown ? Time.UnscaledFrameTime : 0f)
        {
            bool mayShow = _notices.MayTellNews && chapterBanner is not { IsShown: true } && !_game.IsLoading && !_fights.IsInCombatIntro && !(canWait && _fights.IsCombatModeEnabled) && victoryScreenUI is not { IsActiveAndEnabled: true } && tutorialController is not { IsActive: true };
            if (!mayShow && length - left > ReadsNews)
            {
                break;
            }

            if (mayShow != isShown)
            {
                isShown = mayShow;
                group?.FadeTo(isShown ? 1f : 0f, _leaderboardToastFade);
            }

            yield return null;
        }

        group?.FadeTo(0f, _leaderboardToastFade);
        yield return Wait.UnscaledSeconds(_leaderboardToastFade);
        toast.Destroy();
        _toast = null;
        if (_keptNews.TryDequeue(out string? next))
        {
            ShowLeaderboardToast(next, true);
        }
    }
}
