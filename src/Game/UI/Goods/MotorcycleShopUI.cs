/*
 * Sells and selects motorcycles through MotorcycleManager, on the card handling that ShowroomUI
 * gives. Fill and LookAt both call Stand, which builds a small set with a model and a camera and
 * hands back the live picture of it. The sets are kept in _models by name, so a new one replaces
 * the last of that name, and OnDisable clears them all. Ownership, purchase and selection go by
 * index in the manager's list, which PlaceOf looks up.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kiosk;
using Corvane.Game.Vehicles;

namespace Corvane.Game.UI.Goods;

/// <summary>All motorcycles with their prices, and the chosen one as it is: it can be turned round. One that is owned is taken out to the street.</summary>
public sealed class MotorcycleShopUI : ShowroomUI<MotorcycleDataSO>
{
    /// <summary>Where the models stand that its pictures show: under the town, each so far from the next that none sees another.</summary>
    private const float Deep = -400f, Apart = 40f;

    /// <summary>
    /// The preview's set bears this bare prefix and a card's set adds goods.Name to it, which keeps
    /// the two apart when TakeAway searches by name.
    /// </summary>
    private const string Picture = "motorcycle ";

    /// <summary>
    /// Sizes on the screen. Stand doubles them for the camera, so a card's picture is drawn at 460
    /// by 340 and the preview at 1000 by 720.
    /// </summary>
    private const int CardWidth = 230, CardHeight = 170, LargeWidth = 500, LargeHeight = 360;

    /// <summary>The best of each number, which a full bar shows.</summary>
    private const float TopSpeed = 30f, TopAcceleration = 13f, TopBraking = 20f, TopHandling = 125f;

    public Image? preview;
    public Rectangle? stats;
    public AssetKey<Template> statTemplate;
    public Label? noteText;

    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private IAPManager _purchases = null!;

    private readonly List<SceneObject> _models = [];

    protected override string Scene => Screens.Motorcycles;

    protected override string QuestionKey => "SHOP_CONFIRM_RIDE";

    /// <summary>
    /// All three texts are built at each read, so a motorcycle must be chosen by then. Show sees to
    /// that by returning early while Chosen is null.
    /// </summary>
    protected override (string Buy, string Use, string InUse) ButtonTexts =>
        ($"{Host.Texts.Get("SHOP_BUY")}   {PriceOf(Chosen!)}", Host.Texts.Get("SHOP_TAKE_OUT"), Host.Texts.Get("SHOP_RIDDEN"));

    protected override IEnumerable<MotorcycleDataSO> GetGoods() => _ride.Motorcycles;

    protected override string NameOf(MotorcycleDataSO goods) => goods.displayName;

    protected override string PriceOf(MotorcycleDataSO goods) => goods.IsIapOnly ? _purchases.GetLocalizedPriceString(goods.iapProductId) : Money(goods.currency, goods.price);

    /// <summary>
    /// For one sold only for real money there is a reason even when the purse is full, so the
    /// button stays locked and Take doesn't reach Order.
    /// </summary>
    protected override string? WhyNot(MotorcycleDataSO goods) => goods.IsIapOnly ? Host.Texts.Get("RIDE_KIOSK_ONLY") : WhyNot(goods.currency, goods.price);

    protected override bool IsOwned(MotorcycleDataSO goods) => _ride.IsMotorcycleOwned(PlaceOf(goods));

    /// <summary>
    /// The selected index alone isn't enough: one that is selected but not owned must still be
    /// offered for sale.
    /// </summary>
    protected override bool IsInUse(MotorcycleDataSO goods) => IsOwned(goods) && PlaceOf(goods) == _ride.SelectedMotorcycleIndex;

    protected override bool Buy(MotorcycleDataSO goods)
    {
        // Any result but Success counts as not bought, and Order then leaves sound and cards as
        // they are.
        if (_ride.TryPurchaseMotorcycle(PlaceOf(goods)) != MotorcyclePurchaseResult.Success)
        {
            return false;
        }

        // The note outlasts the refresh that follows a purchase, since ShowDetails doesn't touch
        // it; LookAt empties it when another is chosen.
        TellWhere(goods);
        return true;
    }

    protected override void Use(MotorcycleDataSO goods)
    {
        _ride.SelectMotorcycle(PlaceOf(goods));
        TellWhere(goods);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        // The sets stand in the scene by themselves and not under this screen, so they have to be
        // destroyed by hand. The next opening builds them again.
        _models.ForEach(static model => model.Destroy());
        _models.Clear();
    }

    protected override void Fill(SceneObject card, MotorcycleDataSO goods)
    {
        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = goods.displayName;
        // Cards begin at place 1, because place 0 belongs to the preview.
        card.Transform.Find("Picture")?.Object.Get<Image>()?.Picture = Stand(goods, Picture + goods.Name, PlaceOf(goods) + 1, CardWidth, CardHeight, false);
    }

    protected override void ShowCard(Button card, MotorcycleDataSO goods) =>
        card.Transform.Find("Price")?.Object.Get<Label>()?.Text = IsOwned(goods) ? Host.Texts.Get("SHOP_OWNED_ONE") : PriceOf(goods);

    protected override void LookAt(MotorcycleDataSO goods, bool isFirst)
    {
        // Runs only when the choice changes. A change of language lays the cards out anew but
        // leaves this set and its turned model alone.
        preview?.Picture = Stand(goods, Picture, 0, LargeWidth, LargeHeight, true);
        noteText?.Text = "";
    }

    protected override void ShowDetails(MotorcycleDataSO goods)
    {
        if (stats == null || Host.Assets.Get(statTemplate) is not { } template)
        {
            return;
        }

        // Takes the first child until none is left, which relies on Destroy removing it from its
        // parent at once. Each refresh would otherwise add four more rows.
        while (stats.ChildCount > 0)
        {
            stats.Children[0].Object.Destroy();
        }

        // Metres per second become km/h: a speed of 20 reads as 72 and fills two thirds of the
        // bar.
        Line("RIDE_SPEED", goods.forwardSpeed, TopSpeed, Host.Texts.Get("RIDE_KMH", values: [Maths.Round(goods.forwardSpeed * 3.6f)]));
        Line("RIDE_ACCELERATION", goods.acceleration, TopAcceleration);
        Line("RIDE_BRAKING", goods.deceleration, TopBraking);
        Line("RIDE_HANDLING", goods.turnSpeed, TopHandling);

        void Line(string key, float value, float best, string measure = "")
        {
            SceneObject line = World.Copy(template, stats, active: true);
            line.Transform.Find("Name")?.Object.Get<Label>()?.Text = Host.Texts.Get(key);
            line.Transform.Find("Then")?.Object.Get<Label>()?.Text = measure;
            if (line.Transform.Find("Bar/Full") is Rectangle bar)
            {
                // The right anchor is the filled share: 15 of 30 gives 0.5. Clamping keeps a value
                // above the best inside the bar.
                bar.AnchorMax = new Vector2(Maths.Clamp01(value / best), 1f);
            }
        }
    }

    private int PlaceOf(MotorcycleDataSO bike) => _ride.motorcycles.IndexOf(bike);

    /// <summary>It waits before the door.</summary>
    private void TellWhere(MotorcycleDataSO bike) => noteText?.Text = Host.Texts.Get("SHOP_TAKEN_OUT", values: [bike.displayName]);

    private void TakeAway(string name)
    {
        if (_models.Find(model => model.Name == name) is { } last)
        {
            last.Destroy();
            _models.Remove(last);
        }
    }

    /// <summary>Puts a model before a camera of its own.</summary>
    private LivePicture Stand(MotorcycleDataSO bike, string name, int place, int width, int height, bool isLive)
    {
        // The cards can be filled again while the screen is open, so an earlier set of this name
        // goes first, or two would stand in the same spot.
        TakeAway(name);
        SceneObject stand = World.Create(name, scene: Object.Scene);
        // Place 0 is at x = 0, the first card at 40, the second at 80. The camera sees 20 at most,
        // half the gap, so the neighbours stay out of the picture.
        stand.Transform.Position = new Vector3(place * Apart, Deep, 0f);
        _models.Add(stand);
        SceneObject model = World.Copy(bike.vehicleTemplate!, stand.Transform, stand.Transform.Position, Maths.Turn(-35f), true);
        // Only the preview can be turned by hand; a card's model keeps its angle.
        if (isLive && preview?.Object.Get<ModelTurner>() is { } turner)
        {
            turner.Model = model.Transform;
        }

        Vector3 middle = stand.Transform.Position + Vector3.UnitY * 0.58f;
        // Stays inactive until camera and picture have their settings, so that neither starts with
        // half of them.
        SceneObject eye = World.Create("Eye", stand.Transform, active: false);
        Vector3 from = middle + new Vector3(0f, 0.45f, 3.6f);
        eye.Transform.Place(from, Maths.Look(middle - from));
        SceneCamera camera = eye.Add<SceneCamera>();
        (camera.FieldOfView, camera.Far) = (30f, Apart / 2f);
        PictureCamera picture = eye.Add<PictureCamera>();
        (picture.Picture, picture.Width, picture.Height, picture.IsLive) = (name, width * 2, height * 2, isLive);
        eye.SetActive(true);
        // Name and size must match those given to the PictureCamera above, since the name joins
        // the two.
        return new LivePicture(name, width * 2, height * 2);
    }
}
