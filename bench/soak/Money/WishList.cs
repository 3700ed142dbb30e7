using Corvane.Engine;
using Corvane.Game.Economy;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Vehicles;

namespace Corvane.Soak.Money;

/// <summary>
/// What gold can buy for good, the cheapest first. One goes to the shops once an evening, and comes home with one bag and half of the
/// money; a wish is within reach when a week of evenings like this one pays for it, and only the dearest takes the whole game.
/// </summary>
internal sealed class WishList
{
    private const int Reach = 7, Supper = 60;

    private readonly List<int> _prices;
    private int _spent;

    public WishList(Host host) => _prices = [.. host.Services.Resolve<SkinManager>()!.GetAvailableCostumes().Where(static one => one is { itemPrice: > 0, currency: not Game.Things.ItemType.DIAMOND }).Select(static one => (int)one.itemPrice)
        .Concat(host.World.Find<MotorcycleManager>(true)!.motorcycles.Where(static one => one is { price: > 0, currency: CurrencyType.Gold }).Select(static one => one.price)).Order()];

    public int Count => _prices.Count;

    public int Owned { get; private set; }

    /// <summary>Eats, and buys the next thing if he can afford it.</summary>
    /// <param name="earned">All that he has ever earned.</param>
    /// <returns>What the evening has cost.</returns>
    public int Shop(int earned)
    {
        int before = _spent;
        _spent += Math.Min(Supper, earned - _spent);
        if (Owned < Count && _prices[Owned] * 2 <= earned - _spent)
        {
            _spent += _prices[Owned++];
        }

        return _spent - before;
    }

    /// <param name="today">What this evening has brought.</param>
    /// <param name="evenings">So many there were, with this one.</param>
    public bool HasNextInReach(int earned, int today, int evenings) =>
        Owned >= Count - 1 || _prices[Owned] <= earned - _spent + Reach * Math.Max(today, earned / evenings);

    public void Begin() => (Owned, _spent) = (0, 0);
}
