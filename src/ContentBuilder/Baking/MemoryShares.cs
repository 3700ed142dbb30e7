namespace Corvane.ContentBuilder.Baking;

/// <summary>Lets so much work begin side by side as there is memory for.</summary>
/// <param name="megabytes">What all of it together may take.</param>
internal sealed class MemoryShares(int megabytes)
{
    private int _taken;

    /// <summary>Takes a share, unless it is too large beside the others. Alone anything may run.</summary>
    /// <param name="isUrgent">It doesn't wait for the others.</param>
    public bool TryTake(int share, bool isUrgent = false)
    {
        lock (this)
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
        lock (this)
        {
            _taken -= share;
        }
    }
}
