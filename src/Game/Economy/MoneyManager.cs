using Corvane.Engine;

namespace Corvane.Game.Economy;

/// <summary>Holds both balances while a game is played; the save system keeps them.</summary>
public sealed class MoneyManager : Component
{
    public string goldSprite = "Money";
    public string diamondSprite = "Gem";

    /// <summary>Raised with the new balance.</summary>
    public event Action<int>? OnGoldUpdated;

    public event Action<int>? OnDiamondUpdated;

    public int Gold { get; private set; }

    public int Diamond { get; private set; }

    /// <summary>Gold that is earned and will be paid in a moment: a game that ends before then has it all the same.</summary>
    public int Owed { get; set; }

    /// <summary>The name of the picture that stands for gold.</summary>
    public string GoldSprite => goldSprite;

    public string DiamondSprite => diamondSprite;

    public void Initialize() => Log.Info("[MoneyManager] Initializing...");

    public void AddCurrency(CurrencyType type, int amount)
    {
        if (!IsNegative(amount))
        {
            // Nobody gets poor by earning too much.
            Store(type, (int)Math.Min(int.MaxValue, (long)BalanceOf(type) + amount));
        }
    }

    public void SetCurrency(CurrencyType type, int amount)
    {
        if (!IsNegative(amount))
        {
            Store(type, amount);
        }
    }

    /// <summary>Takes an amount if there is enough; false, and nothing taken, if not.</summary>
    public bool SpendCurrency(CurrencyType type, int amount)
    {
        if (amount <= 0)
        {
            Log.Warning("Cannot spend a zero or negative amount of currency.");
            return false;
        }

        if (!CanAfford(type, amount))
        {
            Log.Info($"Not enough {type} to spend {amount}.");
            return false;
        }

        Store(type, BalanceOf(type) - amount);
        return true;
    }

    public bool CanAfford(CurrencyType type, int amount) => type is CurrencyType.Gold or CurrencyType.Diamond && BalanceOf(type) >= amount;

    /// <summary>Adds a reward that is told by its picture.</summary>
    public void GrantReward(string rewardSprite, int rewardValue)
    {
        if (rewardSprite == diamondSprite)
        {
            AddCurrency(CurrencyType.Diamond, rewardValue);
        }
        else if (rewardSprite == goldSprite)
        {
            AddCurrency(CurrencyType.Gold, rewardValue);
        }
    }

    private int BalanceOf(CurrencyType type) => type == CurrencyType.Diamond ? Diamond : Gold;

    private void Store(CurrencyType type, int balance)
    {
        if (type == CurrencyType.Gold)
        {
            Gold = balance;
            OnGoldUpdated?.Invoke(balance);
        }
        else if (type == CurrencyType.Diamond)
        {
            Diamond = balance;
            OnDiamondUpdated?.Invoke(balance);
        }
    }

    private bool IsNegative(int amount)
    {
        if (amount < 0)
        {
            Log.Warning("Cannot add negative amount of currency.");
        }

        return amount < 0;
    }
}
