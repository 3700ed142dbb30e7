/*
 * Tells a forward dodge from a backward one; forward is the default.
 */
namespace Corvane.Game.Combat;

public enum DodgeDirection
{
    Forward = 0,
    Backward = 1,
}
