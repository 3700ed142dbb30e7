/*
 * Passes each call on to the relationship manager held in Service, and answers in its place while
 * there is none. Questions then get null, false or 0 and orders do nothing, so callers needn't ask
 * first whether the manager is there. The hug scene is the exception, since its caller waits for a
 * callback. The rules and the data are the manager's; this class adds no state of its own.
 */
using Corvane.Game.Core;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

/// <summary>Stands before the relationships: nobody knows anybody while there are none.</summary>
public sealed class RelationshipRegistry : ManagerRegistry<RelationshipSystemManager>
{
    public RelationshipData? GetRelationshipData(string id) => Service?.GetRelationshipData(id);

    public void AddCharacterFromData(CharacterRelationshipData? data) => Service?.AddCharacterFromData(data);

    public void IncreaseRelationshipLevel(string id, int amount, bool applyCharmBonus = false) => Service?.IncreaseRelationshipLevel(id, amount, applyCharmBonus);

    /// <summary>
    /// The manager's method gives back what was lost; that is dropped here, and the change is shown
    /// at once because isShown keeps its default.
    /// </summary>
    public void DecreaseRelationshipLevel(string id, int amount) => Service?.DecreaseRelationshipLevel(id, amount);

    public void ShowFloatingPopup(string id, string text, bool positive) => Service?.ShowFloatingPopup(id, text, positive);

    public void GiveGiftToCharacter(string id, ItemSO? item) => Service?.GiveGiftToCharacter(id, item);

    public string? GetCurrentGirlfriendId() => Service?.GetCurrentGirlfriendId();

    public bool IsCurrentGirlfriend(string id) => Service?.IsCurrentGirlfriend(id) ?? false;

    public bool HasBeenGirlfriend(string id) => Service?.HasBeenGirlfriend(id) ?? false;

    public bool SetAsCurrentGirlfriend(string id) => Service?.SetAsCurrentGirlfriend(id) ?? false;

    public void RemoveCurrentGirlfriend() => Service?.RemoveCurrentGirlfriend();

    public void PlayGirlfriendHugCutscene(SocialNPC? her, Action? ended)
    {
        // Without a manager the callback runs at once, or whoever waits for the end of the scene
        // would wait for ever.
        if (Service is { } manager)
        {
            manager.PlayGirlfriendHugCutscene(her, ended);
        }
        else
        {
            ended?.Invoke();
        }
    }

    public bool HasPendingCheatDiscovery(string id) => Service?.HasPendingCheatDiscovery(id) ?? false;

    public int ResolveCheatDiscovery(string id) => Service?.ResolveCheatDiscovery(id) ?? 0;

    public void SaveRelationships() => Service?.SaveRelationships();

    public void ReloadFromSave() => Service?.ReloadFromSave();

    public void ClearAllRelationships() => Service?.ClearAllRelationships();
}
