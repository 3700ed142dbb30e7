using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

/// <summary>The real game with the player in the street, for tests that go somewhere.</summary>
public sealed class WalkingTown : IDisposable
{
    private readonly OpenGame _game;

    public WalkingTown()
    {
        // The game outlives this call; the thread goes on to other tests, whose waits must not end up in it.
        SynchronizationContext? before = SynchronizationContext.Current;
        _game = new OpenGame().InTheStreet();
        SynchronizationContext.SetSynchronizationContext(before);
    }

    public Host Host => _game.Host;

    public PlayerManager Player => _game.Service<PlayerRegistry>().PlayerManager!;

    public TimeManager Clock => _game.The<TimeManager>();

    public TownPlaces Places => _game.Service<TownScenes>().Places;

    public SceneGraphSO Routes => _game.Service<SceneGraphSO>();

    public void Dispose() => _game.Dispose();

    public void Frame() => _game.Frames();

    public void Wait(double seconds) => _game.Seconds(seconds);

    public void Until(Func<bool> condition) => _game.Until(condition);
}
