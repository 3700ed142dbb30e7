namespace Corvane.ContentBuilder.Baking;

/// <summary>Lets so much work begin side by side as there is memory for.</summary>
/// <param name="megabytes">What all of it together may take.</param>
internal sealed class MemoryShares(int megabytes)
{
    /// <summary>More than there ever is: whoever takes it has nobody beside him.</summary>
    public const int All = 1_000_000_000;

    private readonly Lock _gate = new();
    private int _taken;

    /// <summary>Takes a share, unless it is too large beside the others. Alone anything may run.</summary>
    /// <param name="isUrgent">It doesn't wait for the others.</param>
    public bool TryTake(int share, bool isUrgent = false)
    {
        lock (_gate)
        {
            if (_taken > 0 && share > megabytes - _taken && !isUrgent)
            {
                return false;
            }

            _taken += share;
            return true;
        }
    }

    public void GiveBack(int share)
    {
        lock (_gate)
        {
            _taken -= share;
        }
    }
}
