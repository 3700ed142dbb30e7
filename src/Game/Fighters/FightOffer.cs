using Corvane.Game.Combat.Mode;
using Corvane.Game.Interaction;

namespace Corvane.Game.Fighters;

/// <summary>Stands around somebody who is always up for a round: whoever comes near may begin one.</summary>
public sealed class FightOffer : Interactable
{
    protected override bool Act()
    {
        CombatModeManager? fights = World.Find<CombatModeManager>();
        fights?.EnterCombat();
        return fights != null;
    }
}
