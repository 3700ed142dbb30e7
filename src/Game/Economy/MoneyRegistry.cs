using Corvane.Engine;

namespace Corvane.Game.Economy;

/// <summary>Stands before the money: nothing to spend while there is none. Who subscribes early is handed over when it comes.</summary>
public sealed class MoneyRegistry(Log log) : IMoneyService
{
    private IMoneyService? _implementation;
    private Action<int>? _pendingOnGoldUpdated;
    private Action<int>? _pendingOnDiamondUpdated;

    public event Action<int>? OnGoldUpdated
    {
        add
        {
            if (_implementation == null)
            {
                _pendingOnGoldUpdated += value;
            }
            else
            {
                _implementation.OnGoldUpdated += value;
            }
        }

        remove
        {
            if (_implementation == null)
            {
                _pendingOnGoldUpdated -= value;
            }
            else
            {
                _implementation.OnGoldUpdated -= value;
            }
        }
    }

    public event Action<int>? OnDiamondUpdated
    {
        add
        {
            if (_implementation == null)
            {
                _pendingOnDiamondUpdated += value;
            }
            else
            {
                _implementation.OnDiamondUpdated += value;
            }
        }

        remove
        {
            if (_implementation == null)
            {
                _pendingOnDiamondUpdated -= value;
            }
            else
            {
                _implementation.OnDiamondUpdated -= value;
            }
        }
    }

    public bool IsRegistered => _implementation != null;

    public int Gold => _implementation?.Gold ?? 0;

    public int Diamond => _implementation?.Diamond ?? 0;

    public string GoldSprite => _implementation?.GoldSprite ?? "";

    public string DiamondSprite => _implementation?.DiamondSprite ?? "";

    public void RegisterImplementation(IMoneyService service)
    {
        _implementation = service;
        log.Info("[MoneyRegistry] Implementation registered");
        service.OnGoldUpdated += _pendingOnGoldUpdated;
        _pendingOnGoldUpdated = null;
        service.OnDiamondUpdated += _pendingOnDiamondUpdated;
        _pendingOnDiamondUpdated = null;
    }

    public void Initialize() => _implementation?.Initialize();

    public void AddCurrency(CurrencyType type, int amount) => Service()?.AddCurrency(type, amount);

    public void SetCurrency(CurrencyType type, int amount) => Service()?.SetCurrency(type, amount);

    public bool SpendCurrency(CurrencyType type, int amount) => Service()?.SpendCurrency(type, amount) ?? false;

    public bool CanAfford(CurrencyType type, int amount) => Service()?.CanAfford(type, amount) ?? false;

    public void GrantReward(string rewardSprite, int rewardValue) => Service()?.GrantReward(rewardSprite, rewardValue);

    private IMoneyService? Service()
    {
        if (_implementation == null)
        {
            log.Warning("[MoneyRegistry] No implementation registered");
        }

        return _implementation;
    }
}
