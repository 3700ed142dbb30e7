namespace Corvane.Engine;

/// <summary>An object of a scene: a name, a transform and components.</summary>
public sealed class SceneObject : IMortal
{
    private readonly List<Component> _components = [];

    internal SceneObject(World world, Scene scene, string name, Transform transform)
    {
        World = world;
        Scene = scene;
        Name = name;
        Transform = transform;
        transform.Object = this;
        Id = world.Host.NextId();
    }

    public int Id { get; }

    public string Name { get; set; }

    public string Tag
    {
        get;
        set
        {
            if (field != value)
            {
                World.Retag(this, field, value);
                field = value;
            }
        }
    } = "";

    /// <summary>One of 32 layers; physics, cameras and lights select by it.</summary>
    public int Layer { get; set; }

    public World World { get; }

    public Scene Scene { get; internal set; }

    public Transform Transform { get; }

    public bool IsDestroyed { get; internal set; }

    /// <summary>True from the start of the call that destroys the object.</summary>
    internal bool IsEnding { get; set; }

    /// <summary>Its own switch. The object counts as active only when its parents are active too.</summary>
    public bool ActiveSelf { get; private set; } = true;

    public bool IsActive { get; internal set; }

    public SceneObject Root => Transform.Root.Object;

    public IReadOnlyList<Component> Components => _components;

    internal List<Component> ComponentList => _components;

    internal int RoutineCount { get; set; }

    public void SetActive(bool active)
    {
        if (ActiveSelf == active || IsDestroyed)
        {
            return;
        }

        ActiveSelf = active;
        Transform.OnSwitched();
        World.SwitchObject(this);
    }

    /// <summary>Sets the switch of an object that is still being built, without calling its components.</summary>
    internal void AuthorActive(bool active) => ActiveSelf = active;

    /// <summary>Gives the layer to this object and all below it.</summary>
    public void SetLayerOfTree(int layer)
    {
        Layer = layer;
        foreach (Transform child in Transform.ChildList)
        {
            child.Object.SetLayerOfTree(layer);
        }
    }

    /// <summary>
    /// Adds a component, which wakes inside this call when the object is active. A service that has no place yet gets it
    /// here, so that everybody who was given it before has the one that the scene fills.
    /// </summary>
    public T Add<T>() where T : Component, new() => (T)World.AddComponent(this, World.Host.Services.Unplaced(typeof(T)) ?? new T());

    public Component Add(Type type) => World.AddComponent(this, World.Host.Services.Unplaced(type) ?? (Component)Activator.CreateInstance(type)!);

    public T? Get<T>() where T : class
    {
        foreach (Component component in _components)
        {
            if (component is T found)
            {
                return found;
            }
        }

        return null;
    }

    public void GetAll<T>(List<T> into) where T : class
    {
        foreach (Component component in _components)
        {
            if (component is T found)
            {
                into.Add(found);
            }
        }
    }

    /// <summary>The first such component on this object or below it, depth first.</summary>
    public T? GetBelow<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !IsActive)
        {
            return null;
        }

        T? found = Get<T>();
        for (int i = 0; found == null && i < Transform.ChildCount; i++)
        {
            found = Transform.Children[i].Object.GetBelow<T>(includeInactive);
        }

        return found;
    }

    public void GetAllBelow<T>(List<T> into, bool includeInactive = false) where T : class
    {
        if (!includeInactive && !IsActive)
        {
            return;
        }

        GetAll(into);
        foreach (Transform child in Transform.ChildList)
        {
            child.Object.GetAllBelow(into, includeInactive);
        }
    }

    /// <summary>The first such component on this object or above it.</summary>
    public T? GetAbove<T>(bool includeInactive = false) where T : class
    {
        for (Transform? at = Transform; at != null; at = at.Parent)
        {
            if ((includeInactive || at.Object.IsActive) && at.Object.Get<T>() is { } found)
            {
                return found;
            }
        }

        return null;
    }

    /// <summary>Destroys it and all below it, inside this call.</summary>
    public void Destroy() => World.Destroy(this);

    /// <summary>Destroys it after some seconds of game time.</summary>
    public void DestroyAfter(float seconds) => World.DestroyAfter(this, seconds);

    public override string ToString() => $"'{Name}' ({Scene.Name})";
}
