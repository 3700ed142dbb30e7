/*
 * Numbers four ranks upwards from Basic, which an unset field holds.
 */
namespace Corvane.Game.Player;

public enum EnemyRank
{
    Basic = 0,
    Tough = 1,
    Elite = 2,
    Boss = 3,
}
