/*
 * Answers searches by type from indexes that are built at the first request for a type and then
 * kept up as components come and go, and searches by tag from lists that Retag keeps. A search by
 * name walks the trees instead. Index members and tagged lists need not be in tree order, so
 * candidates are ranked by CompareInTree: first by the scene's order, then by place in the tree,
 * then by place in the object's component list.
 */
using System.Runtime.InteropServices;

namespace Corvane.Engine;

/// <summary>Searches: scenes in load order with the persistent one first, then depth first; active objects only, unless asked.</summary>
public sealed partial class World
{
    /// <summary>
    /// Keyed by the type asked for, which may be a base class or an interface. AddComponent and
    /// Forget reach the same indexes through ComponentClass.Indexes.
    /// </summary>
    private readonly Dictionary<Type, ComponentIndex> _indexes = [];
    private readonly Dictionary<string, List<SceneObject>> _tagged = [];

    public T? Find<T>(bool includeInactive = false) where T : class => (T?)(object?)Find(typeof(T), includeInactive);

    public Component? Find(Type type, bool includeInactive = false)
    {
        Component? first = null;
        // One pass that keeps the earliest in tree order, so a single answer needs no sorting.
        foreach (Component component in IndexOf(type).Members)
        {
            if (IsVisible(component, includeInactive) && (first == null || CompareInTree(component, first) < 0))
            {
                first = component;
            }
        }

        return first;
    }

    /// <summary>
    /// Appends to the list; what the caller already had in it stays in front, untouched and
    /// unsorted.
    /// </summary>
    public void FindAll<T>(List<T> into, bool includeInactive = false) where T : class
    {
        int start = into.Count;
        ComponentIndex index = IndexOf(typeof(T));
        foreach (Component component in index.Members)
        {
            if (IsVisible(component, includeInactive))
            {
                into.Add((T)(object)component);
            }
        }

        // Covers the new entries only: with 3 there before and 5 found, entries 3 to 7. The span
        // holds only while the list does not grow, so nothing may be added from here on.
        Span<T> found = CollectionsMarshal.AsSpan(into)[start..];
        if (!IsInOrder(found))
        {
            found.Sort(TreeOrder<T>.Compare);
            index.PutFirst(found);
        }
    }

    private static bool IsInOrder<T>(ReadOnlySpan<T> found) where T : class
    {
        for (int i = 1; i < found.Length; i++)
        {
            if (TreeOrder<T>.Compare(found[i - 1], found[i]) > 0)
            {
                return false;
            }
        }

        return true;
    }

    public SceneObject? FindByTag(string tag)
    {
        SceneObject? first = null;
        if (_tagged.TryGetValue(tag, out List<SceneObject>? tagged))
        {
            foreach (SceneObject thing in tagged)
            {
                if (thing.IsActive && (first == null || CompareInTree(thing, first) < 0))
                {
                    first = thing;
                }
            }
        }

        return first;
    }

    /// <summary>Cameras look for theirs every frame, so this leaves no garbage.</summary>
    public SceneObject? FindByName(string name, bool includeInactive = false)
    {
        SceneObject? found = FindByName(Persistent, name, includeInactive);
        for (int i = 0; found == null && i < _scenes.Count; i++)
        {
            found = _scenes[i].IsAwake ? FindByName(_scenes[i], name, includeInactive) : null;
        }

        return found;
    }

    /// <summary>
    /// An empty new tag only takes the object out, which is how MarkDestroyed removes it from tag
    /// searches.
    /// </summary>
    internal void Retag(SceneObject thing, string from, string to)
    {
        if (_tagged.TryGetValue(from, out List<SceneObject>? former))
        {
            former.Remove(thing);
        }

        if (to.Length > 0)
        {
            if (!_tagged.TryGetValue(to, out List<SceneObject>? tagged))
            {
                _tagged.Add(to, tagged = []);
            }

            tagged.Add(thing);
        }
    }

    /// <summary>
    /// Asking for inactive components does not open a scene that is still asleep.
    /// </summary>
    private static bool IsVisible(Component component, bool includeInactive) =>
        component.Object.Scene.IsAwake && (includeInactive || component.Object.IsActive);

    private static SceneObject? FindByName(Scene scene, string name, bool includeInactive)
    {
        SceneObject? found = null;
        for (int i = 0; found == null && i < scene.Roots.Count; i++)
        {
            found = FindByName(scene.Roots[i].Object, name, includeInactive);
        }

        return found;
    }

    private static SceneObject? FindByName(SceneObject at, string name, bool includeInactive)
    {
        // Inactivity passes down the tree, so the whole branch can be skipped.
        if (!includeInactive && !at.IsActive)
        {
            return null;
        }

        SceneObject? found = at.Name == name ? at : null;
        for (int i = 0; found == null && i < at.Transform.ChildCount; i++)
        {
            found = FindByName(at.Transform.Children[i].Object, name, includeInactive);
        }

        return found;
    }

    private ComponentIndex IndexOf(Type type)
    {
        if (!_indexes.TryGetValue(type, out ComponentIndex? index))
        {
            index = new ComponentIndex(type);
            _indexes.Add(type, index);
            // Links the new index to classes known already; ClassOf does the reverse for classes
            // met later. Without both halves, components added afterwards would be missing from
            // the index.
            foreach (ComponentClass info in _classes.Values)
            {
                if (type.IsAssignableFrom(info.Type))
                {
                    info.Indexes.Add(index);
                }
            }

            // Components attached before the index existed are gathered once here, including those
            // of scenes still being built.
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

        return CompareInTree(a.Object, b.Object);
    }

    private static int CompareInTree(SceneObject a, SceneObject b) =>
        a.Scene != b.Scene ? a.Scene.Order.CompareTo(b.Scene.Order) : CompareInTree(a.Transform, b.Transform);

    private static int CompareInTree(Transform a, Transform b)
    {
        // Also settles two roots, whose parents are both null; the caller has made sure that they
        // share a scene.
        if (a.Parent == b.Parent)
        {
            return a.SiblingOrder.CompareTo(b.SiblingOrder);
        }

        int depthA = Depth(a);
        int depthB = Depth(b);
        Transform at = a;
        Transform bt = b;
        // Lifts the deeper one to the level of the other. With depths 3 and 1, a climbs two steps
        // and b stays.
        for (int i = depthA; i > depthB; i--)
        {
            at = at.Parent!;
        }

        for (int i = depthB; i > depthA; i--)
        {
            bt = bt.Parent!;
        }

        // One is an ancestor of the other, and the ancestor comes first: depths 3 and 1 compare to
        // 1, so b precedes a.
        if (at == bt)
        {
            return depthA.CompareTo(depthB);
        }

        // Both climb in step until they are siblings. Being equally deep they reach the roots
        // together, so neither parent is null before the other.
        while (at.Parent != bt.Parent)
        {
            at = at.Parent!;
            bt = bt.Parent!;
        }

        return at.SiblingOrder.CompareTo(bt.SiblingOrder);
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

    /// <summary>
    /// T may be an interface, which is why the casts go through object.
    /// </summary>
    private static class TreeOrder<T> where T : class
    {
        /// <summary>Made once for each class, since some search every frame.</summary>
        public static readonly Comparison<T> Compare = static (a, b) => ReferenceEquals(a, b) ? 0 : CompareInTree((Component)(object)a, (Component)(object)b);
    }
}
