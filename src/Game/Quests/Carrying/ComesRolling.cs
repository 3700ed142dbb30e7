using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Something round that falls out of the player's hands, or off something, and rolls to where it is found: not before a talk is over
/// that the player still reads.
/// The numbers that count are in <c>content/quests/world/orange.json</c>.
/// </summary>
public sealed class ComesRolling : Component
{
    private const float FallsFrom = 0.45f, Bounces = 3f;

    public float radius = 0.06f;

    /// <summary>For so long it rolls.</summary>
    public float seconds = 2.6f;

    /// <summary>Off what it falls, in a talk that shows it.</summary>
    public Transform? off;

    [Inject] private IPlayerService _players = null!;
    [Inject] private DialogueNotices _notices = null!;

    private Vector3 _from, _to, _axis;
    private float _since;

    protected override void OnEnable()
    {
        _to = Transform.Position;
        _from = (off ?? _players.PlayerTransform)?.Position ?? _to;
        _axis = Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(_to - _from)));
        _since = 0f;
        Roll();
    }

    protected override void OnFrame()
    {
        if (_since < seconds && (off != null || _notices.Running == null))
        {
            _since += Time.FrameTime;
            Roll();
        }
    }

    /// <summary>It slows down all the way, and jumps lower each time.</summary>
    private void Roll()
    {
        float left = 1f - Maths.Clamp01(_since / seconds), way = 1f - left * left;
        float jump = FallsFrom * left * left * MathF.Abs(MathF.Cos(_since / seconds * Bounces * MathF.PI));
        Transform.Position = Vector3.Lerp(_from, _to, way) + Vector3.UnitY * (radius + jump);
        if (_axis != Vector3.Zero)
        {
            Transform.Rotation = Quaternion.CreateFromAxisAngle(_axis, way * Maths.Level(_to - _from).Length() / radius);
        }
    }
}
