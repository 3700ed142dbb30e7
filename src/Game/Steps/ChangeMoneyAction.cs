using Corvane.Game.Economy;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Money that is seen in a talk is money that one has: somebody gets some, or loses at most what he has.</summary>
public sealed class ChangeMoneyAction : ActionTask
{
    public int gold;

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
        if (gold > 0)
        {
            money.AddCurrency(CurrencyType.Gold, gold);
        }
        else if (Math.Min(-gold, money.Gold) is var lost and > 0)
        {
            money.SpendCurrency(CurrencyType.Gold, lost);
        }
    }
}
