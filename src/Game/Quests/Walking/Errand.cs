using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// A way through the town that the player drives or walks: the kite leads him from corner to corner, and at the last one the step is
/// done. Whoever knows a shorter way may take it, and whoever was too slow goes on from where he is. It lies where the way begins, so
/// that it is there before he sets out.
/// </summary>
public sealed class Errand : StepPart
{
    private const float Passed = 16f, Search = 4f;

    /// <summary>Its corners, from its first place.</summary>
    public List<Vector3> way = [];

    /// <summary>How near one has to come to the last of them.</summary>
    public float within = 6f;

    [Inject] private MotorcycleManager _ride = null!;

    private Vector3 _home;

    /// <summary>How many corners lie behind him.</summary>
    public int Corner { get; private set; }

    /// <summary>Nobody drives on into the table that he was to bring it to.</summary>
    public override bool MayLeave => !IsOver || !_ride.IsMounted;

    private bool IsOver => Corner == way.Count;

    private bool HasVehicle => Step.Progress?.requiredVehicleKind is null or VehicleKind.None || Step.Progress.requiredVehicleKind == _ride.MountedVehicleKind;

    protected override void OnWake() => _home = Transform.Position;

    protected override void OnStart()
    {
        Step.BelongToTown(Object);
        Lead();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsOver && Step.IsDone && _ride.IsMounted)
        {
            _ride.StopAndGetOff();
        }

        if (!Step.IsOpen || !HasVehicle || Player is not { } player)
        {
            return;
        }

        for (int i = way.Count - 1; i >= Corner; i--)
        {
            if (Maths.Level(_home + way[i] - player.Transform.Position).Length() < (i == way.Count - 1 ? within : Passed))
            {
                Corner = i + 1;
                Lead();
                break;
            }
        }

        if (IsOver)
        {
            Finish();
        }
    }

    private void Lead()
    {
        Vector3 next = _home + way[Math.Min(Corner, way.Count - 1)];
        Transform.Position = Host.Navigation.Nearest(next, Search, out Vector3 ground) ? ground : next;
    }
}
