using Corvane.Engine;
using Corvane.Game.Interaction;

namespace Corvane.Game.Vehicles;

/// <summary>Offers whoever has nearly stopped to get off, unless something else is meant by the key. It comes along with him.</summary>
[StepOrder(Frame = 10)]
public sealed class GettingOff : Interactable
{
    private MotorcycleManager? _ride;

    internal override bool ComesLast => true;

    protected override bool ServesRiders => true;

    internal static GettingOff Place(MotorcycleManager ride, Transform rider) =>
        Place<GettingOff>(ride.Object.Scene, "Getting off", rider.Position, 0f, made => (made._ride, made.objName) = (ride, "RIDE_GET_OFF"));

    protected override void OnFrame()
    {
        if (Player is { } player)
        {
            Transform.Position = player.Transform.Position;
        }

        base.OnFrame();
    }

    protected override bool IsOpen() => base.IsOpen() && _ride is { CanDismount: true };

    protected override bool Act() => _ride!.TryDismount();
}
