using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;

namespace Corvane.Game.Things;

/// <summary>Something that can be owned: eaten, worn, given away or brought to somebody.</summary>
public class ItemSO : Asset
{
    public ItemType itemType;

    /// <summary>Two things with the same id are the same thing, wherever they come from.</summary>
    [Unique] public string itemID = "";

    /// <summary>For the log, and where there is no text in the player's language.</summary>
    public string itemName = "";
    public string itemNameLocalizationKey = "";
    public string itemDesc = "";
    public RaritySO? raritySo;
    [AtLeast(0)] public float itemPrice;

    /// <summary>What the price is in: <see cref="ItemType.DIAMOND"/>, or else gold.</summary>
    public ItemType currency;
    public ItemEffectType effectType;
    public float effectValue;

    /// <summary>How many seconds it works for whoever uses it; 0 at once.</summary>
    public float duration;
    public Picture? itemIcon;
    public string equipSound = "";

    /// <summary>There for somebody else: it does nothing for oneself.</summary>
    public bool IsGiftOnly => itemType == ItemType.ITEM && effectType == ItemEffectType.NONE;

    public string GetDisplayName(Texts texts) =>
        itemNameLocalizationKey.Length > 0 ? texts.Get(itemNameLocalizationKey, fallback: itemName) : itemName;

    public string GetDescription(Texts texts) => itemID.Length > 0 ? texts.Get($"ITEM_DESC_{itemID}", fallback: itemDesc) : itemDesc;
}

/// <summary>What a thing is, and where it is worn. The last two also name currencies.</summary>
public enum ItemType
{
    WEAPON = 0,
    ITEM = 1,
    COSTUME = 2,
    COMBAT = 3,
    EXP = 4,
    GOLD = 5,
    DIAMOND = 6,
}
