/*
 * Fights a boxing round by the opponent's time to impact: Play stands and hands over to Box, which
 * strikes while no blow is coming and dodges once one is. The fields carry the sign, the answer's
 * delay and the last strike from call to call.
 */
using Corvane.Engine.Input;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Quests;

namespace Corvane.Play.Knacks;

/// <summary>He sees the sign, slips, and has his answer ready. Whoever is patient slips at the last moment.</summary>
internal sealed class RingKnack(Wanderer player) : Knack<BoxingArenaController>(player)
{
    private const double LeastReaction = 0.2, StrikesEvery = 0.55;
    private const float LastMoment = 0.24f, TiredBelow = 40f;

    /// <summary>
    /// NaN in _signAt means that no blow is pending.
    /// </summary>
    private double _signAt = double.NaN, _answersAfter, _struckAt, _pause = StrikesEvery;

    public override bool Play(double now)
    {
        if (Game is not { IsActiveVisit: true } ring)
        {
            return false;
        }

        Player.Stand();
        if (ring is { IsRoundActive: true, PlayerFighter: { } own, Enemy: { } other })
        {
            Box(now, own, other);
        }

        return true;
    }

    /// <summary>Nobody boxes on his way to somebody beside the ring.</summary>
    public override bool Spares(Interactable offered) => offered is BoxingRingTrigger && Player.Step is not { type: ObjectiveType.WinBoxing or ObjectiveType.WinBoxingTournament };

    private void Box(double now, BoxingFighter own, BoxingFighter other)
    {
        float contact = other.TimeToImpact;
        if (contact <= 0f)
        {
            _signAt = double.NaN;
            // Each strike draws the next pause anew, from 0.44 up to 0.88, which is 0.55 times 0.8
            // to 1.6.
            if (now - _struckAt > _pause && own.Stamina > TiredBelow)
            {
                (_struckAt, _pause) = (now, StrikesEvery * (0.8 + 0.8 * Player.Chance.NextDouble()));
                Player.Tap(other.CurrentState == BoxingFighter.State.Hit ? Key.I : Player.Chance.Next(2) == 0 ? Key.J : Key.K);
            }
        }
        else if (double.IsNaN(_signAt))
        {
            _signAt = now;
            _answersAfter = Math.Max(LeastReaction, Player.Skill.Reaction) * (0.85 + 0.3 * Player.Chance.NextDouble());
            if (Player.Chance.NextDouble() < Player.Skill.AtFirst)
            {
                // With contact 0.9 away the wait becomes at least 0.66, which leaves 0.24 until
                // impact.
                _answersAfter = Math.Max(_answersAfter, contact - LastMoment);
            }
        }
        else if (now - _signAt >= _answersAfter)
        {
            (_answersAfter, _struckAt) = (double.PositiveInfinity, now);
            // The infinite delay allows one dodge per sign, until contact falls to zero and clears
            // it.
            Player.Tap(Player.Chance.Next(2) == 0 ? Key.LeftShift : Key.E);
        }
        else if (now > _struckAt && own.CurrentState == BoxingFighter.State.Dodging)
        {
            // The dodge sets _struckAt to now, so its counter can only follow on a later call.
            Player.Tap(Key.U);
        }
    }
}
