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

    /// <summary>Its height in interface units.</summary>
    public float size = 84f;

    [Inject] private IPlayerService _players = null!;

    private Group? _group;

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

        _group.Alpha = Maths.MoveToward(_group.Alpha, wanted, FadeSpeed * Time.UnscaledFrameTime);
        if (_group.Alpha > 0f)
        {
            float high = 2f * depth * MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f);
            float share = Maths.Lerp(NearShare, FarShare, Maths.InverseLerp(ClearAt, FadesFrom, depth));
            Transform.LocalScale = new Vector3(high * share / (size * Canvas.UnitInWorld));
        }
    }

    private static float DepthOf(Vector3 place, in CameraView view) => Vector3.Dot(place - view.Position, view.Forward);
}
