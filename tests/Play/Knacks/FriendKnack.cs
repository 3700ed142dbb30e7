using Corvane.Engine.Input;
using Corvane.Game.Friends;
using Corvane.Game.Quests;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Friends;

namespace Corvane.Play.Knacks;

/// <summary>He gives a friend what the story names, or whatever lies on top in his backpack, or fights a round with him, if that is what he came for.</summary>
internal sealed class FriendKnack(Wanderer player) : Knack<SocialInteractUI>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game is not { } menu)
        {
            return false;
        }

        if (Player.Errand is { type: ObjectiveType.WinSparring } or { type: ObjectiveType.GiftNPC, targetType.Length: 0 } && IsMeant(menu))
        {
            Player.Point(Player.Host.World.Find<ConfirmationUI>()?.okButton is { Object.IsActive: true } yes ? yes
                : Player.Errand.type == ObjectiveType.WinSparring ? menu.sparringButton
                : menu.giftUIPanel is not { ActiveSelf: true } ? menu.giveGiftButton
                : menu.SelectedGift != null ? menu.confirmGiftButton
                : Wanderer.ButtonsBelow(menu.giftItemContainer).FirstOrDefault());
            return true;
        }

        if (Player.Step is { type: ObjectiveType.GiftNPC, targetType: { Length: > 0 } present })
        {
            // Whoever is asked for a present has it before him; then he looks through what he owns.
            Player.Stand();
            Player.Press(menu.giftUIPanel is { ActiveSelf: true } && menu.SelectedGift?.itemID != present ? Key.Right : Key.Enter, Wanderer.Reads);
            return true;
        }

        return false;
    }

    private bool IsMeant(SocialInteractUI menu) => Player.Errand!.type != ObjectiveType.GiftNPC
        || Player.Service<NPCSpawner>().GetSpawnedNPC(Player.Errand.npcId)?.GetBelow<SocialNPC>(true)?.objName == menu.npcNameText?.Text;
}
