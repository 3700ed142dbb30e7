/*
 * While some bulb is being turned, he stands and alternates between two keys by the clock alone,
 * so nothing has to be remembered between frames.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>To the left and to the right in turn, until it burns.</summary>
internal sealed class BulbKnack(Wanderer player) : Knack(player)
{
    private const double TurnSeconds = 0.25;

    private readonly List<Bulb> _bulbs = [];

    public override bool Play(double now)
    {
        _bulbs.Clear();
        Player.Host.World.FindAll(_bulbs);
        if (!_bulbs.Exists(static bulb => bulb.IsTurned))
        {
            return false;
        }

        Player.Stand();
        // The remainder runs from 0 to 0.5: at 0.1 he holds D, at 0.3 A.
        Player.Hold(now % (TurnSeconds * 2.0) < TurnSeconds ? Key.D : Key.A, 0.2);
        return true;
    }
}
