/*
 * Buys by pointing at one button per call, chosen afresh from what the shop shows, so no progress
 * has to be remembered between calls.
 */
using Corvane.Engine.Interface;
using Corvane.Game.Quests;
using Corvane.Game.Things;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Goods;

namespace Corvane.Play.Knacks;

/// <summary>He buys what an errand names, a piece at a time, until there is enough.</summary>
internal sealed class ShopKnack(Wanderer player) : Knack<ItemShopUI>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game is not { } shop || Player.Errand is not { type: ObjectiveType.CollectItems } step || Player.Service<InventoryManager>().Find(step.targetType) is not { } wanted)
        {
            return false;
        }

        string name = wanted.GetDisplayName(Player.Host.Texts);
        // Tested from the last step backwards: an open confirmation first, then the buy button
        // once the details show the wanted name, and otherwise the card with that name.
        Player.Point(Player.Host.World.Find<ConfirmationUI>()?.okButton is { Object.IsActive: true } yes ? yes
            : shop.detailNameText?.Text == name ? shop.buyButton
            : Wanderer.ButtonsBelow(shop.cardContent).Find(card => card.Object.GetBelow<Label>()?.Text == name));
        return true;
    }
}
