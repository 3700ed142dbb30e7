/*
 * Events of wardrobe, inventory, quests and clock lead to the same Look, which ignores their
 * arguments and completes the first waiting EquipCostume step whose thing is worn at that moment.
 */
using Corvane.Game.Core;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Sees what the player wears, also when he wore it before anybody asked for it.</summary>
public sealed class CostumeObjectiveTracker : ObjectiveTracker
{
    private readonly InventoryManager _inventory;
    private readonly SkinManager _wardrobe;

    public CostumeObjectiveTracker(QuestManager quests, TimeManager time, InventoryManager things, SkinManager wardrobe) : base(quests, time)
    {
        (_inventory, _wardrobe) = (things, wardrobe);
        wardrobe.OnSkinEquipped += _ => Look();
        wardrobe.OnSkinPartEquipped += (_, _) => Look();
        things.Changed += Look;
        quests.QuestStarted += _ => Look();
        quests.OnObjectiveUpdated += (_, _) => Look();
        time.OnTimeOfDayChanged += _ => Look();
    }

    private void Look() => CompleteFirst(ObjectiveType.EquipCostume, step => IsWorn(_inventory.Find(step.targetType)));

    /// <summary>
    /// A costume is asked of the wardrobe; everything else goes to the inventory, also a null
    /// thing.
    /// </summary>
    private bool IsWorn(ItemSO? thing) => thing is CostumeSO costume ? _wardrobe.IsWorn(costume) : _inventory.IsEquipped(thing);
}
