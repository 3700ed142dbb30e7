using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Combat.ChainWeapon;

/// <summary>A chain in somebody's fist. The hand only leads it: what it does in the air is its own weight's doing.</summary>
[StepOrder(Late = 50)]
public sealed class SwungChain : Component
{
    private const int Parts = 5, Tightenings = 8;
    private const float PartMetres = 0.28f, LeastHeightMetres = 0.03f, FarthestJumpMetres = 2f;

    /// <summary>How it falls, what the air takes of its pace in a second, and the longest frame it is moved by.</summary>
    private const float FallMetresPerSecondSquared = 9.8f, DragPerSecond = 0.6f, LongestStepSeconds = 1f / 50f;

    /// <summary>How fast it comes back into the fist, in metres a second, and how much of its pace the ground takes.</summary>
    private const float TakenUp = 6f, Friction = 0.15f, LeftPace = 0.15f;

    /// <summary>So that one sees it from ten metres.</summary>
    private const float Thickness = 1.7f;

    private static readonly Color s_swish = new(1f, 1f, 1f, 0.75f);

    private readonly Vector3[] _joints = new Vector3[Parts + 1];
    private readonly Vector3[] _before = new Vector3[Parts + 1];
    private readonly Transform[] _parts = new Transform[Parts];
    private ClipPlayer _holder = null!;
    private Trail _swish = null!;
    private bool _isHeld = true;
    private bool _isInFist = true;

    /// <summary>Whether the fist leads it. One that was let go lies on the ground until it is taken up again.</summary>
    public bool IsHeld
    {
        get => _isHeld;
        set
        {
            for (int i = 0; i <= Parts && _isHeld && !value; i++)
            {
                // Let go in the middle of a swing it would fly over the houses.
                _before[i] = Vector3.Lerp(_joints[i], _before[i], LeftPace);
            }

            _isHeld = value;
        }
    }

    /// <summary>Whether it leaves a stroke in the air.</summary>
    public bool IsSwung
    {
        get => _swish.IsEmitting;
        set => _swish.IsEmitting = value;
    }

    /// <summary>From the fist to the tip.</summary>
    public ReadOnlySpan<Vector3> Joints => _joints;

    private Vector3 Fist => _holder.SocketOf(Bone.RightFingers).Transform.Position;

    /// <param name="mesh">A part that hangs down from where it is held.</param>
    public static SwungChain Give(ClipPlayer holder, string mesh)
    {
        SceneObject home = holder.World.Create("Chain", holder.Transform);
        SwungChain chain = home.Add<SwungChain>();
        chain._holder = holder;
        for (int i = 0; i < Parts; i++)
        {
            SceneObject part = holder.World.Create("Part", home.Transform);
            part.Layer = holder.Object.Layer;
            part.Add<MeshRenderer>().Meshes = [mesh];
            part.Transform.LocalScale = new Vector3(Thickness, 1f, Thickness);
            chain._parts[i] = part.Transform;
        }

        chain._swish = holder.World.Create("Tip", home.Transform).Add<Trail>();
        (chain._swish.StartWidth, chain._swish.Lifetime, chain._swish.Color, chain._swish.IsEmitting) = (0.2f, 0.2f, s_swish, false);
        chain.HangFrom(chain.Fist);
        return chain;
    }

    protected override void OnLateFrame()
    {
        float frame = MathF.Min(Time.FrameTime, LongestStepSeconds);
        if (frame <= 0f)
        {
            return;
        }

        Vector3 fist = Fist;
        if (IsHeld && Vector3.DistanceSquared(fist, _joints[0]) > FarthestJumpMetres * FarthestJumpMetres)
        {
            // He was put somewhere else.
            HangFrom(fist);
        }

        float floor = _holder.Transform.Position.Y + LeastHeightMetres;
        for (int i = IsHeld ? 1 : 0; i <= Parts; i++)
        {
            Vector3 way = (_joints[i] - _before[i]) * (_joints[i].Y <= floor ? 1f - Friction : 1f - DragPerSecond * frame);
            _before[i] = _joints[i];
            _joints[i] += way - Vector3.UnitY * (FallMetresPerSecondSquared * frame * frame);
        }

        _isInFist &= IsHeld;
        if (IsHeld)
        {
            Vector3 gap = fist - _joints[0];
            _isInFist |= gap.Length() <= TakenUp * frame;
            _joints[0] = _before[0] = _isInFist ? fist : _joints[0] + Maths.Normalize(gap) * (TakenUp * frame);
        }

        Tighten(floor);
        for (int i = 0; i < Parts; i++)
        {
            _parts[i].Place(_joints[i], Maths.FromTo(-Vector3.UnitY, Maths.Normalize(_joints[i + 1] - _joints[i])));
        }

        _swish.Transform.Position = _joints[Parts];
    }

    private void Tighten(float floor)
    {
        for (int pass = 0; pass < Tightenings; pass++)
        {
            for (int i = 0; i < Parts; i++)
            {
                Vector3 gap = _joints[i + 1] - _joints[i];
                Vector3 error = gap - Maths.Normalize(gap) * PartMetres;
                bool isFixed = i == 0 && IsHeld;
                _joints[i] += isFixed ? Vector3.Zero : error * 0.5f;
                _joints[i + 1] -= error * (isFixed ? 1f : 0.5f);
                _joints[i + 1].Y = MathF.Max(_joints[i + 1].Y, floor);
            }

            _joints[0].Y = MathF.Max(_joints[0].Y, floor);
        }
    }

    private void HangFrom(Vector3 fist)
    {
        for (int i = 0; i <= Parts; i++)
        {
            _joints[i] = _before[i] = fist - Vector3.UnitY * (PartMetres * i);
        }
    }
}
