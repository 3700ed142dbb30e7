/*
 * Checks the rules of MoneyManager on a bare Host with empty temporary folders: what is heard of
 * the gold balance, what may be spent, and where balances stop. The manager comes from the host's
 * services and is then also added to an object in the world, which has to yield the same one.
 */
using Corvane.Engine;
using Corvane.Game.Economy;

namespace Corvane.Game.Tests.Economy;

public sealed class MoneyTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-money-").FullName;
    private readonly Host _host;
    private readonly MoneyManager _money;
    private readonly List<int> _heard = [];

    public MoneyTests()
    {
        _host = new Host(new HostOptions { SavesFolder = _folder, ContentFolder = _folder, IsDeterministic = true, Seed = 1 });
        _host.Services.Add<MoneyManager>().MakeAll();
        _money = _host.Services.Resolve<MoneyManager>()!;
    }

    public void Dispose()
    {
        // The host goes first, while its folder still exists.
        _host.Dispose();
        Directory.Delete(_folder, true);
    }

    [Fact]
    public void Who_listens_early_hears_every_balance()
    {
        _money.OnGoldUpdated += _heard.Add;
        Assert.False(_money.SpendCurrency(CurrencyType.Gold, 1));
        Assert.Same(_money, _host.World.Create("Money").Add<MoneyManager>());
        _money.AddCurrency(CurrencyType.Gold, 0);
        _money.GrantReward(_money.GoldSprite, 30);
        _money.GrantReward("stone", 9);
        _money.AddCurrency(CurrencyType.Diamond, 5);
        // The refused spending, the joining of the world and the adding of nothing are together
        // heard as a single 0. Neither the unknown "stone" nor the diamonds raise the gold event.
        Assert.Equal([0, 30], _heard);
        Assert.Equal((30, 5), (_money.Gold, _money.Diamond));
    }

    [Theory]
    [InlineData(CurrencyType.Gold, 50, true, 0)]
    [InlineData(CurrencyType.Gold, 51, false, 50)]
    [InlineData(CurrencyType.Gold, 0, false, 50)]
    [InlineData(CurrencyType.Gold, -5, false, 50)]
    [InlineData((CurrencyType)7, 1, false, 50)]
    public void Only_what_is_there_can_be_spent(CurrencyType type, int amount, bool isSpent, int left)
    {
        _host.World.Create("Money").Add<MoneyManager>();
        _money.SetCurrency(CurrencyType.Gold, 50);
        // Negative amounts, set or added, must leave the 50 as it is.
        _money.SetCurrency(CurrencyType.Gold, -1);
        _money.AddCurrency(CurrencyType.Gold, -1);
        // The tuple is evaluated from left to right, so Gold is read after the spending.
        Assert.Equal((isSpent, left), (_money.SpendCurrency(type, amount), _money.Gold));
        _money.AddCurrency(CurrencyType.Gold, int.MaxValue);
        // The balance stops at the top; 50 more than int.MaxValue would otherwise wrap round to
        // -2147483599.
        Assert.Equal(int.MaxValue, _money.Gold);
    }
}
