/*
 * While LooksDown reports that he is looking, he stands and turns to its current Face; otherwise
 * his hands stay free.
 */
using Corvane.Game.Quests.Climbing;

namespace Corvane.Play.Knacks;

/// <summary>From above he looks at each face.</summary>
internal sealed class FacesKnack(Wanderer player) : Knack<LooksDown>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { IsLooking: true } above)
        {
            return false;
        }

        Player.Stand();
        Player.LookAt(above.Face);
        return true;
    }
}
