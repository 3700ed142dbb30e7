namespace Corvane.Engine.Animation;

/// <summary>What code wants to be called for while a state plays. The clip's own marks are no part of it.</summary>
public sealed class ClipEvents
{
    private readonly List<Entry> _entries = [];
    private long _added;

    internal readonly record struct Entry(double At, long Number, Action Call);

    /// <summary>Called when the clip has ended; at each pass of a looping one. It stays until it is replaced or cleared.</summary>
    public Action? End { get; set; }

    public int Count => _entries.Count;

    /// <param name="at">The share of the clip's length. Above 1 it comes when the time gets there.</param>
    public void Add(float at, Action call) => _entries.Add(new Entry(at, ++_added, call));

    public void Clear()
    {
        _entries.Clear();
        End = null;
    }

    internal void DropEntries() => _entries.Clear();

    internal Entry this[int at] => _entries[at];
}
