using Corvane.Game.Interaction;
using Corvane.Game.Quests.Bell;

namespace Corvane.Play.Knacks;

/// <summary>A rope is pulled when the bell comes back.</summary>
internal sealed class RopeKnack(Wanderer player) : Knack(player)
{
    public override bool Spares(Interactable offered) => offered.Get<BellRope>() is { Pulls: > 0, IsRight: false };
}
