/*
 * Stands still only while the lookout is looking, yet asks for care as soon as it is near, looking
 * or not.
 */
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>He keeps still while somebody looks.</summary>
internal sealed class LookoutKnack(Wanderer player) : Knack<Lookout>(player)
{
    public override bool IsCareful => Game is { IsNear: true };

    public override bool Play(double now)
    {
        if (Game is not { IsLooking: true })
        {
            return false;
        }

        Player.Stand();
        return true;
    }
}
