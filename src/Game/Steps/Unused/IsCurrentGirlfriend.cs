/*
 * Tests whether the given character is the current girlfriend according to the relationship
 * manager.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

public sealed class IsCurrentGirlfriend : ConditionTask
{
    public string characterId = "";

    public override string Summary => $"Is Girlfriend [{characterId}]";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    /// <summary>
    /// An empty characterId gives false before the manager is asked.
    /// </summary>
    protected override bool Check() => characterId.Length > 0 && Service<RelationshipSystemManager>()!.GetCurrentGirlfriendId() == characterId;
}
