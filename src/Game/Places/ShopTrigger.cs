using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Places;

/// <summary>
/// Before a counter: whoever presses the interact key sees the goods, as long as somebody is there to sell them. Where the
/// trade has nothing that one could carry away, its keeper says so. While a quest wants something that is sold here, the red kite
/// leads to the counter.
/// </summary>
public sealed class ShopTrigger : Interactable
{
    private const string Words = "counters", FirstQuest = "M01", Arrival = "bus";

    /// <summary>A customer stands so far before the counter, anywhere along it: it is so wide on both sides of whoever sells, at a cart and in a food stall with a bench before it too.</summary>
    private const float ToCounter = 0.9f, HalfShop = 1.5f, HalfCart = 0.8f, HalfWarung = 2.1f, Deep = 2f;

    /// <summary>Whom a quest has put behind his own counter sells as always.</summary>
    private const float AtCounter = 3f;

    /// <summary>From farther away the kite shows the door.</summary>
    private const float InSight = 20f;
    private const double SecondsBetweenLooks = 0.5;

    public string shopName = "Item Shop";
    public IReadOnlyList<ItemSO> shopItems = [];
    public IReadOnlyList<string> shopCategoryNames = [];

    /// <summary>Where the shop has one, its keeper must be there.</summary>
    public ShopCounter? counter;

    [Inject] private Screens _screens = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    private double _nextLook;
    private bool _isWanted;
    private float _half = HalfShop;

    internal override bool ComesFirst => _isWanted;

    internal override bool IsPastime => true;

    internal override bool HasFront => true;

    /// <summary>He looks at the goods, not at the pavement before them.</summary>
    internal override Vector3 LookedAt => Transform.Position + Transform.Forward * ToCounter;

    internal override Vector3 MeantAt => NearestAlong(LookedAt, _half);

    /// <summary>Over the middle of the goods: at the end of a counter it would seem to be the neighbour's. Whoever talks has it over his head.</summary>
    internal override Vector3 SignedAt => AnswersFrom ?? LookedAt;

    internal override Vector3? AnswersFrom => interactionType == InteractionType.DIALOGUE && counter?.Keeper is { } keeper ? keeper.Transform.Position : base.AnswersFrom;

    internal override bool IsAbout(PersonFigure person) => counter?.Keeper == person.Object;

    private bool HasKeeper => counter is null or { Keeper: not null }
        || (counter.resident is { } resident && _questWorld.Find(resident.Name) is { } keeper && Vector3.Distance(keeper.Transform.Position, Transform.Position) < AtCounter);

    /// <summary>Opens a counter to customers, if anybody knows what its trade sells.</summary>
    public static void AddTo(ShopCounter counter)
    {
        AssetStore assets = counter.Host.Assets;
        ShopStock? stock = assets.KeysOf<ShopStock>().Select(assets.Get<ShopStock>).FirstOrDefault(stock => stock!.trades.Contains(counter.trade));
        if (stock == null && counter.Host.Services.Resolve<Talks>()?.LinesOf(Words, counter.trade).Any() != true)
        {
            return;
        }

        Place<ShopTrigger>(counter.Object.Scene, "Customers", counter.Transform.Position, counter.Transform.Yaw, shop =>
        {
            shop.counter = counter;
            shop.shopName = counter.title.Length > 0 ? counter.title : stock?.shopName ?? "";
            (shop.shopItems, shop.shopCategoryNames) = (stock?.shopItems ?? [], stock?.shopCategoryNames ?? []);
            shop.interactionType = stock == null ? InteractionType.DIALOGUE : InteractionType.INTERACT;
            shop._half = counter.resident != null ? HalfCart : counter.trade switch { "cart" => HalfCart, "warung" => HalfWarung, _ => HalfShop };
            BoxCollider ground = shop.Get<BoxCollider>()!;
            ground.Size = ground.Size with { X = MathF.Max(Reach, shop._half * 2f), Z = Deep };
            if (counter.trade == "cart")
            {
                // One walks all round it, and buys beside the seller as well as before him.
                ground.Center += Vector3.UnitZ * ToCounter;
                ground.Size += Vector3.UnitZ * 2f * ToCounter;
            }
        });
    }

    /// <summary>Whoever stands behind the counter has the same name, and only talks.</summary>
    protected override void OnWake()
    {
        Host.Texts.LanguageChanged += Translate;
        Translate(Host.Texts.Language);
    }

    protected override void OnDestroy() => Host.Texts.LanguageChanged -= Translate;

    private void Translate(int language)
    {
        string name = Host.Texts.Get(shopName, fallback: shopName);
        objName = shopItems.Count == 0 ? name : Host.Texts.Get("SHOP_BUY_AT", values: [name]);
        ShowPrompt();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (shopItems.Count > 0 && Time.Now >= _nextLook)
        {
            _nextLook = Time.Now + SecondsBetweenLooks;
            Look();
        }
    }

    /// <summary>On his first morning he has one note that nobody can change: whoever could would spoil it for everybody else.</summary>
    private bool IsPenniless => _quests.GetQuest(FirstQuest) is { status: QuestStatus.Active } first && first.GetObjective(Arrival) is { isCompleted: true };

    private bool IsSelling => HasKeeper && !IsPenniless && counter is not { keeperPlace.IsLeft: true } && !_screens.IsOpen(Screens.Counter);

    protected override bool IsOpen() => IsSelling && (_isWanted || !IsAtPlayersBack) && base.IsOpen();

    /// <summary>Whoever speaks to the seller from behind his cart, or can't see it because it has made way for the view, buys there too.</summary>
    internal override bool Reply() => HasGoods && Act();

    internal override bool HasGoods => shopItems.Count > 0 && IsSelling && base.IsOpen();

    protected override bool Act()
    {
        if (shopItems.Count == 0)
        {
            return _talks.Say(Words, counter!.trade);
        }

        Leave();
        _screens.Open(Screens.Counter, new ShopGoods(shopName, shopItems, shopCategoryNames));
        return true;
    }

    private void Look()
    {
        RuntimeQuest? quest = _quests.GetPriorityActiveQuest();
        QuestObjective? step = quest?.GetCurrentObjective(_time.CurrentTimeOfDay);
        _isWanted = step is { type: ObjectiveType.CollectItems, isCompleted: false } && quest!.GetSpawnOf(step.objectiveId) == null
            && Sells(step.targetType) && HasKeeper
            && Player is { } player && Vector3.Distance(player.Transform.Position, Transform.Position) < InSight;
        if (_isWanted)
        {
            _waypoint.Claim(this, quest!.questId, step!.objectiveId, Transform, QuestDirectionIndicatorService.Local);
        }
        else
        {
            _waypoint.Release(this);
        }
    }

    /// <summary>Asked by every shop in town twice a second, so without using memory.</summary>
    private bool Sells(string? item)
    {
        for (int i = 0; i < shopItems.Count; i++)
        {
            if (shopItems[i].itemID == item)
            {
                return true;
            }
        }

        return false;
    }
}
