/*
 * Runs the counter of a shop, from the shelves to the payment. FillShelves splits the goods of the
 * opened page into categories, ShowGoods makes cards for the chosen tab, Choose puts one thing on
 * the receipt and ShowBill works out amount, price and what is left. They build on each other in
 * that order and share _chosen and _quantity. Buy decides whether to ask first, and PurchaseItem
 * takes the money, hands over the goods and saves.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Goods;

/// <summary>
/// A shop: its goods on the board, the chosen one with its bill on the receipt. The town goes on meanwhile. With keys
/// the one that has the focus is bought at once; on the receipt left and right change the amount.
/// </summary>
public sealed class ItemShopUI : Component
{
    private const int ItemsPerNamedCategory = 3, MaxPurchaseQuantity = 10;

    /// <summary>Whoever hammers on the key at the counter buys nothing by that.</summary>
    private const double BeforeBuying = 0.6;

    /// <summary>Whoever would pay a larger share of what he has is asked first.</summary>
    private const float ShareToAskFor = 0.5f;

    public Label? titleText;
    public Button? backButton;
    public Tabs? tabs;
    public Rectangle? cardContent;
    public AssetKey<Template> cardTemplate;
    public SceneObject? receipt;
    public Image? detailIcon;
    public Label? detailNameText;
    public Label? detailDescriptionText;
    public Button? lessButton;
    public Button? moreButton;
    public Label? countText;
    public Rectangle? bill;
    public AssetKey<Template> billLineTemplate;
    public AmountButton? buyButton;
    public Label? buyText;

    /// <summary>What just happened: bought, or why not.</summary>
    public Label? noteText;

    /// <summary>What the keys do: first they choose, then they count.</summary>
    public Label? keysText;

    [Inject] private UserInterface _interface = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private readonly List<(ItemSO Item, Button Button)> _cards = [];
    /// <summary>
    /// Entry 0 is the whole stock and the named shelves follow, so an index here is also the index
    /// of a tab.
    /// </summary>
    private readonly List<(string Name, IReadOnlyList<ItemSO> Items)> _categories = [];
    private ItemSO? _chosen;
    private Control? _lastFocus;
    /// <summary>
    /// Stays between 1 and MaxPurchaseQuantity, and goes back to 1 when another thing is chosen or
    /// a purchase is done.
    /// </summary>
    private int _quantity = 1;
    private double _openedAt;

    private CurrencyType Currency => _chosen?.currency == ItemType.DIAMOND ? CurrencyType.Diamond : CurrencyType.Gold;

    /// <summary>
    /// Drops the fraction, so 19.9 costs 19. The card and PurchaseItem cut the price in the same
    /// way, and the three must agree for the player to pay what he was shown.
    /// </summary>
    private int Price => (int)(_chosen?.itemPrice ?? 0f);

    /// <summary>How many shelves with names there are for so many goods.</summary>
    public static int GetNamedCatalogCategoryCount(int itemCount, int categoryNameCount, int buttonCount)
    {
        int names = Math.Min(categoryNameCount, buttonCount);
        // Rounds up to whole shelves: 7 goods give (7 + 2) / 3 = 3, unless there are fewer names
        // or buttons. Where a name and a button exist there is at least one shelf, even for no
        // goods at all.
        return names <= 0 ? 0 : Math.Min(names, Math.Max(1, (itemCount + ItemsPerNamedCategory - 1) / ItemsPerNamedCategory));
    }

    /// <summary>How many goods lie on a shelf; the last takes what is left.</summary>
    public static int GetNamedCatalogItemCount(int itemCount, int categoryCount, int categoryIndex)
    {
        // With 7 goods on three shelves the counts are 3, 3 and 1; on two shelves they are 3 and
        // 4, as the last one takes the rest. A shelf beyond the goods gets 0, never a negative
        // count.
        int left = Math.Max(0, itemCount - categoryIndex * ItemsPerNamedCategory);
        return categoryIndex == categoryCount - 1 ? left : Math.Min(ItemsPerNamedCategory, left);
    }

    /// <summary>
    /// Expects the chosen thing: the price is read from the argument, but the currency and the
    /// amount come from the state of the shop.
    /// </summary>
    public void PurchaseItem(ItemSO item)
    {
        int total = _quantity * (int)item.itemPrice;
        // Goods without a price skip the payment. If the payment is refused, nothing is handed
        // over, counted or saved.
        if (total > 0 && !_money.SpendCurrency(Currency, total))
        {
            return;
        }

        for (int i = 0; i < _quantity; i++)
        {
            _inventory.AddItem(item);
            // Reported once for each piece, so buying three counts as three purchases for the
            // quests.
            _quests.OnItemPurchased(item.itemID);
        }

        _audio.PlaySFX(item.equipSound.Length > 0 ? item.equipSound : "Buy");
        _saves.SaveGame();
        Tell(Host.Texts.Get("SHOP_PURCHASE_SUCCESS", values: [item.GetDisplayName(Host.Texts), _quantity]));
        // Lands on 1 whatever the amount was, as in 4 + (1 - 4), and draws the bill again with the
        // new number owned. It has to follow the message, which still names the amount bought.
        ChangeAmount(1 - _quantity);
    }

    protected override void OnWake()
    {
        backButton?.Clicked.Add(Leave);
        lessButton?.Clicked.Add(() => ChangeAmount(-1));
        moreButton?.Clicked.Add(() => ChangeAmount(1));
        if (buyButton != null)
        {
            buyButton.Changed += by =>
            {
                int before = _quantity;
                ChangeAmount(by);
                // At either end of the range the amount doesn't move, and then there is no sound.
                if (_quantity != before)
                {
                    _audio.PlaySFX("ui_move");
                }
            };
            buyButton.Clicked.Add(Buy);
        }

        tabs?.Changed.Add(_ => ShowGoods());
    }

    protected override void OnEnable()
    {
        _money.OnGoldUpdated += ShowBill;
        _money.OnDiamondUpdated += ShowBill;
        _fights.OnCombatEnabled += Leave;
        Host.Texts.LanguageChanged += Translate;
        _openedAt = Time.RealNow;
        // Comes before ShowGoods, which picks its goods out of the categories filled here.
        FillShelves();
        ShowGoods();
    }

    protected override void OnDisable()
    {
        _money.OnGoldUpdated -= ShowBill;
        _money.OnDiamondUpdated -= ShowBill;
        _fights.OnCombatEnabled -= Leave;
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        // With keys or pad, whatever has the focus lies on the receipt.
        if (_interface.Focused != _lastFocus)
        {
            if (_interface.IsFocusSeen && _interface.Focused is { } beside && (beside == lessButton || beside == moreButton))
            {
                // Only the mouse needs them: with keys one counts on the button that buys.
                buyButton?.Focus();
            }

            // Read anew, because the focus may just have been moved to the buy button. The hint
            // for the keys has to fit where it is now.
            _lastFocus = _interface.Focused;
            bool isBuying = _lastFocus != null && _lastFocus == buyButton;
            keysText?.Bind(isBuying ? "KEYS_SHOP" : "KEYS_SHOP_GOODS");
            if (_interface.IsFocusSeen && _cards.Find(card => card.Button == _lastFocus).Item is { } item)
            {
                Choose(item);
            }
        }
    }

    /// <summary>By the player's wish, or because somebody is after him.</summary>
    private void Leave() => _screens.Close(Screens.Counter);

    private void Translate(int language)
    {
        // The names of the shelves are stored already translated, so new cards alone would leave
        // the tabs in the old language.
        FillShelves();
        ShowGoods();
    }

    private void FillShelves()
    {
        (string shop, IReadOnlyList<ItemSO> goods, IReadOnlyList<string> categories) = _screens.PageOf<ShopGoods>(Screens.Counter) ?? new ShopGoods("", [], []);
        titleText?.Text = Host.Texts.Get(shop, fallback: shop);
        List<string> names = [.. categories.Where(name => !string.IsNullOrWhiteSpace(name))];
        _categories.Clear();
        _categories.Add((Host.Texts.Get("SHOP_ALL"), goods));
        // One button is kept for the shelf with everything, so four buttons leave room for three
        // names. Without tabs the count is 1 - 1 = 0 and no named shelf is made.
        int count = GetNamedCatalogCategoryCount(goods.Count, names.Count, (tabs?.Buttons.Count ?? 1) - 1);
        for (int i = 0; i < count; i++)
        {
            _categories.Add((Host.Texts.Get(names[i], fallback: names[i]), [.. goods.Skip(i * ItemsPerNamedCategory).Take(GetNamedCatalogItemCount(goods.Count, count, i))]));
        }

        // Buttons without a shelf are hidden. Without tabs the comparison with null is false and
        // the loop doesn't run.
        for (int i = 0; i < tabs?.Buttons.Count; i++)
        {
            tabs.Buttons[i].Object.SetActive(i < _categories.Count);
            if (i < _categories.Count)
            {
                tabs.Buttons[i].Object.GetBelow<Label>(true)?.Text = _categories[i].Name;
            }
        }
    }

    private void ShowGoods()
    {
        foreach ((_, Button button) in _cards)
        {
            button.Object.Destroy();
        }

        _cards.Clear();
        // The chosen tab is clamped to the shelves that exist, since another shop may have fewer
        // of them.
        IReadOnlyList<ItemSO> goods = _categories.Count == 0 ? [] : _categories[Math.Clamp(tabs?.Chosen ?? 0, 0, _categories.Count - 1)].Items;
        foreach (ItemSO item in goods)
        {
            AddCard(item);
        }

        receipt?.SetActive(_cards.Count > 0);
        Tell(_cards.Count > 0 ? "" : Host.Texts.Get("SHOP_EMPTY"));
        if (_cards.Count > 0)
        {
            // Keeps the chosen thing, with its amount, if it also lies on this shelf; otherwise
            // the first one is taken.
            Choose(goods.Contains(_chosen) ? _chosen! : goods[0]);
            if (_interface.IsFocusSeen)
            {
                _cards.Find(card => card.Item == _chosen).Button.Focus();
            }
        }
    }

    private void AddCard(ItemSO item)
    {
        if (cardContent == null || Host.Assets.Get(cardTemplate) is not { } template)
        {
            return;
        }

        SceneObject card = World.Copy(template, cardContent, active: true);
        card.Get<Plate>()!.Picture = item.itemIcon?.Name ?? "";
        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = item.GetDisplayName(Host.Texts);
        card.Transform.Find("Price")?.Object.Get<Label>()?.Text = Money(item.currency == ItemType.DIAMOND, (int)item.itemPrice);
        Button button = card.Get<Button>()!;
        button.Clicked.Add(() =>
        {
            // With the mouse a click only chooses, however often it comes. With keys the focus has
            // already chosen the card in OnFrame, so the press goes on to the buy button, or
            // sounds an error if that can't be used.
            if (item != _chosen || !_interface.IsFocusSeen)
            {
                Choose(item);
            }
            else if (buyButton is { IsUsable: true })
            {
                buyButton.Click();
            }
            else
            {
                _audio.PlaySFX("ui_error");
            }
        });
        _cards.Add((item, button));
    }

    private void Choose(ItemSO item)
    {
        // Choosing the same thing again, as after a change of language, keeps the amount and
        // leaves the note alone.
        if (_chosen != item)
        {
            (_chosen, _quantity) = (item, 1);
            Tell("");
        }

        foreach ((ItemSO other, Button button) in _cards)
        {
            button.IsChosen = other == item;
            // Ties the buy button to the chosen card as its neighbour above; for the other cards
            // the value is simply written back.
            buyButton?.Above = button.IsChosen ? button : buyButton.Above;
        }

        if (detailIcon != null)
        {
            detailIcon.Picture = item.itemIcon;
        }

        detailNameText?.Text = item.GetDisplayName(Host.Texts);
        string effect = ItemEffects.Describe(item, Host.Texts);
        detailDescriptionText?.Text = effect.Length > 0 ? $"{item.GetDescription(Host.Texts)}\n<b>{effect}</b>" : item.GetDescription(Host.Texts);
        ShowBill(0);
    }

    private void ChangeAmount(int by)
    {
        _quantity = Math.Clamp(_quantity + by, 1, MaxPurchaseQuantity);
        ShowBill(0);
    }

    /// <summary>
    /// The parameter is there to fit the money events and isn't read: the balance is taken from the
    /// money manager, which is why other callers can pass 0.
    /// </summary>
    private void ShowBill(int balance)
    {
        if (_chosen == null || bill == null || Host.Assets.Get(billLineTemplate) is not { } template)
        {
            return;
        }

        while (bill.ChildCount > 0)
        {
            bill.Children[0].Object.Destroy();
        }

        bool isDiamonds = Currency == CurrencyType.Diamond;
        // May fall below zero: 120 gold and 3 × 50 leave -30, which is shown in red and locks the
        // buy button below.
        int total = _quantity * Price, left = (isDiamonds ? _money.Diamond : _money.Gold) - total;
        // The worn one is added to those in the bag, as in the backpack.
        int owned = _inventory.GetOwnedItems().Count(item => item == _chosen) + (_inventory.IsEquipped(_chosen) ? 1 : 0);
        Line(Host.Texts.Get("SHOP_OWNED"), owned.ToString(System.Globalization.CultureInfo.InvariantCulture));
        Line($"{_quantity} × {_interface.Number(Price)}", Money(isDiamonds, total));
        Line(Host.Texts.Get("SHOP_LEFT"), left < 0 ? $"<color=#B3242F>{Money(isDiamonds, left)}</color>" : Money(isDiamonds, left));
        countText?.Text = _quantity.ToString(System.Globalization.CultureInfo.InvariantCulture);
        if (buyButton != null && buyText != null)
        {
            buyButton.LockReason = left < 0 ? Host.Texts.Get(isDiamonds ? "SHOP_NOT_ENOUGH_GEMS" : "SHOP_NOT_ENOUGH") : null;
            _cards.Find(card => card.Item == _chosen).Button?.IsIdle = left < 0;
            buyText.Action = left < 0 ? "" : "Submit";
            buyText.Text = buyButton.IsLocked ? $"<color=#F0B429>{buyButton.LockReason}</color>" : Host.Texts.Get("SHOP_BUY");
        }

        void Line(string name, string value)
        {
            SceneObject line = World.Copy(template, bill, active: true);
            line.Transform.Find("Name")?.Object.Get<Label>()?.Text = name;
            line.Transform.Find("Now")?.Object.Get<Label>()?.Text = "";
            line.Transform.Find("Then")?.Object.Get<Label>()?.Text = value;
        }
    }

    private void Buy()
    {
        // Nothing is bought without a chosen thing or within the first moments after opening, when
        // the press that opened the shop may still be repeating.
        if (_chosen is not { } item || Time.RealNow - _openedAt <= BeforeBuying)
        {
            return;
        }

        int total = _quantity * Price;
        // Exactly half still goes through without a question: of 100 gold, 50 is paid at once and
        // 51 has to be confirmed. The comparison uses the balance of the currency that the thing
        // is sold for.
        if (total <= (Currency == CurrencyType.Diamond ? _money.Diamond : _money.Gold) * ShareToAskFor)
        {
            PurchaseItem(item);
            return;
        }

        string goods = _quantity > 1 ? $"{_quantity} × {item.GetDisplayName(Host.Texts)}" : item.GetDisplayName(Host.Texts);
        _uiRegistry.ShowConfirmation(Host.Texts.Get("SHOP_CONFIRM", values: [goods, Money(Currency == CurrencyType.Diamond, total)]), () =>
        {
            // A fight may have closed the shop meanwhile.
            if (this.IsAlive())
            {
                PurchaseItem(item);
            }
        }, null);
    }

    private void Tell(string text) => noteText?.Text = text;

    private string Money(bool isDiamonds, int amount) => $"<sprite name=\"{(isDiamonds ? "Gem" : "Money")}\"> {_interface.Number(amount)}";
}
