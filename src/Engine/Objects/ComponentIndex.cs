namespace Corvane.Engine;

/// <summary>All components of one class or interface, so that searches cost no walk through the scenes.</summary>
internal sealed class ComponentIndex(Type type)
{
    public Type Type { get; } = type;

    /// <summary>In no order; searches put their answers into the order of the tree.</summary>
    public List<Component> Members { get; } = [];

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
