namespace Corvane.Game.Things;

/// <summary>What the player owns, one entry for each piece, and what is worn: one thing of each kind.</summary>
public interface IInventoryService
{
    void Initialize();

    void AddItem(ItemSO? item);

    void RemoveItem(ItemSO? item);

    /// <summary>What is worn doesn't count.</summary>
    bool HasItem(ItemSO? item);

    /// <summary>The list itself, without what is worn; it changes with every thing that comes or goes.</summary>
    IReadOnlyList<ItemSO> GetOwnedItems();

    void EquipItem(ItemSO? item);

    void UnequipItem(ItemType type);

    bool IsEquipped(ItemSO? item);

    ItemSO? GetEquippedItem(ItemType type);

    void LoadInventory(IReadOnlyList<string>? itemIds, IReadOnlyDictionary<ItemType, string>? equippedItemIds);

    void InitializeInventory(IReadOnlyList<string>? savedItemIds, IReadOnlyDictionary<string, string>? savedEquipped);
}
