namespace Corvane.Engine.Interface;

/// <summary>Whoever wants to be told. They can come, go and be cleared at any time, also while they are told.</summary>
public sealed class Listeners(Component owner)
{
    private Action[] _actions = [];

    public int Count => _actions.Length;

    public void Add(Action action) => _actions = [.. _actions, action];

    public void Remove(Action action)
    {
        int at = Array.LastIndexOf(_actions, action);
        if (at >= 0)
        {
            _actions = [.. _actions[..at], .. _actions[(at + 1)..]];
        }
    }

    public void Clear() => _actions = [];

    internal void Tell()
    {
        foreach (Action action in _actions)
        {
            try
            {
                action();
            }
            catch (Exception failure)
            {
                owner.Log.Error($"[{owner.GetType().Name}] A listener of '{owner.Name}' failed: {failure}");
            }
        }
    }
}
