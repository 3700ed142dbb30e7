using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Things;

/// <summary>
/// What the player owns and wears. Every change is written into the slot's record at once, so the record keeps what this
/// version of the game doesn't know. Whoever changes something asks for a save.
/// </summary>
public sealed class InventoryManager : IInventoryService
{
    private readonly SaveSystemManager _saves;
    private readonly SkinManager _wardrobe;
    private readonly Log _log;
    private readonly Lazy<IReadOnlyList<ItemSO>> _allItems;
    private readonly List<ItemSO> _owned = [];
    private readonly Dictionary<ItemType, ItemSO> _equipped = [];
    private PlayerStats? _wearer;

    public InventoryManager(SaveSystemManager saves, PlayerRegistry players, SkinManager wardrobe, Host host)
    {
        (_saves, _wardrobe, _log) = (saves, wardrobe, host.Log);
        _allItems = new(() => [.. host.Assets.KeysOf<ItemSO>().Select(key => host.Assets.Get<ItemSO>(key)!)]);
        saves.OnReloadFromSave += Initialize;
        players.PlayerRegistered += Dress;
    }

    /// <summary>In real time: in a fight nothing can be used before that.</summary>
    public double NextUseAt { get; set; }

    /// <summary>Raised for each thing that comes into the backpack, with its id.</summary>
    public event Action<string>? Collected;

    /// <summary>Raised after anything came, went, or was put on or taken off.</summary>
    public event Action? Changed;

    /// <summary>Everything that there is in the game.</summary>
    public IReadOnlyList<ItemSO> AllItems => _allItems.Value;

    public void Initialize()
    {
        if (_saves.GetSaveData() is { } record)
        {
            InitializeInventory(record.Inventory.collectedItems, record.equippedItems);
        }
    }

    public ItemSO? Find(string itemId) => AllItems.FirstOrDefault(item => item.itemID == itemId);

    /// <summary>Clothes go into the wardrobe.</summary>
    public void AddItem(ItemSO? item)
    {
        if (Canonical(item) is not { } thing)
        {
            return;
        }

        if (thing is CostumeSO costume)
        {
            _wardrobe.AddOwnedSkin(costume);
            return;
        }

        _owned.Add(thing);
        _log.Info($"[InventoryManager] Added {thing.itemName} to inventory.");
        _saves.AddCollectedItem(thing.itemID);
        Collected?.Invoke(thing.itemID);
        Changed?.Invoke();
    }

    /// <summary>Gives so many of something, by its id.</summary>
    public void AddItem(string itemId, int amount)
    {
        for (int i = 0; i < amount; i++)
        {
            AddItem(Find(itemId));
        }
    }

    public void RemoveItem(ItemSO? item)
    {
        if (Canonical(item) is { } thing && _owned.Remove(thing))
        {
            _saves.RemoveCollectedItem(thing.itemID);
            Changed?.Invoke();
        }
    }

    public bool HasItem(ItemSO? item) => Canonical(item) is { } thing && _owned.Contains(thing);

    public IReadOnlyList<ItemSO> GetOwnedItems() => _owned;

    public void EquipItem(ItemSO? item)
    {
        if (Canonical(item) is not { } thing)
        {
            return;
        }

        if (!_owned.Contains(thing))
        {
            _log.Warning($"[InventoryManager] Cannot equip {thing.itemName} - not owned!");
            return;
        }

        UnequipItem(thing.itemType);
        KeepUnknown(thing.itemType);
        _owned.Remove(thing);
        _equipped[thing.itemType] = thing;
        _wearer?.Wear(thing.effectType, thing.effectValue);
        _saves.SetEquippedItem(thing.itemType.ToString(), thing.itemID);
        _saves.RemoveCollectedItem(thing.itemID);
        _log.Info($"[InventoryManager] Equipped {thing.itemName}.");
        Changed?.Invoke();
    }

    public void UnequipItem(ItemType type)
    {
        if (_equipped.Remove(type, out ItemSO? thing))
        {
            _wearer?.Wear(thing.effectType, -thing.effectValue);
            _owned.Add(thing);
            _saves.SetEquippedItem(type.ToString(), "");
            _saves.AddCollectedItem(thing.itemID);
            _log.Info($"[InventoryManager] Unequipped {thing.itemName}.");
            Changed?.Invoke();
        }
    }

    public bool IsEquipped(ItemSO? item) => Canonical(item) is { } thing && GetEquippedItem(thing.itemType) == thing;

    public ItemSO? GetEquippedItem(ItemType type) => _equipped.GetValueOrDefault(type);

    public void LoadInventory(IReadOnlyList<string>? itemIds, IReadOnlyDictionary<ItemType, string>? equippedItemIds) =>
        InitializeInventory(itemIds, equippedItemIds?.ToDictionary(entry => entry.Key.ToString(), entry => entry.Value));

    public void InitializeInventory(IReadOnlyList<string>? savedItemIds, IReadOnlyDictionary<string, string>? savedEquipped)
    {
        if (savedItemIds == null)
        {
            _log.Warning("[InventoryManager] There are no saved things to read; what is owned stays.");
            return;
        }

        WearAll(-1f);
        _owned.Clear();
        _equipped.Clear();
        foreach (string id in savedItemIds)
        {
            if (Find(id) is { } thing)
            {
                _owned.Add(thing);
            }
            else
            {
                _log.Warning($"[InventoryManager] Nobody knows '{id}'; the saved game keeps it.");
            }
        }

        // Costumes share the map; their keys are none of these.
        foreach ((string key, string id) in savedEquipped ?? new Dictionary<string, string>())
        {
            if (Enum.TryParse(key, out ItemType _) && Find(id) is { } thing)
            {
                _equipped[thing.itemType] = thing;
            }
        }

        WearAll(1f);
        Changed?.Invoke();
    }

    /// <summary>A new body wears what the last one wore.</summary>
    private void Dress(PlayerManager player)
    {
        if (player.Get<PlayerStats>() is { } stats && stats != _wearer)
        {
            _wearer = stats;
            WearAll(1f);
        }
    }

    private void WearAll(float times)
    {
        if (_wearer.IsAlive())
        {
            foreach (ItemSO thing in _equipped.Values)
            {
                _wearer.Wear(thing.effectType, thing.effectValue * times);
            }
        }
    }

    /// <summary>What was worn there and isn't known here goes back to the other things, unseen.</summary>
    private void KeepUnknown(ItemType type)
    {
        if (_saves.GetSaveData()?.equippedItems.GetValueOrDefault(type.ToString()) is { Length: > 0 } id)
        {
            _saves.AddCollectedItem(id);
        }
    }

    private ItemSO? Canonical(ItemSO? item) => item == null ? null : Find(item.itemID) ?? item;
}
