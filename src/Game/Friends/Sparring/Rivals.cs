using Corvane.Game.Core;
using Corvane.Game.Gangs;

namespace Corvane.Game.Friends.Sparring;

/// <summary>Who fights a friendly match: whoever belongs to the gang, knows the player a little, or trains anyway.</summary>
public sealed class Rivals(RelationshipSystemManager bonds, GangManager gang)
{
    private const int From = 20;

    /// <param name="where">Where one would ask him.</param>
    public bool Would(NPCDataSO friend, SpawnArea where) =>
        friend.canSpar && (where == SpawnArea.GYM || (friend.recruitAllyCharacter is { } ally && gang.IsAllyAvailable(ally)) || LevelOf(friend) >= From);

    private int LevelOf(NPCDataSO friend) =>
        friend.relationShipData is { } bond ? bonds.GetRelationshipData(bond.characterId)?.relationshipLevel ?? bond.startingRelationshipLevel : 0;
}
