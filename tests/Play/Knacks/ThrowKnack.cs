/*
 * Presses E when the offered thing carries ThrowsBack, yet always returns false, so the press
 * never counts as having played.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Fighting;

namespace Corvane.Play.Knacks;

/// <summary>What others throw he throws back.</summary>
internal sealed class ThrowKnack(Wanderer player) : Knack(player)
{
    public override bool Play(double now)
    {
        if (Player.Offered?.Get<ThrowsBack>() != null)
        {
            Player.Press(Key.E, 1.0);
        }

        return false;
    }
}
