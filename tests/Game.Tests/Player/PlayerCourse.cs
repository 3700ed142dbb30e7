/*
 * Runs the game in a host of its own, with a temporary save folder, a flat floor, the cameras and
 * one player, so that tests can step it frame by frame. The constructor builds these in that order
 * and lets half a second pass before a test gets hold of them. Frame advances the host by one
 * fixed step; Wait repeats it, and Hold and Release set keys around it. Dispose belongs to the
 * test as well: it fails on logged errors, then removes the host and the folder.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Player;

/// <summary>The real player with his camera on an empty floor, where tests build what they need.</summary>
internal sealed class PlayerCourse : IDisposable
{
    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-player-").FullName;
    private readonly double _frame;

    public PlayerCourse(int framesPerSecond = 60)
    {
        _frame = 1.0 / framesPerSecond;
        Host = CorvaneGame.Create(_saves, isDeveloper: true, isDeterministic: true, seed: 1);
        // One metre thick and centred half a metre down, so the top of the floor lies at y = 0,
        // where the player is put.
        Box(new Vector3(0f, -0.5f, 0f), new Vector3(200f, 1f, 200f));
        Host.World.Copy(Host.Assets.Get<Template>("player/cameras")!, null, Vector3.Zero, Quaternion.Identity);
        Player = Spawn(Vector3.Zero);
        Wait(0.5f);
    }

    public Host Host { get; }

    public PlayerManager Player { get; private set; }

    public Transform Body => Player.Transform;

    /// <summary>Puts a new player where the last one stood, or somewhere else.</summary>
    public PlayerManager Spawn(Vector3 place, float yaw = 0f)
    {
        // The constructor's own call finds no player yet, hence the question mark. Later calls
        // remove the old one before the new one is registered.
        Player?.Object.Destroy();
        Player = Host.World.Copy(Host.Assets.Get<Template>("people/arga")!, null, place, Maths.Turn(yaw)).Get<PlayerManager>()!;
        Host.Services.Resolve<PlayerRegistry>()!.RegisterPlayer(Player);
        return Player;
    }

    public SceneObject Box(Vector3 center, Vector3 size, Quaternion? turn = null, int layer = Layers.Default)
    {
        SceneObject box = Host.World.Create("Box");
        box.Layer = layer;
        box.Transform.Place(center, turn ?? Quaternion.Identity);
        box.Add<BoxCollider>().Size = size;
        return box;
    }

    public void Frame() => Host.Frame(_frame);

    public void Wait(float seconds)
    {
        // The microsecond taken off keeps rounding from adding a frame: 0.5 s at 60 frames per
        // second is meant to be 30 frames, not 31.
        for (double end = Host.Time.RealNow + seconds - 1e-6; Host.Time.RealNow < end;)
        {
            Frame();
        }
    }

    /// <summary>Holds a key for some seconds, or until it is let go.</summary>
    public void Hold(Key key, float seconds = 0f)
    {
        Host.Devices.Set(key, true);
        // With zero seconds no frame runs here, and the key stays down until Release.
        if (seconds > 0f)
        {
            Wait(seconds);
            Release(key);
        }
    }

    public void Release(Key key) => Host.Devices.Set(key, false);

    public void Dispose()
    {
        Assert.DoesNotContain(Host.Log.Lines, line => line.Level == LogLevel.Error);
        Host.Dispose();
        Directory.Delete(_saves, true);
    }
}
