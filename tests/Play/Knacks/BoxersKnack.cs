/*
 * While a BoxersUI is found, he stands and presses Enter, paced by Wanderer.Reads; without one,
 * Play returns false and leaves him free.
 */
using Corvane.Engine.Input;
using Corvane.Game.Minigames.Ring;

namespace Corvane.Play.Knacks;

/// <summary>He takes the first opponent on the list.</summary>
internal sealed class BoxersKnack(Wanderer player) : Knack<BoxersUI>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game == null)
        {
            return false;
        }

        Player.Stand();
        Player.Press(Key.Enter, Wanderer.Reads);
        return true;
    }
}
