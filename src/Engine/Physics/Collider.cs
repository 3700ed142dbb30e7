using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Physics;

/// <summary>
/// Something solid, or a volume that notices who is in it. It stands wherever its object stands at that moment.
/// </summary>
public abstract class Collider : Component, IChecked
{
    internal static readonly IComparer<Collider> ById = Comparer<Collider>.Create((a, b) => a.Id.CompareTo(b.Id));

    private bool _isVolume;

    /// <summary>Colliders that pass through this one, and this one through them.</summary>
    private HashSet<Collider>? _ignored;
    private string? _fault;

    private protected const string NoSize = "has no size";

    /// <summary>Whether it only notices visitors and stops nobody.</summary>
    public bool IsVolume
    {
        get => _isVolume;
        set
        {
            _isVolume = value;
            if (!value && IsOn)
            {
                Host.Physics.ForgetVisitors(this);
            }

            MarkReshaped();
        }
    }

    /// <summary>For a volume: the layers whose characters and bodies it notices, one bit each.</summary>
    [LayerMask]
    public int VisitorMask { get; set; }

    /// <summary>The loose body that this is a part of.</summary>
    public Body? Body => Object.GetAbove<Body>(true);

    public GroundKind Ground { get; set; } = GroundKind.Paving;

    /// <summary>Tells whether the ground is still the same for which a navigation mesh was made.</summary>
    internal virtual ulong Fingerprint => Physics.Fingerprint.Of(Solid);

    /// <summary>Its pieces, also in a scene that never woke.</summary>
    internal IEnumerable<Solid> PlaceSolids() => Leaf >= 0 || Place(out _) == null ? Solids : [];

    /// <summary>Where it is in the world now; empty while it is off.</summary>
    public Box Bounds
    {
        get
        {
            Host.Physics.Settle();
            return Leaf < 0 ? Box.Empty : PlacedBounds;
        }
    }

    internal Solid Solid { get; private protected set; }

    internal CollisionMesh? PlacedMesh { get; private protected set; }

    /// <summary>All its convex pieces as they stand in the world.</summary>
    internal IEnumerable<Solid> Solids
    {
        get
        {
            if (PlacedMesh is { } mesh)
            {
                for (int i = 0; i < mesh.Count; i++)
                {
                    yield return mesh[i];
                }
            }
            else if (Solid.Hull is { } hull)
            {
                foreach ((int a, int b, int c) in hull.Faces)
                {
                    yield return Solid.Triangle(hull.Points[a], hull.Points[b], hull.Points[c], Ground).Turned(Solid.Turn).SeenFrom(-Solid.A);
                }
            }
            else
            {
                yield return Solid;
            }
        }
    }

    internal Box PlacedBounds { get; private set; }

    internal int Leaf { get; set; } = -1;

    /// <summary>Its place among the volumes, if it is one.</summary>
    internal int VolumeLeaf { get; set; } = -1;

    internal bool IsMoved { get; set; }

    /// <summary>The nearest point of it; a point inside is its own answer.</summary>
    public Vector3 NearestPoint(Vector3 to)
    {
        Host.Physics.Settle();
        return Host.Physics.NearestPoint(this, to);
    }

    /// <summary>Works out where it stands, or why it can stand nowhere.</summary>
    private protected abstract string? Place(out Box bounds);

    /// <summary>Brings it to its object's place. A faulty one is left out and told once, until its fault changes.</summary>
    internal bool Settle()
    {
        string? fault = Maths.IsFinite(Transform.Position) ? Place(out Box bounds) : Nowhere(out bounds);
        if (fault == null && !(Maths.IsFinite(bounds.Min) && Maths.IsFinite(bounds.Max)))
        {
            fault = Nowhere(out bounds);
        }

        if (fault != null && fault != _fault)
        {
            Log.Error($"[Physics] {GetType().Name} of '{Name}' {fault}; it is left out.");
        }

        _fault = fault;
        PlacedBounds = bounds;
        return fault == null;
    }

    private static string Nowhere(out Box bounds)
    {
        bounds = Box.Empty;
        return "stands at no place";
    }

    internal bool Ignores(Collider other) => _ignored != null && _ignored.Contains(other);

    internal bool SetIgnored(Collider other, bool ignored) =>
        ignored ? (_ignored ??= []).Add(other) : _ignored != null && _ignored.Remove(other);

    /// <summary>Ends with this collider what others had agreed with it.</summary>
    internal void EndIgnoring()
    {
        foreach (Collider other in _ignored ?? [])
        {
            other.SetIgnored(this, false);
        }

        _ignored = null;
    }

    internal GroundKind GroundOf(in Solid solid) => PlacedMesh == null ? Ground : solid.Ground;

    /// <summary>Its own size or place on the object changed.</summary>
    private protected void MarkReshaped()
    {
        MarkMoved();
        if (IsOn)
        {
            Body?.MarkReshaped();
        }
    }

    internal void MarkMoved()
    {
        if (IsOn && !IsMoved)
        {
            IsMoved = true;
            Host.Physics.MarkMoved(this);
        }
    }

    /// <summary>A rider covers this much in a slow frame, and must not pass a volume unnoticed.</summary>
    private const float ThinnestVolume = 1f;

    public virtual void Check(IContentCheck check)
    {
        string? fault = Place(out Box bounds);
        if (fault != null)
        {
            check.Mistake($"the {GetType().Name} of '{Name}' {fault}");
        }
        else if (IsVolume && VisitorMask == 0)
        {
            check.Mistake($"the volume of '{Name}' notices nobody; name layers in \"visitorMask\"");
        }
        else if (IsVolume && MathF.Min(bounds.Size.X, bounds.Size.Z) < ThinnestVolume)
        {
            check.Mistake($"the volume of '{Name}' is thinner than {ThinnestVolume:0} m; somebody fast would pass it unnoticed");
        }
    }

    protected internal override void OnEnable()
    {
        Transform.Moved += MarkMoved;
        MarkReshaped();
    }

    protected internal override void OnDisable()
    {
        Transform.Moved -= MarkMoved;
        Host.Physics.Remove(this);
        Body?.MarkReshaped();
        if (IsVolume)
        {
            Host.Physics.ForgetVisitors(this);
        }
    }

    protected internal override void OnDestroy() => Host.Physics.LeaveVolumes(this);
}
