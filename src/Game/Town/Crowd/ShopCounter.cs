using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where a customer stands, turned to whoever sells. Every shop, stall and food cart has one.</summary>
public sealed class ShopCounter : Component
{
    /// <summary>A trade of the town's shops, or stall, cart, warung or minimarket.</summary>
    public string trade = "";

    /// <summary>The name on the sign, if there is one.</summary>
    public string title = "";

    /// <summary>Where passers-by see somebody keep this shop.</summary>
    public PoseAnchor? keeperPlace;

    /// <summary>Who always keeps it, in a room.</summary>
    public SceneObject? resident;

    /// <summary>Who sells here now; nobody while the shop is far away, shut or between two keepers.</summary>
    public SceneObject? Keeper => keeperPlace?.Occupant?.Object ?? (resident is { IsActive: true } ? resident : null);
}
