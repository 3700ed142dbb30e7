using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player;

/// <summary>Between a table and a wall somebody stands in the only way out. Whoever walks into him for a moment gets by.</summary>
/// <param name="patience">For so many seconds he has to be walked into.</param>
public sealed class WayPast(Collider body, float patience = 0.3f)
{
    /// <summary>So near they touch, and so far apart they are past each other.</summary>
    private const float Touching = 0.8f;

    private const float LeastPass = 0.4f, LeastStep = 0.3f, Forgets = 0.3f;

    private float _pushedFor;
    private SceneObject? _letBy;
    private double _letBySince;

    /// <summary>Called in each frame.</summary>
    /// <param name="mayOpen">Whether he has nothing better to do than to step aside.</param>
    public void Watch(PlayerManager? player, bool mayOpen = true)
    {
        GameClock time = body.Time;
        bool isNear = player != null && Maths.Level(player.Transform.Position - body.Transform.Position).Length() < Touching;
        bool isHeldUp = player?.Get<CharacterBody>() is { TouchedSide: true };
        if (_letBy != null)
        {
            // Whoever stops halfway is parted from him again, but not whom the next one holds up.
            if (!isNear || (player!.Speed < LeastStep && !isHeldUp && time.Now - _letBySince > LeastPass))
            {
                Close();
            }

            return;
        }

        // Whoever looks for a way round him loses touch again and again.
        _pushedFor = isNear && mayOpen && isHeldUp ? _pushedFor + time.FrameTime : MathF.Max(0f, _pushedFor - time.FrameTime * Forgets);
        if (_pushedFor > patience)
        {
            (_pushedFor, _letBy, _letBySince) = (0f, player!.Object, time.Now);
            body.Host.Physics.Ignore(body, _letBy);
        }
    }

    public void Close()
    {
        if (_letBy.IsAlive() && body.IsAlive())
        {
            body.Host.Physics.Ignore(body, _letBy, false);
        }

        _letBy = null;
    }
}
