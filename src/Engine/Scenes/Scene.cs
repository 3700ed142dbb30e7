namespace Corvane.Engine;

/// <summary>A place, a screen or a stage: the tops of its objects' trees.</summary>
public sealed class Scene
{
    internal Scene(World world, string name, Container services)
    {
        World = world;
        Name = name;
        Services = services;
    }

    public string Name { get; }

    public World World { get; }

    /// <summary>What this scene's components are given; it passes what it lacks to the project's own.</summary>
    public Container Services { get; }

    /// <summary>Whether the file of this scene brought a container of its own.</summary>
    public bool HasOwnServices { get; set; }

    /// <summary>False again for good once it is unloaded, even when a scene of the same name is loaded later.</summary>
    public bool IsLoaded { get; internal set; }

    /// <summary>While it is built nobody finds its objects and none of them wakes.</summary>
    internal bool IsAwake { get; set; }

    internal int Order { get; set; }

    internal List<Transform> Roots { get; } = [];

    public IReadOnlyList<Transform> RootTransforms => Roots;

    public override string ToString() => Name;
}
