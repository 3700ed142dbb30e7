/*
 * Tests how far a relationship has come, as a minimum stage or as one exact stage. Somebody
 * without data gives false.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Whether somebody has become a friend, or more.</summary>
public sealed class CheckRelationshipStage : ConditionTask
{
    public string characterId = "";
    public RelationshipStage targetStage = RelationshipStage.Friend;
    public bool atLeastThisStage = true;

    public override string Summary => $"Relationship [{characterId}] Stage {(atLeastThisStage ? ">=" : "==")} {targetStage}";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    /// <summary>
    /// The &gt;= compares the numbers behind the enum, so it depends on RelationshipStage values
    /// rising with closeness.
    /// </summary>
    protected override bool Check() =>
        Acquaintances.TryFind(Service<RelationshipSystemManager>()!, characterId, nameof(CheckRelationshipStage), Log, out RelationshipData? data)
        && (atLeastThisStage ? data.currentStage >= targetStage : data.currentStage == targetStage);
}
