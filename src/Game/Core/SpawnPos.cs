using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Core;

/// <summary>A place to arrive at, known by its name while its scene is there.</summary>
public sealed class SpawnPos : Component, IMarkedPlace
{
    public SpawnPosition spawnPosition;

    [Inject] private GameManager _game = null!;

    protected override void OnEnable() => _game.RegisterSpawnPoint(spawnPosition, Transform);

    protected override void OnDisable() => _game.UnregisterSpawnPoint(spawnPosition);
}
