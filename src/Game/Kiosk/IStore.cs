namespace Corvane.Game.Kiosk;

/// <summary>How an attempt to buy something ended.</summary>
public enum PurchaseEnd
{
    Paid,

    /// <summary>Somebody has to agree first; it may be paid much later.</summary>
    Pending,
    Cancelled,
    AlreadyOwned,
    Failed,
}

/// <summary>Something that was paid for. No two of them share a transaction.</summary>
public readonly record struct Purchase(string ProductId, string TransactionId);

/// <summary>A shop for real money. Whatever was paid stays open there, also over a restart, until the game says that it was handed over.</summary>
public interface IStore
{
    /// <summary>Raised when something was paid, however long ago it was asked for.</summary>
    event Action? OnPaid;

    /// <summary>What was paid and not handed over yet.</summary>
    IReadOnlyCollection<Purchase> Open { get; }

    /// <returns>The price as it is written where the player lives; empty for what isn't sold.</returns>
    string GetPrice(string productId);

    /// <summary>Whether somebody has bought what one buys only once.</summary>
    bool IsOwned(string productId);

    /// <param name="ended">Called once, on the main thread.</param>
    void Buy(string productId, Action<PurchaseEnd> ended);

    void Close(Purchase purchase);
}
