/*
 * Runs the booth's screen: Pull draws through the booth, hangs the prints unseen and hands the
 * best one to Reveal, which plays everything as one tween sequence. The draw is done before the
 * sequence starts, so finishing or killing it changes only what is shown. While it runs,
 * IsRevealing holds back the pity and featured texts and the purse keeps fixed numbers; the end of
 * the sequence releases both. The notices and the sheet of a multi pull are panels switched on and
 * off from here.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kiosk;

namespace Corvane.Game.UI.Goods;

/// <summary>
/// Foto Kilat: the film runs, five prints are hung up in the dark, and the lamp finds the one that counts. All of it is only shown here:
/// the player has it already, and another press of the shutter shows it at once.
/// </summary>
public sealed class GachaUI : Component
{
    private const float FilmSeconds = 1f, SecondsBetweenPrints = 0.2f, RestSeconds = 0.5f, SecondsBeforeSheet = 0.6f;
    private const float LightSeconds = 0.5f, LitSize = 1.18f;

    /// <summary>How far the film runs: a whole number of its holes.</summary>
    private const float FilmLength = 640f;

    /// <summary>The print in the middle is the real one.</summary>
    private const int Middle = 2;

    /// <summary>
    /// Needs at least three entries, because Light takes the one at Middle. In a multi pull the
    /// places other than Middle take the reward with the same index, so there must be a reward for
    /// each of them.
    /// </summary>
    public List<PrintUI> rewardItems = [];

    /// <summary>Carries the print in the middle.</summary>
    public Rectangle? rewardHighlight;
    public Rectangle? film;
    public SceneObject? glow;
    public SceneObject? rareSign;
    public Button? shuffleButton;
    public Button? multiPullButton;
    public Label? shuffleText;
    public Label? multiPullText;
    public Label? pityText;

    /// <summary>Stands below what hangs in the window.</summary>
    public Label? featuredText;
    public MoneyText? purse;

    /// <summary>Tells somebody who can't pay where diamonds are.</summary>
    public Label? poorText;
    public Button? openRatesButton;

    public SceneObject? rewardPopup;
    public Rectangle? rewardPopupContainer;
    public AssetKey<Template> rewardCellTemplate;
    public Button? rewardPopupCloseButton;

    public SceneObject? notices;
    public Button? closeNoticesButton;

    [Inject] private GachaDraw _booth = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;

    private Sequence? _reveal;

    /// <summary>Whether the film still runs, or the light isn't on yet.</summary>
    public bool IsRevealing => _reveal is { IsRunning: true };

    protected override void OnWake()
    {
        shuffleButton?.Clicked.Add(() => Pull(false));
        multiPullButton?.Clicked.Add(() => Pull(true));
        openRatesButton?.Clicked.Add(ShowNotices);
        closeNoticesButton?.Clicked.Add(() => notices?.SetActive(false));
        rewardPopupCloseButton?.Clicked.Add(() => rewardPopup?.SetActive(false));
    }

    protected override void OnEnable()
    {
        Host.Texts.LanguageChanged += Translate;
        _money.OnDiamondUpdated += Translate;
        rewardItems.ForEach(print => print.Hang(_booth.Decorate()));
        // Comes after the decorations, because it replaces the one that was just hung in the first
        // place.
        HangWindow();
        PutOutLight();
        // Has to run before the focus is given: it sets the lock reasons, and the choice between
        // the two buttons below depends on whether the multi pull is locked.
        UpdatePityDisplay();
        if (_interface.IsFocusSeen)
        {
            (multiPullButton is { IsLocked: false } ? multiPullButton : shuffleButton)?.Focus();
        }
    }

    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= Translate;
        _money.OnDiamondUpdated -= Translate;
        _reveal?.Kill();
        rewardPopup?.SetActive(false);
        notices?.SetActive(false);
    }

    protected override void OnFrame()
    {
        // The key switches the notices on and off, but does nothing while the sheet of rewards is
        // open.
        if (_interface.Actions[Actions.Interface]["NextTab"].WasPressed && rewardPopup is not { IsActive: true })
        {
            if (notices is { IsActive: true })
            {
                notices.SetActive(false);
            }
            else
            {
                ShowNotices();
            }
        }
    }

    private void Translate(int changed) => UpdatePityDisplay();

    private void ShowNotices()
    {
        _reveal?.Finish();
        notices?.SetActive(true);
    }

    private void Pull(bool isMulti)
    {
        // A press during the reveal costs nothing: it only finishes the sequence, and it takes
        // another press to pull again.
        if (IsRevealing)
        {
            _reveal!.Finish();
            return;
        }

        (int gold, int diamonds) = (_money.Gold, _money.Diamond - _booth.PriceOf(isMulti));
        // The balances were read above, before the draw can change them, and the price is already
        // taken off the diamonds. With 1000 diamonds, a price of 100 and a prize of 50, the purse
        // is held at 900 during the reveal and not at 950, which would give the prize away.
        IReadOnlyList<GachaReward> rewards = _booth.Pull(isMulti);
        // An empty list means that nothing was drawn, so the prints and the purse stay as they
        // are.
        if (rewards.Count == 0)
        {
            _audio.PlaySFX("ui_error");
            return;
        }

        // Neither the purse nor the promises tell what is on the print.
        purse?.Hold(gold, diamonds);
        // A smaller tier value counts as the better one, here as in Light and in the order of the
        // sheet. Among equals MinBy takes the first.
        GachaReward best = rewards.MinBy(static reward => reward.tier)!;
        PutOutLight();
        for (int i = 0; i < rewardItems.Count; i++)
        {
            // In a multi pull the best reward takes the middle, and the other places show the
            // reward of their own index. If the best is number 4 it hangs twice, and number 2 is
            // seen only on the sheet.
            rewardItems[i].Hang(i == Middle ? best : isMulti ? rewards[i] : _booth.Decorate());
            rewardItems[i].Object.SetActive(false);
        }

        if (!isMulti)
        {
            HangWindow();
        }

        // An empty sheet tells Reveal to leave out the popup, so a single pull ends with the
        // light.
        Reveal(best, isMulti ? [.. rewards.OrderBy(static reward => reward.tier)] : []);
    }

    private void Reveal(GachaReward best, GachaReward[] sheet)
    {
        _audio.PlaySFX("Shutter");
        // Starts one film length back and ends at the present offset, so a finished run leaves the
        // film where it was.
        film?.SlideTo(film.Offset, FilmSeconds).From(film.Offset - new System.Numerics.Vector2(FilmLength, 0f)).WithEase(EaseKind.InOutSine);
        _reveal = Host.Tweens.Sequence(this);
        _reveal.Wait(FilmSeconds);
        foreach (PrintUI print in rewardItems)
        {
            _reveal.Call(() =>
            {
                print.Object.SetActive(true);
                _audio.PlaySFX("PageTurn");
            }).Wait(SecondsBetweenPrints);
        }

        // With five prints the light comes on after 1 + 5 × 0.2 + 0.5 = 2.5 seconds. The last wait
        // keeps the sequence, and with it IsRevealing, going until the middle print has grown to
        // its full size.
        _reveal.Wait(RestSeconds).Call(() => Light(best)).Wait(LightSeconds);
        if (sheet.Length > 0)
        {
            _reveal.Wait(SecondsBeforeSheet).Call(() => ShowRewardPopup(sheet));
        }

        // The pity texts change here only if IsRevealing is already false when this runs.
        _reveal.Finally(() =>
        {
            purse?.LetGo();
            UpdatePityDisplay();
        });
        // The sequence is running by now, so this renews the prices and the locks but leaves the
        // pity texts at their old numbers.
        UpdatePityDisplay();
    }

    /// <summary>The first print on the line shows what everybody wants, in the light.</summary>
    private void HangWindow()
    {
        if (_booth.Featured is { } featured)
        {
            // This reward is made only for showing; it doesn't come from a draw. Without a
            // featured costume the first place keeps what hangs there.
            rewardItems[0].Develop(new GachaReward(GachaRewardType.COSTUME, GachaTier.SSR, featured));
        }
    }

    private void Light(GachaReward best)
    {
        _audio.PlaySFX("RewardReveal");
        rewardItems[Middle].Develop(best);
        rewardHighlight?.ScaleTo(LitSize, LightSeconds).WithEase(EaseKind.OutBack);
        glow?.SetActive(best.tier <= GachaTier.SR);
        rareSign?.SetActive(best.tier == GachaTier.SSR);
    }

    private void PutOutLight()
    {
        // The tween goes first, since one that is still running would write over the scale set
        // next.
        rewardHighlight?.KillTweens();
        rewardHighlight?.LocalScale = System.Numerics.Vector3.One;
        glow?.SetActive(false);
        rareSign?.SetActive(false);
    }

    private void ShowRewardPopup(GachaReward[] rewards)
    {
        if (rewardPopupContainer == null || Host.Assets.Get(rewardCellTemplate) is not { } template)
        {
            return;
        }

        // Clears the last sheet. The loop can end only because a destroyed child leaves its parent
        // at once.
        while (rewardPopupContainer.ChildCount > 0)
        {
            rewardPopupContainer.Children[0].Object.Destroy();
        }

        rewardPopup?.SetActive(true);
        foreach (GachaReward reward in rewards)
        {
            World.Copy(template, rewardPopupContainer, active: true).Get<PrintUI>()!.Develop(reward);
        }
    }

    private void UpdatePityDisplay()
    {
        if (!IsRevealing)
        {
            pityText?.Text = Host.Texts.Get("PHOTO_PITY", values: [_booth.PullsUntilSSR, _booth.PullsUntilSR]);
            featuredText?.Text = _booth.Featured is { } featured ? Host.Texts.Get(_booth.IsFeaturedSure ? "PHOTO_FEATURED_SURE" : "PHOTO_FEATURED", values: [featured.GetDisplayName(Host.Texts)]) : "";
        }

        poorText?.Text = _money.CanAfford(CurrencyType.Diamond, _booth.PriceOf(false)) ? "" : Host.Texts.Get("PHOTO_POOR");
        Price(shuffleButton, shuffleText, "PHOTO_ONE_PRICE", false);
        Price(multiPullButton, multiPullText, "PHOTO_TEN_PRICE", true);
    }

    private void Price(Button? button, Label? text, string key, bool isMulti)
    {
        // During the reveal the lock is lifted even if the diamonds are gone, because the press
        // that cuts the reveal short comes through the same buttons.
        button?.LockReason = _money.CanAfford(CurrencyType.Diamond, _booth.PriceOf(isMulti)) || IsRevealing ? null : Host.Texts.Get("SHOP_NOT_ENOUGH_GEMS");
        text?.Text = Host.Texts.Get(key, values: [_interface.Number(_booth.PriceOf(isMulti))]);
    }
}
