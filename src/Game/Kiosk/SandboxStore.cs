namespace Corvane.Game.Kiosk;

/// <summary>A store for testers, where everything costs nothing and ends as they like.</summary>
public sealed class SandboxStore : IStore
{
    private readonly List<Purchase> _open = [];
    private readonly HashSet<string> _owned = [];
    private int _count;

    public event Action? OnPaid;

    /// <summary>How the next purchases end.</summary>
    public PurchaseEnd Answer { get; set; }

    /// <summary>Whether it forgets that something was handed over, and brings it again.</summary>
    public bool IsForgetful { get; set; }

    public IReadOnlyCollection<Purchase> Open => _open;

    public string GetPrice(string productId) => "Test 0.00";

    public bool IsOwned(string productId) => _owned.Contains(productId);

    public void Buy(string productId, Action<PurchaseEnd> ended)
    {
        if (Answer == PurchaseEnd.Paid)
        {
            Pay(productId);
        }

        ended(Answer);
    }

    /// <summary>Somebody has agreed to what was pending.</summary>
    public void Pay(string productId)
    {
        _owned.Add(productId);
        _open.Add(new Purchase(productId, $"test-{++_count}"));
        OnPaid?.Invoke();
    }

    public void Close(Purchase purchase)
    {
        if (!IsForgetful)
        {
            _open.Remove(purchase);
        }
    }
}
