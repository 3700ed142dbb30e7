using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Vehicles;

/// <summary>The player's own motorcycle, where he left it.</summary>
public sealed class ParkedMotorcycle : StandingVehicle
{
    /// <summary>He needn't stand against it, nor on the right side of it.</summary>
    private static readonly Vector3 s_reach = new(4f, 2f, 4.4f);

    public static ParkedMotorcycle Place(Scene scene, MotorcycleDataSO vehicle, Vector3 place, float yaw, bool hasJustStopped)
    {
        ParkedMotorcycle parked = Place<ParkedMotorcycle>(scene, "Own motorcycle", place, yaw, made => (made.vehicle, made.objName) = (vehicle, "RIDE_GET_ON"));
        parked.Get<BoxCollider>()!.Size = s_reach;
        parked.Show(hasJustStopped);
        return parked;
    }
}
