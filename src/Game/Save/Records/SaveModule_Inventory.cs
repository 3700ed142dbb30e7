/*
 * Keeps what the player owns, wears and has unlocked, as one module of SaveData.
 */
namespace Corvane.Game.Save.Records;

public sealed class SaveModule_Inventory
{
    public List<string> unlockedCharacters = [];
    public List<string> collectedItems = [];
    public List<string> ownedSkins = [];
    public string? equippedSkinId = "";

    /// <summary>Whose clothes count as worn here; everybody else's hang in <see cref="outfits"/>.</summary>
    public string wearerId = "";
    public List<OutfitSaveData> outfits = [];
    public List<StyleMasterySaveEntry> styleMastery = [];
    public string? equippedStyleId = "";
    /// <summary>
    /// PrepareForSerialization replaces this with pairs made from SaveData.equippedItems, so a
    /// change made only here is lost then.
    /// </summary>
    public SerializableDictionaryString equippedItemsSerialized = new();
    public List<string> partyMembers = [];
    public SerializableDictionaryInt allyLevelsSerialized = new();
    public List<string> unlockedAchievements = [];
    public List<string> redeemedCodes = [];
}
