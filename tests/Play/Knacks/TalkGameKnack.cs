/*
 * Presses E in a talk's game once a press has been wanted for longer than a drawn delay. The first
 * call that sees the wish only starts the clock.
 */
using Corvane.Engine.Input;
using Corvane.Game.Talk;

namespace Corvane.Play.Knacks;

/// <summary>He presses the key of a game within a talk when it is his turn.</summary>
internal sealed class TalkGameKnack(Wanderer player) : Knack<DialogueScreen>(player)
{
    private const double LeastReaction = 0.12;

    private double _signAt = double.NaN, _answersAfter;

    public override Urgency Urgency => Urgency.AtOnce;

    public override bool Play(double now)
    {
        if (Game is not { IsInGame: true } game)
        {
            return false;
        }

        Player.Stand();
        if (!game.WantsPress)
        {
            // Forgetting the sign here makes the next wish draw a new delay; a reaction of 0.1
            // gives 0.12 to 0.27.
            _signAt = double.NaN;
        }
        else if (double.IsNaN(_signAt))
        {
            (_signAt, _answersAfter) = (now, Math.Max(LeastReaction, Player.Skill.Reaction) + 0.15 * Player.Chance.NextDouble());
        }
        else if (now - _signAt > _answersAfter)
        {
            Player.Press(Key.E, 0.2);
        }

        return true;
    }
}
