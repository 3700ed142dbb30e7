/*
 * Tells the player of ended quests: title, last steps, the winner's picture and rewards. Show puts
 * a quest into the queue and ShowNext moves the first one into _shown and fills the page. Continue
 * goes on to the next in the queue, or fades the screen out and switches it off, whereupon
 * OnDisable closes what is left. Both ways lead to End, which lets the quest's OnClose follow.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI.Dialogs;

/// <summary>
/// Tells what was done and what it paid. Quests that end together are told one after the other, and each lets its story
/// go on when it has been read.
/// </summary>
public sealed class VictoryScreenUI : Component
{
    private const int MostInColumn = 5;

    /// <summary>Between two columns of steps, and how far both may reach from where the first begins.</summary>
    private const float Gap = 36f, Room = 826f;

    /// <summary>
    /// Names both the interaction lock and the hold on time, so OnDisable releases just what
    /// OnEnable took.
    /// </summary>
    private const string Hold = "VictoryScreen";
    private const string TickColor = "#196B36", CountColor = "#B3242F";

    public Label? questTitleText;
    public Label? objectiveText;

    /// <summary>The second column, for quests with many steps.</summary>
    public Label? moreText;
    public Image? characterImage;
    public Button? continueButton;
    public Rectangle? rewardList;
    public AssetKey<Template> rewardTemplate;

    /// <summary>What goes on comes last: until then nobody has read anything.</summary>
    private const float PopSeconds = 0.17f;

    public float fadeDuration = 0.5f;
    public string victoryOpenSound = "VictoryOpen";

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private CharacterManager _characters = null!;

    private readonly Queue<(RuntimeQuest Quest, Action? OnClose)> _waiting = new();
    /// <summary>
    /// Null means that nothing is being told; only then does Show open a quest at once.
    /// </summary>
    private (RuntimeQuest Quest, Action? OnClose)? _shown;
    /// <summary>
    /// The size before any shrinking, kept from the first fit. A later fill starts from it, or
    /// letters made small for one quest would stay small for the next.
    /// </summary>
    private float _letterSize;
    private bool _isLeaving;

    public void Show(RuntimeQuest quest, Action? onClose)
    {
        _waiting.Enqueue((quest, onClose));
        if (_shown == null)
        {
            ShowNext();
        }
    }

    protected override void OnWake() => continueButton?.Clicked.Add(Continue);

    protected override void OnEnable()
    {
        _game.PushInteractionLock(Hold);
        Time.TakeHold(Hold);
        _audio.StopMusic();
        Host.Texts.LanguageChanged += Translate;
        Get<Group>()?.FadeTo(1f, fadeDuration).From(0f);
    }

    /// <summary>A screen that is taken away keeps no story from going on.</summary>
    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= Translate;
        // Hold and lock are given back before the callbacks below run, so that what these start
        // doesn't begin under them.
        Time.ReleaseHold(Hold);
        _game.PopInteractionLock(Hold);
        _uiRegistry.ShowPlayerHUD(true);
        _audio.PlayMusic(_game.CurrentScene?.sceneBGM);
        while (_shown != null || _waiting.Count > 0)
        {
            (RuntimeQuest Quest, Action? OnClose) ended = _shown ?? _waiting.Dequeue();
            // Cleared before End, because the loop takes _shown before the queue and would
            // otherwise end the same quest again and again.
            _shown = null;
            End(ended.Quest, ended.OnClose);
        }
    }

    private void Translate(int language)
    {
        if (_shown is { } shown)
        {
            Fill(shown.Quest);
        }
    }

    private void ShowNext()
    {
        _shown = _waiting.Dequeue();
        _isLeaving = false;
        Object.SetActive(true);
        if (Get<Screen>() is { } page)
        {
            page.Renew();
            continueButton?.Transform.ScaleTo(1f, PopSeconds).From(Vector3.Zero).WithEase(EaseKind.OutBack).After(page.LeastRead);
        }

        Fill(_shown.Value.Quest);
        if (victoryOpenSound.Length > 0)
        {
            _audio.PlaySFX(victoryOpenSound);
        }
    }

    private void Fill(RuntimeQuest quest)
    {
        questTitleText?.Text = quest.title;

        if (objectiveText != null)
        {
            TimeOfDay now = _time.CurrentTimeOfDay;
            // A long quest is remembered by its end.
            string[] steps = [.. quest.objectives.TakeLast(MostInColumn * 2).Select(step => StepText.Describe(quest, step, Host.Texts, now, TickColor, CountColor))];
            // Up to five steps stay in the first column. More are halved, with the odd one on the
            // left: seven give (7 + 1) / 2 = 4 and 3.
            int first = steps.Length > MostInColumn ? (steps.Length + 1) / 2 : steps.Length;
            objectiveText.Text = string.Join("\n", steps[..first]);
            if (moreText != null)
            {
                moreText.Text = string.Join("\n", steps[first..]);
                FitColumns(objectiveText, moreText);
            }
        }

        if (characterImage != null && _characters.GetCurrentCharacter() is { } character)
        {
            characterImage.PictureName = "winner-" + character.characterSprite;
        }

        // Fill runs again for the next quest or another language, so the old cards must go first.
        // The loop relies on Destroy shortening the list at once.
        while (rewardList is { ChildCount: > 0 })
        {
            rewardList.Children[0].Object.Destroy();
        }

        if (rewardList == null || Host.Assets.Get(rewardTemplate) is not { } template)
        {
            return;
        }

        foreach (QuestReward.Line line in quest.reward?.Describe(Host.Texts, _styles) ?? [])
        {
            RewardCard.Add(rewardList, template, line, _interface);
        }
    }

    /// <summary>The second column begins where the first ends; where both are too long, their letters are smaller.</summary>
    private void FitColumns(Label left, Label right)
    {
        _letterSize = _letterSize > 0f ? _letterSize : left.Size;
        float line = left.LineHeight;
        left.Size = right.Size = _letterSize;
        float both = left.ContentWidth + right.ContentWidth;
        if (both > Room - Gap)
        {
            // Texts of 500 and 480 units need 980 where 790 are free, so the letters shrink to 790
            // / 980, about 0.81.
            left.Size = right.Size = _letterSize * (Room - Gap) / both;
        }

        // The lines stay on those of the paper.
        left.LineHeight = right.LineHeight = line;
        // Widths are read anew after the change of size. The second column begins in the middle,
        // at 413, unless it is too wide for that; then it moves left, but keeps Gap from the
        // first. Widths of 250 and 500 give max(286, min(413, 326)) = 326.
        float start = MathF.Max(left.ContentWidth + Gap, MathF.Min(Room * 0.5f, Room - right.ContentWidth));
        right.Rectangle.Offset = right.Rectangle.Offset with { X = left.Rectangle.Offset.X + start };
    }

    private void Continue()
    {
        if (_isLeaving || _shown is not { } ended)
        {
            return;
        }

        if (_waiting.Count > 0)
        {
            // The next quest is in _shown before the old one ends. Should the callback switch the
            // screen off, OnDisable doesn't end the old one twice.
            ShowNext();
            End(ended.Quest, ended.OnClose);
            return;
        }

        // From here a second press does nothing. The quest stays in _shown until OnDisable ends it
        // after the fade.
        _isLeaving = true;
        if (Get<Group>() is { } group)
        {
            group.FadeTo(0f, fadeDuration * 0.5f).Then(() => Object.SetActive(false));
        }
        else
        {
            Object.SetActive(false);
        }
    }

    private void End(RuntimeQuest quest, Action? onClose)
    {
        // A fade takes the callback over, so it isn't called here as well.
        if (quest.triggerFadeOnComplete)
        {
            _uiRegistry.TriggerFadeUI(Host.Texts.Get(quest.fadeText, "Quest", fallback: quest.fadeText), quest.fadeDuration, quest.fadeColor, quest.fadeTextColor, onClose);
        }
        else
        {
            onClose?.Invoke();
        }
    }
}
