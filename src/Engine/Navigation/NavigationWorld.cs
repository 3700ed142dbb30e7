using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>Where people can walk, in all loaded places.</summary>
public sealed partial class NavigationWorld
{
    /// <summary>The one kind of ground there is so far; masks without it find nothing.</summary>
    public const int Ground = 1;

    private const float Sideways = 1f, Down = 2f, Up = 0.5f;

    private readonly Host _host;
    private readonly List<NavigationMesh> _meshes = [];

    internal NavigationWorld(Host host)
    {
        _host = host;
        host.On(FrameStep.Navigation, Step);
    }

    public IReadOnlyList<NavigationMesh> Meshes => _meshes;

    public void Add(NavigationMesh mesh) => _meshes.Add(mesh);

    public void Remove(NavigationMesh mesh) => _meshes.Remove(mesh);

    /// <summary>The walkable point nearest to another, not farther than a radius.</summary>
    public bool Nearest(Vector3 to, float radius, out Vector3 point, int areas = -1)
    {
        bool isFound = Find(to, radius, areas, out _, out MeshPlace place);
        point = isFound ? place.Position : to;
        return isFound;
    }

    /// <summary>The nearest rim of the ground that somebody stands on.</summary>
    /// <param name="normal">Points from the rim onto the walkable ground.</param>
    public bool NearestEdge(Vector3 from, float radius, out float distance, out Vector3 point, out Vector3 normal, int areas = -1)
    {
        distance = radius;
        point = from;
        normal = Vector3.Zero;
        if (!FindBeneath(from, areas, out NavigationMesh? mesh, out MeshPlace place) || !mesh!.NearestEdge(place, radius, out point, out normal))
        {
            return false;
        }

        distance = Maths.Level(point - from).Length();
        return true;
    }

    /// <summary>Whether one can walk straight from one point to another; if not, where the ground ends.</summary>
    public bool IsStraight(Vector3 from, Vector3 to, out Vector3 end, int areas = -1)
    {
        end = from;
        if (!FindBeneath(from, areas, out NavigationMesh? mesh, out MeshPlace place))
        {
            return false;
        }

        MeshPlace last = mesh!.Walk(place, to, out Vector3 rim);
        end = last.Position;
        return rim == Vector3.Zero && MathF.Abs(last.Position.Y - to.Y) <= Down;
    }

    /// <summary>Whether a way leads from one place to the other.</summary>
    public bool CanReach(Vector3 from, Vector3 to, int areas = -1) =>
        FindBeneath(from, areas, out NavigationMesh? mesh, out MeshPlace start)
        && FindBeneath(to, areas, out NavigationMesh? other, out MeshPlace end)
        && mesh == other && mesh!.IslandOf(start) == mesh.IslandOf(end);

    /// <summary>Finds the way between the floors beneath two points. Without a floor at either end the path is invalid and has no corners.</summary>
    public bool FindPath(Vector3 from, Vector3 to, NavigationPath path, int areas = -1)
    {
        path.Clear();
        if (FindBeneath(from, areas, out NavigationMesh? mesh, out MeshPlace start) && FindBeneath(to, areas, out NavigationMesh? other, out MeshPlace end))
        {
            FindPath(mesh!, start, other!, end, path);
        }

        return path.Status != PathStatus.Invalid;
    }

    internal static void FindPath(NavigationMesh mesh, MeshPlace start, NavigationMesh other, MeshPlace end, NavigationPath path)
    {
        if (mesh == other)
        {
            mesh.FindPath(start, end, path);
        }
        else
        {
            mesh.FindPathTowards(start, end.Position, path);
        }
    }

    internal bool Find(Vector3 to, float radius, int areas, out NavigationMesh? mesh, out MeshPlace place)
    {
        mesh = null;
        place = MeshPlace.None;
        if ((areas & Ground) == 0 || !Maths.IsFinite(to))
        {
            return false;
        }

        foreach (NavigationMesh candidate in _meshes)
        {
            if (!candidate.Bounds.Grown(radius + 1f).Contains(to))
            {
                continue;
            }

            MeshPlace found = candidate.Nearest(to, radius);
            if (found.IsReal)
            {
                mesh = candidate;
                place = found;
                radius = (found.Position - to).Length();
            }
        }

        return place.IsReal;
    }

    internal bool FindBeneath(Vector3 point, int areas, out NavigationMesh? mesh, out MeshPlace place, float up = Up)
    {
        mesh = null;
        place = MeshPlace.None;
        for (int i = 0; i < _meshes.Count && (areas & Ground) != 0 && Maths.IsFinite(point) && !place.IsReal; i++)
        {
            if (_meshes[i].Bounds.Grown(Down + 1f).Contains(point))
            {
                mesh = _meshes[i];
                place = mesh.Beneath(point, Sideways, Down, up);
            }
        }

        return place.IsReal;
    }
}
