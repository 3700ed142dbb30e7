using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Props;

/// <summary>Lets pieces fly a few at a time, so that a falling stack of crates costs no frame.</summary>
public sealed class DebrisSpawnQueue : Component
{
    public const int MaxSpawnsPerFrame = 2;

    private const float LyingTime = 3f;
    private const double SoundPause = 0.3;

    private readonly Queue<(Template Template, Vector3 Position, Quaternion Rotation)> _pending = [];
    private double _lastSound = double.NegativeInfinity;

    /// <summary>The one of this game; the first who needs it makes it.</summary>
    public static DebrisSpawnQueue Of(World world) =>
        world.Find<DebrisSpawnQueue>() ?? world.Create("DebrisSpawnQueue", scene: world.Persistent).Add<DebrisSpawnQueue>();

    public void Enqueue(Template template, Vector3 position, Quaternion rotation) => _pending.Enqueue((template, position, rotation));

    /// <summary>What breaks together is heard once.</summary>
    public bool MaySound()
    {
        if (Time.Now - _lastSound < SoundPause)
        {
            return false;
        }

        _lastSound = Time.Now;
        return true;
    }

    protected override void OnFrame()
    {
        for (int i = 0; i < MaxSpawnsPerFrame && _pending.TryDequeue(out (Template Template, Vector3 Position, Quaternion Rotation) next); i++)
        {
            SceneObject pieces = World.Copy(next.Template, null, next.Position, next.Rotation);
            Host.Routines.After(pieces, LyingTime, pieces.Destroy);
        }
    }
}
