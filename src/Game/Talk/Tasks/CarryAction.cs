using Corvane.Game.Player;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Talk.Tasks;

/// <summary>From now on the player carries a thing in his hand, also after the talk; without one he puts it down.</summary>
public sealed class CarryAction : ActionTask
{
    public string thing = "";

    public override string Summary => $"carries {thing}";

    protected override void Execute()
    {
        if (Service<IPlayerService>()?.PlayerManager is { } player)
        {
            CarriedThing.Give(player.Object, thing);
        }

        EndAction();
    }
}
