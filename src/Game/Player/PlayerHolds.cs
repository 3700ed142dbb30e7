namespace Corvane.Game.Player;

/// <summary>
/// What the player may do just now. Whoever takes something from him does so under a name of his own and gives it back
/// under that name: nobody can give back what somebody else holds.
/// </summary>
public sealed class PlayerHolds
{
    private readonly List<Hold> _holds = new(8);

    private readonly record struct Hold(string Name, PlayerFreedom Taken);

    /// <summary>Taking a name twice is one hold, and the later one counts.</summary>
    public void Take(string name, PlayerFreedom taken)
    {
        Release(name);
        _holds.Add(new Hold(name, taken));
    }

    /// <summary>Who holds him now.</summary>
    public override string ToString() => string.Join(", ", _holds.Select(hold => hold.Name));

    public void Release(string name)
    {
        for (int i = _holds.Count - 1; i >= 0; i--)
        {
            if (_holds[i].Name == name)
            {
                _holds.RemoveAt(i);
            }
        }
    }

    /// <param name="besides">Holds that don't count.</param>
    public bool Allows(PlayerFreedom freedom, params ReadOnlySpan<string> besides)
    {
        foreach (Hold hold in _holds)
        {
            if ((hold.Taken & freedom) != 0 && !besides.Contains(hold.Name))
            {
                return false;
            }
        }

        return true;
    }
}

/// <summary>What can be taken from the player.</summary>
[Flags]
public enum PlayerFreedom
{
    /// <summary>To walk, jump and strike.</summary>
    Walk = 1,
    Turn = 2,
    All = Walk | Turn,
}
