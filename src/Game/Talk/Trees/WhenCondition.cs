namespace Corvane.Game.Talk.Trees;

/// <summary>when=flag_cup, when=after_M20: a line that counts only then.</summary>
internal sealed class WhenCondition(string when) : ConditionTask
{
    public override string Summary => when;

    protected override bool Check() => Service<Talks>()?.Holds(when) != false;
}
