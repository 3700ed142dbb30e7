using Corvane.Engine.Input;
using Corvane.Game.Quests.Fighting;

namespace Corvane.Play.Knacks;

/// <summary>The key says that it calls somebody: he can do with that in a fight.</summary>
internal sealed class DogsKnack(Wanderer player) : Knack(player)
{
    public override bool Play(double now)
    {
        if (Player.Offered?.Get<DogRing>() != null)
        {
            Player.Press(Key.E, 1.0);
        }

        return false;
    }
}
