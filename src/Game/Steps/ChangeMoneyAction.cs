using Corvane.Game.Economy;
using Corvane.Game.Save;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Money that is seen in a talk is money that one has: somebody gets some, or loses at most what he has.</summary>
public sealed class ChangeMoneyAction : ActionTask
{
    public int gold;

    /// <summary>A loss under this name is what comes back under it, be it less than it was meant to be.</summary>
    public string purse = "";

    internal override bool IsRepeatable => true;

    public override string Summary => $"{gold:+0;-0} gold";

    protected override void Execute()
    {
        Tree.Consequences.Add(Pay);
        EndAction();
    }

    private void Pay()
    {
        MoneyManager money = Service<MoneyManager>()!;
        SaveSystemManager saves = Service<SaveSystemManager>()!;
        if (gold > 0)
        {
            money.AddCurrency(CurrencyType.Gold, purse.Length > 0 ? saves.GetIntValue(purse, gold) : gold);
            return;
        }

        int lost = Math.Min(-gold, money.Gold);
        if (lost > 0)
        {
            money.SpendCurrency(CurrencyType.Gold, lost);
        }

        if (purse.Length > 0)
        {
            saves.SetIntValue(purse, lost);
        }
    }
}
