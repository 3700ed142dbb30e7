using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;

namespace Corvane.Game.Fighters;

/// <summary>Stands around somebody who is always up for a round: whoever comes near may begin one, and is asked before.</summary>
public sealed class FightOffer : Interactable
{
    [Inject] private UIRegistry _uiRegistry = null!;

    /// <summary>Everybody else is talked to first.</summary>
    internal override bool ComesLast => true;

    protected override bool Act()
    {
        if (World.Find<CombatModeManager>() is not { } fights)
        {
            return false;
        }

        _uiRegistry.ShowConfirmation(Host.Texts.Get("FIGHT_OFFER", values: [objName]), fights.EnterCombat, null);
        return true;
    }
}
