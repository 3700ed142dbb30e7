/*
 * Stands while the swinging lasts and presses E only in the middle; outside it Play still returns
 * true, so waiting counts as playing.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Signs;

namespace Corvane.Play.Knacks;

/// <summary>He presses in the middle.</summary>
internal sealed class SwingingKnack(Wanderer player) : Knack<Swinging>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsPlaying: true } swinging)
        {
            return false;
        }

        Player.Stand();
        if (swinging.IsMiddle)
        {
            Player.Press(Key.E, 0.4);
        }

        return true;
    }
}
