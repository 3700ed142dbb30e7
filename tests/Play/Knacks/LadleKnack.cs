/*
 * Keeps E while pouring only as long as the level is below 0.92; at 0.92 itself the comparison is
 * already false.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>He pours until it is nearly full.</summary>
internal sealed class LadleKnack(Wanderer player) : Knack<Ladling>(player)
{
    private const float Full = 0.92f;

    public override bool Play(double now)
    {
        if (Game is not { IsPouring: true } ladling)
        {
            return false;
        }

        Player.Stand();
        Player.Keep(Key.E, ladling.Level < Full);
        return true;
    }
}
