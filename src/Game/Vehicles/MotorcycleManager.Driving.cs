using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;
using Corvane.Game.Town;

namespace Corvane.Game.Vehicles;

/// <content>What is done for whoever has never driven: he keeps to his way while he doesn't steer, and a car glides along what it touches and is never stuck.</content>
public sealed partial class MotorcycleManager
{
    /// <summary>From the middle of the street: farther out others have parked.</summary>
    private const float BesideMiddle = 1f;

    /// <summary>The cosine from which on he drives along a street, and doesn't want to leave it.</summary>
    private const float Along = 0.64f;

    /// <summary>The cosine from which on a motorcycle is on its way along a street, and not across it.</summary>
    private const float SameStreet = 0.87f;

    /// <summary>Both for so many seconds after he has turned the wheel: then he wants to leave it unless he drives almost straight along it.</summary>
    private const float StillAlong = 0.97f;
    private const double TurnsOff = 3.0;

    private const float SeesAhead = 5f, SecondsAhead = 0.8f, FullWheel = 25f, GentleWheel = 0.7f;

    /// <summary>Whoever gives gas for so long and hasn't got so far stands in the street again, where there is room within these metres.</summary>
    private const float StuckSeconds = 1.2f, StuckMetres = 0.5f, StreetWithin = 14f, RoomForCar = 1.3f;

    /// <summary>So long after he has let go of the handlebar it is straight again.</summary>
    private const double Straightens = 0.25;

    /// <summary>How many seconds before a bend he turns into it, and by how many degrees a second.</summary>
    private const float SeesBend = 0.35f, BendTurn = 60f;

    private Vector3 _cameFrom;
    private float _way, _turnedTo;
    private double _steeredAt = double.NegativeInfinity;
    private float _stuckFor;

    /// <summary>What it has touched last of all that stands about, and what it is slipping past.</summary>
    private Collider? _held, _slipsPast;

    private static bool IsCar(MotorcycleDataSO vehicle) => vehicle.vehicleKind == VehicleKind.Car;

    /// <summary>Nobody turns into another street by himself: he goes on as he last steered, and round the bends of his own.</summary>
    private void KeepWay(Transform place, float time)
    {
        if (Time.Now - _steeredAt < Straightens || MathF.Abs(Maths.DeltaAngle(_turnedTo, place.Yaw)) > 1f)
        {
            _way = place.Yaw + _turnLeft;
            return;
        }

        Vector3 heading = Vector3.Transform(Vector3.UnitZ, Maths.Turn(_way));
        if (_currentSpeed > StillSpeed && FindStreet(place.Position, heading, Time.Now - _steeredAt < TurnsOff ? StillAlong : SameStreet, 0f, isForCars: false, out Spot spot))
        {
            GoOn(spot, SeesBend * _currentSpeed, out Vector3 way);
            _way = Vector3.Dot(Maths.Normalize(Maths.Level(way)), heading) > Along ? Maths.MoveTowardAngle(_way, Maths.Yaw(way), BendTurn * time) : _way;
        }
    }

    /// <summary>How far the wheel turns by itself, from −1 to 1.</summary>
    private float KeepToStreet(Transform place)
    {
        if (_settings.RidingHelp != RidingHelp.Full || _currentSpeed < StillSpeed || !FindStreet(place.Position, place.Forward, Time.Now - _steeredAt < TurnsOff ? StillAlong : Along, 1f, isForCars: true, out Spot spot))
        {
            return 0f;
        }

        Vector3 goal = GoOn(spot, SeesAhead + SecondsAhead * _currentSpeed, out Vector3 way);
        float aside = Vector3.Dot(Maths.Level(place.Position - spot.Place), RightOf(spot.Way));
        goal += RightOf(way) * Math.Clamp(aside, -BesideMiddle, BesideMiddle);
        return Math.Clamp(Maths.DeltaAngle(place.Yaw, Maths.Yaw(goal - place.Position)) / FullWheel, -GentleWheel, GentleWheel);
    }

    /// <summary>A car that can't get on or back is put into the street, along which it was driving; where none is near it slips past what holds it.</summary>
    private void Free(Transform place, float throttle, float time)
    {
        if (throttle == 0f || Maths.Level(place.Position - _cameFrom).Length() > StuckMetres)
        {
            (_cameFrom, _stuckFor) = (place.Position, 0f);
            return;
        }

        _stuckFor += time;
        if (_stuckFor < StuckSeconds)
        {
            return;
        }

        if (!FindStreet(place.Position, place.Forward, 0f, StreetWithin, isForCars: true, out Spot spot))
        {
            SlipPast();
            return;
        }

        foreach (float ahead in (ReadOnlySpan<float>)[0f, 3f, 6f, 9f])
        {
            Vector3 free = GoOn(spot, ahead, out Vector3 way);
            if (!Host.Physics.TouchesSphere(free + Vector3.UnitY * (RoomForCar + 0.2f), RoomForCar, _activeMotorcycle!.dismountObstructionMask))
            {
                place.Place(free + Vector3.UnitY * 0.1f, Maths.Turn(Maths.Yaw(way)));
                (_currentSpeed, _turnLeft, _pushLeft, _stuckFor) = (0f, 0f, 0f, 0f);
                return;
            }
        }
    }

    /// <summary>A motorcycle that stools and pots hold on both sides, so that it gets neither on nor back, slips out between them.</summary>
    private void SlipOut(Transform place, float throttle, float time)
    {
        const float Wedged = 2f, Slips = 1.5f;
        if (_slipsPast != null)
        {
            _stuckFor += time;
            if (_stuckFor > Slips)
            {
                EndSlip();
            }
        }
        else if (Maths.Level(place.Position - _cameFrom).Length() > StuckMetres)
        {
            (_cameFrom, _stuckFor) = (place.Position, 0f);
        }
        else if (throttle != 0f)
        {
            _stuckFor += time;
            if (_stuckFor > Wedged)
            {
                SlipPast();
            }
        }
    }

    private void SlipPast()
    {
        if (_held.IsAlive())
        {
            (_slipsPast, _stuckFor) = (_held, 0f);
            Host.Physics.Ignore(_body!, _slipsPast!);
        }
    }

    private void EndSlip()
    {
        if (_slipsPast.IsAlive() && _body.IsAlive())
        {
            Host.Physics.Ignore(_body!, _slipsPast!, false);
        }

        (_slipsPast, _held, _stuckFor) = (null, null, 0f);
    }

    /// <summary>The nearest street that goes the same way.</summary>
    /// <param name="leastAlong">The cosine from which on it does.</param>
    /// <param name="beside">So many metres he may be beside it.</param>
    private bool FindStreet(Vector3 place, Vector3 heading, float leastAlong, float beside, bool isForCars, out Spot spot)
    {
        spot = default;
        float least = float.PositiveInfinity;
        heading = Maths.Normalize(Maths.Level(heading));
        foreach (TownPlaces.Street street in _town.Places.streets)
        {
            for (int i = 1; (street.drive || !isForCars) && i < street.points.Length; i++)
            {
                Vector3 from = street.points[i - 1], along = street.points[i] - from;
                float passed = Math.Clamp(Vector3.Dot(Maths.Level(place - from), Maths.Level(along)) / MathF.Max(Maths.Level(along).LengthSquared(), 0.01f), 0f, 1f);
                Vector3 nearest = from + along * passed, way = Maths.Normalize(Maths.Level(along));
                float far = Maths.Level(place - nearest).Length() - street.width * 0.5f, same = Vector3.Dot(way, heading);
                if (far < MathF.Min(least, beside) && MathF.Abs(same) >= leastAlong)
                {
                    least = far;
                    spot = new Spot(street, i, nearest, way * (same < 0f ? -1f : 1f), same < 0f ? -1 : 1);
                }
            }
        }

        return least < float.PositiveInfinity;
    }

    /// <summary>So many metres farther along the street, and straight on where it ends.</summary>
    private static Vector3 GoOn(in Spot spot, float metres, out Vector3 way)
    {
        (Vector3 place, way) = (spot.Place, spot.Way);
        Vector3[] points = spot.Street.points;
        for (int next = spot.Step > 0 ? spot.Segment : spot.Segment - 1; next >= 0 && next < points.Length; next += spot.Step)
        {
            Vector3 to = points[next] - place;
            float length = Maths.Level(to).Length();
            way = length > 0.01f ? Maths.Normalize(Maths.Level(to)) : way;
            if (length >= metres)
            {
                return place + to * (metres / MathF.Max(length, 0.01f));
            }

            (place, metres) = (points[next], metres - length);
        }

        return place + way * metres;
    }

    private static Vector3 RightOf(Vector3 way) => new(way.Z, 0f, -way.X);

    /// <summary>A place in the middle of a street, and where one goes from there.</summary>
    private readonly record struct Spot(TownPlaces.Street Street, int Segment, Vector3 Place, Vector3 Way, int Step);
}
