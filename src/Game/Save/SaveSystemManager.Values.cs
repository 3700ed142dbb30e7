/*
 * Changes and reads single values in a slot's record. Overloads without a slot number pass on the
 * selected slot, which SetSelectedSlot chooses and which need not be the live one. Writes go
 * through Change, which hands the record to a small lambda; lookups by key go through Read, which
 * takes one map of the record and searches it. A slot outside 1 to 3 is passed over without a
 * warning: the write is dropped, and a lookup by key gives its fallback.
 */
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>
/// Small changes to a record. None of them writes a file; whoever wants that asks for a save afterwards. Values by key are for
/// what content names; what code keeps is a field of a module, as <see cref="SaveData"/> says.
/// </summary>
public sealed partial class SaveSystemManager
{
    public void SetGameFlag(string key, bool value) => SetGameFlag(key, value, _selectedSlot);

    public void SetGameFlag(string key, bool value, int slot) => Change(slot, record => record.gameFlags[key] = value);

    public bool GetGameFlag(string key, bool fallback = false) => GetGameFlag(key, fallback, _selectedSlot);

    /// <summary>
    /// The fallback stands in for a missing key, not for a false one: a flag stored as false comes
    /// back false even when the fallback is true.
    /// </summary>
    public bool GetGameFlag(string key, bool fallback, int slot) => Read(slot, record => record.gameFlags, key, fallback);

    public void SetIntValue(string key, int value) => SetIntValue(key, value, _selectedSlot);

    public void SetIntValue(string key, int value, int slot) => Change(slot, record => record.gameIntValues[key] = value);

    public int GetIntValue(string key, int fallback = 0) => GetIntValue(key, fallback, _selectedSlot);

    public int GetIntValue(string key, int fallback, int slot) => Read(slot, record => record.gameIntValues, key, fallback);

    public void SetFloatValue(string key, float value) => SetFloatValue(key, value, _selectedSlot);

    public void SetFloatValue(string key, float value, int slot) => Change(slot, record => record.gameFloatValues[key] = value);

    public float GetFloatValue(string key, float fallback = 0f) => GetFloatValue(key, fallback, _selectedSlot);

    public float GetFloatValue(string key, float fallback, int slot) => Read(slot, record => record.gameFloatValues, key, fallback);

    public void SetStringValue(string key, string value) => SetStringValue(key, value, _selectedSlot);

    public void SetStringValue(string key, string value, int slot) => Change(slot, record => record.gameStringValues[key] = value);

    public string GetStringValue(string key, string fallback = "") => GetStringValue(key, fallback, _selectedSlot);

    public string GetStringValue(string key, string fallback, int slot) => Read(slot, record => record.gameStringValues, key, fallback);

    public void AddCollectedItem(string itemId) => AddCollectedItem(itemId, _selectedSlot);

    /// <summary>Somebody may own the same thing twice.</summary>
    public void AddCollectedItem(string itemId, int slot) => Change(slot, record => record.Inventory.collectedItems.Add(itemId));

    public void RemoveCollectedItem(string itemId) => RemoveCollectedItem(itemId, _selectedSlot);

    public void RemoveCollectedItem(string itemId, int slot) => Change(slot, record => record.Inventory.collectedItems.Remove(itemId));

    /// <summary>Keeps what is worn in a place; an empty id empties the place.</summary>
    public void SetEquippedItem(string place, string itemId) => Change(_selectedSlot, record =>
    {
        // Emptying a place takes its key out, so no entry with an empty id is left behind here.
        // The id must not be null, since its length is read.
        if (itemId.Length > 0)
        {
            record.equippedItems[place] = itemId;
        }
        else
        {
            record.equippedItems.Remove(place);
        }
    });

    public float LeftInHands
    {
        // Unlike Read this doesn't wait for the initialization: before it, the getter gives
        // whatever the record holds at that moment. Outside the slots it gives 1.
        get => _selectedSlot is >= 1 and <= SlotCount ? _slotSaveData[_selectedSlot].Quests.leftInHands : 1f;
        set => Change(_selectedSlot, record => record.Quests.leftInHands = value);
    }

    public void SetTutorialCompleted(string tutorialId) => SetTutorialCompleted(tutorialId, _selectedSlot);

    public void SetTutorialCompleted(string tutorialId, int slot)
    {
        // Keeps an id from being added twice, which the single Remove in ResetTutorial counts on.
        // For slot 4 the check says "not completed", and Change then drops the write.
        if (!string.IsNullOrEmpty(tutorialId) && !IsTutorialCompleted(tutorialId, slot))
        {
            Change(slot, record => record.Quests.completedTutorials.Add(tutorialId));
        }
    }

    public bool IsTutorialCompleted(string tutorialId) => IsTutorialCompleted(tutorialId, _selectedSlot);

    public bool IsTutorialCompleted(string tutorialId, int slot) =>
        slot is >= 1 and <= SlotCount && !string.IsNullOrEmpty(tutorialId) && _slotSaveData[slot].Quests.completedTutorials.Contains(tutorialId);

    public void ResetTutorial(string tutorialId) => ResetTutorial(tutorialId, _selectedSlot);

    public void ResetTutorial(string tutorialId, int slot) => Change(slot, record => record.Quests.completedTutorials.Remove(tutorialId));

    /// <summary>
    /// Works before the initialization too: the record takes the value at once, though Read gives
    /// the fallback until the slots were looked through.
    /// </summary>
    private void Change(int slot, Action<SaveData> change)
    {
        if (slot is >= 1 and <= SlotCount)
        {
            change(_slotSaveData[slot]);
        }
    }

    /// <summary>
    /// The range is checked first, because the array holds null at 0 and ends at 3; the map is
    /// picked only after that. So slot 0 gives the fallback instead of failing.
    /// </summary>
    private T Read<T>(int slot, Func<SaveData, Dictionary<string, T>> map, string key, T fallback) =>
        slot is >= 1 and <= SlotCount && _isInitialized && map(_slotSaveData[slot]).TryGetValue(key, out T? value) ? value : fallback;
}
