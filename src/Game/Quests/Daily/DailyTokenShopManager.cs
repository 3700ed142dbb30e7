using Corvane.Game.Economy;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Daily;

/// <summary>Takes tokens and gives what they are worth.</summary>
public sealed class DailyTokenShopManager(DailyQuestManager dailies, IInventoryService things, MoneyManager money, SaveSystemManager saves)
{
    public bool CanAfford(DailyTokenShopItem item) => dailies.DailyTokens >= item.tokenCost;

    /// <summary>Nothing is paid for what can't be handed out.</summary>
    public bool TryPurchase(DailyTokenShopItem item)
    {
        if (!CanAfford(item) || (item.itemReward == null && item.currencyAmount <= 0))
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
