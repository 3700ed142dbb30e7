/*
 * Runs a cycle on one time, _looksAt: he walks on until then, looks at the followers for 2.5 s,
 * and turns back to his way for 1.2 s.
 */
using System.Numerics;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>Whoever has time and hears steps behind him in the dark turns round, now and then.</summary>
internal sealed class FollowersKnack(Wanderer player) : Knack<SilentFollowers>(player)
{
    private const double ListensForSeconds = 7.0, LooksForSeconds = 2.5, TurnsBackInSeconds = 1.2;

    private double _looksAt;

    public override Urgency Urgency => Urgency.InPeace;

    public override bool Play(double now)
    {
        if (!Player.HasTime || Game is not { AreThere: true } followers || now < _looksAt)
        {
            return false;
        }

        // A time long past also ends here, as the initial 0 does, so he first listens for 7 s
        // instead of turning at once.
        if (now > _looksAt + LooksForSeconds + TurnsBackInSeconds)
        {
            _looksAt = now + ListensForSeconds;
            return false;
        }

        Player.Stand();
        Player.Turn(now > _looksAt + LooksForSeconds && Player.FindWay(out Vector3 next, out _) ? next : followers.Place);
        return true;
    }
}
