/*
 * Copies a character's relationship level into a blackboard variable of the talk, and ends as a
 * failure if there is a problem with the character.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Writes into a variable of the talk how much somebody likes the player.</summary>
public sealed class GetRelationshipLevel : ActionTask
{
    public string characterId = "";

    /// <summary>The variable's name.</summary>
    public string saveAs = "";

    public override string Summary => $"Get Relationship [{characterId}] → {saveAs}";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    protected override void Execute()
    {
        RelationshipSystemManager registry = Service<RelationshipSystemManager>()!;
        int level = 0;
        if (Acquaintances.TryFind(registry, characterId, nameof(GetRelationshipLevel), Log, out RelationshipData? data))
        {
            level = data.relationshipLevel;
            Log.Info($"[GetRelationshipLevel] Got relationship with {characterId}: {level}");
        }

        // Written after a failed lookup too, so later steps read 0 and not a value left from
        // before.
        Tree.Blackboard.Set(saveAs, level);
        EndAction(Acquaintances.Problem(registry, characterId) == null);
    }
}
