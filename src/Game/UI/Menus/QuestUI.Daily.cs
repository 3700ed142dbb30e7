/*
 * Lets the player swap a daily quest for another and trade tokens for goods on the tab after the
 * quest lists. ShowQuestDetails calls ShowReroll for the quest on the page, and RefreshUI calls
 * ShowOffers when the exchange tab is chosen. The offers borrow the labels and the track button of
 * the quest page, so ShowOffer has to blank whatever belongs to quests alone. The chosen offer
 * outlives a rebuild of the list, while its row does not.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Economy;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Menus;

/// <content>What belongs to the quests of a day: another one instead, and what whole days are worth.</content>
public sealed partial class QuestUI
{
    public DailyTokenShopSO? tokenShop;
    public AssetKey<Template> tokenTemplate;
    public Button? rerollButton;
    public Label? rerollButtonLabel;

    [Inject] private MoneyManager _money = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private IInventoryService _inventory = null!;
    [Inject] private SkinManager _wardrobe = null!;

    /// <summary>
    /// One entry for each row on the board. A search without a hit gives a pair of nulls, which
    /// OnFrame relies on.
    /// </summary>
    private readonly List<(DailyTokenShopItem Item, Button Button)> _offers = [];
    /// <summary>
    /// Built at the first visit to the tab, because it needs the daily manager that OnWake looks
    /// up.
    /// </summary>
    private DailyTokenShopManager? _exchange;
    private DailyTokenShopItem? _offer;

    /// <summary>The last tab has no quests.</summary>
    private bool IsExchange => tabs?.Chosen == s_kinds.Length;

    private void ShowReroll(RuntimeQuest quest)
    {
        // Only an active daily quest that its manager still lists can be swapped; for any other
        // the button is hidden.
        bool canChange = _dailies != null && quest is { questType: QuestType.Daily, status: QuestStatus.Active } && _dailies.ActiveDailyQuests.Contains(quest);
        rerollButton?.Object.SetActive(canChange);
        if (!canChange || rerollButton == null)
        {
            return;
        }

        bool isFree = _dailies!.FreeRerollsRemaining > 0;
        // Having no rerolls left outranks having too few gems, and null leaves the button open.
        // With no free reroll, two in all and a price of 20, a purse of 15 locks it and one of 20
        // shows the price.
        rerollButton.LockReason = _dailies.TotalRerollsRemaining == 0 ? Host.Texts.Get("QUESTS_OTHER_NONE")
            : !isFree && _money.Diamond < _dailies.PaidRerollCost ? Host.Texts.Get("SHOP_NOT_ENOUGH_GEMS") : null;
        rerollButtonLabel?.Text = rerollButton.LockReason ?? (isFree ? Host.Texts.Get("QUESTS_OTHER") : $"{Host.Texts.Get("QUESTS_OTHER")}  <sprite name=\"Gem\"> {_dailies.PaidRerollCost}");
    }

    private void Reroll()
    {
        // The manager swaps by position, so the shown quest is looked up in its list; -1 stands
        // for no manager or a quest no longer listed.
        int index = _dailies?.ActiveDailyQuests.ToList().FindIndex(quest => quest == _shown) ?? -1;
        if (index >= 0 && _dailies!.RerollDailyQuest(index, _money))
        {
            // The new quest stands at the same position. It is made the shown one first, since
            // RefreshUI would otherwise look for the old one and fall back to the first row.
            _shown = _dailies.ActiveDailyQuests[index];
            RefreshUI();
        }
        else
        {
            // Everything else was there yesterday, or is there today.
            rerollButtonLabel?.Text = Host.Texts.Get("QUESTS_OTHER_NONE");
        }
    }

    private void ShowOffers()
    {
        // Without a daily manager there is no exchange, and the book stays hidden.
        _exchange ??= _dailies == null ? null : new DailyTokenShopManager(_dailies, _inventory, _wardrobe, _money, _saves);
        book?.SetActive(_exchange != null && tokenShop is { items.Count: > 0 });
        if (_exchange == null || tokenShop == null || rows == null || Host.Assets.Get(tokenTemplate) is not { } template)
        {
            return;
        }

        foreach (DailyTokenShopItem item in tokenShop.items)
        {
            SceneObject row = World.Copy(template, rows, active: true);
            row.Transform.Find("Picture")!.Object.Get<Image>()!.PictureName = item.Picture;
            Write(row, "Text", NameOf(item));
            Write(row, "Second", Host.Texts.Get("TOKENS_COST", values: [item.tokenCost]));
            Button button = row.Get<Button>()!;
            button.Clicked.Add(() =>
            {
                // With keys one stands on it already and has read what it costs; a click only looks.
                if (_interface.IsFocusSeen && item == _offer)
                {
                    Exchange();
                }
                else
                {
                    ShowOffer(item);
                }
            });
            _offers.Add((item, button));
        }

        emptyText?.Text = "";
        // The offer chosen before the rebuild stays chosen if the shop still has it; otherwise the
        // first one is shown.
        ShowOffer(tokenShop.items.Find(item => item == _offer) ?? tokenShop.items[0]);
        if (_interface.IsFocusSeen)
        {
            // RefreshUI has destroyed the earlier rows, so the focus has to be set on the new
            // button.
            _offers.Find(offer => offer.Item == _offer).Button.Focus();
        }
    }

    private string NameOf(DailyTokenShopItem item) => item.GetDisplayName(Host.Texts, _interface.Number(item.currencyAmount));

    private void ShowOffer(DailyTokenShopItem item)
    {
        _offer = item;
        foreach ((DailyTokenShopItem other, Button button) in _offers)
        {
            button.IsChosen = other == item;
        }

        nameText?.Text = NameOf(item);
        fromText?.Text = Host.Texts.Get("TOKENS_COST", values: [item.tokenCost]);
        descriptionText?.Text = item.GetDescription(Host.Texts);
        stepsText?.Text = "";
        noteText?.Text = Host.Texts.Get("TOKENS_NOTE", values: [_dailies!.DailyTokens]);
        stamp?.Object.SetActive(false);
        rerollButton?.Object.SetActive(false);
        // Null only clears the rewards that the last quest left on the page.
        ShowRewards(null);
        if (trackButton != null)
        {
            trackButton.Object.SetActive(true);
            // Owned is asked before the price, so a thing the player has is never called too dear.
            // One key serves as both the lock reason and the label.
            string? reason = _exchange!.IsOwned(item) ? "MIRROR_OWNED" : _exchange.CanAfford(item) ? null : "TOKENS_FEW";
            trackButton.LockReason = reason == null ? null : Host.Texts.Get(reason);
            NameTrackButton(reason ?? "TOKENS_TAKE");
            _offers.Find(offer => offer.Item == item).Button.IsIdle = reason != null;
        }

        rewardTitle?.SetActive(false);
    }

    /// <summary>No key stands beside what can't be done.</summary>
    private void NameTrackButton(string key)
    {
        if (trackButtonLabel != null)
        {
            // Reads the lock, so LockReason has to be set before this is called, as ShowOffer and
            // ShowQuestDetails do.
            trackButtonLabel.Action = trackButton is { IsLocked: true } ? "" : "Submit";
            trackButtonLabel.Bind(key);
        }
    }

    private void Exchange()
    {
        if (_offer != null && _exchange?.TryPurchase(_offer) == true)
        {
            // Shown again because the purchase changes the tokens left and may make the thing
            // owned, which locks the button.
            ShowOffer(_offer);
        }
    }

    /// <summary>
    /// Runs at each rebuild, whichever tab is chosen, so that offers don't stay behind among the
    /// quests.
    /// </summary>
    private void ClearOffers()
    {
        foreach ((_, Button button) in _offers)
        {
            button.Object.Destroy();
        }

        _offers.Clear();
    }
}
