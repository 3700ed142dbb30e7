using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Core;

/// <summary>A place to arrive at, known by its name while its scene is there.</summary>
public sealed class SpawnPos : Component, IMarkedPlace
{
    public SpawnPosition spawnPosition;

    [Inject] private GameRegistry _gameRegistry = null!;

    protected override void OnEnable() => _gameRegistry.RegisterSpawnPoint(spawnPosition, Transform);

    protected override void OnDisable() => _gameRegistry.UnregisterSpawnPoint(spawnPosition);
}
