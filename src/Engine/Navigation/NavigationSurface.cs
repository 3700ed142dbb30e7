namespace Corvane.Engine.Navigation;

/// <summary>Makes the ground of its scene walkable for everybody who finds their way themselves.</summary>
public sealed class NavigationSurface : Component
{
    private NavigationMesh? _mesh;

    /// <summary>The mesh in use; nothing while it is off.</summary>
    public NavigationMesh? Mesh => _mesh;

    /// <summary>The scene's mesh, where whoever made the scene has read it beforehand; else it is read when this wakes.</summary>
    public NavigationMesh? Ready { get; set; }

    /// <summary>Where the build puts the meshes of the scenes, below the built content.</summary>
    public static string FileOf(string scene) => Path.Combine("navigation", scene + ".navigation");

    /// <summary>Reads the mesh of a scene, on any thread. Without one, or with a damaged one, there is nothing.</summary>
    public static NavigationMesh? Read(Host host, string scene)
    {
        string file = Path.Combine(host.Options.ContentFolder, FileOf(scene));
        if (!File.Exists(file))
        {
            return null;
        }

        try
        {
            using FileStream stream = File.OpenRead(file);
            return NavigationMesh.Read(stream);
        }
        catch (Exception failure) when (failure is InvalidDataException or IOException)
        {
            host.Log.Error($"[Navigation] The mesh of scene '{scene}' can't be read and is baked anew: {failure.Message}");
            return null;
        }
    }

    protected internal override void OnEnable() => Use(Ready ?? Read(Host, Object.Scene.Name));

    /// <summary>By now everything solid stands, so the mesh can be compared with it.</summary>
    protected internal override void OnStart()
    {
        NavigationWorld navigation = Host.Navigation;
        if (_mesh != null && _mesh.GroundHash == navigation.FingerprintOf(Object.Scene))
        {
            return;
        }

        if (_mesh != null)
        {
            Log.Error($"[Navigation] The mesh of '{Name}' in scene '{Object.Scene.Name}' was made for other ground and is baked anew.");
        }

        var marks = new List<IMarkedPlace>();
        World.FindAll(marks, true);
        Use(navigation.Bake(Object.Scene, [.. marks.Select(mark => ((Component)mark).Transform.Position)]));
    }

    protected internal override void OnDisable() => Use(null);

    private void Use(NavigationMesh? mesh)
    {
        if (_mesh != null)
        {
            Host.Navigation.Remove(_mesh);
        }

        _mesh = mesh;
        if (mesh != null)
        {
            Host.Navigation.Add(mesh);
        }
    }
}
