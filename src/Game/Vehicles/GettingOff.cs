using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;

namespace Corvane.Game.Vehicles;

/// <summary>Offers whoever has nearly stopped to get off, unless something else is meant by the key. It comes along with him.</summary>
[StepOrder(Frame = 10)]
public sealed class GettingOff : Interactable
{
    /// <summary>Whoever hasn't ridden farther than this has only just sat down, and came for no door.</summary>
    private const float Ridden = 2.5f;

    private MotorcycleManager? _ride;
    private Vector3 _from;
    private bool _hasRidden;

    internal override bool ComesLast => true;

    internal override bool ComesBeforeDoors => !_hasRidden;

    protected override bool ServesRiders => true;

    /// <param name="hasRidden">Whether he comes riding from somewhere else.</param>
    internal static GettingOff Place(MotorcycleManager ride, Transform rider, bool hasRidden) =>
        Place<GettingOff>(ride.Object.Scene, "Getting off", rider.Position, 0f, made => (made._ride, made.objName, made._from, made._hasRidden) = (ride, "RIDE_GET_OFF", rider.Position, hasRidden));

    protected override void OnFrame()
    {
        if (Player is { } player)
        {
            Transform.Position = player.Transform.Position;
            _hasRidden |= Vector3.Distance(Transform.Position, _from) > Ridden;
        }

        base.OnFrame();
    }

    protected override bool IsOpen() => base.IsOpen() && _ride is { CanDismount: true };

    protected override bool Act() => _ride!.TryDismount();
}
