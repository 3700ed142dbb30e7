/*
 * Holds one slot's game as public fields, with six maps beside them for values looked up by key.
 * Each map has a twin field for the files, and the two are not kept in step by themselves.
 * PrepareForSerialization carries the maps into the twins and has to run before the record is
 * written, while RestoreFromSerialization rebuilds the maps from the twins and has to run after
 * one is read. Between these calls a change to one side is not seen on the other. The field
 * initializers describe a new game.
 */
using System.Globalization;

namespace Corvane.Game.Save;

/// <summary>
/// Everything that one slot remembers. The maps are what the game reads and writes; their twins, whose names end in
/// Serialized, are what goes into files. Names and order of the fields are the files' format.
/// </summary>
public sealed partial class SaveData
{
    public const int CURRENT_SAVE_VERSION = 3;
    public const int MAX_PLAYER_LEVEL = 99;
    public const int MAX_PLAYER_DIAMONDS = 1_000_000;

    /// <summary>How the time of a save is written: its text order is its time order.</summary>
    public const string TimestampFormat = "yyyy-MM-dd'T'HH:mm:ss'Z'";

    public int saveFormatVersion = CURRENT_SAVE_VERSION;
    /// <summary>
    /// Runs anew for each record created, so two new records never share an identity. A reader that
    /// fills the field afterwards replaces this one.
    /// </summary>
    public string? playerID = Guid.NewGuid().ToString();
    public string? playerName = "Player";
    public int playerLevel = 1;
    public float playerExperience;
    public int playerMoney;
    public int playerGems;
    public string? currentScene = "MainMenu";
    public bool adsRemoved;
    public int currentChapter = 1;
    public int currentQuestID;
    public string? currentCharacterId = "";
    public List<int> completedQuestsInt = [];
    public List<CharacterStatsData> characterStats = [];
    public List<SerializableQuestData> activeQuests = [];
    public List<SerializableQuestData> completedQuestsList = [];
    public List<QuestProgressData> modularActiveQuests = [];
    public List<QuestProgressData> modularCompletedQuests = [];
    public List<ActiveQuestSaveData> activeQuestsProgress = [];
    public List<string> completedQuestIds = [];
    public List<ActiveQuestSaveData> failedQuestsProgress = [];
    public List<string> unlockedCharacters = [];
    public List<string> collectedItems = [];
    public List<string> completedTutorials = [];
    public float musicVolume = 1f;
    public float sfxVolume = 1f;
    public int language;
    public bool postProcessing = true;
    public bool ssao = true;
    public int graphic = 2;
    public float renderScale = 0.7f;
    public float cameraSensitivity = 20f;
    public SerializableDictionaryBool? gameFlagsSerialized = new();
    public SerializableDictionaryInt? gameIntValuesSerialized = new();
    public SerializableDictionaryFloat? gameFloatValuesSerialized = new();
    public SerializableDictionaryString? gameStringValuesSerialized = new();
    public List<string> partyMembers = [];
    public SerializableDictionaryInt? allyLevelsSerialized = new();
    public List<string> ownedSkins = [];
    public string? equippedSkinId = "";
    public SerializableDictionaryString? equippedItemsSerialized = new();
    public List<StyleMasterySaveEntry> styleMastery = [];
    public string? equippedStyleId = "";
    public List<string> unlockedAchievements = [];
    public string? lastLoginDate;
    public int currentDay;
    public bool[] claimedDays = new bool[7];
    public string? weekStartDate;
    public List<string> redeemedCodes = [];
    public float gameTimeHour = 8f;
    public int gameTimeDay = 1;
    public string? dailyQuestResetDate = "";
    public List<string> activeDailyQuestIds = [];
    public List<QuestProgressData> dailyQuestProgress = [];
    public int dailyRerollsUsed;
    public int dailyTokens;
    public List<string> previousDayDailyIds = [];
    public int dailyCompletionCount;
    public List<string> completedSideQuestIds = [];
    public List<QuestProgressData> activeSideQuests = [];
    public List<string> discoveredSideQuestIds = [];
    /// <summary>
    /// The invariant culture is needed because ':' in a custom format stands for the culture's own
    /// time separator, and the year follows the culture's calendar. With either one changed, text
    /// order would no longer be time order.
    /// </summary>
    public string? saveTimestamp = DateTime.UtcNow.ToString(TimestampFormat, CultureInfo.InvariantCulture);
    public string? lastSaveDate;

    /// <summary>
    /// Callers may change entries but cannot put another map in its place. RestoreFromSerialization
    /// does replace it, so a reference taken before that call points to a map the record no longer
    /// uses.
    /// </summary>
    public Dictionary<string, bool> gameFlags { get; private set; } = [];

    public Dictionary<string, int> gameIntValues { get; private set; } = [];

    public Dictionary<string, float> gameFloatValues { get; private set; } = [];

    public Dictionary<string, string> gameStringValues { get; private set; } = [];

    public Dictionary<string, int> allyLevels { get; private set; } = [];

    public Dictionary<string, string> equippedItems { get; private set; } = [];

    /// <summary>
    /// The limit itself is allowed: 1,000,000 gives false and 1,000,001 gives true. The parameter
    /// is a long so that a sum too large for an int can be tested before it is narrowed.
    /// </summary>
    public static bool IsDiamondBalanceAboveLimit(long balance) => balance > MAX_PLAYER_DIAMONDS;

    /// <summary>
    /// Builds all six twins new from the current maps, so whatever was in the twins before is
    /// dropped. Entries added to a map after this call reach the files only after another one.
    /// </summary>
    public void PrepareForSerialization()
    {
        gameFlagsSerialized = new SerializableDictionaryBool(gameFlags);
        gameIntValuesSerialized = new SerializableDictionaryInt(gameIntValues);
        gameFloatValuesSerialized = new SerializableDictionaryFloat(gameFloatValues);
        gameStringValuesSerialized = new SerializableDictionaryString(gameStringValues);
        allyLevelsSerialized = new SerializableDictionaryInt(allyLevels);
        equippedItemsSerialized = new SerializableDictionaryString(equippedItems);
    }

    /// <summary>
    /// A twin that is null, as a file may leave it, becomes an empty map, so callers can look up
    /// keys without a null check. Entries put into the maps since the last PrepareForSerialization
    /// are lost here.
    /// </summary>
    public void RestoreFromSerialization()
    {
        gameFlags = gameFlagsSerialized?.ToDictionary() ?? [];
        gameIntValues = gameIntValuesSerialized?.ToDictionary() ?? [];
        gameFloatValues = gameFloatValuesSerialized?.ToDictionary() ?? [];
        gameStringValues = gameStringValuesSerialized?.ToDictionary() ?? [];
        allyLevels = allyLevelsSerialized?.ToDictionary() ?? [];
        equippedItems = equippedItemsSerialized?.ToDictionary() ?? [];
    }
}
