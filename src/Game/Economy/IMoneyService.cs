namespace Corvane.Game.Economy;

/// <summary>What the player owns in gold and diamonds. Whoever changes it asks for a save himself.</summary>
public interface IMoneyService
{
    /// <summary>Raised with the new balance.</summary>
    event Action<int>? OnGoldUpdated;

    event Action<int>? OnDiamondUpdated;

    int Gold { get; }

    int Diamond { get; }

    /// <summary>The name of the picture that stands for gold.</summary>
    string GoldSprite { get; }

    string DiamondSprite { get; }

    void Initialize();

    void AddCurrency(CurrencyType type, int amount);

    void SetCurrency(CurrencyType type, int amount);

    /// <summary>Takes an amount if there is enough; false, and nothing taken, if not.</summary>
    bool SpendCurrency(CurrencyType type, int amount);

    bool CanAfford(CurrencyType type, int amount);

    /// <summary>Adds a reward that is told by its picture.</summary>
    void GrantReward(string rewardSprite, int rewardValue);
}
