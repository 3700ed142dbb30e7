namespace Corvane.Engine;

/// <summary>Searches: scenes in load order with the persistent one first, then depth first; active objects only, unless asked.</summary>
public sealed partial class World
{
    private readonly Dictionary<Type, ComponentIndex> _indexes = [];

    public T? Find<T>(bool includeInactive = false) where T : class => (T?)(object?)Find(typeof(T), includeInactive);

    public Component? Find(Type type, bool includeInactive = false)
    {
        Component? first = null;
        foreach (Component component in IndexOf(type).Members)
        {
            if (IsVisible(component, includeInactive) && (first == null || CompareInTree(component, first) < 0))
            {
                first = component;
            }
        }

        return first;
    }

    public void FindAll<T>(List<T> into, bool includeInactive = false) where T : class
    {
        int start = into.Count;
        foreach (Component component in IndexOf(typeof(T)).Members)
        {
            if (IsVisible(component, includeInactive))
            {
                into.Add((T)(object)component);
            }
        }

        into.Sort(start, into.Count - start, TreeOrder<T>.Instance);
    }

    public SceneObject? FindByTag(string tag) => Search(static (thing, tag) => thing.Tag == tag, tag, false);

    public SceneObject? FindByName(string name, bool includeInactive = false) => Search(static (thing, name) => thing.Name == name, name, includeInactive);

    private static bool IsVisible(Component component, bool includeInactive) =>
        component.Object.Scene.IsAwake && (includeInactive || component.Object.IsActive);

    /// <summary>Cameras look for theirs every frame, so this leaves no garbage.</summary>
    private SceneObject? Search(Func<SceneObject, string, bool> fits, string wanted, bool includeInactive)
    {
        SceneObject? found = Search(Persistent, fits, wanted, includeInactive);
        for (int i = 0; found == null && i < _scenes.Count; i++)
        {
            found = _scenes[i].IsAwake ? Search(_scenes[i], fits, wanted, includeInactive) : null;
        }

        return found;
    }

    private static SceneObject? Search(Scene scene, Func<SceneObject, string, bool> fits, string wanted, bool includeInactive)
    {
        SceneObject? found = null;
        for (int i = 0; found == null && i < scene.Roots.Count; i++)
        {
            found = Search(scene.Roots[i].Object, fits, wanted, includeInactive);
        }

        return found;
    }

    private static SceneObject? Search(SceneObject at, Func<SceneObject, string, bool> fits, string wanted, bool includeInactive)
    {
        if (!includeInactive && !at.IsActive)
        {
            return null;
        }

        SceneObject? found = fits(at, wanted) ? at : null;
        for (int i = 0; found == null && i < at.Transform.ChildCount; i++)
        {
            found = Search(at.Transform.Children[i].Object, fits, wanted, includeInactive);
        }

        return found;
    }

    private ComponentIndex IndexOf(Type type)
    {
        if (!_indexes.TryGetValue(type, out ComponentIndex? index))
        {
            index = new ComponentIndex(type);
            _indexes.Add(type, index);
            foreach (ComponentClass info in _classes.Values)
            {
                if (type.IsAssignableFrom(info.Type))
                {
                    info.Indexes.Add(index);
                }
            }

            CollectAll(Persistent, index);
            foreach (Scene scene in _scenes.Concat(_building))
            {
                CollectAll(scene, index);
            }
        }

        return index;
    }

    private static void CollectAll(Scene scene, ComponentIndex index)
    {
        var all = new List<Component>();
        foreach (Transform root in scene.Roots)
        {
            Collect(root.Object, all);
        }

        index.Members.AddRange(all.Where(component => index.Type.IsInstanceOfType(component)));
    }

    internal static int CompareInTree(Component a, Component b)
    {
        if (a.Object == b.Object)
        {
            List<Component> together = a.Object.ComponentList;
            return together.IndexOf(a).CompareTo(together.IndexOf(b));
        }

        return a.Object.Scene != b.Object.Scene
            ? a.Object.Scene.Order.CompareTo(b.Object.Scene.Order)
            : CompareInTree(a.Transform, b.Transform);
    }

    private static int CompareInTree(Transform a, Transform b)
    {
        int depthA = Depth(a);
        int depthB = Depth(b);
        Transform at = a;
        Transform bt = b;
        for (int i = depthA; i > depthB; i--)
        {
            at = at.Parent!;
        }

        for (int i = depthB; i > depthA; i--)
        {
            bt = bt.Parent!;
        }

        if (at == bt)
        {
            return depthA.CompareTo(depthB);
        }

        while (at.Parent != bt.Parent)
        {
            at = at.Parent!;
            bt = bt.Parent!;
        }

        return at.SiblingIndex.CompareTo(bt.SiblingIndex);
    }

    private static int Depth(Transform transform)
    {
        int depth = 0;
        for (Transform? at = transform.Parent; at != null; at = at.Parent)
        {
            depth++;
        }

        return depth;
    }

    private sealed class TreeOrder<T> : IComparer<T> where T : class
    {
        public static readonly TreeOrder<T> Instance = new();

        public int Compare(T? a, T? b) => ReferenceEquals(a, b) ? 0 : CompareInTree((Component)(object)a!, (Component)(object)b!);
    }
}
