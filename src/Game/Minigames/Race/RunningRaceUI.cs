/*
 * Shows a running race and hands the player's strokes on to the race manager. ShowRaceUI reads the
 * manager's rules and both runners just once, for the hint and the faces, so they have to be there
 * before it is called. From then on OnFrame asks the runners for their state and moves the heads,
 * the speed and the key. PlayCountdown and ShowGoText share one label and its group, and the fade
 * that ends the second is kept in _go so that a new countdown can stop it.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Minigames.Race;

/// <summary>What is seen of a race: the countdown, the key that makes steps, how far both are, and who was first.</summary>
public sealed class RunningRaceUI : Component
{
    private const string Adviser = "sinta";
    private const float GoSeconds = 1f, FadeSeconds = 0.3f;

    public Rectangle? racePanel;
    public Label? countdownText;
    public Group? countdownGroup;

    /// <summary>What a friend says before the start, unless she runs herself.</summary>
    public SceneObject? advice;
    public Button? tapButton;
    public Rectangle? tapButtonImage;
    public Rectangle? resultPanel;
    public Label? resultTitle;
    public Label? resultTime;
    public Label? resultRemark;
    public Button? closeButton;
    public Label? speedText;

    /// <summary>What the rules say about the keys, and the key that is next.</summary>
    public Label? hintText;
    public Label? keyText;

    /// <summary>The way, and the heads that move along it.</summary>
    public Rectangle? way;
    public Rectangle? playerHead;
    public Rectangle? aiHead;
    public RunningRaceManager? raceManager;
    public Color winColor = new(0.2f, 0.9f, 0.3f);

    [Inject] private AudioManager _audio = null!;

    private Routine? _go;
    /// <summary>
    /// Below anything a runner standing still rounds to, so the first frame writes the speed even
    /// when it is 0.
    /// </summary>
    private int _speed = -1;
    private string _key = "";

    public void ShowRaceUI()
    {
        racePanel?.Object.SetActive(true);
        racePanel?.ScaleTo(1f, 0.3f).From(Vector3.Zero).WithEase(EaseKind.OutBack);
        resultPanel?.Object.SetActive(false);
        EnableTapButton(false);
        hintText?.Bind(raceManager?.Rules?.hint ?? "RACE_HINT");
        ShowFace(playerHead, raceManager?.PlayerRunner);
        ShowFace(aiHead, raceManager?.AIRunner);

        // Where each step counts, nobody is fast.
        speedText?.Rectangle.Parent?.Object.SetActive(raceManager?.Rules is not { stepSeconds: > 0f });
    }

    public void HideRaceUI()
    {
        racePanel?.Object.SetActive(false);
        resultPanel?.Object.SetActive(false);
    }

    public void EnableTapButton(bool enabled)
    {
        tapButton?.Interactable = enabled;
        tapButton?.Object.SetActive(enabled);
    }

    /// <summary>Counts down once a second, to the moment from which strokes count.</summary>
    public IEnumerator PlayCountdown(float totalTime)
    {
        // Without a label the countdown takes no time at all: it neither beeps nor waits.
        if (countdownText == null)
        {
            yield break;
        }

        // A fade left from an earlier start would dim and then hide the label that is now
        // counting.
        _go?.Stop();
        ShowCount(Color.White);
        // Also shown when no figure is found below the runner, since nobody is then not the
        // adviser.
        advice?.SetActive(raceManager?.PlayerRunner?.Object.GetBelow<PersonFigure>()?.Person != Adviser);
        // Rounded up to whole seconds: 2.5 shows 3, 2, 1 and lasts three seconds; 0 or less shows
        // nothing and ends at once.
        for (int left = (int)MathF.Ceiling(totalTime); left > 0; left--)
        {
            countdownText.Text = left.ToString(CultureInfo.InvariantCulture);
            countdownText.Transform.ScaleTo(1f, 0.5f).From(new Vector3(2f)).WithEase(EaseKind.OutBounce);
            _audio.PlaySFX("RaceBeep");
            yield return Wait.Seconds(1f);
        }
    }

    public void ShowGoText()
    {
        if (countdownText != null)
        {
            ShowCount(winColor);
            advice?.SetActive(false);
            countdownText.Bind("RACE_GO");
            countdownText.Transform.ScaleTo(1f, 0.3f).From(new Vector3(2f)).WithEase(EaseKind.OutBack);
            _audio.PlaySFX("RaceGo");
            _go = Run(HideGo());
        }
    }

    public void ShowResult(bool playerWon, float raceTime)
    {
        resultPanel?.Object.SetActive(true);
        resultTitle?.Bind(playerWon ? "RACE_WON" : "RACE_LOST");
        resultTitle?.Color = playerWon ? Palette.BetterOnSheet : Palette.WorseOnSheet;
        resultTime?.Bind("RACE_TIME", "UI", raceTime.ToString("0.00", CultureInfo.InvariantCulture));
        // The winner's remark comes from the rules, and is empty if there are none; the loser's is
        // the same for every race.
        resultRemark?.Bind(playerWon ? raceManager?.Rules?.remark ?? "" : "RACE_LOST_REMARK");
        _audio.PlaySFX(playerWon ? "Cheer" : "Booing");
        EnableTapButton(false);
    }

    public void OnTapButtonClicked()
    {
        raceManager?.OnPlayerTap();
        // The stroke has already been passed on; a hidden key only goes without its bounce.
        if (tapButtonImage is { Object.IsActive: true } image)
        {
            // Strokes may come faster than the bounce ends. Stopping it and going back to full
            // size keeps the next one from starting at a size in between.
            image.KillTweens();
            image.LocalScale = Vector3.One;
            image.PunchScale(0.15f, 0.1f, 10f, 0f);
        }
    }

    protected override void OnWake()
    {
        tapButton?.Clicked.Add(OnTapButtonClicked);
        closeButton?.Clicked.Add(() => raceManager?.EndRace());
        HideRaceUI();
    }

    protected override void OnFrame()
    {
        // Nothing moves until both runners and the way are there; Move relies on this check for
        // the way.
        if (raceManager is not { PlayerRunner: { } player, AIRunner: { } other } || way == null)
        {
            return;
        }

        Move(playerHead, player.Progress);
        Move(aiHead, other.Progress);
        // Times 3.6, as from metres per second to kilometres per hour: 8 gives 28.8 and shows 29.
        // The label is written only when the rounded number changes.
        int speed = (int)MathF.Round(player.CurrentSpeed * 3.6f);
        if (speed != _speed)
        {
            _speed = speed;
            speedText?.Text = speed.ToString(CultureInfo.InvariantCulture);
        }

        // Only rules with turns ask the runner which foot is next; otherwise, and without rules,
        // it is one and the same key.
        string key = raceManager.Rules is not { takesTurns: true } ? "Step" : player.IsRightNext ? "Right" : "Left";
        if (key != _key)
        {
            _key = key;
            keyText?.Text = $"<sprite name=\"{key}\">";
        }

        // Where each step counts, the key is there whenever a stroke is right.
        if (raceManager.Rules is { stepSeconds: > 0f })
        {
            // Full size when a stroke is due, gone while he lies, and smaller in between, as while
            // a step is under way. Being ready is asked first and outweighs lying.
            tapButtonImage?.LocalScale = new Vector3(player.IsReady ? 1f : player.IsLying ? 0f : 0.72f);
        }
    }

    /// <summary>
    /// Changes nothing unless the head has a portrait and the runner a figure; the portrait then
    /// keeps the person it had.
    /// </summary>
    private static void ShowFace(Rectangle? head, RaceRunner? runner)
    {
        if (head?.Object.Get<Portrait>() is { } portrait && runner?.Object.GetBelow<PersonFigure>() is { } figure)
        {
            portrait.Person = figure.Person;
        }
    }

    private void Move(Rectangle? head, float progress)
    {
        if (head != null)
        {
            // Progress 0.5 is the middle of the way, 0 its left end and 1 its right. On a way 400
            // wide, 0.25 puts the head 100 left of the middle. Only X changes, and progress isn't
            // limited here.
            head.Offset = head.Offset with { X = way!.Offset.X + (progress - 0.5f) * way.Width };
        }
    }

    private void ShowCount(Color color)
    {
        countdownText!.Object.SetActive(true);
        countdownText.Color = color;
        // HideGo leaves the group faded out, so the next count would be invisible without this.
        countdownGroup?.Alpha = 1f;
    }

    private IEnumerator HideGo()
    {
        // Both the wait and the fade run on unscaled time, so they take as long when the game's
        // time is slowed or stopped.
        yield return Wait.UnscaledSeconds(GoSeconds);
        // Each frame takes its share of FadeSeconds: one of 0.03 seconds takes 0.1, so the fade
        // lasts about ten such frames.
        for (float left = 1f; left > 0f; left -= Time.UnscaledFrameTime / FadeSeconds)
        {
            countdownGroup?.Alpha = left;
            yield return null;
        }

        countdownText?.Object.SetActive(false);
    }
}
