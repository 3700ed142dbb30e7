using Corvane.Engine;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Gate;

/// <summary>What was in the cash box, on its way to those who have paid into it: as money, or as the breakfast that it has bought.</summary>
public sealed class CashBox : Sharing
{
    private const int OneFoot = 15;

    /// <summary>Who hops for half the price.</summary>
    public List<string> hoppers = [];

    /// <summary>The pieces that the coins in it buy; one of those is the player's own.</summary>
    public int pieces = 6;

    [Inject] private SaveSystemManager _saves = null!;

    private protected override string Kind => IsFood ? "tempeh" : "back";

    private bool IsFood => _saves.GetGameFlag("box_tempeh");

    private protected override bool Prepare()
    {
        if (IsFood)
        {
            amount = pieces;
        }
        else
        {
            (isMoney, give, giveOwn, rest) = (true, "BOX_GIVE", "BOX_GIVE_OWN", "BOX_COINS");
        }

        return IsFood || _saves.GetGameFlag("box_back");
    }

    private protected override int DueTo(string who) => IsFood ? 1 : hoppers.Contains(who) && !_saves.GetGameFlag(TicketCheck.PaidFlag + who) ? OneFoot : 2 * OneFoot;
}
