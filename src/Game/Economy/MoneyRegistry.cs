/*
 * Passes money calls on to the registered IMoneyService and raises its balance events again as its
 * own, so listeners need only know this object. Reads fall back quietly to zero or an empty name
 * while no service is there. Changes and affordability checks go through Expected, which logs a
 * warning first.
 */
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Economy;

/// <summary>Stands before the money: nothing to spend while there is none.</summary>
public sealed class MoneyRegistry(Log log) : Registry<IMoneyService>, IMoneyService
{
    public event Action<int>? OnGoldUpdated;

    public event Action<int>? OnDiamondUpdated;

    public int Gold => Service?.Gold ?? 0;

    public int Diamond => Service?.Diamond ?? 0;

    public string GoldSprite => Service?.GoldSprite ?? "";

    public string DiamondSprite => Service?.DiamondSprite ?? "";

    public void Initialize() => Service?.Initialize();

    public void AddCurrency(CurrencyType type, int amount) => Expected()?.AddCurrency(type, amount);

    public void SetCurrency(CurrencyType type, int amount) => Expected()?.SetCurrency(type, amount);

    /// <summary>
    /// Without a service the answer is false, the same as for too little money, so a caller that
    /// heeds it hands nothing out.
    /// </summary>
    public bool SpendCurrency(CurrencyType type, int amount) => Expected()?.SpendCurrency(type, amount) ?? false;

    public bool CanAfford(CurrencyType type, int amount) => Expected()?.CanAfford(type, amount) ?? false;

    public void GrantReward(string rewardSprite, int rewardValue) => Expected()?.GrantReward(rewardSprite, rewardValue);

    protected override void Connect(IMoneyService service)
    {
        service.OnGoldUpdated += TellGold;
        service.OnDiamondUpdated += TellDiamond;
        log.Info("[MoneyRegistry] Implementation registered");
    }

    protected override void Disconnect(IMoneyService service)
    {
        service.OnGoldUpdated -= TellGold;
        service.OnDiamondUpdated -= TellDiamond;
    }

    private void TellGold(int gold) => OnGoldUpdated?.Invoke(gold);

    private void TellDiamond(int diamond) => OnDiamondUpdated?.Invoke(diamond);

    /// <summary>
    /// Returns null after the warning, and the callers' null checks then turn the call into nothing
    /// or false.
    /// </summary>
    private IMoneyService? Expected()
    {
        if (Service == null)
        {
            log.Warning("[MoneyRegistry] No implementation registered");
        }

        return Service;
    }
}
