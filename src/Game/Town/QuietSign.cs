using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>
/// Keeps a sign in the world about equally large in the picture: it is read from afar, stays small beside whoever stands
/// under it, and is never seen between the camera and the player.
/// </summary>
public sealed class QuietSign : Component
{
    /// <summary>The share of the picture's height that the sign takes, beside the player and at the end of the street.</summary>
    private const float NearShare = 0.034f, FarShare = 0.028f;

    /// <summary>Where it fades into the distance, in metres from the camera.</summary>
    private const float FadesFrom = 55f, FadesUntil = 75f;

    /// <summary>A sign at the lens is no sign.</summary>
    private const float GoneAt = 2.2f, ClearAt = 4f;

    /// <summary>How far behind the player it begins to be seen.</summary>
    private const float BehindPlayer = 0.6f;
    private const float FadeSpeed = 5f;

    /// <summary>Signs that would touch in the picture, counted in their own widths, are one sign.</summary>
    private const float Touches = 1.5f, StillTouches = 2f;

    /// <summary>Which others there are is looked up again after so many seconds.</summary>
    private const double Looks = 0.5;

    /// <summary>Its height in interface units.</summary>
    public float size = 84f;

    /// <summary>Makes way for any other sign that hangs before it in the picture: one of three doors side by side tells enough.</summary>
    public bool makesWay;

    [Inject] private IPlayerService _players = null!;

    private readonly List<QuietSign> _others = [];
    private Group? _group;
    private double _looked = double.NegativeInfinity;
    private bool _isCovered;

    protected override void OnWake() => _group = Object.Get<Group>();

    protected override void OnLateFrame()
    {
        if (_group == null || Host.Cameras.Main is not { View: var view })
        {
            return;
        }

        float depth = DepthOf(Transform.Position, view);
        float wanted = depth <= GoneAt ? 0f : MathF.Min(Maths.InverseLerp(GoneAt, ClearAt, depth), 1f - Maths.InverseLerp(FadesFrom, FadesUntil, depth));
        if (_players.PlayerTransform is { } player && depth < DepthOf(player.Position, view) + BehindPlayer)
        {
            wanted = 0f;
        }

        _isCovered = makesWay && wanted > 0f && IsCovered(view, depth);
        wanted = _isCovered ? 0f : wanted;
        _group.Alpha = Maths.MoveToward(_group.Alpha, wanted, FadeSpeed * Time.UnscaledFrameTime);
        if (_group.Alpha > 0f)
        {
            float high = 2f * depth * MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f);
            float share = Maths.Lerp(NearShare, FarShare, Maths.InverseLerp(ClearAt, FadesFrom, depth));
            Transform.LocalScale = new Vector3(high * share / (size * Canvas.UnitInWorld));
        }
    }

    private bool IsCovered(in CameraView view, float depth)
    {
        if (Time.RealNow - _looked > Looks)
        {
            _looked = Time.RealNow;
            _others.Clear();
            World.FindAll(_others);
        }

        Vector3 at = (Transform.Position - view.Position) / depth;
        float width = 2f * MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f) * NearShare * (_isCovered ? StillTouches : Touches);
        foreach (QuietSign other in _others)
        {
            if (other == this || other.IsDestroyed || other._isCovered || other._group is not { Alpha: > 0f })
            {
                continue;
            }

            float away = DepthOf(other.Transform.Position, view);
            bool isFirst = !other.makesWay || away < depth || (away == depth && other.Object.Id < Object.Id);
            if (isFirst && away > 0f && ((other.Transform.Position - view.Position) / away - at).Length() < width)
            {
                return true;
            }
        }

        return false;
    }

    private static float DepthOf(Vector3 place, in CameraView view) => Vector3.Dot(place - view.Position, view.Forward);
}
