/*
 * Tests whether a character is the player's partner or open to dating.
 */
using Corvane.Game.Friends;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Whether somebody goes out with the player, or would.</summary>
public sealed class IsDatingCharacter : ConditionTask
{
    public string characterId = "";

    public override string Summary => $"Is Dating [{characterId}]";

    protected override string? Initialize() => Acquaintances.Missing(Service<RelationshipSystemManager>());

    /// <summary>
    /// Either flag is enough, and missing data fails the pattern, so an unknown character gives
    /// false.
    /// </summary>
    protected override bool Check() => Service<RelationshipSystemManager>()!.GetRelationshipData(characterId) is { } data && (data.isDateable || data.isPartner);
}
