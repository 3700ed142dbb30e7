/*
 * Tests how much a character likes the player by comparing the stored relationship level with a
 * fixed number. Initialize reports a missing relationship manager, and Check then fetches the
 * character's data and applies the chosen comparison.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Whether somebody likes the player that much.</summary>
public sealed class CheckRelationshipLevel : ConditionTask
{
    public string characterId = "";
    public Comparison comparison = Comparison.GreaterOrEqualTo;
    public int compareValue = 50;

    public override string Summary => $"Relationship [{characterId}] {Symbol} {compareValue}";

    private string Symbol => comparison switch
    {
        Comparison.EqualTo => "==",
        Comparison.GreaterThan => ">",
        Comparison.LessThan => "<",
        Comparison.GreaterOrEqualTo => ">=",
        _ => "<=",
    };

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    protected override bool Check()
    {
        // Somebody who can't be found gives false whatever the comparison, so even LessThan
        // doesn't hold for him.
        if (!Acquaintances.TryFind(Service<RelationshipSystemManager>()!, characterId, nameof(CheckRelationshipLevel), Log, out RelationshipData? data))
        {
            return false;
        }

        // Only the sign counts: a level of 60 against 50 is positive, so GreaterThan and
        // GreaterOrEqualTo hold.
        int difference = data.relationshipLevel.CompareTo(compareValue);
        return comparison switch
        {
            Comparison.EqualTo => difference == 0,
            Comparison.GreaterThan => difference > 0,
            Comparison.LessThan => difference < 0,
            Comparison.GreaterOrEqualTo => difference >= 0,
            _ => difference <= 0,
        };
    }
}

public enum Comparison
{
    EqualTo,
    GreaterThan,
    LessThan,
    GreaterOrEqualTo,
    LessOrEqualTo,
}
