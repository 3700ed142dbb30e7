/*
 * Answers each new sign at most once. Play notices a sign by the changed count, draws there
 * whether and when to answer, and presses on a later call; an infinite delay means no answer is
 * due.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Quests.Signs;

namespace Corvane.Play.Knacks;

/// <summary>He answers when somebody whistles, if he has understood why.</summary>
internal sealed class SignsKnack(Wanderer player) : Knack<Practice>(player)
{
    private const float PlaysWithinMetres = 6f;

    private int _answered;
    private double _signAt, _answersAfter = double.PositiveInfinity;

    public override bool Play(double now)
    {
        // A calling game counts from any distance, another only within 6.
        if (Game is not { IsPlaying: true } game || (!game.IsCalling && Vector3.Distance(game.Transform.Position, Player.Body!.Transform.Position) > PlaysWithinMetres))
        {
            return false;
        }

        Player.Stand();
        if (game.Signs != _answered)
        {
            (_answered, _signAt) = (game.Signs, now);
            // Unless he is being fooled, he answers with a chance of at least a half. A reaction
            // of 0.3 gives a delay from 0.5 to 0.8.
            _answersAfter = !game.IsFooling && Player.Chance.NextDouble() < Math.Max(0.5, Player.KnowsNextSign()) ? Player.Skill.Reaction + 0.2 + 0.3 * Player.Chance.NextDouble() : double.PositiveInfinity;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            Key key = game.answer switch { SignAnswer.Use or SignAnswer.Fall => Key.E, SignAnswer.Guard => Key.Q, SignAnswer.Jump => Key.Space, _ => Key.LeftShift };
            if (game.Holds > 0f)
            {
                Player.Hold(key, game.Holds + 0.2);
            }
            else
            {
                Player.Tap(key);
            }
        }

        return true;
    }
}
