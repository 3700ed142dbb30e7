namespace Corvane.Game.Save.Records;

public sealed class SaveModule_Inventory
{
    public List<string> unlockedCharacters = [];
    public List<string> collectedItems = [];
    public List<string> ownedSkins = [];
    public string? equippedSkinId = "";
    public List<StyleMasterySaveEntry> styleMastery = [];
    public string? equippedStyleId = "";
    public SerializableDictionaryString equippedItemsSerialized = new();
    public List<string> partyMembers = [];
    public SerializableDictionaryInt allyLevelsSerialized = new();
    public List<string> unlockedAchievements = [];
    public List<string> redeemedCodes = [];
}
