using Corvane.Engine.Input;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>He stands still as long as he holds them together.</summary>
internal sealed class PlugsKnack(Wanderer player) : Knack<Dimming>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsHolding: true })
        {
            // The kite has gone once he stands before it.
            if (Game != null && Player.Kite is not { IsFlying: true } && Player.Offered != null)
            {
                Player.Press(Key.E, 1.0);
            }

            return false;
        }

        Player.Stand();
        return true;
    }
}
