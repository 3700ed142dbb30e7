/*
 * Turns him along the viewpoint's own forward direction, not towards it: the point aimed at lies
 * 10 from his body, so his place within the radius doesn't change the direction.
 */
using System.Numerics;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>He looks where somebody else once looked from there.</summary>
internal sealed class ViewpointKnack(Wanderer player) : Knack<Viewpoint>(player)
{
    public override bool Play(double now)
    {
        if (Game is not { } view || Vector3.Distance(view.Transform.Position, Player.Body!.Transform.Position) >= view.within)
        {
            return false;
        }

        Player.Stand();
        Player.Turn(Player.Body.Transform.Position + view.Transform.Forward * 10f);
        return true;
    }
}
