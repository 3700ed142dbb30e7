using Corvane.Game.Interaction;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>In a queue he asks whoever he stands before, looks at the ticket and hears what its owner says.</summary>
internal sealed class QueueKnack(Wanderer player) : Knack<Gathering>(player)
{
    private const float BeforeHimMetres = 1.7f;
    private const double ListensForSeconds = 2.6;

    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (!Player.HasTime || Player.Taken is not AskedSpot || now >= Player.TakenAt + ListensForSeconds)
        {
            return false;
        }

        Player.Stand();
        return true;
    }

    public override bool Spares(Interactable offered) => Game != null && Player.Kite is { Distance: >= BeforeHimMetres };
}
