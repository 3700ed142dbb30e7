using System.Numerics;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Save;
using Group = Corvane.Engine.Interface.Group;

namespace Corvane.Game.Kit.Tutorial;

/// <summary>
/// Darkens everything but one control and says in a sentence what it is for. A tap goes on, Esc leaves, what was to come
/// next comes another time, and a key that the sentence names does at once what it says. The game stands still meanwhile, by a hold of this overlay's own: a menu beneath
/// stays paused when it ends.
/// </summary>
public sealed partial class UITutorialController : Component
{
    private const string PauseHold = "Tutorial", Table = "Tutorial", Walking = "Move";

    /// <summary>The text keeps so far from the edge of the window.</summary>
    private const float Edge = 40f;

    /// <summary>Nobody has read anything after so many seconds.</summary>
    private const double Unread = 1.0;

    /// <summary>Everything that is seen; it is off while nothing is shown.</summary>
    public Group? canvasGroup;
    public Rectangle? textContainer;
    public Label? titleText;
    public Label? descriptionText;
    public Label? tapToContinueText;
    public Rectangle? topPanel;
    public Rectangle? bottomPanel;
    public Rectangle? leftPanel;
    public Rectangle? rightPanel;

    /// <summary>A bright line around the hole.</summary>
    public Rectangle? frame;

    /// <summary>Covers everything: a press anywhere goes on.</summary>
    public Button? nextButton;
    public Button? skipButton;

    /// <summary>Lies over the hole: whoever clicks on what is lit means it, and not the sentence about it.</summary>
    public Button? litButton;

    [Inject] private AudioManager _audio = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>The player's actions whose keys the text names. The game hears them while it is shown.</summary>
    private readonly List<string> _named = [];

    /// <summary>Where somebody has left one of several pages.</summary>
    private readonly Dictionary<string, int> _nextSteps = [];

    private UITutorialDataSO? _data;
    private IReadOnlyList<Rectangle?> _targets = [];
    private Area _from, _hole;
    private double _movesSince, _goesOnAt, _beganAt;
    private bool _holdsGame;

    /// <summary>Whether it stands over the street and not over a page: then whoever walks on has read it. Who still walks hasn't.</summary>
    private bool _isInStreet, _hasStopped;

    public bool IsActive { get; private set; }

    /// <summary>Whoever tests something else is told nothing.</summary>
    [NotAuthored] public bool IsSilent { get; set; }

    public int CurrentStepIndex { get; private set; }

    public string? CurrentTutorialId => _data?.tutorialId;

    /// <summary>Whether the bright place is still on its way to the control.</summary>
    public bool IsTransitioning { get; private set; }

    /// <summary>Begins it, unless this game has seen it. One that is running gives way, and what it held is given back.</summary>
    /// <param name="targets">A control for each step; steps whose control isn't there are left out.</param>
    public void StartTutorial(UITutorialDataSO? data, IReadOnlyList<Rectangle?> targets, bool forceStart, bool pauseGame)
    {
        if (data == null || data.steps.Count == 0 || targets.Count == 0)
        {
            Log.Warning($"[UITutorial] Tutorial '{data?.tutorialId}' has no {(data is { steps.Count: > 0 } ? "targets" : "steps")}!");
            return;
        }

        if (IsSilent || _switches.AreTutorialsOff || (!forceStart && _saves.IsTutorialCompleted(data.tutorialId)))
        {
            return;
        }

        if (!targets.Take(data.steps.Count).Any(IsThere))
        {
            // Nothing to see yet; it comes another time.
            return;
        }

        ReleaseGame();
        (_data, _targets, IsActive, _beganAt) = (data, targets, true, Time.RealNow);
        CurrentStepIndex = _nextSteps.GetValueOrDefault(data.tutorialId);
        (_isInStreet, _hasStopped) = (!_interface.IsGameCovered, false);
        if (pauseGame)
        {
            Time.TakeHold(PauseHold);
            _audio.PauseMusic();
            _holdsGame = true;
        }

        // The one before may still be fading, and would take the screen away at its end.
        canvasGroup?.KillTweens();
        canvasGroup?.Object.SetActive(true);
        SwitchScreen(true);
        canvasGroup?.FadeTo(1f, data.transitionDuration);
        ShowStep(false);
    }

    public void NextStep()
    {
        if (IsActive)
        {
            CurrentStepIndex++;
            ShowStep(true);
        }
    }

    /// <summary>Leaves this page of it: the next comes another time.</summary>
    private void LeaveStep()
    {
        if (IsActive && Enumerable.Range(CurrentStepIndex + 1, Math.Max(0, StepCount - CurrentStepIndex - 1)).Any(step => TargetOf(step) != null))
        {
            _nextSteps[_data!.tutorialId] = CurrentStepIndex + 1;
            End();
        }
        else
        {
            CompleteTutorialEarly();
        }
    }

    /// <summary>Leaves it for good: whoever doesn't want to be shown isn't asked again.</summary>
    public void CompleteTutorialEarly()
    {
        if (IsActive)
        {
            _saves.SetTutorialCompleted(_data!.tutorialId);
            End();
        }
    }

    /// <summary>Breaks it off; it comes again another time.</summary>
    public void CancelTutorial()
    {
        if (IsActive)
        {
            End();
        }
    }

    protected override void OnWake()
    {
        nextButton?.Clicked.Add(() =>
        {
            if (!IsTransitioning)
            {
                // Whoever has read what it is for presses it next; in the street it has a key of its own, and after several he goes on where he was.
                Button? shown = _isInStreet || StepCount > 1 ? null : TargetOf(CurrentStepIndex)?.Object.Get<Button>();
                NextStep();
                if (shown is { CanFocus: true })
                {
                    shown.Focus();
                }
            }
        });
        litButton?.Clicked.Add(() =>
        {
            if (!IsTransitioning && IsActive)
            {
                Button? shown = TargetOf(CurrentStepIndex)?.Object.Get<Button>();
                NextStep();
                shown?.Click();
            }
        });
        skipButton?.Clicked.Add(LeaveStep);
        canvasGroup?.Object.Get<Screen>()?.LiveActions = _named;
        _saves.OnReloadFromSave += Forget;
    }

    protected override void OnDestroy()
    {
        _saves.OnReloadFromSave -= Forget;
        ReleaseGame();
    }

    private void Forget()
    {
        CancelTutorial();
        _nextSteps.Clear();
    }

    protected override void OnFrame()
    {
        if (!IsActive || _data == null)
        {
            return;
        }

        if (_game.IsLoading)
        {
            CancelTutorial();
        }
        else if (HasTriedKey() || WalksOn())
        {
            CompleteTutorialEarly();
        }
        else if (TargetOf(CurrentStepIndex) is not { } target)
        {
            // What was shown has gone, perhaps before anybody could read about it.
            if (Time.RealNow - _beganAt < Unread)
            {
                CancelTutorial();
                return;
            }

            ShowStep(true);
        }
        else
        {
            Move(target);
            if (_data.steps[CurrentStepIndex].stepAction == TutorialStepAction.AutoProceed && !IsTransitioning && Time.RealNow >= _goesOnAt)
            {
                NextStep();
            }
        }
    }

    [GeneratedRegex("<sprite name=\"(?<name>\\w+)\">")]
    private static partial Regex KeyInText();

    private bool HasTriedKey()
    {
        foreach (string name in _named)
        {
            if (name != Walking && _interface.Actions[Actions.Player][name].WasPressed)
            {
                return true;
            }
        }

        return false;
    }

    private bool WalksOn()
    {
        bool walks = _isInStreet && _interface.Actions[Actions.Player][Walking].IsDown;
        _hasStopped |= !walks;
        return walks && _hasStopped && Time.RealNow - _beganAt > Unread;
    }

    private static bool IsThere(Rectangle? target) => target is { Object: { IsDestroyed: false, IsActive: true } };

    private Rectangle? TargetOf(int step) => step < _targets.Count && IsThere(_targets[step]) ? _targets[step] : null;

    private int StepCount => Math.Min(_data!.steps.Count, _targets.Count);

    private void ShowStep(bool glides)
    {
        int count = StepCount;
        while (CurrentStepIndex < count && TargetOf(CurrentStepIndex) == null)
        {
            CurrentStepIndex++;
        }

        if (CurrentStepIndex >= count)
        {
            CompleteTutorialEarly();
            return;
        }

        TutorialStepData step = _data!.steps[CurrentStepIndex];
        titleText?.Text = Host.Texts.Get(step.titleKey, Table);
        string text = Host.Texts.Get(step.descriptionKey, Table);
        descriptionText?.Text = text;
        _named.Clear();
        _named.AddRange(KeyInText().Matches(text).Select(static key => key.Groups["name"].Value).Where(name => _interface.Actions[Actions.Player].Find(name) != null));

        if (_isInStreet)
        {
            _named.Add(Walking);
        }

        // A gamepad's map and phone hang on the buttons that otherwise choose between going on and leaving.
        canvasGroup?.Object.Get<Screen>()?.TakesDirections = _named.Count == 0;
        tapToContinueText?.Text = CurrentStepIndex + 1 == count ? Host.Texts.Get("tutorial_tap_to_close", Table) : Host.Texts.Get("tutorial_tap_to_continue", Table, [CurrentStepIndex + 1, count]);
        _from = _hole;
        _movesSince = glides ? Time.RealNow : double.NegativeInfinity;
        IsTransitioning = true;
        Move(TargetOf(CurrentStepIndex)!);

        // A screen that opened beneath it has taken the keys, and would buy something with the next press.
        nextButton?.Focus();
    }

    /// <summary>Follows the control, also while the window changes its size.</summary>
    private void Move(Rectangle target)
    {
        float share = _data!.transitionDuration > 0f ? (float)Math.Clamp((Time.RealNow - _movesSince) / _data.transitionDuration, 0.0, 1.0) : 1f;
        Area goal = target.ScreenArea;
        if (target.Object.GetBelow<KeyHint>() is { } key)
        {
            // The key that is told of lies in the light, and not beneath its edge.
            goal = goal.With(((Rectangle)key.Transform).ScreenArea);
        }

        goal = goal.Grow(_data.highlightPadding);
        float eased = 1f - (1f - share) * (1f - share);
        _hole = Area.Between(
            Vector2.Lerp(new Vector2(_from.Left, _from.Bottom), new Vector2(goal.Left, goal.Bottom), eased),
            Vector2.Lerp(new Vector2(_from.Right, _from.Top), new Vector2(goal.Right, goal.Top), eased));
        if (IsTransitioning && share >= 1f)
        {
            IsTransitioning = false;
            _goesOnAt = Time.RealNow + _data.autoProceedDelay;
        }

        Vector2 window = ((Rectangle)Transform).Size;
        Place(bottomPanel, 0f, 0f, window.X, _hole.Bottom);
        Place(topPanel, 0f, _hole.Top, window.X, window.Y - _hole.Top);
        Place(leftPanel, 0f, _hole.Bottom, _hole.Left, _hole.Height);
        Place(rightPanel, _hole.Right, _hole.Bottom, window.X - _hole.Right, _hole.Height);
        Place(frame, _hole.Left, _hole.Bottom, _hole.Width, _hole.Height);
        Place(litButton?.Rectangle, _hole.Left, _hole.Bottom, _hole.Width, _hole.Height);
        PlaceText(_data.steps[CurrentStepIndex], window);
    }

    private static void Place(Rectangle? panel, float left, float bottom, float width, float height) =>
        panel?.Put(Pin.BottomLeft, left, bottom, MathF.Max(0f, width), MathF.Max(0f, height));

    private void PlaceText(TutorialStepData step, Vector2 window)
    {
        if (textContainer == null)
        {
            return;
        }

        Vector2 size = textContainer.Size, middle = _hole.Center, away = step.textOffset;
        Vector2 place = step.textPosition switch
        {
            TextContainerPosition.Below => new Vector2(middle.X + away.X - size.X * 0.5f, _hole.Bottom - away.Y - size.Y),
            TextContainerPosition.Left => new Vector2(_hole.Left - away.X - size.X, middle.Y + away.Y - size.Y * 0.5f),
            TextContainerPosition.Right => new Vector2(_hole.Right + away.X, middle.Y + away.Y - size.Y * 0.5f),
            _ => new Vector2(middle.X + away.X - size.X * 0.5f, _hole.Top + away.Y),
        };
        textContainer.Offset = Vector2.Clamp(place, new Vector2(Edge), Vector2.Max(new Vector2(Edge), window - size - new Vector2(Edge)));
    }

    private void End()
    {
        IsActive = false;
        ReleaseGame();

        // While it fades the keys and the mouse are for what lies below it.
        SwitchScreen(false);
        canvasGroup?.FadeTo(0f, _data!.transitionDuration).Then(() => canvasGroup.Object.SetActive(false));
    }

    private void SwitchScreen(bool isOn)
    {
        if (canvasGroup?.Object.Get<Screen>() is { } screen)
        {
            (screen.Enabled, canvasGroup.BlocksClicks) = (isOn, isOn);
        }
    }

    private void ReleaseGame()
    {
        if (_holdsGame)
        {
            _holdsGame = false;
            Time.ReleaseHold(PauseHold);
            _audio.ResumeMusic();
        }
    }
}
