/*
 * Runs the phone's pages, its clock and its ways out to other screens. OnWake wires the buttons;
 * OnEnable subscribes to keys and game events, resets the state and shows the home page, and
 * OnDisable takes the same subscriptions back. The open page is held in _app, null for the home
 * page, and only Show changes it. Close plays a sound and switches the object off, while Leave
 * also opens another screen and starts a routine that can bring the phone back to the page it was
 * on.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.UI.Map;
using Corvane.Game.Vehicles;

namespace Corvane.Game.UI.Phone;

/// <summary>The player's phone: the hour, the last message, and its apps. It always opens on its first page.</summary>
public sealed class PhoneController : Component
{
    /// <summary>Where the phone stands when a sheet lies beside it, and how quickly it glides there.</summary>
    private const float BesideSheet = -596f, Gliding = 11f;

    public Rectangle? shell;
    public SceneObject? homeScreen;
    public PhoneApp? contactsUI;
    public PhoneApp? gangUI;
    public PhoneGangScheduleUI? gangScheduleUI;
    public PhoneApp? messagesUI;
    public PhoneApp? albumUI;
    public Button? closeButton;
    public Button? contactsAppButton;
    public Button? mapAppButton;
    public Button? gangAppButton;
    public Button? gangScheduleAppButton;
    public Button? messagesAppButton;
    public Button? albumAppButton;
    public Button? leaderboardAppButton;
    public Button? styleTreeAppButton;

    /// <summary>Has his motorcycle brought to him.</summary>
    public Button? motorcycleButton;

    public Label? statusText;
    public Label? clockText;
    public Label? dayText;
    public Button? lastMessage;
    public string openSFX = "ui_open";
    public string closeSFX = "ui_close";

    /// <summary>Seconds until the phone lies still in his hand.</summary>
    private const double InHand = 0.4;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private PhoneMessageService _messages = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private MiniMapManager _map = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private StyleMasteryService _styles = null!;

    /// <summary>
    /// Pairs each app with the button that opens it. Show goes through the pairs to switch pages,
    /// and to find the button that gets the focus on the home page.
    /// </summary>
    private (Button? Button, PhoneApp? App)[] _apps = [];
    private PhoneApp? _app;
    /// <summary>
    /// The way back that waits for another screen to close; Leave keeps one at a time.
    /// </summary>
    private Routine? _return;
    /// <summary>
    /// The game minute last written to the clock. -1 is no minute of the day and so makes OnFrame
    /// write everything anew.
    /// </summary>
    private int _minute = -1;
    private double _openedAt;
    private bool _hasExplained;

    public void Close()
    {
        if (closeSFX.Length > 0)
        {
            _audio.PlaySFX(closeSFX);
        }

        Object.SetActive(false);
    }

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(Back);
        _apps = [(messagesAppButton, messagesUI), (contactsAppButton, contactsUI), (gangAppButton, gangUI), (gangScheduleAppButton, gangScheduleUI), (albumAppButton, albumUI)];
        foreach ((Button? button, PhoneApp? app) in _apps)
        {
            button?.Clicked.Add(() => Show(app));
        }

        lastMessage?.Clicked.Add(() => Show(messagesUI));
        mapAppButton?.Clicked.Add(() => LeaveForMap(() => _map.SetExpanded(true)));
        // The schedule app only names a ground; the map is opened from here, so that this way out
        // also has a way back.
        gangScheduleUI?.Chosen = ground => LeaveForMap(() => World.Find<GangMarks>()?.Show(ground));
        leaderboardAppButton?.Clicked.Add(() => Leave(Screens.Boards, LeaderboardKind.Individual));
        styleTreeAppButton?.Clicked.Add(() => Leave(Screens.Styles));
        motorcycleButton?.Clicked.Add(() =>
        {
            // Where the call fails the phone stays open.
            if (_ride.Call())
            {
                Close();
            }
        });
    }

    protected override void OnEnable()
    {
        _interface.Actions[Actions.Player]["Phone"].Started += CloseByKey;
        _interface.Actions[Actions.Player]["Map"].Started += OpenMapByKey;
        _game.OnSwitchScene += Close;
        _fights.OnCombatEnabled += Close;
        Host.Texts.LanguageChanged += Translate;
        if (openSFX.Length > 0)
        {
            _audio.PlaySFX(openSFX);
        }

        (_minute, _openedAt, _hasExplained) = (-1, Time.RealNow, false);
        if (styleTreeAppButton != null)
        {
            styleTreeAppButton.IsNew = _styles.HasSomethingToLearn;
        }

        // Nobody can bring it into a room.
        motorcycleButton?.Object.SetActive(_ride.CanCall);
        // Starts in the middle at once instead of gliding back from where it stood when it was put
        // away.
        shell?.Offset = Vector2.Zero;
        // The page of the last time is still in _app here, so Show can put the focus on its
        // button: closed on the contacts, the phone opens on the home page with the contacts
        // button focused.
        Show(null);
    }

    protected override void OnDisable()
    {
        _interface.Actions[Actions.Player]["Phone"].Started -= CloseByKey;
        _interface.Actions[Actions.Player]["Map"].Started -= OpenMapByKey;
        _game.OnSwitchScene -= Close;
        _fights.OnCombatEnabled -= Close;
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        if (!_hasExplained && Time.RealNow - _openedAt > InHand)
        {
            _hasExplained = true;
            ExplainRide();
        }

        if (shell != null)
        {
            float goal = _app is { HasSheet: true } ? BesideSheet : 0f, left = shell.Offset.X;
            // Each frame covers the share 1 - e^(-11t) of the way that is left, which makes the
            // glide equally quick at any frame rate. At 1/60 s that is about 17 %, so the first
            // step from 0 towards -596 is about -100. As this only ever nears the goal, the last
            // half unit is jumped.
            shell.Offset = new Vector2(MathF.Abs(goal - left) < 0.5f ? goal : Maths.Lerp(left, goal, 1f - MathF.Exp(-Gliding * Time.UnscaledFrameTime)), 0f);
        }

        // CurrentTime counts hours: 13.5 gives minute 810, written below as 13:30.
        int minute = (int)(_time.CurrentTime * 60f);
        // Everything below runs once per game minute; whatever has to happen each frame belongs
        // above this.
        if (minute == _minute)
        {
            return;
        }

        _minute = minute;
        string clock = $"{minute / 60 % 24}:{minute % 60:00}";
        statusText?.Text = clock;
        clockText?.Text = clock;
        dayText?.Text = $"{Weekdays.GetDisplayLabel(Weekdays.FromDayNumber(_time.CurrentDay), Host.Texts)} {PhoneFormat.Time(_time.CurrentTimeOfDay, Host.Texts).ToLowerInvariant()}";
    }

    /// <summary>Whoever has just bought a motorcycle wouldn't look for it in his phone.</summary>
    private void ExplainRide()
    {
        if (motorcycleButton is { Object.IsActive: true })
        {
            motorcycleButton.Object.Get<UITutorialTrigger>()?.TriggerTutorial();
        }
    }

    private void CloseByKey(InputAction key) => Close();

    /// <summary>
    /// Unlike the map button this doesn't go through LeaveForMap, so it starts no way back to the
    /// phone.
    /// </summary>
    private void OpenMapByKey(InputAction key)
    {
        Close();
        _map.SetExpanded(true);
    }

    /// <summary>
    /// The clock and the day are written again on the next frame, and the open page is rebuilt by
    /// Refresh, which also closes its sheet.
    /// </summary>
    private void Translate(int language)
    {
        _minute = -1;
        Show(_app);
    }

    /// <summary>One page at a time; without an app the first one.</summary>
    private void Show(PhoneApp? app)
    {
        // Has to be read before _app is overwritten; it tells below which button the player came
        // from.
        PhoneApp? last = _app;
        _app = app;
        homeScreen?.SetActive(app == null);
        foreach ((_, PhoneApp? other) in _apps)
        {
            other?.Object.SetActive(other == app);
        }

        if (app != null)
        {
            app.Refresh();
            return;
        }

        ShowLastMessage();
        // With keys the focus returns to the button of the page just left. Where no pair matches,
        // Find gives an empty pair and the messages button takes its place.
        if (_interface.IsFocusSeen)
        {
            (Array.Find(_apps, one => one.App == last).Button ?? messagesAppButton)?.Focus();
        }
    }

    private void ShowLastMessage()
    {
        // The last element of the inbox only decides whose thread is shown; the line itself comes
        // from GetLastLine. An empty inbox gives null, and the button is hidden.
        InboxMessage? last = _messages.GetInbox() is [.., var latest] ? _messages.GetLastLine(latest.characterId) : null;
        lastMessage?.Object.SetActive(last != null);
        if (last == null || lastMessage == null)
        {
            return;
        }

        // The button must have a Portrait below it, or this throws; the Name and Text parts may be
        // missing.
        lastMessage.Object.GetBelow<Portrait>()!.Person = last.characterId;
        lastMessage.Transform.Find("Name")?.Object.Get<Label>()?.Text = _talks.NameOf(last.characterId);
        lastMessage.Transform.Find("Text")?.Object.Get<Label>()?.Text = PhoneFormat.LinesOf(last, _talks, Host.Texts).LastOrDefault().Text ?? "";
    }

    /// <summary>
    /// Goes back one step at a time: from the sheet to the list, from the list to the home page,
    /// and from there out of the phone. The app's own Back returns true when it has taken the step
    /// itself.
    /// </summary>
    private void Back()
    {
        if (_app == null)
        {
            Close();
        }
        else if (!_app.Back())
        {
            Show(null);
        }
    }

    private void Leave(string screen, object? page = null) => Leave(() => _screens.Open(screen, page), () => _screens.IsStanding(screen));

    private void LeaveForMap(Action open) => Leave(open, () => _map.IsExpanded);

    /// <summary>Opens a screen of its own. Whoever leaves that is on the same page of his phone again, unless something else has begun meanwhile.</summary>
    private void Leave(Action open, Func<bool> isOpen)
    {
        // Page and focus are kept in locals, because opening the phone again runs OnEnable, which
        // sets _app to null, and the other screen may take the focus.
        PhoneApp? app = _app;
        Control? chosen = _interface.Focused;
        Close();
        open();
        // An earlier way back may still be waiting; left running, it could bring up the phone with
        // an old page.
        _return?.Stop();
        _return = WayBack.From(Host, isOpen, hasOpened =>
        {
            // The phone only returns if the screen really opened and nothing else claims the
            // player now: no other screen, loading, locked interaction or fight. It must also
            // still exist and not be open already.
            if (hasOpened && this.IsAlive() && !Object.IsActive && _playerRegistry.IsPlayerReady && _interface.TopScreen == null && !_game.IsLoading && !_game.IsInteractionLocked
                && _fights.GetCurrentCombatState() == CombatModeState.Normal)
            {
                // Activating comes first, since OnEnable shows the home page and would otherwise
                // replace the page restored by Show. The focus comes last, because Show can set
                // one of its own.
                Object.SetActive(true);
                Show(app);
                chosen?.Focus();
            }
        });
    }
}
