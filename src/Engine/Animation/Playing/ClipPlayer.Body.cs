using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Animation;

public sealed partial class ClipPlayer
{
    private readonly List<BoneTransform> _sockets = [];
    private int _bodyVersion = -1;
    private float _turned;
    private Vector3[] _rest = [.. Skeleton.Joints];

    /// <summary>The joints of this body's own rest pose, at the skeleton's height: its shoulders may be narrower.</summary>
    public ReadOnlySpan<Vector3> Rest
    {
        get => _rest;
        set
        {
            _ = ShownPose;
            _rest = [.. value[..Skeleton.BoneCount]];
            _pose.Rest = _shown.Rest = _rest;
            MarkStale();
        }
    }

    /// <summary>Goes by the clock that runs on while the game is paused, for previews.</summary>
    public bool IsUnscaled { get; set; }

    /// <summary>Whether the clips' own way moves the body. Whoever switches it on has switched the body's controller off.</summary>
    public bool MovesBody { get; set; }

    /// <summary>What the clips' way moves instead of this object.</summary>
    public Transform? Moved { get; set; }

    /// <summary>Takes the clips' way, in the world, where the body can't just be put somewhere else: walls stop it.</summary>
    public Action<Vector3>? Carrier { get; set; }

    /// <summary>So many degrees to the right the body stands turned on its object, which still faces where it would go. Whoever shows the body turns it as far.</summary>
    public float Turned
    {
        get => _turned;
        set
        {
            if (_turned != value)
            {
                _turned = value;
                MarkUnsolved();
            }
        }
    }

    /// <summary>Whom the hands hold on to, in clips for two.</summary>
    public ClipPlayer? Partner { get; set; }

    /// <summary>What has taken the body out of the clips' hands, or is giving it back.</summary>
    internal Ragdoll? Holder { get; set; }

    /// <summary>How far the clips have carried the body since it was last moved.</summary>
    public RootStep PendingMove => _rootStep;

    private bool IsOnObject => IsWoken;

    protected internal override void OnEnable() => Host.Animation.Add(this);

    protected internal override void OnDisable()
    {
        Host.Animation.Remove(this);
        ForgetFeet();
    }

    /// <summary>The last word on this frame's pose, after the body has moved.</summary>
    internal void FinishFrame()
    {
        if (Transform.Version != _bodyVersion && !IsPaused)
        {
            // Planted feet stay behind when the body moves.
            MarkUnsolved();
            _bodyVersion = Transform.Version;
        }

        Solve();
        RunHooks();
    }

    /// <summary>A scene object that follows a bone: for weapons, hitboxes, markers and whatever else a body carries. Each bone has one.</summary>
    public SceneObject SocketOf(Bone bone)
    {
        foreach (BoneTransform known in _sockets)
        {
            if (known.Bone == bone && !known.Object.IsDestroyed)
            {
                return known.Object;
            }
        }

        var place = new BoneTransform(this, bone);
        SceneObject socket = World.Create(bone.ToString(), Transform, transform: place);
        _sockets.Add(place);
        return socket;
    }

    /// <summary>Where a place beside a bone lies in the world, for whoever only looks: he needs no socket.</summary>
    public Vector3 PointAt(Bone bone, Vector3 beside) => Vector3.Transform(Vector3.Transform(beside, BoneInBody(bone)), Transform.ToWorld);

    /// <summary>A bone in the axes of the object, at the body's own size.</summary>
    internal Matrix4x4 BoneInBody(Bone bone)
    {
        Solve();
        return ShownPose.MatrixOf(bone, Rest, Height / Skeleton.Height, _turned == 0f ? Matrix4x4.Identity : Matrix4x4.CreateFromQuaternion(Maths.Turn(_turned)));
    }

    /// <summary>How a bone is turned in the axes of the object.</summary>
    internal Quaternion TurnInBody(Bone bone) => _turned == 0f ? ShownPose[bone] : Maths.Turn(_turned) * ShownPose[bone];

    /// <summary>Looks where the other one's body is in this very moment; it doesn't depend on anybody's hands.</summary>
    private void HoldPartner()
    {
        if (Partner is not { IsDestroyed: false } other)
        {
            _partner = default;
            return;
        }

        other.Sample();
        Matrix4x4.Invert(BodyToWorld, out Matrix4x4 toBody);
        Quaternion turn = IsOnObject && other.IsOnObject ? Quaternion.Conjugate(BodyTurn) * other.BodyTurn : Quaternion.Identity;
        _partner = new PartnerBody(other._stance, other.BodyToWorld * toBody, turn);
        _isSampled = false;
    }

    internal Matrix4x4 BodyToWorld
    {
        get
        {
            var size = Matrix4x4.CreateScale(Height / Skeleton.Height);
            return !IsOnObject ? size : _turned == 0f ? size * Transform.ToWorld : size * Matrix4x4.CreateFromQuaternion(Maths.Turn(_turned)) * Transform.ToWorld;
        }
    }

    /// <summary>How the body is turned in the world.</summary>
    private Quaternion BodyTurn => !IsOnObject ? Quaternion.Identity : _turned == 0f ? Transform.Rotation : Transform.Rotation * Maths.Turn(_turned);

    private void MoveSockets()
    {
        foreach (BoneTransform socket in _sockets)
        {
            socket.MarkStale();
        }
    }

    /// <summary>The feet owe nothing for where the body was before.</summary>
    public void ForgetFeet()
    {
        _footing.Forget();
        _balance.Forget();
    }

    internal void MoveBody()
    {
        if (!_rootStep.IsNothing && MovesBody && (Moved ?? (IsOnObject ? Transform : null)) is { } body)
        {
            Vector3 way = Vector3.Transform(_rootStep.Move * (Height / Skeleton.Height), body.Rotation);
            if (Carrier != null)
            {
                Carrier(way);
            }
            else
            {
                body.Position += way;
            }

            if (_rootStep.Yaw != 0f)
            {
                body.Rotation = Quaternion.Normalize(body.Rotation * Maths.Turn(_rootStep.Yaw));
            }
        }

        _rootStep = default;
    }

    private void GetBody(out Vector3 place, out float yaw, out float scale)
    {
        scale = Height / Skeleton.Height;
        if (IsOnObject)
        {
            place = Transform.Position;
            yaw = Transform.Yaw + _turned;
            scale *= Transform.Scale.Y;
        }
        else
        {
            (place, yaw) = (Vector3.Zero, 0f);
        }
    }
}
