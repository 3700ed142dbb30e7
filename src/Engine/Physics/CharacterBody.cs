using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Physics;

/// <summary>
/// The upright capsule in which somebody walks. It slides along walls, climbs steps, keeps its speed on slopes
/// and stands still when nobody moves it.
/// </summary>
public sealed partial class CharacterBody : Collider
{
    /// <summary>Ground this near beneath the feet counts as stood on.</summary>
    private const float GroundReach = 0.03f;

    /// <summary>How fast it is pushed out of another character, in metres per second.</summary>
    private const float PartingSpeed = 2f;

    private Vector3 _center = new(0f, 0.9f, 0f);
    private float _radius = 0.3f;
    private float _height = 1.8f;
    private bool _isGrounded;
    private bool _mustJudgeGround;

    public Vector3 Center
    {
        get => _center;
        set
        {
            _center = value;
            MarkMoved();
        }
    }

    public float Radius
    {
        get => _radius;
        set
        {
            _radius = value;
            MarkMoved();
        }
    }

    public float Height
    {
        get => _height;
        set
        {
            _height = value;
            MarkMoved();
        }
    }

    /// <summary>The steepest ground it can walk, in degrees.</summary>
    public float SlopeLimit { get; set; } = 45f;

    public float StepHeight { get; set; } = 0.3f;

    /// <summary>How far it may sink into things for a moment while it moves.</summary>
    public float Skin { get; set; } = 0.02f;

    /// <summary>Whether it stands on ground that it can walk.</summary>
    public bool IsGrounded
    {
        get
        {
            if (_mustJudgeGround && IsOn)
            {
                JudgeGround();
            }

            return _isGrounded;
        }

        private set
        {
            _isGrounded = value;
            _mustJudgeGround = false;
        }
    }

    /// <summary>Whether the last move was held or turned by something too steep to walk.</summary>
    public bool TouchedSide { get; private set; }

    /// <summary>How fast the last move really was.</summary>
    public Vector3 Velocity { get; private set; }

    /// <summary>What it stands on; only told while it is grounded.</summary>
    public GroundKind GroundBelow { get; private set; }

    /// <summary>Raised once for each collider that a part of a move touched, when the character has its final place.</summary>
    public event Action<CharacterContact>? Touched;

    public override void Check(IContentCheck check)
    {
        base.Check(check);
        if (Transform.Parent != null)
        {
            check.Mistake($"'{Name}' walks by itself and must stand at the top of its scene, not below '{Transform.Parent.Object.Name}': bodies are told apart by their topmost object");
        }
    }

    private protected override string? Place(out Box bounds)
    {
        Vector3 center = Transform.PointToWorld(_center);
        Vector3 half = HalfLine;
        Solid = Solid.Capsule(center - half, center + half, _radius, default);
        bounds = Solid.Bounds;
        return _radius > 0f ? null : NoSize;
    }

    private Vector3 HalfLine => new(0f, MathF.Max(0f, _height * 0.5f - _radius), 0f);

    protected internal override void OnEnable()
    {
        base.OnEnable();
        Velocity = Vector3.Zero;
        TouchedSide = false;
        _mustJudgeGround = true;
        _carrier = default;
        Host.Physics.AddVisitor(this);
    }

    protected internal override void OnDisable()
    {
        Host.Physics.RemoveVisitor(this);
        base.OnDisable();
    }
}
