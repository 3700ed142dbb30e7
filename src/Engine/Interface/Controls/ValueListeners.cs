/*
 * Keeps callbacks in an array that Add, Remove and Clear replace rather than alter, so a Tell
 * under way finishes with the listeners it began with.
 */
namespace Corvane.Engine.Interface;

/// <summary>Whoever wants to be told a new value.</summary>
public sealed class ValueListeners<T>(Component owner)
{
    private Action<T>[] _actions = [];

    public int Count => _actions.Length;

    public void Add(Action<T> action) => _actions = [.. _actions, action];

    public void Remove(Action<T> action)
    {
        // Of an action added twice only the later entry goes; an unknown action gives -1 and
        // changes nothing.
        int at = Array.LastIndexOf(_actions, action);
        if (at >= 0)
        {
            _actions = [.. _actions[..at], .. _actions[(at + 1)..]];
        }
    }

    public void Clear() => _actions = [];

    internal void Tell(T value)
    {
        foreach (Action<T> action in _actions)
        {
            try
            {
                action(value);
            }
            catch (Exception failure)
            {
                owner.Log.Error($"[{owner.GetType().Name}] A listener of '{owner.Name}' failed: {failure}");
            }
        }
    }
}
