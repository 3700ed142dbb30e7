/*
 * Hands out the places on a seat to NPCs, one place each. The seats are gathered on first use and
 * cached with an equally long occupant array, so one index names both a seat and its holder.
 * TryClaim fills the lowest free index, PlaceOf finds the seat through its holder, and Release
 * empties it again.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A bench or another seat. A seat's place is where the feet of somebody stand who sits there.</summary>
public sealed class SitAnchor : AmbientAnchorBase
{
    public List<Transform?> sitPoses = [];

    /// <summary>The only seat where there is no list of them.</summary>
    public Transform? sitPose;

    public string sitLoopAnimName = "Sit_Loop";
    public string sitEnterAnimName = "";

    private Transform[]? _seats;
    private AmbientNPC?[] _occupants = [];

    public override AmbientNPCState Activity => AmbientNPCState.Sit;

    public override int SlotCount => Seats.Length;

    /// <summary>
    /// Reading Seats first gives _occupants its proper length. Without seats this is false while
    /// IsEmpty is true.
    /// </summary>
    public override bool IsFree => Seats.Length > 0 && Array.IndexOf(_occupants, null) >= 0;

    public override bool IsEmpty => Seats.Length == 0 || Array.TrueForAll(_occupants, static occupant => occupant == null);

    public override Vector3 AnchorPosition => Seats.Length > 0 ? Seats[0].Position : Transform.Position;

    private Transform[] Seats
    {
        get
        {
            if (_seats == null)
            {
                // Null entries drop out and a repeated transform counts once, so A, null, A, B
                // gives two seats. Once cached, later changes to sitPoses or sitPose add no seat.
                _seats = [.. sitPoses.OfType<Transform>().Distinct()];
                if (_seats.Length == 0 && sitPose != null)
                {
                    _seats = [sitPose];
                }

                _occupants = new AmbientNPC?[_seats.Length];
            }

            return _seats;
        }
    }

    public override bool TryClaim(AmbientNPC? npc)
    {
        if (npc == null || Seats.Length == 0)
        {
            return false;
        }

        // A repeated claim succeeds without taking a second seat, so one Release is enough.
        if (Array.IndexOf(_occupants, npc) >= 0)
        {
            return true;
        }

        int free = Array.IndexOf(_occupants, null);
        if (free >= 0)
        {
            _occupants[free] = npc;
        }

        return free >= 0;
    }

    public override void Release(AmbientNPC npc)
    {
        int held = Array.IndexOf(_occupants, npc);
        if (held >= 0)
        {
            _occupants[held] = null;
        }
    }

    public override Transform? PlaceOf(AmbientNPC npc) => GetSeatTransform(npc);

    public override float StaySeconds(AmbientFigurantConfigSO config) => Host.Chance.Between(config.sitDurationMin, config.sitDurationMax);

    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst) => Linger(sitEnterAnimName, sitLoopAnimName, config, isFirst);

    public Transform? GetSeatTransform(AmbientNPC npc)
    {
        Transform[] seats = Seats;
        int held = Array.IndexOf(_occupants, npc);
        // An NPC that holds no seat gets sitPose, which may be null.
        return held >= 0 ? seats[held] : sitPose;
    }
}
