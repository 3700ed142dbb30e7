using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A way through the streets that people walk up and down.</summary>
public sealed class NPCPath
{
    public string pathName = "";

    /// <summary>In walking order.</summary>
    public Transform?[] waypoints = [];
}
