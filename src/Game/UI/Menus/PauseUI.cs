/*
 * Pauses the game while the menu is up and leads from it to other screens, to a save or out of the
 * scene. OnWake wires each button once through a common guard, and OnEnable prepares the figure,
 * the marks and the pause for each opening. Every way out sets _isClosing, which silences the
 * buttons until the next opening. A screen opened from here inherits the pause, and a routine
 * brings the menu back when that screen is gone.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI.Menus;

/// <summary>The break between two steps: from here one goes on, saves, and reaches all other screens.</summary>
public sealed class PauseUI : Component
{
    private const float ClosingSeconds = 0.12f;

    public Button? shopButton;
    public Button? partyButton;
    public Button? questButton;
    public Button? dailyTaskBtn;
    public Button? settingsBtn;
    public Button? charSelectionButton;
    public Button? resumeButton;
    public Button? returnToTitleButton;
    public Button? returnToFrontSchoolButton;
    public Button? saveButton;

    /// <summary>Where a book for the save is chosen; without it the running game's own is taken.</summary>
    public SceneObject? saveSlotPicker;

    public SceneSO? frontSchoolScene;

    /// <summary>The way back to the school is open once this quest is done; at once where none is named.</summary>
    public string requiredQuestId = "";

    /// <summary>Whoever is played now.</summary>
    public Image? figure;

    /// <summary>So long after it has opened no button acts: whoever still hammers keys meant the game.</summary>
    public float animationDuration = 0.3f;

    public string openSFX = "";

    [Authored] private UITutorialTrigger? _tutorialTrigger = null;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>
    /// Real time of the last opening; the button guard and the tutorial both measure
    /// animationDuration from it.
    /// </summary>
    private double _enableTime;
    /// <summary>
    /// Stays set from the start of closing until the next OnEnable, so that nothing can be pressed
    /// during the fade.
    /// </summary>
    private bool _isClosing;
    private bool _hasTriggeredPauseTutorial;
    private Routine? _return;

    public event Action? OnPauseUIOpened;

    public event Action? OnPauseUIClosed;

    private bool IsHeldBack => !_game.MayPause;

    /// <summary>Closes the menu; a screen that opens next takes the standing time over.</summary>
    public void CloseUI(bool keepPaused)
    {
        // A second call during the fade would raise the closed event twice and could release a
        // pause that the next screen has taken over.
        if (_isClosing)
        {
            return;
        }

        _isClosing = true;
        if (!keepPaused)
        {
            _game.SetPaused(false);
        }

        OnPauseUIClosed?.Invoke();
        if (Get<Group>() is { } group)
        {
            // The object is switched off only when the fade has ended; until then it is still
            // active, and _isClosing alone keeps its buttons quiet.
            group.FadeTo(0f, ClosingSeconds).Then(() => Object.SetActive(false));
        }
        else
        {
            Object.SetActive(false);
        }
    }

    protected override void OnWake()
    {
        Wire(shopButton, () => Open(Screens.Kiosk));
        Wire(partyButton, () => Open(Screens.Party));
        Wire(questButton, () => Open(Screens.Quests));
        Wire(dailyTaskBtn, () => Open(Screens.Fridge));
        Wire(settingsBtn, () => Open(Screens.Settings));
        Wire(charSelectionButton, () => Open(Screens.Characters));
        Wire(resumeButton, () => CloseUI(false));
        Wire(returnToTitleButton, () => Ask("PAUSE_ASK_TITLE", registry => registry.ReturnToMainMenu()));
        Wire(returnToFrontSchoolButton, () => Ask("PAUSE_ASK_SCHOOL", ReturnToFrontSchool));
        Wire(saveButton, Save);
        // A button whose screen can't be loaded is hidden. This is asked once, while the way back
        // to the school is judged anew in OnEnable, since a quest may be done in between.
        Show(shopButton, World.CanLoad(Screens.Kiosk));
        Show(partyButton, World.CanLoad(Screens.Party));
        Show(questButton, World.CanLoad(Screens.Quests));
        Show(settingsBtn, World.CanLoad(Screens.Settings));
        Show(charSelectionButton, World.CanLoad(Screens.Characters));
    }

    protected override void OnEnable()
    {
        // Leaves before the game is paused and before the opened event is raised, so an opening
        // that is not allowed has nothing to undo.
        if (IsHeldBack)
        {
            Object.SetActive(false);
            return;
        }

        if (figure != null && _characters.GetCurrentCharacter() is { } character)
        {
            figure.PictureName = "pause-" + character.characterSprite;
        }

        Show(returnToFrontSchoolButton, frontSchoolScene != null && World.CanLoad(frontSchoolScene.sceneName)
            && (requiredQuestId.Length == 0 || _quests.IsQuestCompleted(requiredQuestId)));
        if (charSelectionButton != null)
        {
            // The mark shows while the player still has stat points to spend.
            charSelectionButton.IsNew = _playerRegistry.GetComponent<PlayerStats>() is { AvailableStatPoints: > 0 };
        }

        _enableTime = Time.RealNow;
        _isClosing = false;
        _game.SetPaused(true);
        if (Get<Group>() is { } group)
        {
            // The fade in CloseUI ends at alpha 0, so without this reset a reopened menu would be
            // active but invisible.
            group.KillTweens();
            group.Alpha = 1f;
        }

        if (openSFX.Length > 0)
        {
            _audio.PlaySFX(openSFX);
        }

        OnPauseUIOpened?.Invoke();
    }

    protected override void OnFrame()
    {
        // When the game no longer allows a pause, the menu goes at once and without a fade. A
        // closing that has already begun is left to CloseUI, so its event is not raised a second
        // time.
        if (IsHeldBack && !_isClosing)
        {
            _isClosing = true;
            _game.SetPaused(false);
            OnPauseUIClosed?.Invoke();
            Object.SetActive(false);
        }
        else if (!_hasTriggeredPauseTutorial && Time.RealNow - _enableTime >= animationDuration)
        {
            // The flag is not reset in OnEnable: the tutorial is triggered once in the life of
            // this component, and not before the buttons have begun to act.
            _hasTriggeredPauseTutorial = true;
            _tutorialTrigger?.TriggerTutorial();
        }
    }

    private static void Show(Button? button, bool isThere) => button?.Object.SetActive(isThere);

    /// <summary>
    /// The guard is asked at the press, not at the wiring. With a delay of 0.3, a menu opened at
    /// 5.0 drops a click at 5.2 and obeys one at 5.4; an open slot picker blocks the buttons too.
    /// </summary>
    private void Wire(Button? button, Action act) => button?.Clicked.Add(() =>
    {
        if (!_isClosing && saveSlotPicker is not { IsActive: true } && Time.RealNow - _enableTime >= animationDuration)
        {
            act();
        }
    });

    /// <summary>Whoever leaves a screen that he has opened from here is here again.</summary>
    private void Open(string screen)
    {
        if (!World.CanLoad(screen))
        {
            return;
        }

        // Read before closing, so that the same button can have the focus again on the way back.
        Control? chosen = _interface.Focused;
        // The pause is kept, or the game would run on between this menu and the next screen.
        CloseUI(true);
        _screens.Open(screen);
        // A watch left from an earlier screen would answer as well and could bring the menu back
        // at the wrong time.
        _return?.Stop();
        _return = WayBack.From(Host, () => _screens.IsStanding(screen), hasOpened =>
        {
            if (!hasOpened)
            {
                // No screen came up that could end the pause CloseUI left standing, so it is ended
                // here.
                _game.SetPaused(false);
            }
            else if (this.IsAlive() && !IsHeldBack)
            {
                // Activating runs OnEnable again, which renews the pause and the delay before
                // buttons act.
                Object.SetActive(true);
                chosen?.Focus();
            }
        });
    }

    /// <summary>
    /// Only a yes closes the menu, and it ends the pause before the action runs; a no has no
    /// handler, so the menu stays as it is.
    /// </summary>
    private void Ask(string key, Action<GameManager> act) => _uiRegistry.ShowConfirmation(Host.Texts.Get(key), () =>
    {
        CloseUI(false);
        act(_game);
    }, null);

    private void ReturnToFrontSchool(GameManager registry)
    {
        if (frontSchoolScene == null)
        {
            Log.Error("Front School Scene SO not assigned in PauseUI!");
            return;
        }

        _fights.ExitCombat();
        registry.SwitchScene(frontSchoolScene, 0, false, true, null);
    }

    private void Save()
    {
        if (saveSlotPicker != null)
        {
            // While the picker is active, the guard in Wire keeps the buttons of this menu from
            // acting behind it.
            saveSlotPicker.SetActive(true);
        }
        else
        {
            SaveNotice.SaveAndTell(Host, _saves, _uiRegistry, _saves.GetSelectedSlot());
        }
    }
}
