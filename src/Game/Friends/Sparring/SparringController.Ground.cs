using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Friends.Sparring;

/// <content>Rooms keep some ground free for a match. Whoever stands on it watches from the ring meanwhile.</content>
public sealed partial class SparringController
{
    private const float InTheWay = 3f, ViewedInFight = 52f;

    private readonly List<(Transform Person, Vector3 Place, float Yaw)> _watching = [];
    private (Vector3 Player, Vector3 Friend)? _ground;

    /// <returns>Where the two begin.</returns>
    private (Vector3 Player, Vector3 Friend)? FindGround(string friend)
    {
        if (_game.CurrentScene is not { } scene || !_rooms.Has(scene.sceneName))
        {
            return null;
        }

        RoomPlaces room = _rooms.ReadPlaces(scene.sceneName);
        if (room.free.Find(ground => ground.what == "sparring") is not { } free || BestLine(free.middle) is not { } way)
        {
            return null;
        }

        ClearGround(room, free.middle, friend);
        return (free.middle - way * (ApartMetres * 0.5f), free.middle + way * (ApartMetres * 0.5f));
    }

    /// <summary>The way from the player to his friend on which the camera has most room behind the player.</summary>
    private Vector3? BestLine(Vector3 middle)
    {
        const float Step = 15f;
        Vector3? best = null;
        float most = 0f;
        for (float yaw = 0f; yaw < 360f; yaw += Step)
        {
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)), half = way * (ApartMetres * 0.5f);
            if (!IsFree(middle - half) || !IsFree(middle + half))
            {
                continue;
            }

            float room = MathF.Min(RoomBehind(middle - half, yaw - ViewedAsideDegrees), RoomBehind(middle - half, yaw - ViewedInFight));
            if (room > most)
            {
                (best, most) = (way, room);
            }
        }

        return best;
    }

    private float RoomBehind(Vector3 player, float yaw)
    {
        const float Eye = 1.5f, LensRadius = 0.4f, Farthest = 4.5f;
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(yaw));
        return _host.Physics.SweepSphere(player + Vector3.UnitY * Eye, LensRadius, back, Farthest, Layers.Walls, out Hit wall) ? wall.Distance : Farthest;
    }

    private bool IsFree(Vector3 place) =>
        _host.Navigation.Nearest(place, 0.3f, out _) && !_host.Physics.TouchesSphere(place + Vector3.UnitY, 0.4f, Layers.Closed);

    private void ClearGround(RoomPlaces room, Vector3 middle, string friend)
    {
        RoomPeople? people = _host.World.Find<RoomPeople>();
        foreach (RoomPlaces.Resident resident in room.residents)
        {
            if (_watching.Count < room.corners.Count && resident.who != friend && Vector3.Distance(resident.position, middle) < InTheWay
                && people?.Find(resident.who)?.Transform is { } person)
            {
                Vector3 corner = room.corners[_watching.Count].position;
                _watching.Add((person, person.Position, person.Yaw));
                person.Place(corner, Maths.Turn(Maths.Yaw(middle - corner)));
            }
        }
    }

    /// <summary>A talk begins with another picture: whoever ended among bags and chairs is back in the middle then.</summary>
    private void MeetOnTheGround(Transform friend)
    {
        if (_ground is { } ground && !_game.IsLoading && Player is { } player)
        {
            float yaw = Maths.Yaw(ground.Friend - ground.Player);
            player.Teleport(ground.Player, Maths.Turn(yaw));
            friend.Place(ground.Friend, Maths.Turn(yaw + 180f));
        }
    }

    private void BringBackWatchers()
    {
        foreach ((Transform person, Vector3 place, float yaw) in _watching)
        {
            if (person.IsAlive())
            {
                person.Place(place, Maths.Turn(yaw));
            }
        }

        _watching.Clear();
    }
}
