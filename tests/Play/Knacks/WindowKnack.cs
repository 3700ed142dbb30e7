using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>He gives something to whoever runs beside his car.</summary>
internal sealed class WindowKnack(Wanderer player) : Knack<AtTheWindow>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game is { IsAsked: true })
        {
            Player.Press(Key.E, 1.2);
        }

        return false;
    }
}
