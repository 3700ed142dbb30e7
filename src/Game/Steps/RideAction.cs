using Corvane.Engine.Content;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;

namespace Corvane.Game.Steps;

/// <summary>Takes the player along when the talk is over: whoever has sat in the bus with him gets off with him, too.</summary>
public sealed class RideAction : ActionTask
{
    /// <summary>The scene behind a stop or a door that is near.</summary>
    [MustBeSet] public string to = "";

    internal override bool IsRepeatable => true;

    public override string Summary => $"ride to {to}";

    protected override void Execute()
    {
        var doors = new List<Teleport>();
        Host.World.FindAll(doors);
        if (doors.Find(door => door.TargetScene?.sceneName == to) is { } stop)
        {
            stop.TakeAlong();
        }
        else
        {
            Log.Warning($"[RideAction] Nothing here leads to '{to}'.");
        }

        EndAction();
    }
}
