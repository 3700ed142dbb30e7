using Corvane.Game.Economy;
using Corvane.Game.Talk;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>Money lies there, and somebody knows whose it was.</summary>
public sealed class EnvironmentFindEncounter : EncounterBase
{
    public int goldAmount = 20;

    public override EncounterKind Kind => EncounterKind.EnvironmentFind;

    /// <summary>Nobody finds anything where there is nothing to tell about it.</summary>
    public override bool CanTrigger(EncounterContext context) => context.Get<Talks>().LinesOf("encounter_find", context.Zone.name).Any();

    public override bool Begin(EncounterContext context)
    {
        context.Get<MoneyManager>().AddCurrency(CurrencyType.Gold, goldAmount);
        context.Get<Talks>().Say("encounter_find", context.Zone.name);
        return true;
    }
}
