/*
 * Plain numbers, not the flags of CharacterType: Ally is 1 here, 2 there.
 */
namespace Corvane.Game.Player;

public enum CharacterRole
{
    Player = 0,
    Ally = 1,
}
