using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Player;

namespace Corvane.Game.Social;

/// <summary>
/// Turns eyes, head and shoulders to whoever has the word beside him, or to whom somebody talks with; else, for a while, to a
/// player who comes close. Then he has seen enough and looks at those who stand with him, or minds his own business.
/// </summary>
public sealed class Attention : Component
{
    /// <summary>Before anybody who places hands or feet.</summary>
    private const int HookOrder = -10;

    private const float EyeHeight = 1.58f;

    /// <summary>How near the player has to come, and how far aside he may be, in degrees from straight ahead.</summary>
    private const float Near = 4.5f, Aside = 95f;

    private const float LeastCurious = 1.6f, MostCurious = 4f, LeastBored = 3f, MostBored = 9f;

    /// <summary>While talking one looks away for a moment now and then.</summary>
    private const float ShareAway = 0.2f;

    /// <summary>Who stands so near stands with him; and how often he would rather look at nobody.</summary>
    private const float Together = 3f, ShareAlone = 0.35f;

    private const float BodyShare = 0.12f, HeadShare = 0.75f;

    /// <summary>How fast the head comes round, per second, and how fast it follows.</summary>
    private const float Rise = 3.5f, Fall = 2f, Follow = 9f;

    [Inject] private IPlayerService _players = null!;
    [Inject] private Speech _speech = null!;

    private ClipPlayer? _clips;
    private Transform? _beside;
    private Action<BodyGoals>? _look;
    private Vector3 _spot;
    private float _weight;
    private double _until;
    private bool _isCurious = true;
    private bool _isHooked;

    /// <summary>Whom he talks with.</summary>
    public Transform? Partner { get; set; }

    /// <summary>What he has come to see: while it lasts he looks at nobody else.</summary>
    public Transform? Show { get; set; }

    /// <summary>Whether he has other worries, and only looks where his clip lets him.</summary>
    public bool IsElsewhere { get; set; }

    /// <summary>How far he has turned to what he looks at, from 0 to 1.</summary>
    public float Weight => _weight;

    protected override void OnWake()
    {
        _clips = Get<ClipPlayer>();
        _look = Look;
    }

    protected override void OnDisable()
    {
        _weight = 0f;
        SetHook(false);
    }

    protected override void OnFrame()
    {
        Transform? target = IsElsewhere ? null : Choose();
        float time = Time.FrameTime;
        if (target != null)
        {
            Vector3 eyes = target.Position + new Vector3(0f, EyeHeight, 0f);
            _spot = _weight <= 0f ? eyes : Vector3.Lerp(_spot, eyes, 1f - MathF.Exp(-Follow * time));
        }

        _weight = Maths.MoveToward(_weight, target != null ? 1f : 0f, (target != null ? Rise : Fall) * time);
        SetHook(_weight > 0f);
    }

    private Transform? Choose()
    {
        if (Show is { Object.IsDestroyed: false })
        {
            return Show;
        }

        if (_speech.Speaker is { } speaker && speaker != Transform && CanSee(speaker))
        {
            return speaker;
        }

        bool isTalking = Partner is { Object.IsDestroyed: false };
        if (!isTalking && _speech.OnStage is { Object.IsDestroyed: false } told && told != Transform && CanSee(told))
        {
            return told;
        }

        if (Time.Now >= _until)
        {
            _isCurious = !_isCurious || isTalking && !Host.ShowChance.Happens(ShareAway);
            _until = Time.Now + (_isCurious ? Host.ShowChance.Between(LeastCurious, MostCurious)
                : isTalking ? Host.ShowChance.Between(0.5f, 1.2f) : Host.ShowChance.Between(LeastBored, MostBored));
            _beside = _isCurious || isTalking || Host.ShowChance.Happens(ShareAlone) ? null : FindBeside();
        }

        if (!_isCurious)
        {
            return _beside is { Object: { IsDestroyed: false, IsActive: true } } && CanSee(_beside) ? _beside : null;
        }

        return isTalking ? Partner : _players.PlayerTransform is { } player && player != Transform && CanSee(player) ? player : null;
    }

    /// <summary>The nearest who stands with him, apart from the player.</summary>
    private Transform? FindBeside()
    {
        Transform? nearest = null, player = _players.PlayerTransform;
        float least = Together * Together;
        IReadOnlyList<Renderer> seen = Host.Picture.Renderers;
        for (int i = 0; i < seen.Count; i++)
        {
            if (seen[i] is PersonFigure { Presence: >= 1f, Player: { } other } && other != _clips && other.Transform != player
                && Vector3.DistanceSquared(other.Transform.Position, Transform.Position) is var away && away < least && CanSee(other.Transform))
            {
                (nearest, least) = (other.Transform, away);
            }
        }

        return nearest;
    }

    private bool CanSee(Transform other)
    {
        Vector3 way = other.Position - Transform.Position;
        return way.LengthSquared() < Near * Near && Maths.Angle(Maths.Level(way), Transform.Forward) < Aside;
    }

    private void SetHook(bool value)
    {
        if (value == _isHooked || _clips == null)
        {
            return;
        }

        _isHooked = value;
        if (value)
        {
            _clips.AddHook(_look!, HookOrder);
        }
        else
        {
            _clips.RemoveHook(_look!);
        }
    }

    private void Look(BodyGoals goals)
    {
        float share = Maths.SmoothStep(0f, 1f, _weight);
        goals.LookAt(_spot, BodyShare * share, HeadShare * share, share);
    }
}
