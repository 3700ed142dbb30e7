/*
 * Ties a game object to a Jitter2 rigid body built from the colliders on and below it. Prepare
 * runs before a physics step and Take after it; Show then places the object between the last two
 * step poses. Prepare rebuilds marked shapes and hands over moves made by the game, which it
 * detects by comparing Transform.Version with the version noted at the body's last write or read.
 * Take brings the result back for loose bodies, while for kinematic ones the Transform stays the
 * source.
 */
using System.Numerics;
using Corvane.Engine.Content;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Corvane.Engine.Physics;

/// <summary>
/// Something loose that falls, tumbles and comes to rest, made of the colliders on its object and below it.
/// While it is kinematic it stands where the game puts it and shoves other bodies aside.
/// </summary>
public sealed class Body : Component
{
    /// <summary>A kinematic body that jumps farther than this in a step was put there and shoves nothing on its way.</summary>
    private const float FarthestShove = 1f;

    /// <summary>
    /// Reshape fills this with the colliders whose visitors it registers, so it is also the record
    /// of what to unregister before clearing.
    /// </summary>
    private readonly List<Collider> _colliders = [];
    private RigidBody? _rigid;
    private bool _isKinematic;
    private float _mass = 20f;
    private bool _isReshaped;
    /// <summary>
    /// Covers the time from a wake request to the next Take, so IsAsleep is false even while the
    /// rigid body still reads as inactive.
    /// </summary>
    private bool _isWaking;
    /// <summary>
    /// Any other value in Transform.Version means that the game moved the object since.
    /// </summary>
    private int _writtenVersion;
    /// <summary>
    /// From the object's position to the middle of its colliders' common box, in the object's
    /// unturned axes but with scale included. The rigid body's position lies here, not at the
    /// object's position.
    /// </summary>
    private Vector3 _center;
    private Vector3 _velocity;
    private Vector3 _spin;
    private Pose _last;
    private Pose _now;

    /// <summary>Where the object was at the end of a physics step.</summary>
    private record struct Pose(Vector3 Position, Quaternion Rotation);

    /// <summary>Whether only the game moves it.</summary>
    public bool IsKinematic
    {
        get => _isKinematic;
        set
        {
            if (_isKinematic == value)
            {
                return;
            }

            _isKinematic = value;
            if (_rigid != null)
            {
                TakePose();
                _rigid.MotionType = value ? MotionType.Kinematic : MotionType.Dynamic;
                // The flag has changed by now, so Wake, called by these two setters, rouses a body
                // that became loose and leaves a kinematic one alone.
                Velocity = Vector3.Zero;
                AngularVelocity = Vector3.Zero;
            }
        }
    }

    /// <summary>In kilograms.</summary>
    public float Mass
    {
        get => _mass;
        set
        {
            // NaN and infinity keep the old mass, and zero or less becomes 0.01, so Push never
            // divides by zero.
            _mass = float.IsFinite(value) ? MathF.Max(0.01f, value) : _mass;
            MarkReshaped();
        }
    }

    /// <summary>Metres per second.</summary>
    [NotAuthored]
    public Vector3 Velocity
    {
        get => _rigid != null ? _rigid.Velocity : _velocity;
        set
        {
            if (!Maths.IsFinite(value))
            {
                Log.Error($"[Physics] '{Name}' was given a velocity of {value}.");
                return;
            }

            _velocity = value;
            if (_rigid != null)
            {
                _rigid.Velocity = value;
                Wake();
            }
        }
    }

    /// <summary>Radians per second about each axis.</summary>
    [NotAuthored]
    public Vector3 AngularVelocity
    {
        get => _rigid != null ? _rigid.AngularVelocity : _spin;
        set
        {
            if (!Maths.IsFinite(value))
            {
                Log.Error($"[Physics] '{Name}' was given a spin of {value}.");
                return;
            }

            _spin = value;
            if (_rigid != null)
            {
                _rigid.AngularVelocity = value;
                Wake();
            }
        }
    }

    public bool IsAsleep => _rigid is { IsActive: false } && !_isWaking;

    internal RigidBody? Rigid => _rigid;

    internal List<Collider> Colliders => _colliders;

    internal Box Bounds
    {
        get
        {
            Box bounds = Box.Empty;
            foreach (Collider collider in _colliders)
            {
                bounds = bounds.Grown(collider.PlacedBounds);
            }

            return bounds;
        }
    }

    /// <summary>The centre at the beginning of the last step, for bodies that are faster than they are thick.</summary>
    internal Vector3 CenterBefore { get; private set; }

    /// <summary>Pushes it at its centre, in newton seconds.</summary>
    public void Push(Vector3 impulse)
    {
        if (!IsKinematic && Maths.IsFinite(impulse))
        {
            // A push of 40 on the default mass of 20 adds 2 metres per second.
            Velocity += impulse / Mass;
        }
    }

    /// <summary>Makes it loose and leaves it lying as it stands until something touches it: hundreds at once would be dear to settle.</summary>
    public void Loosen()
    {
        if (!_isKinematic)
        {
            return;
        }

        // Goes round the IsKinematic setter, because setting the velocity there would wake the
        // body.
        _isKinematic = false;
        if (_rigid != null)
        {
            TakePose();
            _rigid.MotionType = MotionType.Dynamic;
            _rigid.SetActivationState(false);
        }
    }

    internal bool Ignores(Collider other)
    {
        foreach (Collider own in _colliders)
        {
            if (own.Ignores(other))
            {
                return true;
            }
        }

        return false;
    }

    internal void MarkReshaped() => _isReshaped = true;

    internal void Wake()
    {
        if (_rigid is { IsActive: false } && !_isKinematic)
        {
            _isWaking = true;
            _rigid.SetActivationState(true);
        }
    }

    protected internal override void OnEnable()
    {
        _rigid = Host.Physics.Add(this);
        _rigid.Tag = this;
        _rigid.MotionType = _isKinematic ? MotionType.Kinematic : MotionType.Dynamic;
        _rigid.Friction = 0.5f;
        _rigid.Damping = (0f, 0.005f);
        _isReshaped = true;
        TakePose();
        _rigid.Velocity = _velocity;
        _rigid.AngularVelocity = _spin;
        if (_isKinematic)
        {
            _rigid.SetActivationState(false);
        }
    }

    protected internal override void OnDisable()
    {
        foreach (Collider collider in _colliders)
        {
            Host.Physics.RemoveVisitor(collider);
        }

        _colliders.Clear();
        // Enabled again, it starts at rest unless a velocity is set in between.
        _velocity = _spin = Vector3.Zero;
        Host.Physics.Remove(this, _rigid!);
        _rigid = null;
    }

    /// <summary>Before a step: takes over what the game changed since the last one.</summary>
    internal void Prepare(float time)
    {
        if (_isReshaped)
        {
            Reshape();
        }

        if (_isKinematic)
        {
            // A kinematic body gets the speed that brings it to the object's place within this
            // step, so others are hit by real motion: 0.5 metres in 0.02 seconds gives 25 metres
            // per second. The time must be above zero.
            Vector3 way = CenterAt(Transform.Position, Transform.Rotation) - (Vector3)_rigid!.Position;
            Quaternion turn = Transform.Rotation * Quaternion.Conjugate(_rigid.Orientation);
            if (way.Length() > FarthestShove)
            {
                TakePose();
                way = Vector3.Zero;
                turn = Quaternion.Identity;
            }

            Vector3 velocity = way / time;
            // For a small turn the vector part is the axis times half the angle, hence the 2; the
            // sign of W picks the shorter way round. 0.1 radians in 0.02 seconds gives about 5
            // radians per second.
            Vector3 spin = new Vector3(turn.X, turn.Y, turn.Z) * (2f * MathF.Sign(turn.W) / time);
            if (velocity != (Vector3)_rigid.Velocity || spin != (Vector3)_rigid.AngularVelocity)
            {
                _rigid.Velocity = velocity;
                _rigid.AngularVelocity = spin;
            }
        }
        else if (Transform.Version != _writtenVersion)
        {
            TakePose();
            Wake();
        }

        // Read after any new pose is taken over, so a jump made by the game doesn't count as part
        // of the step's path.
        CenterBefore = _rigid!.Position;
    }

    /// <summary>After a step: the object stands where the body is.</summary>
    internal void Take()
    {
        _isWaking = false;
        if (_isKinematic)
        {
            return;
        }

        if (!_rigid!.IsActive)
        {
            // Show may have left the object short of the end pose, so a body that fell asleep is
            // written once more. After that both poses are equal and nothing is written.
            if (_last != _now)
            {
                _last = _now;
                Write(_now.Position, _now.Rotation);
            }

            return;
        }

        _last = _now;
        Quaternion rotation = _rigid.Orientation;
        _now = new Pose((Vector3)_rigid.Position - Vector3.Transform(_center, rotation), rotation);
        Write(_now.Position, _now.Rotation);
    }

    /// <summary>Between steps the object is seen on its way from the last one to this one.</summary>
    internal void Show(float share)
    {
        // If the game moved the object since the last write, that move must survive until Prepare
        // reads it, so nothing is shown over it.
        if (!_isKinematic && _last != _now && Transform.Version == _writtenVersion)
        {
            Write(Vector3.Lerp(_last.Position, _now.Position, share), Quaternion.Slerp(_last.Rotation, _now.Rotation, share));
        }
    }

    internal void StopAt(Vector3 center, Vector3 normal)
    {
        Vector3 velocity = _rigid!.Velocity;
        _rigid.Position = center;
        // Only the speed into the surface is taken away: (3, -4, 0) against the normal (0, 1, 0)
        // leaves (3, 0, 0). The normal must have length one.
        _rigid.Velocity = velocity - normal * MathF.Min(0f, Vector3.Dot(velocity, normal));
    }

    private void Write(Vector3 position, Quaternion rotation)
    {
        Transform.Place(position, rotation);
        // Read after Place, so the body's own write doesn't pass for a move by the game.
        _writtenVersion = Transform.Version;
    }

    private Vector3 CenterAt(Vector3 position, Quaternion rotation) => position + Vector3.Transform(_center, rotation);

    /// <summary>
    /// Makes both poses the object's present one, so nothing is blended across a jump. A position
    /// that isn't finite is kept from the rigid body, which stays where it was.
    /// </summary>
    private void TakePose()
    {
        _now = new Pose(Transform.Position, Transform.Rotation);
        _last = _now;
        _writtenVersion = Transform.Version;
        if (Maths.IsFinite(_now.Position))
        {
            _rigid!.Position = CenterAt(_now.Position, _now.Rotation);
            _rigid.Orientation = _now.Rotation;
        }
    }

    private void Reshape()
    {
        _isReshaped = false;
        foreach (Collider collider in _colliders)
        {
            Host.Physics.RemoveVisitor(collider);
        }

        _colliders.Clear();
        Object.GetAllBelow(_colliders);
        // Drops what adds no shape here: volumes, colliders without a leaf, those with a placed
        // mesh, characters, and colliders that answer to another body.
        _colliders.RemoveAll(collider => collider.IsVolume || collider.Leaf < 0 || collider.PlacedMesh != null || collider is CharacterBody || collider.Body != this);
        _rigid!.ClearShapes(MassInertiaUpdateMode.Preserve);
        if (_colliders.Count == 0)
        {
            return;
        }

        // Turning the solids back by the object's rotation gives them as they would be with the
        // object unturned, so the shapes stay valid however it tumbles.
        Quaternion back = Quaternion.Conjugate(Transform.Rotation);
        Box all = Box.Empty;
        foreach (Collider collider in _colliders)
        {
            Host.Physics.AddVisitor(collider);
            all = all.Grown(collider.Solid.SeenFrom(Transform.Position).Turned(back).Bounds);
        }

        _center = all.Center;
        foreach (Collider collider in _colliders)
        {
            _rigid.AddShape(ShapeOf(collider.Solid.SeenFrom(Transform.Position).Turned(back), _center), MassInertiaUpdateMode.Preserve);
        }

        // Mass and inertia are worked out once, from all shapes together; clearing and adding
        // above leave them as they are.
        _rigid.SetMassInertia(_mass);
        TakePose();
    }

    private static RigidBodyShape ShapeOf(in Solid local, Vector3 center)
    {
        switch (local.Kind)
        {
            case SolidKind.Box:
                // B holds half the edges, while BoxShape wants them whole.
                return new TransformedShape(new BoxShape(local.B * 2f), local.A - center, JMatrix.CreateFromQuaternion(local.Turn));
            case SolidKind.Capsule:
                Vector3 along = local.B - local.A;
                // The capsule's length is that of its middle line without the round ends; with
                // hardly any line left it is a sphere.
                RigidBodyShape round = along.Length() > 1e-4f ? new CapsuleShape(local.Radius, along.Length()) : new SphereShape(local.Radius);
                return new TransformedShape(round, local.Middle - center, JMatrix.CreateFromQuaternion(Maths.FromTo(Vector3.UnitY, along)));
            default:
                Hull hull = local.Hull!;
                JTriangle[] faces = [.. hull.Faces.Select(face => new JTriangle(hull.Points[face.A], hull.Points[face.B], hull.Points[face.C]))];
                return new TransformedShape(new ConvexHullShape(faces), local.A - center, JMatrix.CreateFromQuaternion(local.Turn));
        }
    }
}
