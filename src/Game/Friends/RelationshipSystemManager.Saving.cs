using Corvane.Engine.Storage;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

public sealed partial class RelationshipSystemManager
{
    private const string SaveKey = "RelationshipsData", DamagedKey = "RelationshipsData_damaged";

    private static readonly Serializer s_serializer = new();

    public void SaveRelationships()
    {
        var saved = new SerializableRelationshipData();
        foreach (RelationshipData data in _relationships.Values)
        {
            saved.relationships.Add(new SerializableRelationshipEntry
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
            });
        }

        _saves.SetStringValue(SaveKey, s_serializer.ToText(saved, true));
    }

    private void LoadRelationships()
    {
        _relationships.Clear();
        string text = _saves.GetStringValue(SaveKey);
        if (text.Length == 0)
        {
            return;
        }

        try
        {
            foreach (SerializableRelationshipEntry entry in s_serializer.FromText<SerializableRelationshipData>(text)?.relationships ?? [])
            {
                _relationships[entry.characterId] = Restore(entry);
            }
        }
        catch (Exception failure)
        {
            // The next save would put an empty table in its place.
            Log.Error($"[RelationshipSystemManager] Error loading relationships: {failure.Message}");
            _relationships.Clear();
            _saves.SetStringValue(DamagedKey, text);
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("FRIENDS_DAMAGED", fallback: "Nobody remembers you: this part of the saved game is damaged. It is kept in the file."), null);
        }
    }

    private RelationshipData Restore(SerializableRelationshipEntry entry)
    {
        var data = new RelationshipData(entry.characterId, entry.characterName)
        {
            relationshipLevel = Math.Clamp(entry.relationshipLevel, 0, 100),
            lastInteraction = entry.lastInteraction,
            receivedGifts = [.. entry.receivedGiftIds.Select(_items.Find).OfType<ItemSO>()],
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
        };
        data.UpdateStage();
        return data;
    }
}

/// <summary>The saved form of all relationships.</summary>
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
    public string[] receivedGiftIds = [];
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
}
