using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Friends.Sparring;

/// <content>
/// Rooms keep some ground free for a match. Whoever stands on it watches from the ring meanwhile. In the street the two step aside
/// until nobody stands between them.
/// </content>
public sealed partial class SparringController
{
    private const float InTheWay = 3f, ViewedInFight = 52f;

    /// <summary>So far from the line between the two nobody stands when it begins, if there is such ground within so many steps, and what a step away is worth.</summary>
    private const float FromLine = 2f, AStep = 1.5f, ForMetreAway = 0.1f;
    private const int MostSteps = 3;

    private readonly List<PersonFigure> _bystanders = [];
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

    /// <summary>The nearest ground on which nobody stands between the two, or beside them; else where most room is.</summary>
    /// <returns>Where the player stands, and where his friend is from there.</returns>
    private (Vector3 Player, Vector3 Way) StepAside(Vector3 player, Vector3 way)
    {
        const float Turn = 30f, HalfCircle = 180f;
        _bystanders.Clear();
        _host.World.FindAll(_bystanders);
        _bystanders.RemoveAll(one => !one.IsActiveAndEnabled || one.Object.GetAbove<PlayerManager>(true) != null || Vector3.Distance(one.Transform.Position, player) > (MostSteps * AStep) + ApartMetres + FromLine);
        (Vector3, Vector3) best = (player, way);
        float most = RoomOnLine(player, way);
        for (int steps = 0; steps <= MostSteps && most < FromLine; steps++)
        {
            for (float aside = -HalfCircle; aside < HalfCircle && steps > 0 || aside == -HalfCircle; aside += Turn * 2f)
            {
                Vector3 feet = player + Vector3.Transform(way, Maths.Turn(aside)) * (steps * AStep);
                for (float turn = 0f; turn < 2f * HalfCircle; turn += Turn)
                {
                    Vector3 to = Vector3.Transform(way, Maths.Turn(turn));
                    if (RoomOnLine(feet, to) - steps * ForMetreAway is var room && room > most && IsFree(feet) && IsFree(feet + to * ApartMetres)
                        && !_host.Physics.Ray(feet + Vector3.UnitY, to, ApartMetres, Layers.Closed, out _) && _host.Navigation.CanReach(player, feet))
                    {
                        (best, most) = ((feet, to), room);
                    }
                }
            }
        }

        return best;
    }

    /// <summary>How far the nearest stands from the line between the two; more than enough counts no more.</summary>
    private float RoomOnLine(Vector3 from, Vector3 way)
    {
        float least = FromLine;
        foreach (PersonFigure one in _bystanders)
        {
            Vector3 there = Maths.Level(one.Transform.Position - from);
            least = MathF.Min(least, (there - way * Math.Clamp(Vector3.Dot(there, way), 0f, ApartMetres)).Length());
        }

        return least;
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
