using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Gives walkers a path to walk and a place on it to start from.</summary>
public interface INPCSpawnService
{
    /// <returns>The waypoint to start from; nothing where there is no path.</returns>
    Transform? RequestPathAndSpawnPoint(out Transform?[]? path, out bool shouldMoveForward);
}
