using Corvane.Game.Economy;
using Corvane.Game.Save;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Quests.Daily;

/// <summary>Takes tokens and gives what they are worth.</summary>
public sealed class DailyTokenShopManager(DailyQuestManager dailies, IInventoryService things, SkinManager wardrobe, MoneyManager money, SaveSystemManager saves)
{
    public bool CanAfford(DailyTokenShopItem item) => dailies.DailyTokens >= item.tokenCost;

    /// <summary>Clothes that he has can't be given to him again.</summary>
    public bool IsOwned(DailyTokenShopItem item) => item.itemReward is CostumeSO costume && wardrobe.IsSkinOwned(costume);

    /// <summary>Nothing is paid for what can't be handed out.</summary>
    public bool TryPurchase(DailyTokenShopItem item)
    {
        if (!CanAfford(item) || IsOwned(item) || (item.itemReward == null && item.currencyAmount <= 0))
        {
            return false;
        }

        dailies.DailyTokens -= item.tokenCost;
        if (item.itemReward != null)
        {
            things.AddItem(item.itemReward);
        }
        else
        {
            money.AddCurrency(item.currencyType, item.currencyAmount);
        }

        saves.SaveGame();
        return true;
    }
}
