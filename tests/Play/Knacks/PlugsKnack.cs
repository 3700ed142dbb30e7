using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>He lets go of everything as long as he holds them together.</summary>
internal sealed class PlugsKnack(Wanderer player) : Knack<Dimming>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsHolding: true })
        {
            return false;
        }

        Player.Rest();
        return true;
    }
}
