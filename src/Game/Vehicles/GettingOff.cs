using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Vehicles;

/// <summary>Offers whoever has nearly stopped to get off, unless something else is meant by the key. It comes along with him.</summary>
[StepOrder(Frame = 10)]
public sealed class GettingOff : Interactable
{
    /// <summary>Whoever hasn't ridden farther than this has only just sat down, and came for no door.</summary>
    private const float Ridden = 2.5f;

    /// <summary>Whoever has pressed the key for somebody beside him doesn't mean to get off when that one has just gone.</summary>
    private const double AfterOthers = 2.0;

    [Inject] private PlacesInReach _placesInReach = null!;

    private MotorcycleManager? _ride;
    private Vector3 _from;
    private bool _hasRidden;
    private double _otherAt = double.NegativeInfinity;

    internal override bool ComesLast => true;

    /// <summary>Whether the key is free for it, and isn't just meant for somebody else.</summary>
    internal bool IsMeant => Time.Now - _otherAt > AfterOthers;

    internal override bool ComesBeforeDoors => !_hasRidden;

    protected override bool ServesRiders => true;

    /// <param name="hasRidden">Whether he comes riding from somewhere else.</param>
    internal static GettingOff Place(MotorcycleManager ride, Transform rider, bool hasRidden) =>
        Place<GettingOff>(ride.Object.Scene, "Getting off", rider.Position, 0f, made => (made._ride, made.objName, made._from, made._hasRidden) = (ride, ride.MountedVehicleKind == VehicleKind.Car ? "RIDE_GET_OUT" : "RIDE_GET_OFF", rider.Position, hasRidden));

    protected override void OnFrame()
    {
        if (Player is { } player)
        {
            Transform.Position = player.Transform.Position;
            _otherAt = _hasRidden && _placesInReach.Offered is { ComesFirst: true } ? Time.Now : _otherAt;
            _hasRidden |= Vector3.Distance(Transform.Position, _from) > Ridden;
        }

        base.OnFrame();
    }

    protected override bool IsOpen() => base.IsOpen() && IsMeant && _ride is { CanDismount: true };

    protected override bool Act() => _ride!.TryDismount();
}
