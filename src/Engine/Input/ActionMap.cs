namespace Corvane.Engine.Input;

/// <summary>Actions that are on and off together.</summary>
public sealed class ActionMap
{
    private readonly List<Hold> _holds = [];

    private readonly record struct Hold(object Owner, IReadOnlyList<string> Live);

    internal ActionMap(string name) => Name = name;

    public string Name { get; }

    public List<InputAction> Actions { get; } = [];

    /// <summary>The action of a name; one that is not there is a fault of the caller.</summary>
    public InputAction this[string name] => Find(name) ?? throw new KeyNotFoundException($"The controls '{Name}' have no action '{name}'.");

    public InputAction? Find(string name)
    {
        foreach (InputAction action in Actions)
        {
            if (action.Name == name)
            {
                return action;
            }
        }

        return null;
    }

    /// <summary>Whether it is the one in use; only the player's and a minigame's take turns.</summary>
    public bool IsInUse { get; internal set; } = true;

    /// <summary>Silences it until the same owner releases it or is gone, but for the named actions. Twice is once.</summary>
    public void Silence(object owner, IReadOnlyList<string>? live = null)
    {
        _holds.RemoveAll(hold => ReferenceEquals(hold.Owner, owner) || hold.Owner.Equals(owner));
        _holds.Add(new Hold(owner, live ?? []));
    }

    public void Release(object owner) => _holds.RemoveAll(hold => ReferenceEquals(hold.Owner, owner) || hold.Owner.Equals(owner));

    public bool IsSilencedBy(object owner)
    {
        foreach (Hold hold in _holds)
        {
            if (ReferenceEquals(hold.Owner, owner) || hold.Owner.Equals(owner))
            {
                return true;
            }
        }

        return false;
    }

    public bool IsOn(InputAction action)
    {
        if (!IsInUse)
        {
            return false;
        }

        foreach (Hold hold in _holds)
        {
            if (!hold.Live.Contains(action.Name))
            {
                return false;
            }
        }

        return true;
    }

    internal void ForgetTheGone()
    {
        for (int i = _holds.Count - 1; i >= 0; i--)
        {
            if (!_holds[i].Owner.IsAlive())
            {
                _holds.RemoveAt(i);
            }
        }
    }
}
