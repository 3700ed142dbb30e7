using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kit;

namespace Corvane.Game.UI.Goods;

/// <summary>
/// Goods on cards, and one of them seen closely: whatever has the focus is shown at once, and only the button buys or uses it. Whoever
/// is attacked leaves.
/// </summary>
public abstract class ShowroomUI<T> : Component where T : class
{
    public Button? backButton;
    public Rectangle? cardContent;
    public AssetKey<Template> cardTemplate;
    public Label? nameText;
    public Button? takeButton;
    public Label? takeText;

    [Inject] private UserInterface _interface = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private ICombatModeService _fights = null!;

    private readonly List<(T Goods, Button Button)> _cards = [];
    private Control? _lastFocus;

    protected UserInterface Interface => _interface;

    protected AudioManager Audio => _audio;

    protected MoneyManager Purse => _money;

    protected bool IsFighting => _fights.IsCombatModeEnabled;

    /// <summary>What is looked at.</summary>
    protected T? Chosen { get; private set; }

    /// <summary>The scene of this screen.</summary>
    protected abstract string Scene { get; }

    /// <summary>What the button says for something that is bought, for something that is owned, and for what is in use already.</summary>
    protected abstract (string Buy, string Use, string InUse) ButtonTexts { get; }

    /// <summary>Asks before money is spent; it hears the name and the price.</summary>
    protected virtual string QuestionKey => "MIRROR_CONFIRM";

    /// <summary>Buys what is shown, or uses it.</summary>
    public void Take()
    {
        if (Chosen is not { } goods || IsInUse(goods))
        {
            return;
        }

        if (IsOwned(goods))
        {
            Use(goods);
            Show();
        }
        else if (WhyNot(goods) != null)
        {
            _audio.PlaySFX("ui_error");
        }
        else
        {
            Order(goods);
        }
    }

    protected abstract IEnumerable<T> GetGoods();

    protected abstract string NameOf(T goods);

    protected abstract string PriceOf(T goods);

    /// <summary>Why it can't be bought now; nothing if it can.</summary>
    protected abstract string? WhyNot(T goods);

    protected abstract bool IsOwned(T goods);

    protected abstract bool IsInUse(T goods);

    /// <summary>Pays for it and takes it home.</summary>
    protected abstract bool Buy(T goods);

    protected abstract void Use(T goods);

    /// <summary>Fills a new card with what never changes.</summary>
    protected abstract void Fill(SceneObject card, T goods);

    /// <summary>Shows on a card whether it is owned or in use.</summary>
    protected abstract void ShowCard(Button card, T goods);

    /// <summary>Lets something else be seen closely.</summary>
    protected virtual void LookAt(T goods, bool isFirst)
    {
    }

    protected virtual void ShowDetails(T goods)
    {
    }

    protected virtual void Leave() => _screens.Close(Scene);

    /// <summary>Asks, and buys it.</summary>
    protected virtual void Order(T goods) => _uiRegistry.ShowConfirmation(Host.Texts.Get(QuestionKey, values: [NameOf(goods), PriceOf(goods)]), () =>
    {
        if (Buy(goods))
        {
            _audio.PlaySFX("Buy");
            Show();
        }
    }, null);

    protected override void OnWake()
    {
        backButton?.Clicked.Add(Leave);
        takeButton?.Clicked.Add(Take);
    }

    protected override void OnEnable()
    {
        _fights.OnCombatEnabled += Leave;
        Host.Texts.LanguageChanged += Translate;
        Chosen = null;
        ShowGoods();
    }

    protected override void OnDisable()
    {
        _fights.OnCombatEnabled -= Leave;
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        if (_interface.Focused != _lastFocus)
        {
            _lastFocus = _interface.Focused;
            if (_interface.IsFocusSeen && _cards.Find(card => card.Button == _lastFocus).Goods is { } goods)
            {
                Choose(goods);
            }
        }
    }

    /// <summary>Lays everything out anew, and begins with what was looked at, else with what is in use.</summary>
    protected void ShowGoods()
    {
        _cards.ForEach(static card => card.Button.Object.Destroy());
        _cards.Clear();
        if (cardContent == null || Host.Assets.Get(cardTemplate) is not { } template)
        {
            return;
        }

        foreach (T goods in GetGoods())
        {
            SceneObject card = World.Copy(template, cardContent, active: true);
            Fill(card, goods);
            Button button = card.Get<Button>()!;
            button.Clicked.Add(() => Press(goods));
            _cards.Add((goods, button));
        }

        if (_cards.Count == 0)
        {
            return;
        }

        T first = _cards.Find(card => card.Goods == Chosen).Goods ?? _cards.Find(card => IsInUse(card.Goods)).Goods ?? _cards[0].Goods;
        Choose(first);
        if (_interface.IsFocusSeen)
        {
            _cards.Find(card => card.Goods == first).Button.Focus();
        }
    }

    protected void Show()
    {
        foreach ((T goods, Button button) in _cards)
        {
            button.IsChosen = goods == Chosen;
            ShowCard(button, goods);
        }

        if (Chosen is not { } shown)
        {
            return;
        }

        nameText?.Text = NameOf(shown);
        ShowDetails(shown);
        if (takeButton != null && takeText != null)
        {
            bool isMine = IsOwned(shown), isInUse = IsInUse(shown);
            takeButton.IsChosen = isInUse;
            takeButton.LockReason = isMine ? null : WhyNot(shown);
            takeButton.IsIdle = isInUse;
            _cards.Find(card => card.Goods == shown).Button?.IsIdle = isInUse || takeButton.IsLocked;
            takeText.Action = takeButton.IsLocked || isInUse ? "" : "Submit";
            takeText.Text = isInUse ? ButtonTexts.InUse : takeButton.IsLocked ? $"<color=#F0B429>{takeButton.LockReason}</color>" : isMine ? ButtonTexts.Use : ButtonTexts.Buy;
        }
    }

    /// <summary>What a sum looks like.</summary>
    protected string Money(CurrencyType currency, int amount) => $"<sprite name=\"{(currency == CurrencyType.Diamond ? "Gem" : "Money")}\"> {_interface.Number(amount)}";

    /// <summary>What somebody hears who has less than that.</summary>
    protected string? WhyNot(CurrencyType currency, int amount) =>
        _money.CanAfford(currency, amount) ? null : Host.Texts.Get(currency == CurrencyType.Diamond ? "SHOP_NOT_ENOUGH_GEMS" : "SHOP_NOT_ENOUGH");

    private void Translate(int language) => ShowGoods();

    private void Press(T goods)
    {
        if (goods == Chosen)
        {
            Take();
        }
        else
        {
            Choose(goods);
        }
    }

    private void Choose(T goods)
    {
        if (goods != Chosen)
        {
            bool isFirst = Chosen == null;
            Chosen = goods;
            LookAt(goods, isFirst);
        }

        Show();
    }
}
