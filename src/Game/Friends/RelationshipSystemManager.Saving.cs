/*
 * Carries relationships between the live dictionary and the save record. SaveRelationships
 * rewrites the record's whole list from the dictionary, and LoadRelationships rebuilds the
 * dictionary from that list through Restore. Before that, TakeOverText moves the older single text
 * into the list, so the rest of the loading knows one format. The serializable classes at the end
 * are that format, and a new field of RelationshipData has to be added to them, to
 * SaveRelationships and to Restore to outlast a reload.
 */
using Corvane.Engine.Storage;
using Corvane.Game.Save.Records;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

public sealed partial class RelationshipSystemManager
{
    /// <summary>
    /// The older text is looked up under the first key; one that can't be read is kept under the
    /// second.
    /// </summary>
    private const string TextKey = "RelationshipsData", DamagedKey = "RelationshipsData_damaged";

    private static readonly Serializer s_serializer = new();

    /// <summary>
    /// Fills the record in memory. Without a record there is nothing to write to, and the call does
    /// nothing.
    /// </summary>
    public void SaveRelationships()
    {
        if (_saves.GetSaveData() is not { } record)
        {
            return;
        }

        // Emptied first, because everybody is added anew below and would otherwise be listed
        // twice.
        record.Friends.relationships.Clear();
        foreach (RelationshipData data in _relationships.Values)
        {
            record.Friends.relationships.Add(new SerializableRelationshipEntry
            {
                characterId = data.characterId,
                characterName = data.characterName,
                relationshipLevel = data.relationshipLevel,
                lastInteraction = data.lastInteraction,
                receivedGiftIds = [.. data.receivedGifts.Select(item => item.itemID).Where(item => item.Length > 0)],
                lastGiftItemId = data.lastGiftItemId,
                sameGiftStreak = data.sameGiftStreak,
                isDateable = data.isDateable,
                isPartner = data.isPartner,
                isCurrentGirlfriend = data.isCurrentGirlfriend,
                hasBeenGirlfriend = data.hasBeenGirlfriend,
                pendingCheatDiscovery = data.pendingCheatDiscovery,
                currentStage = (int)data.currentStage,
                canBeDated = data.canBeDated,
                datingThreshold = data.datingThreshold,
                partnerThreshold = data.partnerThreshold,
                loverThreshold = data.loverThreshold,
                bestFriendThreshold = data.bestFriendThreshold,
                favoriteGiftDay = data.favoriteGiftDay,
            });
        }
    }

    private void LoadRelationships()
    {
        // Cleared before the record is asked for, so without a record nobody from the previous
        // game is left.
        _relationships.Clear();
        if (_saves.GetSaveData() is not { } record)
        {
            return;
        }

        // Has to come before the loop, since it may replace the very list that is read there.
        TakeOverText(record);
        foreach (SerializableRelationshipEntry entry in record.Friends.relationships)
        {
            // Set by index, not added: if an id is listed twice, the later entry wins instead of
            // throwing.
            _relationships[entry.characterId] = Restore(entry);
        }
    }

    /// <summary>Games from before there were fields for it keep it all in one text.</summary>
    private void TakeOverText(SaveData record)
    {
        // Remove takes the text out as it reads it, so a later load of this record doesn't put the
        // old list over newer progress.
        if (!record.gameStringValues.Remove(TextKey, out string? text) || text.Length == 0)
        {
            return;
        }

        try
        {
            record.Friends.relationships = s_serializer.FromText<SerializableRelationshipData>(text)?.relationships ?? [];
        }
        catch (Exception failure)
        {
            Log.Error($"[RelationshipSystemManager] Error loading relationships: {failure.Message}");
            // The text was already removed above, so it is put back under another key. It isn't
            // lost, and the next load doesn't stumble over it again.
            record.gameStringValues[DamagedKey] = text;
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("FRIENDS_DAMAGED", fallback: "Nobody remembers you: this part of the saved game is damaged. It is kept in the file."), null);
        }
    }

    /// <summary>
    /// Brings the level into 0 to 100, so 130 becomes 100 and -5 becomes 0. Gift ids the inventory
    /// can't find give null, which OfType drops.
    /// </summary>
    private RelationshipData Restore(SerializableRelationshipEntry entry)
    {
        var data = new RelationshipData(entry.characterId, entry.characterName)
        {
            relationshipLevel = Math.Clamp(entry.relationshipLevel, 0, 100),
            lastInteraction = entry.lastInteraction,
            receivedGifts = [.. entry.receivedGiftIds.Select(_inventory.Find).OfType<ItemSO>()],
            lastGiftItemId = entry.lastGiftItemId,
            sameGiftStreak = entry.sameGiftStreak,
            isPartner = entry.isPartner,
            isCurrentGirlfriend = entry.isCurrentGirlfriend,
            hasBeenGirlfriend = entry.hasBeenGirlfriend,
            pendingCheatDiscovery = entry.pendingCheatDiscovery,
            canBeDated = entry.canBeDated,
            datingThreshold = entry.datingThreshold,
            partnerThreshold = entry.partnerThreshold,
            loverThreshold = entry.loverThreshold,
            bestFriendThreshold = entry.bestFriendThreshold,
            favoriteGiftDay = entry.favoriteGiftDay,
        };
        // The stage isn't taken from the entry; UpdateStage settles it, and so runs after the
        // level, flags and thresholds are in place.
        data.UpdateStage();
        return data;
    }
}

/// <summary>All relationships, as games from before there were fields for them keep them.</summary>
public sealed class SerializableRelationshipData
{
    public List<SerializableRelationshipEntry> relationships = [];
}

/// <summary>The saved form of one. Names and order of the fields are the files' format.</summary>
public sealed class SerializableRelationshipEntry
{
    public string characterId = "";
    public string characterName = "";
    public int relationshipLevel;
    public string lastInteraction = "";
    /// <summary>
    /// Holds gifts that have an itemID; those without one are left out when saving.
    /// </summary>
    public string[] receivedGiftIds = [];
    /// <summary>
    /// An itemID, or the item's Key if it has none, as GiveGiftToCharacter chooses it.
    /// </summary>
    public string lastGiftItemId = "";
    public int sameGiftStreak;
    public bool isDateable;
    public bool isPartner;
    public bool isCurrentGirlfriend;
    public bool hasBeenGirlfriend;
    public bool pendingCheatDiscovery;
    public int currentStage;
    public bool canBeDated = true;
    public int datingThreshold = 50;
    public int partnerThreshold = 75;
    public int loverThreshold = 90;
    public int bestFriendThreshold = 50;
    /// <summary>
    /// The day a favourite gift last counted as one; 0 means that it hasn't happened yet.
    /// </summary>
    public int favoriteGiftDay;
}
