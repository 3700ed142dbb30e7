/*
 * Holds W and balances by the pole's current lean on each call while climbing; otherwise it
 * returns false and touches no key.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Climbing;

namespace Corvane.Play.Knacks;

/// <summary>Up, and against wherever it leans.</summary>
internal sealed class PoleKnack(Wanderer player) : Knack<Pole>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsClimbing: true } pole)
        {
            return false;
        }

        Player.Grip.Set(Key.W, true);
        Player.Balance(pole.Lean);
        return true;
    }
}
