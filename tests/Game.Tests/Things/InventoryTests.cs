/*
 * Checks how things move between backpack, body and saved record. Each test plays in a SavingGame
 * with a temporary folder of its own, where a new game is begun in slot 1. The tests act through
 * InventoryManager and then compare its answers with the record, since both must tell the same
 * story.
 */
using Corvane.Game.Save.Records;
using Corvane.Game.Tests.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Things;

public sealed class InventoryTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-things-").FullName;
    private readonly SavingGame _game;
    private readonly InventoryManager _inventory;

    public InventoryTests()
    {
        _game = new SavingGame(_folder);
        _inventory = _game.Host.Services.Resolve<InventoryManager>()!;
        _game.StartNew(1);
    }

    /// <summary>
    /// Asked anew each time, so that after loading or a new start the tests look at the game's
    /// present record.
    /// </summary>
    private SaveData Record => _game.Record;

    /// <summary>
    /// The game goes first, and only then the folder in which it saves.
    /// </summary>
    public void Dispose()
    {
        _game.Dispose();
        Directory.Delete(_folder, true);
    }

    [Fact]
    public void What_is_worn_leaves_the_backpack_and_comes_back_to_it()
    {
        (ItemSO gloves, ItemSO better) = (Thing("gloves"), Thing("champion_gloves"));
        // He doesn't own the gloves yet, so putting them on must do nothing.
        _inventory.EquipItem(gloves);
        Assert.Null(_inventory.GetEquippedItem(ItemType.WEAPON));
        _inventory.AddItem(gloves);
        _inventory.AddItem(gloves);
        _inventory.AddItem(better);
        _inventory.EquipItem(gloves);
        // Of two pairs one is worn and the other is still in the backpack.
        Assert.Equal((true, true), (_inventory.IsEquipped(gloves), _inventory.HasItem(gloves)));
        _inventory.EquipItem(better);
        // The worn pair came back when the better one took its place: 1 + 1 = 2. Taking off the
        // better one then makes 3.
        Assert.Equal([gloves, gloves], _inventory.GetOwnedItems());
        Assert.Equal(["gloves", "gloves"], Record.Inventory.collectedItems);
        Assert.Equal("champion_gloves", Record.equippedItems["WEAPON"]);
        _inventory.UnequipItem(ItemType.WEAPON);
        Assert.Equal((3, false), (_inventory.GetOwnedItems().Count, Record.equippedItems.ContainsKey("WEAPON")));
    }

    [Fact]
    public void A_saved_game_keeps_what_this_version_has_never_heard_of()
    {
        Record.Inventory.collectedItems.AddRange(["egg", "hoverboard", "egg"]);
        Record.equippedItems["COMBAT"] = "laser_helmet";
        Record.equippedItems["HAIR"] = "egg";
        // Reads the record again after it was changed by hand. Unknown ids stay in it but aren't
        // shown as owned.
        _inventory.Initialize();
        Assert.Equal(["egg", "egg"], _inventory.GetOwnedItems().Select(thing => thing.itemID));
        _inventory.RemoveItem(Thing("egg"));
        _inventory.AddItem(Thing("headband"));
        // The headband takes the place of the unknown helmet, which must move to the collected
        // things and not vanish.
        _inventory.EquipItem(Thing("headband"));
        Assert.True(_game.Save(1).IsSaved);
        Assert.True(_game.Load(1));
        _game.Saves.ApplyLoadedData(1);
        // One of two eggs was removed and the headband is worn, so neither the second egg nor the
        // headband is listed.
        Assert.Equal(["egg", "hoverboard", "laser_helmet"], Record.Inventory.collectedItems.Order());
        Assert.Equal("headband", _inventory.GetEquippedItem(ItemType.COMBAT)?.itemID);
        Assert.Equal("egg", Record.equippedItems["HAIR"]);
        Assert.Equal(["egg"], _inventory.GetOwnedItems().Select(thing => thing.itemID));
        _game.StartNew(1);
        Assert.Empty(_inventory.GetOwnedItems());
        Assert.Null(_inventory.GetEquippedItem(ItemType.COMBAT));
    }

    private ItemSO Thing(string id) => _inventory.Find(id)!;
}
