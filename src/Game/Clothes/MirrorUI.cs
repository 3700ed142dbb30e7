/*
 * Runs a try-on screen that shows the goods of one category as cards beside a live picture of the
 * player's double. OnEnable builds the double and its camera far from the town, then ShowGoods
 * fills the cards from the subclass's GetGoods and chooses one. Clicks, focus changes and tabs all
 * lead to Choose, which only dresses the double. Take leads to Wear, which records the costume as
 * owned and puts it on, after payment where there is a price. Both end in Show, which redraws
 * cards and button, while OnFrame glides the camera to the category's frame.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.UI;

namespace Corvane.Game.Clothes;

/// <summary>
/// A mirror, and beside it what can be put on. Whatever is chosen is worn in the glass at once; only the button pays for it or keeps
/// it. The town goes on meanwhile.
/// </summary>
public abstract class MirrorUI : Component
{
    /// <summary>Where the reflection stands: far from the town, on level ground, since hair falls down to there.</summary>
    private static readonly Vector3 s_stand = new(-2400f, 0f, -2400f);

    /// <summary>
    /// Joins the two ends of the live picture: the camera draws under this name and the glass shows
    /// it.
    /// </summary>
    private const string Reflection = "reflection";

    private const int Width = 850, Height = 996;

    private const float FieldOfView = 18f, CameraTime = 0.25f, Average = 1.75f, FirstTurn = 12f;

    /// <summary>Who stands behind it speaks when he leaves.</summary>
    private const string Words = "mirrors";

    public Button? backButton;
    public Tabs? tabs;

    /// <summary>What each tab shows, in their order.</summary>
    public List<CostumeType> categories = [];
    public Rectangle? cardContent;
    public AssetKey<Template> cardTemplate;
    public Image? glass;
    public ModelTurner? turner;
    public Label? nameText;
    public Label? priceText;
    public Label? aboutText;
    public Button? takeButton;
    public Label? takeText;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private ICombatModeService _combatMode = null!;
    [Inject] private IPlayerService _player = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private SkinManager _wardrobe = null!;

    private readonly List<(CostumeSO Costume, Button Button)> _cards = [];
    /// <summary>
    /// Parent of the double and its camera, so destroying it in OnDisable removes both.
    /// </summary>
    private SceneObject? _stand;
    private SceneCamera? _eye;
    private CharacterSkin? _body;
    private CostumeSO? _chosen;
    private Control? _lastFocus;
    /// <summary>
    /// X is the height of the point looked at and Y the height of the strip that is seen, both
    /// before scaling by _size.
    /// </summary>
    private Vector2 _frame;
    private float _size = 1f;
    private bool _hasChanged;

    protected SkinManager Wardrobe => _wardrobe;

    /// <summary>The scene of this screen.</summary>
    protected abstract string Scene { get; }

    /// <summary>Whoever has a word to say about it: the moment of his lines; nobody for an empty one.</summary>
    protected virtual string Speaker => "";

    /// <summary>What the button says for something that is owned.</summary>
    protected virtual string TakeKey => "MIRROR_WEAR";

    /// <summary>What is heard when something is put on.</summary>
    protected virtual string TakeSound => "Cloth";

    /// <summary>
    /// Without tabs the first category counts, and an index past the end is held at the last. The
    /// list needs at least one entry, since Math.Clamp throws when its upper bound is -1.
    /// </summary>
    private CostumeType Category => categories[Math.Clamp(tabs?.Chosen ?? 0, 0, categories.Count - 1)];

    protected abstract IEnumerable<CostumeSO> GetGoods(CostumeType category);

    /// <summary>Buys what is shown, or puts it on.</summary>
    public void Take()
    {
        if (_chosen is not { } costume || Wardrobe.IsWorn(costume))
        {
            return;
        }

        // A price that rounds to 0 skips the question and the payment, but Wear still records the
        // costume as owned.
        if (Wardrobe.IsSkinOwned(costume) || PriceOf(costume) == 0)
        {
            Wear(costume);
            return;
        }

        (CurrencyType currency, int price) = (CurrencyOf(costume), PriceOf(costume));
        if (!_money.CanAfford(currency, price))
        {
            _audio.PlaySFX("ui_error");
        }
        else
        {
            _uiRegistry.ShowConfirmation(Host.Texts.Get("MIRROR_CONFIRM", values: [costume.GetDisplayName(Host.Texts), Money(costume)]), () =>
            {
                // The town goes on while the question is open, so the money may be gone by the
                // time of the answer; the costume is handed over only if the payment succeeds.
                if (_money.SpendCurrency(currency, price))
                {
                    _audio.PlaySFX("Buy");
                    Wear(costume);
                }
            }, null);
        }
    }

    protected override void OnWake()
    {
        backButton?.Clicked.Add(Leave);
        takeButton?.Clicked.Add(Take);
        tabs?.Changed.Add(_ => ShowGoods());
    }

    protected override void OnEnable()
    {
        _combatMode.OnCombatEnabled += Leave;
        Host.Texts.LanguageChanged += Translate;
        (_chosen, _hasChanged) = (null, false);
        // The double has to exist before the goods are shown, because ShowGoods ends in Choose,
        // which tries a costume on _body.
        StandBeforeMirror();
        ShowGoods();
    }

    protected override void OnDisable()
    {
        _combatMode.OnCombatEnabled -= Leave;
        Host.Texts.LanguageChanged -= Translate;
        _stand?.Destroy();
        _stand = null;
    }

    protected override void OnFrame()
    {
        if (_interface.Focused != _lastFocus)
        {
            _lastFocus = _interface.Focused;
            // Only a focus the player can see chooses a costume. Find gives a null Costume when
            // the focused control is no card, and then nothing changes.
            if (_interface.IsFocusSeen && _cards.Find(card => card.Button == _lastFocus).Costume is { } costume)
            {
                Choose(costume);
            }
        }

        // The share grows with the length of the frame, so the glide looks alike at any frame
        // rate: at 60 frames a second it is 1 - e^-0.267, about 0.23, and after CameraTime about
        // 98% of the way is done. Unscaled time keeps it independent of the game's clock.
        Look(1f - MathF.Exp(-Time.UnscaledFrameTime * 4f / CameraTime));
    }

    /// <summary>By the player's wish, or because somebody is after him. Nothing that was only tried on stays.</summary>
    private void Leave()
    {
        _game.LoadScene(Scene);
        // "barber" becomes "barber_new" after something was put on and "barber_same" otherwise;
        // when combat closes the screen, nobody speaks.
        if (Speaker.Length > 0 && !_combatMode.IsCombatModeEnabled)
        {
            _talks.Say(Words, Speaker + (_hasChanged ? "_new" : "_same"));
        }
    }

    private void Translate(int language) => ShowGoods();

    private void StandBeforeMirror()
    {
        // Without the template or the player there is no reflection, but OnEnable still goes on to
        // list the goods.
        if (Host.Assets.Get<Template>("people/reflection") is not { } template || _player.PlayerManager is not { } player)
        {
            return;
        }

        string person = player.GetBelow<PersonFigure>(true)?.Person ?? "arga";
        _stand = World.Create("Mirror", scene: Object.Scene);
        _stand.Transform.Position = s_stand;
        // The copy stays inactive until its person is set, so that it starts up as the right one.
        SceneObject body = World.Copy(template, _stand.Transform, s_stand, Maths.Turn(180f - FirstTurn), false);
        body.GetBelow<PersonFigure>(true)!.Person = person;
        // A height of 1.925 gives 1.1, and a person without a model counts as average with 1.
        _size = Host.Assets.Get<PersonModel>(person)?.Height / Average ?? 1f;
        body.SetActive(true);
        _body = body.GetBelow<CharacterSkin>();
        turner?.Model = body.Transform;
        SceneObject eye = World.Create("Eye", _stand.Transform, active: false);
        _eye = eye.Add<SceneCamera>();
        (_eye.FieldOfView, _eye.Far) = (FieldOfView, 30f);
        // Sets the frame outright and then looks with a share of 1, so the screen opens on its
        // category without a glide.
        _frame = FrameOf(Category);
        Look(1f);
        PictureCamera picture = eye.Add<PictureCamera>();
        (picture.Picture, picture.Width, picture.Height, picture.IsLive) = (Reflection, Width, Height, true);
        eye.SetActive(true);
        glass?.Picture = new LivePicture(Reflection, Width, Height);
    }

    /// <summary>The middle of what is looked at, and how much of him is seen, in metres for somebody of average size.</summary>
    private static Vector2 FrameOf(CostumeType category) => category switch
    {
        CostumeType.HAIR => new Vector2(1.56f, 0.74f),
        CostumeType.TOP_WEAR => new Vector2(1.24f, 1.26f),
        CostumeType.BOTTOM_WEAR => new Vector2(0.62f, 1.34f),
        CostumeType.SHOES => new Vector2(0.24f, 0.72f),
        _ => new Vector2(0.93f, 2.06f),
    };

    private void Look(float share)
    {
        _frame = Vector2.Lerp(_frame, FrameOf(Category), share);
        if (_eye.IsAlive())
        {
            // Half the visible height over the tangent of half the angle: hair shows 0.74 m, so at
            // size 1 the camera stands 0.37 / tan 9°, about 2.34 m, away.
            float distance = _frame.Y * _size * 0.5f / MathF.Tan(FieldOfView * 0.5f * Maths.DegreesToRadians);
            Vector3 middle = s_stand + Vector3.UnitY * (_frame.X * _size), from = middle + new Vector3(0f, distance * 0.04f, -distance);
            _eye.Transform.Place(from, Maths.Look(middle - from));
        }
    }

    private void ShowGoods()
    {
        _cards.ForEach(static card => card.Button.Object.Destroy());
        _cards.Clear();
        foreach (CostumeSO costume in GetGoods(Category))
        {
            AddCard(costume);
        }

        if (_cards.Count == 0)
        {
            return;
        }

        // What is worn is chosen first, otherwise the top card; an empty list has already left
        // above, where _cards[0] would throw.
        CostumeSO first = _cards.Find(card => Wardrobe.IsWorn(card.Costume)).Costume ?? _cards[0].Costume;
        Choose(first);
        if (_interface.IsFocusSeen)
        {
            _cards.Find(card => card.Costume == first).Button.Focus();
        }
    }

    private void AddCard(CostumeSO costume)
    {
        if (cardContent == null || Host.Assets.Get(cardTemplate) is not { } template)
        {
            return;
        }

        SceneObject card = World.Copy(template, cardContent, active: true);
        // A still picture counts as not drawn, just like a missing icon, and the wardrobe's
        // photograph is shown instead.
        bool isDrawn = costume.itemIcon is not (null or StillPicture);
        card.Get<Plate>()!.Picture = isDrawn ? costume.itemIcon!.Name : "";
        if (!isDrawn && card.Transform.Find("Photograph") is { } photograph)
        {
            photograph.Object.GetBelow<Image>(true)!.Picture = _interface.Picture(Wardrobe.GetPhotograph(costume));
            photograph.Object.SetActive(true);
        }

        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = costume.GetDisplayName(Host.Texts);
        Button button = card.Get<Button>()!;
        button.Clicked.Add(() =>
        {
            // A click on the costume already shown acts like the button; focus may have chosen it
            // before, and then one press is enough.
            if (_chosen == costume)
            {
                Take();
            }
            else
            {
                Choose(costume);
            }
        });
        _cards.Add((costume, button));
    }

    private void Choose(CostumeSO costume)
    {
        if (_chosen != null && _chosen != costume)
        {
            _audio.PlaySFX("Cloth");
        }

        _chosen = costume;
        _body?.TryOn(costume);
        Show();
    }

    private void Wear(CostumeSO costume)
    {
        // Take has settled the price before this point, so money is not looked at here; ownership
        // is recorded before the costume is worn.
        Wardrobe.AddOwnedSkin(costume);
        Wardrobe.Wear(costume);
        _hasChanged = true;
        _audio.PlaySFX(TakeSound);
        Show();
    }

    private void Show()
    {
        foreach ((CostumeSO costume, Button button) in _cards)
        {
            bool isOwned = Wardrobe.IsSkinOwned(costume), isWorn = Wardrobe.IsWorn(costume);
            button.IsChosen = costume == _chosen;
            button.Object.Get<Plate>()!.Icon = isWorn ? "check" : "";
            button.Transform.Find("Price")?.Object.SetActive(!isOwned);
            button.Transform.Find("Owned")?.Object.SetActive(isOwned);
            button.Transform.Find("Price")?.Object.Get<Label>()?.Text = Money(costume);
            button.Transform.Find("Owned")?.Object.Get<Label>()?.Text = Host.Texts.Get(isWorn ? "MIRROR_WORN" : costume.isDefaultCostume && TakeKey == "MIRROR_CUT" ? "MIRROR_FREE" : "MIRROR_OWNED");
        }

        if (_chosen is not { } shown || takeButton == null || takeText == null)
        {
            return;
        }

        bool isMine = Wardrobe.IsSkinOwned(shown), isOn = Wardrobe.IsWorn(shown);
        nameText?.Text = shown.GetDisplayName(Host.Texts);
        aboutText?.Text = shown.GetDescription(Host.Texts);
        priceText?.Text = isMine ? "" : Money(shown);
        takeButton.IsChosen = isOn;
        // Has to be set before the caption below, which reads back IsLocked and LockReason.
        takeButton.LockReason = isMine || _money.CanAfford(CurrencyOf(shown), PriceOf(shown)) ? null
            : Host.Texts.Get(CurrencyOf(shown) == CurrencyType.Diamond ? "SHOP_NOT_ENOUGH_GEMS" : "SHOP_NOT_ENOUGH");
        takeText.Action = takeButton.IsLocked || isOn ? "" : "Submit";
        // Worn wins over locked, and locked over owned or for sale.
        takeText.Text = isOn ? Host.Texts.Get("MIRROR_WORN") : takeButton.IsLocked ? $"<color=#F0B429>{takeButton.LockReason}</color>" : Host.Texts.Get(isMine ? TakeKey : "MIRROR_BUY");
    }

    /// <summary>
    /// MathF.Round takes halves to the even number: 2.5 costs 2, 3.5 costs 4, and 0.5 costs
    /// nothing.
    /// </summary>
    private static int PriceOf(CostumeSO costume) => (int)MathF.Round(costume.itemPrice);

    private static CurrencyType CurrencyOf(CostumeSO costume) => costume.currency == ItemType.DIAMOND ? CurrencyType.Diamond : CurrencyType.Gold;

    private string Money(CostumeSO costume) => PriceOf(costume) == 0 ? Host.Texts.Get("MIRROR_FREE")
        : $"<sprite name=\"{(CurrencyOf(costume) == CurrencyType.Diamond ? "Gem" : "Money")}\"> {_interface.Number(PriceOf(costume))}";
}
