using Corvane.Engine.Animation;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Ends whatever somebody plays and lets him go on by himself.</summary>
public sealed class StopCharacterClipAction : ActionTask
{
    public override string Summary => "Stop Animation";

    protected override void Execute()
    {
        Agent.GetBelow<ClipPlayer>(true)?.StopAll();
        SimpleClipPlayer.GoOn(Agent.GetBelow<SimpleClipPlayer>(true));
        EndAction();
    }
}
