

/*
 * Moves relationships through their love states, which are flags on RelationshipData.
 * SetAsCurrentGirlfriend takes the place from anybody else who has it and leaves a pending
 * discovery behind, which ResolveCheatDiscovery settles later; RemoveCurrentGirlfriend ends things
 * without a rival. These three write the result to the save record themselves, while
 * TryDateCharacter and TrySetAsPartner raise an event instead.
 */
namespace Corvane.Game.Friends;

public sealed partial class RelationshipSystemManager
{
    /// <summary>
    /// The level itself after a breakup, not an amount taken off: 92 becomes 50.
    /// </summary>
    private const int AfterBreakup = 50;

    public string? GetCurrentGirlfriendId() => GetCurrentGirlfriendData()?.characterId;

    public RelationshipData? GetCurrentGirlfriendData() => _relationships.Values.FirstOrDefault(data => data.isCurrentGirlfriend);

    public bool IsCurrentGirlfriend(string id) => GetRelationshipData(id)?.isCurrentGirlfriend ?? false;

    public bool HasBeenGirlfriend(string id) => GetRelationshipData(id)?.hasBeenGirlfriend ?? false;

    public bool HasPendingCheatDiscovery(string id) => GetRelationshipData(id)?.pendingCheatDiscovery ?? false;

    /// <summary>
    /// Needs an open isDateable flag and a level of at least datingThreshold. Success uses the flag
    /// up, so a second call is refused while it stays down.
    /// </summary>
    public bool TryDateCharacter(string id)
    {
        if (Datable(id, "Date") is not { isDateable: true } data || data.relationshipLevel < data.datingThreshold)
        {
            return false;
        }

        data.isDateable = false;
        data.currentStage = RelationshipStage.Dating;
        OnCharacterDated?.Invoke(id);
        return true;
    }

    /// <summary>
    /// Refuses somebody who is a partner already, so the event isn't raised twice for the same
    /// promotion.
    /// </summary>
    public bool TrySetAsPartner(string id)
    {
        if (Datable(id, "Partner promotion") is not { isPartner: false } data || data.relationshipLevel < data.partnerThreshold)
        {
            return false;
        }

        data.currentStage = RelationshipStage.Partner;
        data.isPartner = true;
        OnCharacterBecamePartner?.Invoke(id);
        return true;
    }

    /// <summary>Whoever was it before will hear of it when she is next spoken to.</summary>
    public bool SetAsCurrentGirlfriend(string id)
    {
        if (GetRelationshipData(id) is not { } data)
        {
            Log.Warning($"[RelationshipSystemManager] Character with ID {id} does not exist in relationships");
            return false;
        }

        if (!data.canBeDated)
        {
            Log.Warning($"[RelationshipSystemManager] {id} is platonic-only, cannot set as girlfriend");
            return false;
        }

        // A partner passes whatever her level is. Anybody else needs the threshold: with 75, a
        // level of 74 is refused and 75 is enough.
        if (!data.isPartner && data.relationshipLevel < data.partnerThreshold)
        {
            Log.Warning($"[RelationshipSystemManager] Character {id} not eligible (relationship {data.relationshipLevel} < {data.partnerThreshold})");
            return false;
        }

        data.isPartner = true;
        // Leaves at most one current girlfriend. The one replaced keeps her level and isPartner
        // until the discovery is resolved.
        foreach (RelationshipData other in _relationships.Values)
        {
            if (other != data && other.isCurrentGirlfriend)
            {
                other.isCurrentGirlfriend = false;
                other.pendingCheatDiscovery = true;
                Log.Info($"[RelationshipSystemManager] {other.characterName} was cheated on (player confessed to {id}). Discovery pending.");
            }
        }

        // If she was herself replaced earlier and hasn't heard of it, that discovery lapses now
        // that she is chosen again.
        data.pendingCheatDiscovery = false;
        data.isCurrentGirlfriend = data.hasBeenGirlfriend = true;
        SaveRelationships();
        Log.Info($"[RelationshipSystemManager] {data.characterName} is now the current girlfriend");
        return true;
    }

    public void RemoveCurrentGirlfriend()
    {
        foreach (RelationshipData data in _relationships.Values)
        {
            if (data.isCurrentGirlfriend)
            {
                // hasBeenGirlfriend stays set, so the past can still be asked for. The flags and
                // the level are written before UpdateStage, which must see the new values.
                data.isPartner = data.isCurrentGirlfriend = false;
                data.relationshipLevel = AfterBreakup;
                data.UpdateStage();
                Log.Info($"[RelationshipSystemManager] Removed {data.characterName} from girlfriend status (relationship reset to 50%)");
            }
        }

        SaveRelationships();
    }

    /// <summary>She hears that she was replaced. Gives how much was lost.</summary>
    public int ResolveCheatDiscovery(string id)
    {
        if (GetRelationshipData(id) is not { pendingCheatDiscovery: true } data)
        {
            return 0;
        }

        // Read before the level is wiped: at 80 the caller gets 80 and the level becomes 0. A
        // second call finds nothing pending and gives 0.
        int lost = data.relationshipLevel;
        data.pendingCheatDiscovery = data.isPartner = data.isCurrentGirlfriend = false;
        data.relationshipLevel = 0;
        data.UpdateStage();
        SaveRelationships();
        Log.Info($"[RelationshipSystemManager] {data.characterName} discovered the cheating. Relationship wiped to 0.");
        return lost;
    }

    /// <summary>
    /// Null stands both for an unknown id and for a platonic character, but a log line is written
    /// just for the latter. The second parameter serves that line alone.
    /// </summary>
    private RelationshipData? Datable(string id, string refused)
    {
        RelationshipData? data = GetRelationshipData(id);
        if (data is { canBeDated: false })
        {
            Log.Info($"[RelationshipSystemManager] {id} is platonic-only (canBeDated=false). {refused} refused.");
            return null;
        }

        return data;
    }
}
