using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk;

/// <content>What the player can answer.</content>
public sealed partial class DialogueScreen
{
    public Rectangle? optionsGroup;

    /// <summary>What the keys do while a line is read, and while an answer is looked for.</summary>
    public SceneObject? lineKeys;
    public SceneObject? answerKeys;

    /// <summary>Offers to skip the scene, with the same key that a game in it may want.</summary>
    public SceneObject? skipKeys;
    public List<Button> optionButtons = [];
    public float secondsBeforeAnswers = 0.45f;

    /// <summary>Shrinks while an answer is waited for.</summary>
    public Image? timeLeft;

    /// <summary>How far the answers duck from a press that was meant for a line.</summary>
    private static readonly Vector3 s_duck = new(0f, -12f, 0f);

    private const float AnswerRise = 9f, AnswerRiseSeconds = 0.2f;

    /// <summary>So long it takes to see that an answer has ducked.</summary>
    private const double SeesItDuck = 0.75;

    private readonly Dictionary<Button, Vector2> _optionHome = [];

    /// <summary>Since when there is something to answer, and since when one sees all answers.</summary>
    private double _askedAt, _answersSeenAt;

    /// <summary>Whether he has looked at another answer than the one that is chosen at first.</summary>
    private bool _hasLooked;
    private double _duckedAt;
    private Vector2? _answersHome;

    /// <summary>Where they begin from above, and whether they lie beside people who are seen.</summary>
    private Vector4? _answersAt;
    private bool _areBeside;

    private void CacheOptionHomePositions()
    {
        foreach (Button button in optionButtons)
        {
            _optionHome[button] = button.Rectangle.Offset;
        }
    }

    /// <summary>Puts the answers beside people who are seen.</summary>
    /// <param name="left">Where they begin on the page; nothing where they lie by themselves.</param>
    internal void PlaceAnswers(float? left)
    {
        if (optionsGroup != null)
        {
            _answersAt ??= optionsGroup.At;
            _areBeside = left != null;
            optionsGroup.At = _answersAt.Value;
            _answersHome ??= optionsGroup.Offset;
            optionsGroup.Offset = left is { } x ? _answersHome.Value with { X = x } : _answersHome.Value;
        }
    }

    private void OnMultipleChoiceRequest(MultipleChoiceRequest request)
    {
        SetDialogueUIVisible(true);
        _showing?.Stop();
        _showing = Run(Offer(request));
    }

    private IEnumerator Offer(MultipleChoiceRequest request)
    {
        (IsWaitingChoice, _isSkipping, _hasLooked, _duckedAt) = (true, false, false, double.PositiveInfinity);

        // What follows the answer is new: whoever holds the key still hasn't asked to skip that.
        _held = float.NegativeInfinity;
        _askedAt = _answersSeenAt = Time.RealNow;
        ShowSkipped();
        subtitlesGroup?.Object.SetActive(request.ShowLastStatement && _currentSpeaker.Length > 0);
        ShowAnswers(true);
        if (actorSpeech != null)
        {
            FitPaper(actorSpeech, AboveKeys);
        }

        for (int i = 0; i < optionButtons.Count; i++)
        {
            Button button = optionButtons[i];
            button.Clicked.Clear();
            button.Object.SetActive(i < request.Options.Count);
            if (i < request.Options.Count)
            {
                int value = request.Options[i].Value;
                SetText(button, request.Tree.Blackboard.Fill(request.Options[i].Key.In(Host.Texts).Text));
                button.Clicked.Add(() => Press(button, request, value));
            }
        }

        if (request.Options.Count > optionButtons.Count)
        {
            Log.Error($"[DialogueScreen] Only {optionButtons.Count} of {request.Options.Count} answers of '{request.Tree.Name}' find a place.");
        }

        KeepFocus(Math.Min(request.Options.Count, optionButtons.Count));
        if (_areBeside)
        {
            LowerAnswers(Math.Min(request.Options.Count, optionButtons.Count));
        }

        IEnumerator reveal = Reveal(Math.Min(request.Options.Count, optionButtons.Count));
        while (reveal.MoveNext())
        {
            yield return reveal.Current;
        }

        if (request.AvailableTime <= 0f)
        {
            yield break;
        }

        ShowTime(true);
        for (float passed = 0f; passed < request.AvailableTime; passed += Time.FrameTime)
        {
            if (timeLeft != null)
            {
                timeLeft.Filled = 1f - passed / request.AvailableTime;
            }

            yield return null;
        }

        Choose(request, request.Silence ?? request.Options[^1].Value);
    }

    /// <summary>Answers lie right above the paper: there one sees chests, and farther up the faces of those who listen.</summary>
    private void LowerAnswers(int count)
    {
        const float AboveName = 62f;
        if (optionsGroup is { } group && subtitlesGroup is { } paper && count > 0)
        {
            float high = MathF.Abs(_optionHome[optionButtons[count - 1]].Y - _optionHome[optionButtons[0]].Y) + optionButtons[0].Rectangle.Height;
            float lower = MathF.Max(0f, paper.At.Y - AboveName - high - _answersAt!.Value.Y), x = group.Offset.X;
            group.At = _answersAt.Value with { Y = _answersAt.Value.Y + lower };
            group.Offset = group.Offset with { X = x };
        }
    }

    /// <summary>
    /// Whoever still holds a key to walk must not come from the answers or the line to the button that skips the scene: the
    /// next press would be meant for the line. Only the answers count while there are any, also for whoever has clicked beside them.
    /// </summary>
    private void KeepFocus(int answers)
    {
        for (int i = 0; i < answers; i++)
        {
            Button button = optionButtons[i];
            (button.Above, button.Below) = (optionButtons[(i + answers - 1) % answers], optionButtons[(i + 1) % answers]);
            button.ToLeft = button.ToRight = button;
        }

        if (inputButton is { } line)
        {
            line.ToLeft = line.ToRight = line;
            (line.Above, line.Below) = answers > 0 ? (optionButtons[answers - 1], optionButtons[0]) : (line, line);
        }
    }

    private void ShowAnswers(bool shown)
    {
        if (!shown)
        {
            KeepFocus(0);
        }

        optionsGroup?.Object.SetActive(shown);
        answerKeys?.SetActive(shown);
        lineKeys?.SetActive(!shown);
    }

    /// <summary>The bar that runs out, with the one it lies on.</summary>
    private void ShowTime(bool shown) => timeLeft?.Transform.Parent?.Object.SetActive(shown);

    /// <summary>A plate is as long as its answer, where that is a long one.</summary>
    private static void SetText(Button button, string text)
    {
        // The brush of the chosen one runs dry at its end: nothing is written there.
        const float Shortest = 560f, DryEnd = 100f;
        if ((button.Transform.Find("Text")?.Object.Get<Label>() ?? button.GetBelow<Label>(true)) is { } label)
        {
            label.Text = text;
            button.Rectangle.Width = MathF.Max(Shortest, button.Rectangle.Width - label.Rectangle.Width + label.ContentWidth + DryEnd);
        }
    }

    /// <summary>The question is heard first. Then all of them stand there at once, whole and ready to be pressed, and settle into their places.</summary>
    private IEnumerator Reveal(int count)
    {
        for (int i = 0; i < count; i++)
        {
            Button button = optionButtons[i];
            Group group = button.Get<Group>() ?? button.Object.Add<Group>();
            group.Interactable = group.BlocksClicks = false;
            group.Alpha = 0f;
            button.Rectangle.KillTweens();
        }

        _wantsAll = false;
        double end = Time.UnscaledNow + secondsBeforeAnswers;
        while (Time.UnscaledNow < end && !_wantsAll)
        {
            yield return null;
        }

        for (int i = 0; i < count; i++)
        {
            Button button = optionButtons[i];
            Group group = button.Get<Group>()!;
            group.Interactable = group.BlocksClicks = true;
            group.Alpha = 1f;
            Vector2 home = _optionHome[button];
            button.Rectangle.Offset = home with { Y = home.Y - AnswerRise * (i + 1) };
            button.Rectangle.SlideTo(home, AnswerRiseSeconds).WithEase(EaseKind.OutCubic).By(TweenClock.Unscaled);
        }

        if (count > 0)
        {
            optionButtons[0].Focus();
        }

        _answersSeenAt = Time.RealNow;
    }

    /// <summary>Whoever turns line after line doesn't choose the first answer with the same presses. It ducks, and whoever has seen that and presses again means it.</summary>
    private void Press(Button answer, MultipleChoiceRequest request, int value)
    {
        if (!_hasLooked && answer == optionButtons[0] && !answer.IsHovered && ((Time.RealNow - _duckedAt < SeesItDuck && _interface.Actions.IsUnseen(_askedAt, _answersSeenAt, true)) || _interface.Actions.IsHammeredSince(_askedAt)))
        {
            _duckedAt = Time.RealNow;
            Host.Tweens.Finish(answer.Object);
            answer.Rectangle.Punch(s_duck, 0.2f);
            return;
        }

        Choose(request, value);
    }

    private void Choose(MultipleChoiceRequest request, int value)
    {
        if (!IsWaitingChoice)
        {
            return;
        }

        IsWaitingChoice = false;
        _showing?.Stop();
        _showing = null;
        ShowAnswers(false);
        ShowTime(false);
        subtitlesGroup?.Object.SetActive(false);
        foreach (Button button in optionButtons)
        {
            button.Clicked.Clear();
        }

        inputButton?.Focus();
        request.Select(value);
    }
}
