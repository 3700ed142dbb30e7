using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Talk;

/// <summary>
/// Shows whatever talk runs: each line at the pace of speech, and the answers. Meanwhile it holds the player, the clock
/// and the display over the picture, and gives all of it back however the talk ends.
/// The numbers that count are in <c>content/ui/dialogue.json</c>.
/// </summary>
public sealed partial class DialogueScreen : Component
{
    public CallList onDialogEnd = new();
    public Group? bgCanvasGroup;
    public Group? dialogueBoxCanvasGroup;
    public Group? characterPortraitCanvasGroup;

    /// <summary>Pressing it shows the whole line at once.</summary>
    public bool skipOnInput = true;

    /// <summary>Each line stays until the player goes on.</summary>
    public bool waitForInput = true;
    public Button? inputButton;
    public Rectangle? subtitlesGroup;
    public Label? actorSpeech;
    public Label? actorName;
    public SceneObject? nameBg;
    public Image? actorPortrait;
    public float portraitShownY = -151f;
    public float portraitSlideDistance = 776f;
    public Rectangle? waitInputIndicator;
    public SubtitleDelays subtitleDelays = new();

    /// <summary>Syllables without words, where nobody has a voice of his own.</summary>
    public List<SoundClip> typingSounds = [];

    public Image? actorPortrait2;
    public Group? characterPortrait2CanvasGroup;
    public float portrait2ShownY = 467f;
    public float portrait2SlideDistance = 934f;
    public SceneObject? nameBg2;
    public Label? actorName2;

    /// <summary>The face of whoever is only heard, on the phone or from a window: nobody in the picture speaks then.</summary>
    public Portrait? heard;
    public Color speakerDimColor = new(0.45f, 0.45f, 0.45f);

    /// <summary>What moves on the sheet while somebody speaks.</summary>
    public bool boxShakeWhileTyping = true;
    public List<UIEdgeWobble> boxWobbles = [];
    public List<UIClockRock> boxRocks = [];

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private ICombatModeService _fights = null!;

    private readonly List<SpeakerSlot> _slots = [];
    private Group? _canvasGroup;
    private Routine? _showing;
    private bool _isWoken;

    /// <summary>Whether it holds the player, the clock and the display.</summary>
    public bool HoldsGame { get; private set; }

    /// <summary>Whether answers are open.</summary>
    public bool IsWaitingChoice { get; private set; }

    /// <summary>Whether the line stands there in full and waits for the player.</summary>
    public bool IsWaitingForInput { get; private set; }

    /// <summary>Whether the people themselves are to be seen, so that their portraits stay away.</summary>
    internal bool IsStaged { get; set; }

    /// <summary>Whether lines go on by themselves: a fight doesn't wait.</summary>
    internal bool IsTimed { get; set; }

    /// <summary>Shows or hides it without ending anything: for moments in which there is only something to see.</summary>
    [Callable]
    public void SetDialogueUIVisible(bool visible)
    {
        if (Get<Canvas>() is { } canvas)
        {
            canvas.Enabled = visible;
        }

        if (_canvasGroup != null)
        {
            _canvasGroup.Alpha = visible ? 1f : 0f;
            _canvasGroup.BlocksClicks = _canvasGroup.Interactable = visible;
        }
    }

    [Callable]
    public void ResumeDialogueUI() => SetDialogueUIVisible(true);

    protected override void OnWake()
    {
        _canvasGroup = Get<Group>();
        _slots.Add(new SpeakerSlot(actorName, nameBg, actorPortrait, characterPortraitCanvasGroup, portraitShownY, portraitSlideDistance, "talk-"));
        if (actorPortrait2 != null)
        {
            _slots.Add(new SpeakerSlot(actorName2 ?? actorName, nameBg2, actorPortrait2, characterPortrait2CanvasGroup, portrait2ShownY, portrait2SlideDistance, "listen-"));
        }

        CacheOptionHomePositions();
        _interface.Actions[Actions.Player]["Fire"].Started += NoteBlow;
        Hide();
        _isWoken = true;
    }

    protected override void OnEnable()
    {
        ShowAnswers(false);
        inputButton?.Clicked.Add(nextDialogue);
        _notices.Started += OnDialogueStarted;
        _notices.Paused += OnDialoguePaused;
        _notices.Finished += OnDialogueFinished;
        _notices.SubtitlesRequested += OnSubtitlesRequest;
        _notices.ChoiceRequested += OnMultipleChoiceRequest;
    }

    protected override void OnDisable()
    {
        inputButton?.Clicked.Clear();
        _notices.Started -= OnDialogueStarted;
        _notices.Paused -= OnDialoguePaused;
        _notices.Finished -= OnDialogueFinished;
        _notices.SubtitlesRequested -= OnSubtitlesRequest;
        _notices.ChoiceRequested -= OnMultipleChoiceRequest;

        if (_isWoken)
        {
            GiveGameBack();
            Hide();
        }
    }

    protected override void OnDestroy()
    {
        _interface.Actions[Actions.Player]["Fire"].Started -= NoteBlow;
        _game.OnInteractionUnlocked -= RestorePlayerControl;
    }

    private void NoteBlow(InputAction blow) => _struckAt = Time.RealNow;

    private void OnDialogueStarted()
    {
        (_isSkipping, _skipped) = (false, null);
        if (!HoldsGame)
        {
            (_isFirstLine, _started, _isAskedFor) = (true, Time.RealNow, _game.IsInteracting);
            _wasFighting = Time.RealNow - _struckAt < Fighting;
            (_isAfterFight, _readAt) = (!_isAskedFor && (_fights.IsCombatModeEnabled || Time.RealNow - Math.Max(_fights.EndedAt, _struckAt) < JustFought), _wasFighting && !_isAskedFor ? Time.RealNow + LooksUp : 0.0);
            HoldsGame = true;
            _game.PushInteractionLock(GameManager.TalkLock);
            ResetSpeakerSlots();
        }

        _players.DisableAllPlayerInput();
        _uiRegistry.SetDialogueHUDHidden(true);
        _time.SetDialoguePaused(true);
        SetDialogueUIVisible(true);
    }

    /// <summary>The talk waits for the player to do something: the game is his, with menus, rides and other talks.</summary>
    private void OnDialoguePaused()
    {
        GiveGameBack();
        Hide();
        SetDialogueUIVisible(false);
    }

    private void OnDialogueFinished()
    {
        GiveGameBack();
        Object.SetActive(false);
        onDialogEnd.Invoke(World);
        _uiRegistry.NotifyDialogueComplete();
    }

    private void GiveGameBack()
    {
        _showing?.Stop();
        _showing = null;
        if (!HoldsGame)
        {
            return;
        }

        HoldsGame = false;
        _uiRegistry.SetDialogueHUDHidden(false);
        _time.SetDialoguePaused(false);
        _game.PopInteractionLock(GameManager.TalkLock);
        if (_game.IsInteractionLocked)
        {
            // Somebody else still holds the player: a journey, a fade.
            _game.OnInteractionUnlocked -= RestorePlayerControl;
            _game.OnInteractionUnlocked += RestorePlayerControl;
        }
        else
        {
            RestorePlayerControl();
        }
    }

    private void RestorePlayerControl()
    {
        _game.OnInteractionUnlocked -= RestorePlayerControl;

        if (!HoldsGame)
        {
            _players.EnableAllPlayerInput();
            _uiRegistry.ShowPlayerHUD(true);
        }
    }

    private void SetWobble(bool on)
    {
        boxWobbles.ForEach(edge => edge.SetWobble(on));
        boxRocks.ForEach(thing => thing.SetRocking(on));
    }

    /// <summary>Empties everything that a talk has left on it.</summary>
    private void Hide()
    {
        SetWobble(false);
        (IsWaitingChoice, IsWaitingForInput) = (false, false);
        subtitlesGroup?.Object.SetActive(false);
        ShowAnswers(false);
        ShowTime(false);
        waitInputIndicator?.Object.SetActive(false);
        foreach (Button button in optionButtons)
        {
            button.Clicked.Clear();
        }

        bgCanvasGroup?.KillTweens();
        if (bgCanvasGroup != null)
        {
            bgCanvasGroup.Alpha = 0f;
        }

        StopVoice();
        ResetSpeakerSlots();
    }
}

/// <summary>The pace of a line without a voice, in seconds.</summary>
public sealed class SubtitleDelays
{
    public float characterDelay = 0.05f;
    public float sentenceDelay = 0.5f;
    public float commaDelay = 0.1f;
    public float finalDelay = 1.2f;
}
