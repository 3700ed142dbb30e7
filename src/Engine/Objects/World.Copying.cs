using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine;

/// <summary>Copies of templates and of objects that stand in a scene already.</summary>
public sealed partial class World
{
    /// <summary>Copies a template into the scene; it wakes inside this call unless it, or the parent, is switched off.</summary>
    /// <param name="active">Overrules the template's own switch; false fills a pool with copies that sleep.</param>
    public SceneObject Copy(Template template, Transform? parent = null, Vector3? at = null, Quaternion? turn = null, bool? active = null)
    {
        var builder = new ObjectBuilder(this, Host.Assets, parent?.Object.Scene ?? Active);
        SceneObject copy = builder.BuildCopy(template, parent);
        return Finish(copy, at, turn, active ?? builder.IsCopyActive);
    }

    /// <summary>
    /// Copies an object with all below it and the present values of its authored fields. References to anything inside
    /// lead to the copies; routines, subscriptions and private state stay behind.
    /// </summary>
    public SceneObject Copy(SceneObject original, Transform? parent = null, Vector3? at = null, Quaternion? turn = null, bool? active = null)
    {
        var copies = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        SceneObject copy = CopyTree(original, parent, parent?.Object.Scene ?? Active, true, copies);
        foreach ((object from, object to) in copies.ToArray())
        {
            if (from is Component or Transform)
            {
                Host.Assets.Copier.CopyFields(from, to, copies);
            }
        }

        return Finish(copy, at, turn, active ?? original.ActiveSelf);
    }

    /// <summary>Copies the object of a component and gives back the copy's own.</summary>
    public T Copy<T>(T original, Transform? parent = null, Vector3? at = null, Quaternion? turn = null, bool? active = null) where T : Component
    {
        SceneObject copy = Copy(original.Object, parent, at, turn, active);
        return (T)copy.Components[original.Object.ComponentList.IndexOf(original)];
    }

    internal void VisitAll(Action<Component> visit)
    {
        foreach (Scene scene in _scenes.Concat(_building).Append(Persistent))
        {
            var all = new List<Component>();
            scene.Roots.ForEach(root => Collect(root.Object, all));
            all.ForEach(visit);
        }
    }

    private static SceneObject Finish(SceneObject copy, Vector3? at, Quaternion? turn, bool active)
    {
        if (at != null)
        {
            copy.Transform.Position = at.Value;
        }

        if (turn != null)
        {
            copy.Transform.Rotation = turn.Value;
        }

        copy.SetActive(active);
        return copy;
    }

    private SceneObject CopyTree(SceneObject original, Transform? parent, Scene scene, bool isTop, Dictionary<object, object> copies)
    {
        var transform = (Transform)Activator.CreateInstance(original.Transform.GetType())!;
        SceneObject copy = Create(original.Name, parent, scene, !isTop && original.ActiveSelf, transform);
        copy.Tag = original.Tag;
        copy.Layer = original.Layer;
        copies[original] = copy;
        copies[original.Transform] = transform;

        // Before the fields, since a rectangle's place follows from them.
        transform.LocalPosition = original.Transform.LocalPosition;
        transform.LocalRotation = original.Transform.LocalRotation;
        transform.LocalScale = original.Transform.LocalScale;
        foreach (Component component in original.ComponentList)
        {
            copies[component] = copy.Add(component.GetType());
        }

        // By number: the copy may be put below the original itself.
        for (int i = 0, count = original.Transform.ChildCount; i < count; i++)
        {
            SceneObject child = original.Transform.Children[i].Object;
            if (!copies.ContainsKey(child) && child != copy)
            {
                CopyTree(child, transform, scene, false, copies);
            }
        }

        return copy;
    }
}
