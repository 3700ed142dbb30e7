using Corvane.Engine;
using Corvane.Game.Things;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where a customer stands, turned to whoever sells. Every shop, stall and food cart of the streets has one.</summary>
public sealed class ShopCounter : Component
{
    /// <summary>A trade of the town's shops, or stall, cart or warung.</summary>
    public string trade = "";

    /// <summary>The name on the sign, if there is one.</summary>
    public string title = "";

    public PoseAnchor? keeperPlace;

    /// <summary>Who sells here now; nobody while the shop is far away, shut or between two keepers.</summary>
    public AmbientNPC? Keeper => keeperPlace?.Occupant;

    protected override void OnStart() => ShopTrigger.AddTo(this);
}
