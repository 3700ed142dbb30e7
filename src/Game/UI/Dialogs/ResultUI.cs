/*
 * Shows the result of a brawl and hands control back through the claim callback once the screen
 * goes. Setup stores the result and the callback, fills the texts and reward cards, and then
 * builds one timed sequence over them, so filling has to come before revealing. The button first
 * finishes a running sequence and otherwise deactivates the object. The callback runs from
 * OnDisable, not from the button, so closing the screen in another way delivers it too.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Dialogs;

/// <summary>The report card after a won brawl: line by line, then what was won, piece by piece, and the mark last. A press shows all of it at once.</summary>
public sealed class ResultUI : Component
{
    private const string Hold = "Result";
    private const float SecondsToFirstLine = 0.35f, SecondsBetweenLines = 0.12f, SecondsBetweenRewards = 0.35f;
    private const float AppearSeconds = 0.12f, CountSeconds = 0.3f;
    private const float MarkFromSize = 2.4f, JumpHeight = 7f;

    public Label? subjectText;
    public Label? timeText;
    public Label? hitsText;
    public Label? scoreText;
    public Label? remarkText;
    public Label? topText;

    /// <summary>What appears one after the other.</summary>
    public List<Group> lines = [];
    public Rectangle? rewardList;
    public AssetKey<Template> rewardTemplate;
    public Rectangle? card;
    public Rectangle? mark;
    public Label? rankText;

    /// <summary>What has the colour of the mark.</summary>
    public List<Image> ink = [];

    /// <summary>Only for whoever deserves it.</summary>
    public List<SceneObject> glory = [];
    public Image? characterImage;
    public Button? claimBtn;

    [Inject] private GameManager _game = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private StyleMasteryService _styles = null!;

    /// <summary>
    /// FillRewards writes this and Reveal reads it; the plain number is kept because the label
    /// holds only formatted text.
    /// </summary>
    private readonly List<(Rectangle Card, Label Amount, int Won)> _rewards = [];
    private BrawlResult? _result;
    private Action? _onClaim;
    private Sequence? _reveal;

    public void Setup(BrawlResult result, Action onClaim)
    {
        (_result, _onClaim) = (result, onClaim);
        Object.SetActive(true);
        Fill(result);
        Reveal();
        _audio.PlaySFX("VictoryOpen");
    }

    protected override void OnWake() => claimBtn?.Clicked.Add(Claim);

    protected override void OnEnable()
    {
        _game.PushInteractionLock(Hold);
        Time.TakeHold(Hold);
        Host.Texts.LanguageChanged += Translate;
    }

    /// <summary>A screen that is taken away keeps nobody in the yard.</summary>
    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= Translate;
        _reveal?.Kill();
        Time.ReleaseHold(Hold);
        _game.PopInteractionLock(Hold);
        // Emptied before the call, so a callback that leads back here can't run twice. It comes
        // last, when the hold and the lock taken in OnEnable are already released.
        Action? claim = _onClaim;
        _onClaim = null;
        claim?.Invoke();
    }

    private void Claim()
    {
        if (_reveal is { IsRunning: true })
        {
            _reveal.Finish();
        }
        else
        {
            Object.SetActive(false);
        }
    }

    private void Translate(int language)
    {
        if (_result != null)
        {
            // Fill destroys the reward cards that the sequence still moves, so the sequence has to
            // end first. Reveal isn't run again: the new cards get no entrance.
            _reveal?.Finish();
            Fill(_result);
        }
    }

    private void Fill(BrawlResult result)
    {
        Texts texts = Host.Texts;
        subjectText?.Text = texts.Get("RESULT_SUBJECT", values: [PlaceNames.Of(result.Yard.sceneName, texts)]);
        timeText?.Text = result.Time;
        hitsText?.Text = _interface.Number(result.Hits);
        scoreText?.Text = _interface.Number(result.Score);
        remarkText?.Text = texts.Get("RESULT_REMARK_" + result.Rank);
        topText?.Text = texts.Get("RESULT_TOP_" + result.Rank);
        Color color = Color.Parse(result.Rank switch { "S" => "#C8323C", "A" => "#D9931E", "B" => "#2E8C99", _ => "#6B7A90" });
        ink.ForEach(part => part.Color = color);
        if (rankText != null)
        {
            (rankText.Text, rankText.Color) = (result.Rank, color);
        }

        glory.ForEach(part => part.SetActive(result.Rank is "S" or "A" or "B"));
        if (characterImage != null && _characters.GetCurrentCharacter() is { } character)
        {
            characterImage.PictureName = "winner-" + character.characterSprite;
        }

        FillRewards(result.Reward);
    }

    private void FillRewards(QuestReward won)
    {
        // Cleared ahead of the early return below, so that Reveal never meets cards that were
        // destroyed.
        _rewards.Clear();
        while (rewardList is { ChildCount: > 0 })
        {
            // Index 0 each time, because the loop counts on the list getting shorter with each
            // Destroy.
            rewardList.Children[0].Object.Destroy();
        }

        if (rewardList == null || Host.Assets.Get(rewardTemplate) is not { } template)
        {
            return;
        }

        foreach (QuestReward.Line line in won.Describe(Host.Texts, _styles))
        {
            Label amount = RewardCard.Add(rewardList, template, line, _interface);
            // The amount label must hang directly below the card's Rectangle, as its parent is
            // what Reveal scales.
            _rewards.Add(((Rectangle)amount.Transform.Parent!, amount, line.Amount));
        }
    }

    private void Reveal()
    {
        _reveal = Host.Tweens.Sequence(this);
        // Running start time in seconds. With six lines and two rewards, the lines start at 0.35
        // to 0.95, the rewards at 1.42 and 1.77, the mark at 2.47, and its sound and the jump of
        // the card at 2.59.
        float at = SecondsToFirstLine;
        foreach (Group line in lines)
        {
            _reveal.Insert(at, line.FadeTo(1f, AppearSeconds).From(0f));
            at += SecondsBetweenLines;
        }

        foreach ((Rectangle reward, Label amount, int won) in _rewards)
        {
            at += SecondsBetweenRewards;
            reward.KillTweens();
            _reveal.Insert(at, reward.ScaleTo(1f, AppearSeconds).From(Vector3.Zero).WithEase(EaseKind.OutBack));
            _reveal.Call(at, () => _audio.PlaySFX("RewardReveal"));
            // A single piece keeps the text it was given. Larger amounts count up in 0.3 seconds,
            // which ends before the next card starts 0.35 seconds later.
            if (won > 1)
            {
                // Declared inside the loop, so each card's two lambdas share a counter of their
                // own.
                float shown = 0f;
                _reveal.Insert(at, Host.Tweens.Value(amount, "count", () => shown, value =>
                {
                    shown = value;
                    amount.Text = "+" + _interface.Number((long)MathF.Round(value));
                }, won, CountSeconds).From(0f));
            }
        }

        at += SecondsBetweenRewards * 2f;
        if (mark != null && card != null)
        {
            // The mark shrinks from 2.4 times its size and is fastest at the end, so sound and
            // jump wait for AppearSeconds to fall together with its landing.
            _reveal.Insert(at, mark.ScaleTo(1f, AppearSeconds).From(new Vector3(MarkFromSize)).WithEase(EaseKind.InCubic));
            if (mark.Object.Get<Group>() is { } seen)
            {
                _reveal.Insert(at, seen.FadeTo(1f, AppearSeconds * 0.5f).From(0f));
            }

            _reveal.Call(at + AppearSeconds, () => _audio.PlaySFX("PunchMedium"));
            _reveal.Insert(at + AppearSeconds, card.Punch(new Vector3(0f, JumpHeight, 0f), 0.25f));
        }
    }
}
