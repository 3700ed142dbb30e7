/*
 * Holds one shopper at a time, from TryClaim until Release, and tells him where to stand, which
 * way to look and how long to stay. browsePose gives the place and vendorNPC the direction; either
 * may be missing, and the methods then fall back in different ways.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where somebody stands and looks at what a shop has.</summary>
public sealed class ShopAnchor : AmbientAnchorBase
{
    public Transform? browsePose;
    public string[] browseAnimNames = ["Shop_Browse_1", "Shop_Browse_2"];

    /// <summary>Who sells here; the shopper looks at him.</summary>
    public SceneObject? vendorNPC;

    /// <summary>How much of a look into a shop one movement takes.</summary>
    private const float ShareOfBrowsing = 0.4f;

    private AmbientNPC? _occupant;

    public override AmbientNPCState Activity => AmbientNPCState.Shop;

    public override bool IsFree => _occupant == null;

    public override bool IsEmpty => _occupant == null;

    public override Vector3 AnchorPosition => (browsePose ?? Transform).Position;

    public Vector3 GetFacingDirection()
    {
        if (browsePose == null)
        {
            return Vector3.UnitZ;
        }

        // Only the level part counts, so a seller who stands higher doesn't tilt the shopper.
        // Without a seller, or with one within about 3 cm, he looks where browsePose points.
        Vector3 toVendor = vendorNPC is { IsDestroyed: false } ? Maths.Level(vendorNPC.Transform.Position - browsePose.Position) : Vector3.Zero;
        return toVendor.LengthSquared() > 0.001f ? Vector3.Normalize(toVendor) : browsePose.Forward;
    }

    public override Transform? PlaceOf(AmbientNPC npc) => browsePose;

    public override Quaternion FacingAt(Transform place) => Maths.Look(GetFacingDirection());

    public override float StaySeconds(AmbientFigurantConfigSO config) => Host.Chance.Between(config.shopDurationMin, config.shopDurationMax);

    /// <summary>
    /// StaySeconds draws anew here, so a movement takes 40 percent of a fresh draw, not of his
    /// actual stay: with limits of 10 and 20 seconds it lasts 4 to 8.
    /// </summary>
    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst) =>
        new(browseAnimNames.Length > 0 ? Host.Chance.Pick(browseAnimNames) : null, ShareOfBrowsing * StaySeconds(config));

    public override bool TryClaim(AmbientNPC? npc)
    {
        if (npc == null || _occupant != null)
        {
            return false;
        }

        _occupant = npc;
        return true;
    }

    public override void Release(AmbientNPC npc)
    {
        if (_occupant == npc)
        {
            _occupant = null;
        }
    }
}
