/*
 * Holds what daily tokens can buy; the content check wants texts and a positive amount of money
 * from each entry without a thing. An entry takes its name, description and picture from its
 * thing, or else from its own keys and currency.
 */
using Corvane.Engine.Content;
using Corvane.Engine.Localisation;
using Corvane.Game.Economy;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Daily;

/// <summary>What tokens of whole days can be exchanged for.</summary>
public sealed class DailyTokenShopSO : Asset, IChecked
{
    public List<DailyTokenShopItem> items = [];

    public void Check(IContentCheck check)
    {
        foreach (DailyTokenShopItem item in items)
        {
            if (item.itemReward == null)
            {
                check.NeedText(item.NameKey);
                check.NeedText(item.DescriptionKey);
                if (item.currencyAmount <= 0)
                {
                    check.Mistake($"'{item.itemId}' costs {item.tokenCost} and gives nothing");
                }
            }
        }
    }
}

/// <summary>A thing, or else money.</summary>
public sealed class DailyTokenShopItem
{
    [MustBeSet] public string itemId = "";
    public int tokenCost = 1;
    /// <summary>
    /// If this is set, a purchase hands out the thing and ignores the currency fields.
    /// </summary>
    public ItemSO? itemReward;
    public CurrencyType currencyType;
    public int currencyAmount;

    /// <summary>
    /// The id "gold_small" gives TOKENS_GOLD_SMALL, so whoever renames an id must rename its texts
    /// too.
    /// </summary>
    internal string NameKey => "TOKENS_" + itemId.ToUpperInvariant();

    internal string DescriptionKey => NameKey + "_DESC";

    /// <summary>
    /// A thing without an icon also ends up with the gem or coin.
    /// </summary>
    public string Picture => itemReward?.itemIcon?.Name ?? (currencyType == CurrencyType.Diamond ? "gem" : "coin");

    /// <param name="amount">How much money it is, as one writes it in this language.</param>
    public string GetDisplayName(Texts texts, string amount) => itemReward?.GetDisplayName(texts) ?? texts.Get(NameKey, values: [amount]);

    public string GetDescription(Texts texts) => itemReward?.GetDescription(texts) ?? texts.Get(DescriptionKey);
}
