/*
 * Tells the gold balance from the diamond balance in money calls.
 */
namespace Corvane.Game.Economy;

public enum CurrencyType
{
    Gold = 0,
    Diamond = 1,
}
