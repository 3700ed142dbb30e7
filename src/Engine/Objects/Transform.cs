using System.Numerics;

namespace Corvane.Engine;

/// <summary>Where an object stands, relative to its parent, and its place in the tree.</summary>
public class Transform
{
    private readonly List<Transform> _children = [];
    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private Vector3 _localScale = Vector3.One;
    private Sway? _sway;
    private Matrix4x4 _matrix = Matrix4x4.Identity;
    private Quaternion _rotation = Quaternion.Identity;
    private bool _isStale = true;

    public SceneObject Object { get; internal set; } = null!;

    public Transform? Parent { get; private set; }

    public IReadOnlyList<Transform> Children => _children;

    /// <summary>The same, for loops that run often: going through it makes nothing new.</summary>
    internal List<Transform> ChildList => _children;

    public int ChildCount => _children.Count;

    /// <summary>Grows with every change of the pose, also through a parent; for those who keep something that depends on it.</summary>
    public int Version { get; private set; }

    /// <summary>Called with every change of the pose, also through a parent, as soon as somebody read the pose before it.</summary>
    internal Action? Moved { get; set; }

    public Transform Root
    {
        get
        {
            Transform at = this;
            while (at.Parent != null)
            {
                at = at.Parent;
            }

            return at;
        }
    }

    public virtual Vector3 LocalPosition
    {
        get => _localPosition;
        set
        {
            if (_localPosition != value)
            {
                _localPosition = value;
                MarkStale();
            }
        }
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set
        {
            if (_localRotation != value)
            {
                _localRotation = value;
                MarkStale();
            }
        }
    }

    public Vector3 LocalScale
    {
        get => _localScale;
        set
        {
            if (_localScale != value)
            {
                _localScale = value;
                MarkStale();
            }
        }
    }

    /// <summary>A short-lived movement on top of the pose, which nobody has to take back; nothing while it rests.</summary>
    public Sway? Sway
    {
        get => _sway;
        set
        {
            if (_sway != value)
            {
                _sway = value;
                MarkStale();
            }
        }
    }

    /// <summary>Pitch, yaw and roll in degrees, relative to the parent.</summary>
    public Vector3 LocalAngles
    {
        get => Maths.Angles(_localRotation);
        set => LocalRotation = Maths.Turn(value.Y, value.X, value.Z);
    }

    public Vector3 Position
    {
        get => Parent == null ? LocalPosition : ToWorld.Translation;
        set => LocalPosition = Parent == null ? value : Parent.PointToLocal(value);
    }

    public Quaternion Rotation
    {
        get
        {
            Refresh();
            return _rotation;
        }

        set => LocalRotation = Parent == null ? value : Quaternion.Normalize(Quaternion.Inverse(Parent.Rotation) * value);
    }

    /// <summary>Pitch, yaw and roll in degrees, in the world.</summary>
    public Vector3 Angles
    {
        get => Maths.Angles(Rotation);
        set => Rotation = Maths.Turn(value.Y, value.X, value.Z);
    }

    public float Yaw
    {
        get => Maths.Yaw(Forward);
        set => Rotation = Maths.Turn(value);
    }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    /// <summary>The scale in the world, exact while no turned object is scaled unevenly.</summary>
    public Vector3 Scale => Parent == null ? _localScale : Parent.Scale * _localScale;

    /// <summary>From this object's space to the world's; points are rows.</summary>
    public ref readonly Matrix4x4 ToWorld
    {
        get
        {
            Refresh();
            return ref _matrix;
        }
    }

    public Vector3 PointToWorld(Vector3 local) => Vector3.Transform(local, ToWorld);

    public Vector3 PointToLocal(Vector3 world) =>
        Matrix4x4.Invert(ToWorld, out Matrix4x4 inverse) ? Vector3.Transform(world, inverse) : Vector3.Zero;

    public Vector3 DirectionToWorld(Vector3 local) => Vector3.Transform(local, Rotation);

    public Vector3 DirectionToLocal(Vector3 world) => Vector3.Transform(world, Quaternion.Inverse(Rotation));

    public void Place(Vector3 position, Quaternion rotation)
    {
        Position = position;
        Rotation = rotation;
    }

    public void LookAt(Vector3 point) => Rotation = Maths.Look(point - Position);

    /// <summary>Moves it below another object (or to the top of its scene), keeping its pose in the world or its local values.</summary>
    public void SetParent(Transform? parent, bool keepWorldPose = true)
    {
        if (parent == Parent)
        {
            return;
        }

        for (Transform? at = parent; at != null; at = at.Parent)
        {
            if (at == this)
            {
                throw new InvalidOperationException($"'{Object.Name}' can't be put below itself.");
            }
        }

        Vector3 position = Position;
        Quaternion rotation = Rotation;
        Vector3 scale = Scale;
        Object.World.Reparent(this, parent);
        if (keepWorldPose)
        {
            Position = position;
            Rotation = rotation;
            Vector3 above = parent?.Scale ?? Vector3.One;
            LocalScale = new Vector3(Divide(scale.X, above.X), Divide(scale.Y, above.Y), Divide(scale.Z, above.Z));
        }

        MarkStale();
    }

    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            List<Transform> siblings = Siblings;
            if (siblings.Remove(this))
            {
                siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
                for (int i = 0; i < siblings.Count; i++)
                {
                    siblings[i].SiblingOrder = i;
                }

                SiblingsChanged();
            }
        }
    }

    /// <summary>Grows along the siblings, with gaps where somebody left: searches compare it all the time, the true index would have to be looked for.</summary>
    internal int SiblingOrder { get; private set; }

    /// <summary>The child reached by names with / between them; nothing where the path ends early.</summary>
    public Transform? Find(string path)
    {
        Transform? at = this;
        foreach (Range part in path.AsSpan().Split('/'))
        {
            at = at.Child(path.AsSpan()[part]);
            if (at == null)
            {
                return null;
            }
        }

        return at;
    }

    /// <summary>Called before a stale pose is read: the last moment for one that follows something to catch up.</summary>
    protected virtual void OnRead() { }

    /// <summary>Takes a local pose without telling anybody, from within <see cref="OnRead"/>.</summary>
    protected void Follow(Vector3 position, Quaternion rotation) => (_localPosition, _localRotation) = (position, rotation);

    /// <summary>Called when this transform's local values or its parents' pose changed.</summary>
    protected virtual void OnStale() { }

    protected virtual void OnChildrenChanged() { }

    /// <summary>Called when the object's own switch changed, before anything wakes or rests.</summary>
    protected internal virtual void OnSwitched() { }

    /// <summary>The local pose as a matrix; rectangles place themselves by their anchors.</summary>
    protected virtual Matrix4x4 LocalMatrix =>
        Matrix4x4.CreateScale(_localScale) * Matrix4x4.CreateFromQuaternion(_localRotation) * Matrix4x4.CreateTranslation(_localPosition);

    public void MarkStale()
    {
        Version++;
        OnStale();
        Moved?.Invoke();
        if (_isStale)
        {
            return;
        }

        _isStale = true;
        foreach (Transform child in _children)
        {
            child.MarkStale();
        }
    }

    internal void Link(Transform? parent)
    {
        Parent?._children.Remove(this);
        Parent?.OnChildrenChanged();
        Parent = parent;
        if (parent != null)
        {
            JoinEnd(parent._children);
            parent.OnChildrenChanged();
        }
    }

    internal void JoinEnd(List<Transform> siblings)
    {
        SiblingOrder = siblings.Count > 0 ? siblings[^1].SiblingOrder + 1 : 0;
        siblings.Add(this);
    }

    private List<Transform> Siblings => Parent?._children ?? Object.Scene.Roots;

    private void SiblingsChanged() => Parent?.OnChildrenChanged();

    private Transform? Child(ReadOnlySpan<char> name)
    {
        foreach (Transform child in _children)
        {
            if (name.SequenceEqual(child.Object.Name))
            {
                return child;
            }
        }

        return null;
    }

    private void Refresh()
    {
        if (!_isStale)
        {
            return;
        }

        OnRead();
        Matrix4x4 local = _sway is { } sway ? sway.Over(LocalMatrix) : LocalMatrix;
        if (Parent == null)
        {
            _matrix = local;
            _rotation = _localRotation;
        }
        else
        {
            _matrix = local * Parent.ToWorld;
            _rotation = Quaternion.Normalize(Parent.Rotation * _localRotation);
        }

        _isStale = false;
    }

    private static float Divide(float a, float b) => b == 0f ? a : a / b;
}
