/*
 * Brings a relationship to a given level by raising or lowering it by the difference. Execute
 * looks the character up, and ends as a failure if Acquaintances names a problem.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Brings somebody's liking to a number, with all that a change brings along.</summary>
public sealed class SetRelationshipLevel : ActionTask
{
    private const int Most = 100;

    public string characterId = "";
    public int level = 50;

    public override string Summary => $"Set Relationship [{characterId}] = {level}";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    protected override void Execute()
    {
        RelationshipSystemManager registry = Service<RelationshipSystemManager>()!;
        if (Acquaintances.TryFind(registry, characterId, nameof(SetRelationshipLevel), Log, out RelationshipData? data))
        {
            int target = Math.Clamp(level, 0, Most);
            // A level of 120 is cut to 100, so from 70 it rises by 30. A level of 50 gives -20 and
            // lowers by 20. No difference calls neither method.
            int change = target - data.relationshipLevel;
            if (change > 0)
            {
                registry.IncreaseRelationshipLevel(characterId, change);
            }
            else if (change < 0)
            {
                registry.DecreaseRelationshipLevel(characterId, -change);
            }

            Log.Info($"[SetRelationshipLevel] Set relationship with {characterId} to {target}");
        }

        EndAction(Acquaintances.Problem(registry, characterId) == null);
    }
}
