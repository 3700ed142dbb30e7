/*
 * Converts hand and foot keys from the space they were written in to the root's frame or the
 * chest's, using the trunk, root and partner of one moment. The constructor stores these once, and
 * the methods then only read them. HandInChest goes through HandOnGround unless the key is already
 * in the chest's space, and floor places pass through FromFloor.
 */
using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>Carries keys into the body of this very moment, so that they can be blended whatever they are measured from.</summary>
internal readonly struct ClipFrames
{
    public readonly Trunk Trunk;

    private readonly Vector3 _root;
    private readonly float _yaw;
    private readonly float _hipsYaw;
    private readonly Quaternion _toRoot;
    private readonly PartnerBody _partner;

    public ClipFrames(in Trunk trunk, in Stance stance, in PartnerBody partner)
    {
        Trunk = trunk;
        _root = stance.Root;
        _yaw = stance.RootYaw;
        // Undoes the root's yaw; an unturned root needs no rotation.
        _toRoot = _yaw == 0f ? Quaternion.Identity : Maths.Turn(-_yaw);
        _hipsYaw = stance.Turn.X;
        _partner = partner;
    }

    public Vector3 HandInChest(in ChannelKey key) => key.Space == KeySpace.Chest ? key.Place.AsVector3() : Trunk.ToChest(HandOnGround(key).AsVector3());

    public Vector4 HandOnGround(in ChannelKey key)
    {
        Vector3 place = key.Place.AsVector3();
        // The order of the cases matters: the body's own spaces come first, then a missing partner
        // sends the hand to a point .4 before the chest, and only then is the partner read. His
        // places are added unconverted, so they must already be in this root's frame.
        return new Vector4(key.Space switch
        {
            KeySpace.Chest => Trunk.FromChest(place),
            KeySpace.Floor => FromFloor(place),
            KeySpace.Root => place,
            KeySpace.Hips => Trunk.Hips + Vector3.Transform(place, Trunk.HipsTurn),
            _ when !_partner.IsThere => Trunk.FromChest(new Vector3(0f, 0f, 0.4f)),
            KeySpace.PartnerHead => _partner.Head + Vector3.Transform(place, _partner.HeadTurn),
            KeySpace.PartnerChest => _partner.Chest + Vector3.Transform(place, _partner.ChestTurn),
            KeySpace.PartnerHips => _partner.Hips + Vector3.Transform(place, _partner.HipsTurn),
            KeySpace.PartnerRightHand => _partner.RightHand + Vector3.Transform(place, _partner.ChestTurn),
            _ => _partner.LeftHand + Vector3.Transform(place, _partner.ChestTurn),
        }, 0f);
    }

    public void Foot(in ChannelKey key, out Vector4 place, out Vector4 turns)
    {
        place = key.Place;
        turns = key.Turns;
        // Yaw has to change frames along with the place. W, which says how far the foot is in the
        // air, is carried over, and a key in root space passes unchanged.
        if (key.Space == KeySpace.Floor)
        {
            place = new Vector4(FromFloor(place.AsVector3()), place.W);
            turns.X -= _yaw;
        }
        else if (key.Space == KeySpace.Hips)
        {
            place = new Vector4(Trunk.Hips + Vector3.Transform(place.AsVector3(), Trunk.HipsTurn), place.W);
            turns.X += _hipsYaw;
        }
    }

    /// <summary>
    /// With the root at (1, 0, 0) and no yaw, the floor place (1.2, 0, .5) becomes (.2, 0, .5).
    /// </summary>
    private Vector3 FromFloor(Vector3 place) => Vector3.Transform(place - _root, _toRoot);
}
