/*
 * Stands through the whole rally and presses E only while a return is due; between strokes Play
 * still returns true without a key.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Signs;

namespace Corvane.Play.Knacks;

/// <summary>He hits back what flies to him.</summary>
internal sealed class RallyKnack(Wanderer player) : Knack<Rally>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsPlaying: true } rally)
        {
            return false;
        }

        Player.Stand();
        if (rally.IsDue)
        {
            Player.Press(Key.E, 0.2);
        }

        return true;
    }
}
