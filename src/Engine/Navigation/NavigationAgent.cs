using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>
/// Finds the way for somebody. It either moves its object over the mesh itself, or only plans:
/// then a body walks after <see cref="NextPosition"/> and writes back how far it came.
/// </summary>
public sealed partial class NavigationAgent : Component
{
    private const float GoalReach = 4f;

    /// <summary>A goal this near to the last one is the same goal.</summary>
    private const float SameGoal = 1e-4f;

    private readonly NavigationPath _path = new();
    private readonly NavigationPath _attempt = new();
    private NavigationMesh? _mesh;
    private MeshPlace _place = MeshPlace.None;
    private Vector3 _position;
    private Vector3 _destination;
    private int _next;

    /// <summary>Whether it moves and turns its object; off for those whose bodies walk by themselves.</summary>
    public bool MovesObject { get; set; } = true;

    /// <summary>In metres a second.</summary>
    public float Speed { get; set; } = 3.5f;

    public float Acceleration { get; set; } = 8f;

    /// <summary>In degrees a second.</summary>
    public float TurnSpeed { get; set; } = 360f;

    /// <summary>How far before the path's end it stands still.</summary>
    public float StoppingDistance { get; set; }

    /// <summary>Where two meet, the one with the higher number gives way.</summary>
    public int Priority { get; set; } = 50;

    public bool AvoidsOthers { get; set; } = true;

    public float Radius { get; set; } = 0.3f;

    /// <summary>The kinds of ground it may walk on, one bit each.</summary>
    public int Areas { get; set; } = -1;

    /// <summary>Holds it where it is. It keeps its path and goes on when this is off again.</summary>
    [Content.NotAuthored]
    public bool IsStopped { get; set; }

    public bool IsOnMesh => _place.IsReal;

    public bool HasPath => _path.Status != PathStatus.Invalid;

    public PathStatus PathStatus => _path.Status;

    public NavigationPath Path => _path;

    /// <summary>The point it was sent to.</summary>
    public Vector3 Destination => HasPath ? _destination : _position;

    /// <summary>The next corner of its path.</summary>
    public Vector3 NextCorner => HasPath ? _path.Corners[_next] : _position;

    public Vector3 Velocity { get; private set; }

    /// <summary>How fast somebody else moves it, who finds his way himself: others see him come.</summary>
    [Content.NotAuthored]
    public Vector3 Carried { get; set; }

    /// <summary>How it would go if nobody were in its way and it had no weight.</summary>
    public Vector3 DesiredVelocity { get; private set; }

    /// <summary>The way that is left along the corners, also to the end of a partial path; infinite without one.</summary>
    public float RemainingDistance
    {
        get
        {
            if (!HasPath)
            {
                return float.PositiveInfinity;
            }

            float distance = (_path.Corners[_next] - _position).Length();
            for (int i = _next + 1; i < _path.Corners.Count; i++)
            {
                distance += (_path.Corners[i] - _path.Corners[i - 1]).Length();
            }

            return distance;
        }
    }

    /// <summary>
    /// Where it is on its way. Writing it tells how far the body really came: the planner follows, the object stays,
    /// and where the body was pushed off the way a new one to the same goal is found.
    /// </summary>
    [Content.NotAuthored]
    public Vector3 NextPosition
    {
        get => _position;
        set
        {
            Put(value);
            if (HasPath && IsOnMesh && !IsWayFree())
            {
                Plan(_destination);
            }
        }
    }

    protected internal override void OnEnable()
    {
        Put(Transform.Position);
        Host.Navigation.Add(this);
    }

    protected internal override void OnDisable()
    {
        Host.Navigation.Remove(this);
        _path.Clear();
        _place = MeshPlace.None;
        Velocity = DesiredVelocity = Vector3.Zero;
    }

    /// <summary>Finds the way to a goal inside this call. False when there is no ground near it, or none below the agent; it then goes on as before.</summary>
    public bool SetDestination(Vector3 goal)
    {
        if (!IsOn || !Maths.IsFinite(goal) || !(IsOnMesh || FindMesh()))
        {
            return false;
        }

        if (HasPath && (goal - _destination).LengthSquared() <= SameGoal * SameGoal)
        {
            return true;
        }

        return Plan(goal);
    }

    /// <summary>Follows a path that was found elsewhere.</summary>
    public bool SetPath(NavigationPath path)
    {
        if (!IsOn || path.Status == PathStatus.Invalid || !(IsOnMesh || FindMesh()))
        {
            return false;
        }

        path.CopyTo(_path);
        _destination = path.Corners[^1];
        _next = Math.Min(1, path.Corners.Count - 1);
        return true;
    }

    /// <summary>Forgets where it was going.</summary>
    public void ResetPath() => _path.Clear();

    /// <summary>Puts the agent and its object elsewhere; it still wants to go where it wanted to go. False when there is no ground.</summary>
    public bool Warp(Vector3 position)
    {
        if (!IsOn || !Host.Navigation.FindBeneath(position, Areas, out NavigationMesh? mesh, out MeshPlace place, 2f))
        {
            return false;
        }

        _mesh = mesh;
        _place = place;
        _position = place.Position;
        Velocity = Vector3.Zero;
        Transform.Position = place.Position;
        if (HasPath)
        {
            Plan(_destination);
        }

        return true;
    }

    private void Put(Vector3 position)
    {
        if (Maths.IsFinite(position))
        {
            _position = position;
            FindMesh();
        }
    }

    private bool FindMesh()
    {
        if (!Host.Navigation.FindBeneath(_position, Areas, out _mesh, out _place, 2f))
        {
            return false;
        }

        _position = _place.Position;
        return true;
    }

    private bool IsWayFree()
    {
        Vector3 corner = _path.Corners[_next];
        _mesh!.Walk(_place, corner, out Vector3 rim);
        return rim == Vector3.Zero || Maths.Level(corner - _position).Length() < 0.05f;
    }

    private bool Plan(Vector3 goal)
    {
        NavigationWorld navigation = Host.Navigation;
        int island = _mesh!.IslandOf(_place);
        bool isBeneath = navigation.FindBeneath(goal, Areas, out NavigationMesh? mesh, out MeshPlace end);
        bool isFar = false;
        if (!isBeneath || mesh != _mesh || _mesh.IslandOf(end) != island)
        {
            MeshPlace own = _mesh.Nearest(goal, GoalReach, island);
            if (own.IsReal)
            {
                isFar = true;
                mesh = _mesh;
                end = own;
            }
            else if (!isBeneath && !navigation.Find(goal, GoalReach, Areas, out mesh, out end))
            {
                return false;
            }
        }

        NavigationWorld.FindPath(_mesh, _place, mesh!, end, _attempt);
        if (_attempt.Status == PathStatus.Invalid)
        {
            return false;
        }

        _attempt.CopyTo(_path);
        _path.Status = isFar ? PathStatus.Partial : _path.Status;
        _destination = goal;
        _next = Math.Min(1, _path.Corners.Count - 1);
        return true;
    }
}
