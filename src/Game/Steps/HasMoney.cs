using Corvane.Game.Economy;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Whether what the player has in his purse fits what is said about it.</summary>
public sealed class HasMoney : ConditionTask
{
    public int least, most = int.MaxValue;

    protected override bool Check() => Service<MoneyManager>() is { } money && money.Gold >= least && money.Gold <= most;
}
