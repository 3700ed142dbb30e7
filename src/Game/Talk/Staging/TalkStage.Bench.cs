/*
 * Builds a talk around a bench found nearby when some role sits, taking the free side and one mark
 * per role from it, with each search refilling the same collider buffer.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Talk.Staging;

/// <content>Where a real bench stands, whoever sits in a talk sits on it, and the others stand before its ends.</content>
public sealed partial class TalkStage
{
    private const float BenchNear = 4f, FeetBeforeBench = 0.2f, StandBeforeBench = 1.1f;

    private readonly Collider[] _seats = new Collider[8];
    private Transform? _bench;

    /// <summary>
    /// On false, _freeSide and _marks keep their earlier values, but _bench is already null.
    /// </summary>
    private bool TakeBench(Vector3 around, PlayerManager player, List<Role> roles)
    {
        // Without a sitter the search is skipped, so the average below never meets an empty
        // sequence, on which it would throw.
        _bench = roles.Exists(static role => role.Sits) ? FindBench(around, BenchNear) : null;
        if (_bench == null)
        {
            return false;
        }

        _freeSide = _bench.Forward;
        Vector3 right = Vector3.Cross(Vector3.UnitY, -_freeSide);
        // Sitters at 0 and 1 average 0.5, so they land half a unit either side of the bench's
        // position.
        float middle = roles.Where(static role => role.Sits).Average(static role => role.Along);
        _marks.Clear();
        foreach (Role role in roles)
        {
            // The player is always placed anew, as is a sitter without his own seat.
            bool stays = role.Known != null && role.Known != player.Transform && (!role.Sits || StageActor.HasOwnSeat(role.Known));
            _marks.Add(stays ? role.Known!.Position : _bench.Position + right * (role.Along - middle) + _freeSide * (role.Sits ? FeetBeforeBench : StandBeforeBench));
        }

        return true;
    }

    /// <summary>Whether a bench stands right there already.</summary>
    private bool HasSeat(Vector3 feet) => FindBench(feet + Vector3.UnitY * 0.35f, -StageActor.SeatBehind + 0.2f) != null;

    private Transform? FindBench(Vector3 around, float within)
    {
        int found = Host.Physics.OverlapSphere(around, within, 1 << Layers.Prop, _seats);
        for (int i = 0; i < found; i++)
        {
            // The first match in query order wins, not necessarily the nearest.
            if (_seats[i].Object.Tag == "Bench")
            {
                return _seats[i].Transform;
            }
        }

        return null;
    }
}
