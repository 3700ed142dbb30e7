namespace Corvane.Engine;

/// <summary>All components of one class or interface, so that searches cost no walk through the scenes.</summary>
internal sealed class ComponentIndex(Type type)
{
    public Type Type { get; } = type;

    /// <summary>In no order; searches put their answers into the order of the tree.</summary>
    public List<Component> Members { get; } = [];

    private readonly HashSet<object> _first = [];

    /// <summary>Remembers the order of an answer, so that the next search finds it sorted.</summary>
    public void PutFirst<T>(ReadOnlySpan<T> sorted) where T : class
    {
        foreach (T component in sorted)
        {
            _first.Add(component);
        }

        int end = Members.Count;
        for (int i = Members.Count - 1; i >= 0; i--)
        {
            if (!_first.Contains(Members[i]))
            {
                Members[--end] = Members[i];
            }
        }

        for (int i = 0; i < sorted.Length; i++)
        {
            Members[i] = (Component)(object)sorted[i];
        }

        _first.Clear();
    }

    public void Remove(Component component)
    {
        int at = Members.LastIndexOf(component);
        if (at >= 0)
        {
            Members[at] = Members[^1];
            Members.RemoveAt(Members.Count - 1);
        }
    }
}
