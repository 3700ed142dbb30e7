/*
 * Turns the opponent's time to impact into key presses, one decision per call. At zero or less he
 * punches at uneven intervals; above zero a sign is on, which _signAt dates (NaN for none) and
 * _answersAfter times, going to infinity after the slip so that a sign is answered once. These
 * fields and _pause are shared with the fights outside the ring.
 */
using Corvane.Engine.Input;
using Corvane.Game.Minigames.Ring;

namespace Corvane.Play;

/// <content>What he does in the ring.</content>
public sealed partial class Wanderer
{
    /// <summary>He sees the sign, slips, and has his answer ready. Whoever is patient slips at the last moment.</summary>
    private bool Box(double now)
    {
        const double Least = 0.2, Pause = 0.55;
        const float LastMoment = 0.24f, Breath = 40f;
        if (host.World.Find<BoxingArenaController>() is not { IsActiveVisit: true } ring)
        {
            return false;
        }

        // Let go before the next return, or he would keep walking between rounds.
        _grip.Set(Key.W, false);
        if (ring is not { IsRoundActive: true, PlayerFighter: { } own, Enemy: { } other })
        {
            return true;
        }

        float contact = other.TimeToImpact;
        if (contact <= 0f)
        {
            _signAt = double.NaN;
            if (now - _struck > _pause && own.Stamina > Breath)
            {
                (_struck, _pause) = (now, Pause * (0.8 + 0.8 * _chance.NextDouble()));
                Hold(other.CurrentState == BoxingFighter.State.Hit ? Key.I : _chance.Next(2) == 0 ? Key.J : Key.K, PressSeconds);
            }
        }
        else if (double.IsNaN(_signAt))
        {
            _signAt = now;
            // A reaction of 0.3 s becomes 0.255 to 0.345 s.
            _answersAfter = Math.Max(Least, Skill.Reaction) * (0.85 + 0.3 * _chance.NextDouble());
            if (_chance.NextDouble() < Skill.AtFirst)
            {
                // With contact 1 s away he waits at least 0.76 s.
                _answersAfter = Math.Max(_answersAfter, contact - LastMoment);
            }
        }
        else if (now - _signAt >= _answersAfter)
        {
            (_answersAfter, _struck) = (double.PositiveInfinity, now);
            Hold(_chance.Next(2) == 0 ? Key.LeftShift : Key.E, PressSeconds);
        }
        else if (now > _struck && own.CurrentState == BoxingFighter.State.Dodging)
        {
            Hold(Key.U, PressSeconds);
        }

        return true;
    }
}
