/*
 * Numbers five tiers upwards from Normal, which an unset field holds.
 */
namespace Corvane.Game.Player;

public enum CharacterTier
{
    Normal = 0,
    Common = 1,
    Rare = 2,
    SuperRare = 3,
    SuperSuperRare = 4,
}
