/*
 * Divides the content of a slot into plain holders by subject: profile, quests, inventory, game
 * state, settings and day. They have no logic, so other code must move the values in and out. The
 * lists start empty but are declared nullable, so a reader has to allow for null as well.
 */
namespace Corvane.Game.Save;

/// <summary>The parts of a slot file. Their names, fields and empty values are the files' format.</summary>
public sealed class SaveModule_Profile
{
    public string? playerID;
    public string? playerName;
    /// <summary>
    /// Starts at 0, where a new SaveData has level 1. The same holds for currentChapter and
    /// gameTimeDay, and gameTimeHour starts at 0 instead of 8, so a bare module does not describe a
    /// new game until a record's values are copied in.
    /// </summary>
    public int playerLevel;
    public float playerExperience;
    public int playerMoney;
    public int playerGems;
    public string? currentScene;
    public bool adsRemoved;
    public string? currentCharacterId;
    public List<CharacterStatsData>? characterStats = [];
    public int currentChapter;
    public string? lastLoginDate;
    public string? lastSaveDate;
    public int currentDay;
    public bool[]? claimedDays = new bool[7];
    public string? weekStartDate;
    public float gameTimeHour;
    public int gameTimeDay;
}

public sealed class SaveModule_Quests
{
    public int currentQuestID;
    public List<int>? completedQuestsInt = [];
    public List<SerializableQuestData>? activeQuests = [];
    public List<SerializableQuestData>? completedQuestsList = [];
    public List<QuestProgressData>? modularActiveQuests = [];
    public List<QuestProgressData>? modularCompletedQuests = [];
    public List<ActiveQuestSaveData>? activeQuestsProgress = [];
    public List<string>? completedQuestIds = [];
    public List<ActiveQuestSaveData>? failedQuestsProgress = [];
    public List<string>? completedTutorials = [];
}

public sealed class SaveModule_Inventory
{
    public List<string>? unlockedCharacters = [];
    public List<string>? collectedItems = [];
    public List<string>? ownedSkins = [];
    public string? equippedSkinId;
    public List<StyleMasterySaveEntry>? styleMastery = [];
    public string? equippedStyleId;
    /// <summary>
    /// Items and ally levels travel here as twins of the maps in SaveData, so those twins must be
    /// brought up to date before they are copied into this module.
    /// </summary>
    public SerializableDictionaryString? equippedItemsSerialized = new();
    public List<string>? partyMembers = [];
    public SerializableDictionaryInt? allyLevelsSerialized = new();
    public List<string>? unlockedAchievements = [];
    public List<string>? redeemedCodes = [];
}

/// <summary>
/// Carries only the twins, never the live maps. A flag set after SaveData.PrepareForSerialization
/// is therefore missing here until that method has run again.
/// </summary>
public sealed class SaveModule_GameState
{
    public SerializableDictionaryBool? gameFlagsSerialized = new();
    public SerializableDictionaryInt? gameIntValuesSerialized = new();
    public SerializableDictionaryFloat? gameFloatValuesSerialized = new();
    public SerializableDictionaryString? gameStringValuesSerialized = new();
}

/// <summary>
/// These starting values match those in SaveData. A change to a default belongs in both places, or
/// a new module and a new record will disagree.
/// </summary>
public sealed class SaveModule_Settings
{
    public float musicVolume = 1f;
    public float sfxVolume = 1f;
    public int language;
    public bool postProcessing = true;
    public bool ssao = true;
    public int graphic = 2;
    public float renderScale = 0.7f;
    public float cameraSensitivity = 20f;
}

/// <summary>What belongs to the day of the save rather than to one of the five modules.</summary>
public sealed class SaveModule_Daily
{
    /// <summary>
    /// The cloud sync orders a record's save time against its copy by ordinal text comparison,
    /// which works only while both are written in the same fixed-width format.
    /// </summary>
    public string? saveTimestamp = "";
    public string? dailyQuestResetDate = "";
    public List<string>? activeDailyQuestIds = [];
    public List<QuestProgressData>? dailyQuestProgress = [];
    public int dailyRerollsUsed;
    public int dailyTokens;
    public List<string>? previousDayDailyIds = [];
    public int dailyCompletionCount;
}
