using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where a customer stands, turned to whoever sells. Every shop, stall and food cart has one.</summary>
public sealed class ShopCounter : Component
{
    /// <summary>So near a shop is one's own, which one has left for what one does here.</summary>
    private const float OwnCounter = 6f;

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

    /// <summary>Where the keeper of the shop at this place stands, if there is one.</summary>
    public static PoseAnchor? KeeperPlaceAt(Vector3 place, World world, List<ShopCounter> found)
    {
        found.Clear();
        world.FindAll(found);
        (PoseAnchor? nearest, float least) = (null, OwnCounter);
        foreach (ShopCounter counter in found)
        {
            float away = Vector3.Distance(counter.Transform.Position, place);
            if (counter.keeperPlace != null && away < least)
            {
                (nearest, least) = (counter.keeperPlace, away);
            }
        }

        return nearest;
    }
}
