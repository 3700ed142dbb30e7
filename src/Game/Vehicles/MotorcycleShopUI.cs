/*
 * Runs the motorcycle shop: a card with a picture for each motorcycle, a large view of the chosen
 * one, its numbers as bars, and a button that buys it or takes it out. OnEnable builds the cards
 * and then calls Choose, which renews the large model and ends in Show; Show reads ownership,
 * money and texts afresh, so it also serves after a purchase or a change of language. Stand puts
 * each model before a camera of its own, far below the town. Chosen can only be read once Choose
 * has set an index.
 */
using System.Globalization;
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
using Corvane.Game.UI;

namespace Corvane.Game.Vehicles;

/// <summary>All motorcycles with their prices, and the chosen one as it is: it can be turned round. One that is owned is taken out to the street.</summary>
public sealed class MotorcycleShopUI : Component
{
    /// <summary>Where the models stand that its pictures show: under the town, each so far from the next that none sees another.</summary>
    private const float Deep = -400f, Apart = 40f;

    /// <summary>
    /// The large view's stand bears exactly this name and those of the cards add the motorcycle's
    /// name, which is how Choose finds the large one.
    /// </summary>
    private const string Picture = "motorcycle ";

    /// <summary>
    /// Sizes on the screen; Stand draws its pictures at twice these.
    /// </summary>
    private const int CardWidth = 230, CardHeight = 170, LargeWidth = 500, LargeHeight = 360;

    /// <summary>The best of each number, which a full bar shows.</summary>
    private const float TopSpeed = 30f, TopAcceleration = 13f, TopBraking = 20f, TopHandling = 125f;

    public Button? backButton;
    public Rectangle? cardContent;
    public AssetKey<Template> cardTemplate;
    public Image? preview;
    public Label? detailNameText;
    public Rectangle? stats;
    public AssetKey<Template> statTemplate;
    public Button? buyButton;
    public Label? buyText;
    public Label? noteText;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private ICombatModeService _combatMode = null!;
    [Inject] private MotorcycleManager _ride = null!;

    private readonly List<(int Index, Button Button)> _cards = [];
    /// <summary>
    /// The stands for the cards and for the large view. They are made at the top of the scene and
    /// not below this object, so OnDisable has to destroy them.
    /// </summary>
    private readonly List<SceneObject> _models = [];
    private Control? _lastFocus;
    /// <summary>
    /// No choice yet, so that the first Choose, even of index 0, isn't taken for a repeat.
    /// </summary>
    private int _chosen = -1;

    private MotorcycleDataSO Chosen => _ride.Motorcycles[_chosen];

    protected override void OnWake()
    {
        backButton?.Clicked.Add(Leave);
        buyButton?.Clicked.Add(BuyOrTake);
    }

    protected override void OnEnable()
    {
        _combatMode.OnCombatEnabled += Leave;
        Host.Texts.LanguageChanged += Translate;
        for (int i = 0; i < _ride.Motorcycles.Count; i++)
        {
            AddCard(i);
        }

        // After the cards, since Show marks the chosen card and writes the prices on them. A
        // negative selection falls back to the first motorcycle.
        Choose(Math.Max(0, _ride.SelectedMotorcycleIndex));
        if (_interface.IsFocusSeen)
        {
            // Find gives an empty pair where no card matches, for instance without a card
            // template, hence the check for null.
            _cards.Find(card => card.Index == _chosen).Button?.Focus();
        }
    }

    protected override void OnDisable()
    {
        // The fights and the texts are not this object's own; without this they would go on
        // calling a closed shop.
        _combatMode.OnCombatEnabled -= Leave;
        Host.Texts.LanguageChanged -= Translate;
        _models.ForEach(static model => model.Destroy());
        _models.Clear();
    }

    protected override void OnFrame()
    {
        // Moving the focus onto a card chooses it without a click. It is compared with the last
        // one, so the work is done only when the focus moves.
        if (_interface.Focused != _lastFocus)
        {
            _lastFocus = _interface.Focused;
            if (_interface.IsFocusSeen && _cards.Find(card => card.Button == _lastFocus) is { Button: not null } card)
            {
                Choose(card.Index);
            }
        }
    }

    private void Leave() => _game.LoadScene(MotorcycleShopInteractable.ShopScene);

    private void Translate(int language) => Show();

    private void AddCard(int index)
    {
        if (cardContent == null || Host.Assets.Get(cardTemplate) is not { } template)
        {
            return;
        }

        MotorcycleDataSO bike = _ride.Motorcycles[index];
        SceneObject card = World.Copy(template, cardContent, active: true);
        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = bike.displayName;
        // Places start at 1 here, because place 0 belongs to the large view.
        card.Transform.Find("Picture")?.Object.Get<Image>()?.Picture = Stand(bike, Picture + bike.Name, index + 1, CardWidth, CardHeight, false);
        Button button = card.Get<Button>()!;
        button.Clicked.Add(() =>
        {
            Choose(index);
            // Whoever steers by focus goes straight on to the buy button; with a pointer the focus
            // stays where it is.
            if (_interface.IsFocusSeen)
            {
                buyButton?.Focus();
            }
        });
        _cards.Add((index, button));
    }

    /// <summary>Puts a model before a camera of its own.</summary>
    private LivePicture Stand(MotorcycleDataSO bike, string name, int place, int width, int height, bool isLive)
    {
        SceneObject stand = World.Create(name, scene: Object.Scene);
        // The third card's motorcycle stands at x 120 and y -400.
        stand.Transform.Position = new Vector3(place * Apart, Deep, 0f);
        _models.Add(stand);
        SceneObject model = World.Copy(bike.vehicleTemplate!, stand.Transform, stand.Transform.Position, Maths.Turn(-35f), true);
        // Only the large model can be turned by hand. Each new one has to be handed over, as the
        // last is destroyed.
        if (isLive && preview?.Object.Get<ModelTurner>() is { } turner)
        {
            turner.Model = model.Transform;
        }

        Vector3 middle = stand.Transform.Position + Vector3.UnitY * 0.58f;
        // Stays inactive until the camera and its picture have all their settings, and is switched
        // on last.
        SceneObject eye = World.Create("Eye", stand.Transform, active: false);
        Vector3 from = middle + new Vector3(0f, 0.45f, 3.6f);
        eye.Transform.Place(from, Maths.Look(middle - from));
        // It sees 20 metres far, half the distance between two stands, so the next model is never
        // in the picture.
        SceneCamera camera = eye.Add<SceneCamera>();
        (camera.FieldOfView, camera.Far) = (30f, Apart / 2f);
        PictureCamera picture = eye.Add<PictureCamera>();
        (picture.Picture, picture.Width, picture.Height, picture.IsLive) = (name, width * 2, height * 2, isLive);
        eye.SetActive(true);
        // The name and the doubled size must match those given to the camera above, as they tie
        // the picture on the screen to it. A card of 230 by 170 is drawn at 460 by 340.
        return new LivePicture(name, width * 2, height * 2);
    }

    private void Choose(int index)
    {
        // A click on a card that the focus has already chosen ends here, and the large model isn't
        // built again.
        if (index == _chosen)
        {
            return;
        }

        _chosen = index;
        // The old large stand goes before the new one comes, so that the list holds just one by
        // that name.
        int last = _models.FindIndex(static model => model.Name == Picture);
        if (last >= 0)
        {
            _models[last].Destroy();
            _models.RemoveAt(last);
        }

        preview?.Picture = Stand(Chosen, Picture, 0, LargeWidth, LargeHeight, true);
        // The note spoke of the motorcycle chosen before.
        noteText?.Text = "";
        Show();
    }

    private void Show()
    {
        foreach ((int index, Button button) in _cards)
        {
            MotorcycleDataSO bike = _ride.Motorcycles[index];
            button.IsChosen = index == _chosen;
            button.Transform.Find("Price")?.Object.Get<Label>()?.Text = _ride.IsMotorcycleOwned(index) ? Host.Texts.Get("SHOP_OWNED_ONE") : Money(bike);
        }

        detailNameText?.Text = Chosen.displayName;
        // Ridden means selected and owned: a selected index alone can point to one that he hasn't
        // got yet.
        bool isOwned = _ride.IsMotorcycleOwned(_chosen), isRidden = isOwned && _chosen == _ride.SelectedMotorcycleIndex;
        if (buyButton != null && buyText != null)
        {
            // The one he rides is locked as such. Another that he owns never asks for money, and
            // one that isn't his is locked only when he can't afford it, with a text for its
            // currency.
            buyButton.LockReason = isRidden ? Host.Texts.Get("SHOP_RIDDEN") : isOwned || _money.CanAfford(Chosen.currency, Chosen.price) ? null
                : Host.Texts.Get(Chosen.currency == CurrencyType.Diamond ? "SHOP_NOT_ENOUGH_GEMS" : "SHOP_NOT_ENOUGH");
            buyText.Action = buyButton.IsLocked ? "" : "Submit";
            buyText.Text = buyButton.IsLocked ? $"<color=#F0B429>{buyButton.LockReason}</color>" : isOwned ? Host.Texts.Get("SHOP_TAKE_OUT") : $"{Host.Texts.Get("SHOP_BUY")}   {Money(Chosen)}";
        }

        if (stats == null || Host.Assets.Get(statTemplate) is not { } template)
        {
            return;
        }

        // The lines are made anew each time. This needs Destroy to take a line out of Children at
        // once, or the loop would not end.
        while (stats.ChildCount > 0)
        {
            stats.Children[0].Object.Destroy();
        }

        Line("RIDE_SPEED", Chosen.forwardSpeed, TopSpeed);
        Line("RIDE_ACCELERATION", Chosen.acceleration, TopAcceleration);
        Line("RIDE_BRAKING", Chosen.deceleration, TopBraking);
        Line("RIDE_HANDLING", Chosen.turnSpeed, TopHandling);

        void Line(string key, float value, float best)
        {
            SceneObject line = World.Copy(template, stats, active: true);
            line.Transform.Find("Name")?.Object.Get<Label>()?.Text = Host.Texts.Get(key);
            // Only the text is rounded; the bar below uses the exact value.
            line.Transform.Find("Then")?.Object.Get<Label>()?.Text = MathF.Round(value).ToString("0", CultureInfo.InvariantCulture);
            if (line.Transform.Find("Bar/Full") is Rectangle bar)
            {
                // The right edge is the share of the best: a speed of 24 against 30 fills 0.8 of
                // the bar, and anything above 30 just fills it.
                bar.AnchorMax = new Vector2(Maths.Clamp01(value / best), 1f);
            }
        }
    }

    private void BuyOrTake()
    {
        // Taking out one's own costs nothing and so needs no confirmation.
        if (_ride.IsMotorcycleOwned(_chosen))
        {
            _ride.SelectMotorcycle(_chosen);
            Tell("SHOP_TAKEN_OUT");
            return;
        }

        _uiRegistry.ShowConfirmation(Host.Texts.Get("SHOP_CONFIRM_RIDE", values: [Chosen.displayName, Money(Chosen)]), () =>
        {
            // TryPurchaseMotorcycle checks the money again, pays, and selects the new one. With
            // any other result there is neither sound nor note.
            if (_ride.TryPurchaseMotorcycle(_chosen) == MotorcyclePurchaseResult.Success)
            {
                _audio.PlaySFX("Buy");
                Tell("SHOP_TAKEN_OUT");
            }
        }, null);
    }

    /// <summary>It waits before the door.</summary>
    private void Tell(string key)
    {
        // By now the selection has changed, so the button and the prices are renewed before the
        // note is written.
        Show();
        noteText?.Text = Host.Texts.Get(key, values: [Chosen.displayName]);
    }

    /// <summary>
    /// The sprite tag puts the currency's icon before the number, both on the cards and in the
    /// button and the question.
    /// </summary>
    private string Money(MotorcycleDataSO bike) => $"<sprite name=\"{(bike.currency == CurrencyType.Diamond ? "Gem" : "Money")}\"> {_interface.Number(bike.price)}";
}
