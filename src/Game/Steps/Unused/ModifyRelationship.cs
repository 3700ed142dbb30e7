/*
 * Raises or lowers a character's liking by a fixed amount. Execute fails with the problem that
 * Acquaintances names, if there is one; otherwise the sign of the amount picks the manager's
 * method.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Lets somebody like the player more, or less.</summary>
public sealed class ModifyRelationship : ActionTask
{
    public string characterId = "";
    public int amount = 5;

    public override string Summary => $"Relationship [{characterId}] {(amount >= 0 ? "+" : "")}{amount}";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    protected override void Execute()
    {
        RelationshipSystemManager registry = Service<RelationshipSystemManager>()!;
        if (Acquaintances.Problem(registry, characterId) is { } problem)
        {
            Fail(problem);
            return;
        }

        // An amount of 0 takes the other branch, as an increase by 0.
        if (amount < 0)
        {
            // The method already gives the direction, so an amount of -5 is passed as 5.
            registry.DecreaseRelationshipLevel(characterId, -amount);
            Log.Info($"[ModifyRelationship] Decreased relationship with {characterId} by {-amount}");
        }
        else
        {
            registry.IncreaseRelationshipLevel(characterId, amount, true);
            Log.Info($"[ModifyRelationship] Increased relationship with {characterId} by {amount}");
        }

        EndAction();
    }
}
