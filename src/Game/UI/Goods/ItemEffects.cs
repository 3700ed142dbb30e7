using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Goods;

/// <summary>Writes on a sheet what a thing does.</summary>
internal static class ItemEffects
{
    /// <summary>In the short form of a price tag or receipt: "Strength +8 for 45 seconds".</summary>
    public static string Describe(ItemSO item, Texts texts)
    {
        if (item.effectType == ItemEffectType.NONE)
        {
            return "";
        }

        string effect = $"{NameOf(item.effectType, texts)} +{item.effectValue:0.#}{(item.effectType == ItemEffectType.HEAL_PERCENT ? "%" : "")}";
        return item.itemType == ItemType.ITEM && item.duration > 0f ? texts.Get(item.effectType is ItemEffectType.HEAL or ItemEffectType.HEAL_PERCENT ? "ITEM_EFFECT_SLOWLY" : "ITEM_EFFECT_FOR", values: [effect, (int)item.duration]) : effect;
    }

    public static string NameOf(ItemEffectType type, Texts texts) => texts.Get($"ITEM_EFFECT_{type}");

    /// <summary>The player's value that a worn thing changes, where there is one to compare.</summary>
    public static StatType? StatOf(ItemEffectType type) => type switch
    {
        ItemEffectType.STRENGTH_BUFF => StatType.Strength,
        ItemEffectType.DEFENSE_BUFF => StatType.Defense,
        ItemEffectType.CRITICAL_BUFF => StatType.Dexterity,
        ItemEffectType.CHARM_BUFF => StatType.Charm,
        ItemEffectType.VITALITY_BUFF => StatType.Vitality,
        _ => null,
    };
}
