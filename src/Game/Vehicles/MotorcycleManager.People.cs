using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Vehicles;

/// <content>Nobody is ever hurt: the rider brakes before people, and passes beside them. Whoever keeps him from riding off steps aside.</content>
public sealed partial class MotorcycleManager
{
    /// <summary>From the middle of the motorcycle to somebody before its front wheel, and to somebody beside it.</summary>
    private const float BeforeSomebody = 1.75f, BesideSomebody = 0.8f;
    private const float BesideCar = 1.25f, CreepOfCar = 2f;

    /// <summary>Whom he passes as near as that isn't in his way, and so near before him people hear that he wants to get past.</summary>
    private const float InTheWay = 0.7f, HeardAt = 3.6f;

    /// <summary>The faster he comes the earlier he is heard, by so many seconds, and the quicker people hop aside.</summary>
    private const float HeardSeconds = 0.7f, StepsAside = 2.4f, HopsAside = 0.35f;

    /// <summary>So many seconds before his wheel whoever stands there for a quest or a fight is pushed aside.</summary>
    private const float PushedSeconds = 0.3f;
    private const float Creep = 1.8f, HardFrom = 4f, HalfMotorcycle = 0.98f;
    private const double BetweenFrights = 3.0;

    private double _frightAt;

    /// <summary>Whoever is before a motorcycle, or right beside its wheel, hops out of its way, and nobody is a wall for it.</summary>
    private void LetOut(Transform place, MotorcycleDataSO bike, float throttle)
    {
        if ((throttle <= 0f && _currentSpeed < StillSpeed) || _currentSpeed <= -StillSpeed || IsCar(bike))
        {
            return;
        }

        Vector3 from = FrontOf(place, bike), way = place.Forward;
        float speed = MathF.Max(0f, _currentSpeed), pace = StepsAside + HopsAside * speed;
        _people ??= World.Find<FigurantPool>();
        _people?.StepOutOf(from, way, BesideSomebody, HalfMotorcycle, HeardAt + HeardSeconds * speed, pace, BeforeSomebody);
        int found = Host.Physics.OverlapCapsule(from + Vector3.UnitY * 0.9f, from + way * (BeforeSomebody + PushedSeconds * speed) + Vector3.UnitY * 0.9f, BesideSomebody, Layers.Fighters & ~(1 << Layers.Player), _inTheWay);
        for (int i = 0; i < found; i++)
        {
            if (_inTheWay[i].Object.GetAbove<CharacterBody>() is { } somebody)
            {
                somebody.Move(place.Right * (Vector3.Dot(somebody.Transform.Position - from, place.Right) < 0f ? -pace : pace) * Time.FrameTime);
            }

            _inTheWay[i] = null!;
        }
    }

    /// <summary>How fast he may be to stop before whoever is ahead.</summary>
    private float SpeedBeforePeople(Transform place, MotorcycleDataSO bike)
    {
        if (_currentSpeed <= 0f)
        {
            return float.PositiveInfinity;
        }

        float braking = bike.deceleration, far = _currentSpeed * _currentSpeed / (2f * braking) + _currentSpeed * 0.25f + BeforeSomebody + 1f;
        Vector3 from = FrontOf(place, bike), way = place.Forward;
        _people ??= World.Find<FigurantPool>();
        bool isCar = IsCar(bike);
        if (isCar)
        {
            _people?.StepOutOf(from, way, BesideCar, StandingVehicle.HalfOf(bike).Length * 2f, far);
        }

        float room = _people?.RoomAhead(from, way, InTheWay, far) ?? far;
        if (Host.Physics.SweepSphere(from + Vector3.UnitY * 0.9f, 0.4f, way, far, Layers.Fighters & ~(1 << Layers.Player), out Hit somebody))
        {
            room = MathF.Min(room, somebody.Distance + 0.4f);
        }

        if (room >= far)
        {
            return float.PositiveInfinity;
        }

        float allowed = MathF.Max(isCar ? CreepOfCar : Creep, MathF.Sqrt(2f * braking * 0.8f * MathF.Max(0f, room - BeforeSomebody)));
        if (_currentSpeed > HardFrom && allowed < _currentSpeed && Time.Now >= _frightAt)
        {
            _frightAt = Time.Now + BetweenFrights;
            _audio.PlaySFXAtPosition("Skid", from);
            BrakedBefore?.Invoke(from + way * room);
        }

        return allowed;
    }

    /// <summary>Whoever walks has no body that would stop a wheel, so the step goes round him. Before a car he steps aside himself.</summary>
    private Vector3 KeepFromPeople(Transform place, MotorcycleDataSO bike, Vector3 step) => IsCar(bike) ? step : _people?.KeepFrom(FrontOf(place, bike), step, BesideSomebody) ?? step;

    /// <summary>Where a motorcycle would be that is as far ahead: whoever walks beside a van's doors isn't before it.</summary>
    private static Vector3 FrontOf(Transform place, MotorcycleDataSO bike) => place.Position + place.Forward * (StandingVehicle.HalfOf(bike).Length - HalfMotorcycle);
}
