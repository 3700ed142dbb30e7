using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Friends;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Quests;
using Corvane.Game.Things;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Friends;
using Corvane.Game.UI.Goods;

namespace Corvane.Play;

/// <content>What somebody wants from the shop, as a present or with bare fists: he finds the buttons with the mouse.</content>
public sealed partial class Wanderer
{
    private bool _isPointing;

    /// <summary>What one of the day's errands wants next; nothing while he follows a story.</summary>
    private QuestObjective? Errand => host.Services.Resolve<QuestManager>()!.GetPriorityActiveQuest() is { questType: QuestType.Daily } ? Step : null;

    /// <summary>Buys what the errand names, a piece at a time, until there is enough.</summary>
    private bool Shop()
    {
        if (host.World.Find<ItemShopUI>() is not { } shop || Errand is not { type: ObjectiveType.CollectItems } step
            || host.Services.Resolve<InventoryManager>()!.Find(step.targetType) is not { } wanted)
        {
            return false;
        }

        string name = wanted.GetDisplayName(host.Texts);
        Point(host.World.Find<ConfirmationUI>()?.okButton is { Object.IsActive: true } yes ? yes
            : shop.detailNameText?.Text == name ? shop.buyButton
            : Under(shop.cardContent).Find(card => card.Object.GetBelow<Label>()?.Text == name));
        return true;
    }

    /// <summary>Gives the friend before him whatever lies on top in his backpack, or fights a round with him, if that is what he came for.</summary>
    private bool Befriend()
    {
        if (host.World.Find<SocialInteractUI>() is not { } menu || Errand is not ({ type: ObjectiveType.WinSparring } or { type: ObjectiveType.GiftNPC, targetType.Length: 0 })
            || (Errand.type == ObjectiveType.GiftNPC && host.Services.Resolve<NPCSpawner>()!.GetSpawnedNPC(Errand.npcId)?.GetBelow<SocialNPC>(true)?.objName != menu.npcNameText?.Text))
        {
            return false;
        }

        Point(host.World.Find<ConfirmationUI>()?.okButton is { Object.IsActive: true } yes ? yes
            : Errand.type == ObjectiveType.WinSparring ? menu.sparringButton
            : menu.giftUIPanel is not { ActiveSelf: true } ? menu.giveGiftButton
            : menu.SelectedGift != null ? menu.confirmGiftButton
            : Under(menu.giftItemContainer).FirstOrDefault());
        return true;
    }

    /// <summary>For an exam that has to be passed he has learned.</summary>
    private bool Know()
    {
        if (host.World.Find<SchoolExamController>() is not { Question: { } question, resultPanel: not { ActiveSelf: true } } exam || Errand is not { type: ObjectiveType.CompleteExam, completeEvenIfWrong: false })
        {
            return false;
        }

        Point(exam.answerButtons[question.Right]);
        return true;
    }

    /// <summary>Writes to the first school on the list.</summary>
    private bool Write()
    {
        if (host.World.Find<SchoolSelectionUI>() == null || Errand is not { type: ObjectiveType.WinBrawl })
        {
            return false;
        }

        host.Devices.Set(Key.W, false);
        Press(Key.Enter, Reads);
        return true;
    }

    private static List<Button> Under(Rectangle? sheet)
    {
        var buttons = new List<Button>();
        sheet?.Object.GetAllBelow(buttons);
        return buttons;
    }

    /// <summary>First the mouse goes there, then it is pressed. Where there is nothing to press he goes away again.</summary>
    private void Point(Button? button)
    {
        host.Devices.Set(Key.W, false);
        if (button is not { Object.IsActive: true })
        {
            Press(Key.Escape, Reads);
        }
        else if (_isPointing)
        {
            _isPointing = false;
            host.Devices.Set(MouseButton.Left, true);
        }
        else if (host.Time.RealNow - _pressed > Reads)
        {
            (_pressed, _isPointing) = (host.Time.RealNow, true);
            host.Devices.Pointer = button.Rectangle.ScreenArea.Center;
        }
    }
}
