using Corvane.Engine.Animation;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Steps;

/// <summary>Somebody has a paper on his forehead, and keeps it.</summary>
public sealed class StickAction : ActionTask
{
    /// <summary>His id in the talk.</summary>
    public string who = "";
    public string thing = "";

    public override string Summary => $"{who} has a {thing} on his forehead";

    protected override void Execute()
    {
        // Told with portraits nobody is there to wear it.
        var actors = new List<StageActor>();
        Host.World.FindAll(actors);
        if (actors.Find(actor => actor.Person == who)?.Object.Get<ClipPlayer>() is { } body && body.SocketOf(Bone.Head).Transform.Find(thing) == null)
        {
            OnForehead.Stick(body, thing);
        }

        EndAction();
    }
}
