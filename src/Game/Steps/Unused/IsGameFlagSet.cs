/*
 * Tests whether one flag of the saved game is set.
 */
using Corvane.Game.Save;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

public sealed class IsGameFlagSet : ConditionTask
{
    public string flagKey = "";

    public override string Summary => $"Game Flag [{flagKey}] is Set";

    protected override string? Initialize() => Service<SaveSystemManager>() == null ? "SaveSystemManager not found!" : null;

    /// <summary>
    /// An empty key gives false before the manager is asked.
    /// </summary>
    protected override bool Check() => flagKey.Length > 0 && Service<SaveSystemManager>()!.GetGameFlag(flagKey);
}
