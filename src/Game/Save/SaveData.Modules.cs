/*
 * Moves the record's fields into module objects and back. Each Extract method builds a new module,
 * and the Apply method of the same name takes such a module in, so a field has to be named in both
 * to make the way there and back. A null module changes nothing, and a null list in a module
 * leaves the record's own in place. Neither direction clones lists or turns the Serialized pairs
 * into dictionaries.
 */
namespace Corvane.Game.Save;

/// <summary>How the record is split into the modules of a slot file and put together again.</summary>
public sealed partial class SaveData
{
    /// <summary>
    /// In each line of the initializer the left name is the new module's and the right one the
    /// record's. characterStats and claimedDays are handed over without a clone, so a change inside
    /// them can show on both sides.
    /// </summary>
    public SaveModule_Profile ExtractProfile() => new()
    {
        playerID = playerID,
        playerName = playerName,
        playerLevel = playerLevel,
        playerExperience = playerExperience,
        playerMoney = playerMoney,
        playerGems = playerGems,
        currentScene = currentScene,
        adsRemoved = adsRemoved,
        currentCharacterId = currentCharacterId,
        characterStats = characterStats,
        currentChapter = currentChapter,
        lastLoginDate = lastLoginDate,
        lastSaveDate = lastSaveDate,
        currentDay = currentDay,
        claimedDays = claimedDays,
        weekStartDate = weekStartDate,
        gameTimeHour = gameTimeHour,
        gameTimeDay = gameTimeDay,
    };

    /// <summary>
    /// Hands over the lists of whole old quests and the modular ones side by side, as they stand;
    /// nothing is converted from one form to the other here.
    /// </summary>
    public SaveModule_Quests ExtractQuests() => new()
    {
        currentQuestID = currentQuestID,
        completedQuestsInt = completedQuestsInt,
        activeQuests = activeQuests,
        completedQuestsList = completedQuestsList,
        modularActiveQuests = modularActiveQuests,
        modularCompletedQuests = modularCompletedQuests,
        activeQuestsProgress = activeQuestsProgress,
        completedQuestIds = completedQuestIds,
        failedQuestsProgress = failedQuestsProgress,
        completedTutorials = completedTutorials,
    };

    /// <summary>
    /// The lists aren't cloned, so the module is meant for writing rather than as a frozen copy of
    /// the inventory.
    /// </summary>
    public SaveModule_Inventory ExtractInventory() => new()
    {
        unlockedCharacters = unlockedCharacters,
        collectedItems = collectedItems,
        ownedSkins = ownedSkins,
        equippedSkinId = equippedSkinId,
        styleMastery = styleMastery,
        equippedStyleId = equippedStyleId,
        equippedItemsSerialized = equippedItemsSerialized,
        partyMembers = partyMembers,
        allyLevelsSerialized = allyLevelsSerialized,
        unlockedAchievements = unlockedAchievements,
        redeemedCodes = redeemedCodes,
    };

    /// <summary>
    /// Nothing is read from dictionaries here: whoever keeps these values in one has to bring the
    /// pairs up to date first, or the module carries the older values.
    /// </summary>
    public SaveModule_GameState ExtractGameState() => new()
    {
        gameFlagsSerialized = gameFlagsSerialized,
        gameIntValuesSerialized = gameIntValuesSerialized,
        gameFloatValuesSerialized = gameFloatValuesSerialized,
        gameStringValuesSerialized = gameStringValuesSerialized,
    };

    /// <summary>
    /// There are only numbers and switches here and no lists, so later changes to the record don't
    /// reach the module.
    /// </summary>
    public SaveModule_Settings ExtractSettings() => new()
    {
        musicVolume = musicVolume,
        sfxVolume = sfxVolume,
        language = language,
        postProcessing = postProcessing,
        ssao = ssao,
        graphic = graphic,
        renderScale = renderScale,
        cameraSensitivity = cameraSensitivity,
    };

    /// <summary>
    /// saveTimestamp is passed on and not renewed: the module carries the time that the record
    /// already held.
    /// </summary>
    public SaveModule_Daily ExtractDaily() => new()
    {
        saveTimestamp = saveTimestamp,
        dailyQuestResetDate = dailyQuestResetDate,
        activeDailyQuestIds = activeDailyQuestIds,
        dailyQuestProgress = dailyQuestProgress,
        dailyRerollsUsed = dailyRerollsUsed,
        dailyTokens = dailyTokens,
        previousDayDailyIds = previousDayDailyIds,
        dailyCompletionCount = dailyCompletionCount,
    };

    /// <summary>
    /// Strings are taken over even when they are null; only characterStats and claimedDays fall
    /// back to what the record has.
    /// </summary>
    public void ApplyProfile(SaveModule_Profile? module)
    {
        // Leaving before the first assignment keeps the whole group as it was, instead of setting
        // it to defaults.
        if (module == null)
        {
            return;
        }

        playerID = module.playerID;
        playerName = module.playerName;
        playerLevel = module.playerLevel;
        playerExperience = module.playerExperience;
        playerMoney = module.playerMoney;
        playerGems = module.playerGems;
        currentScene = module.currentScene;

        // What was paid for once is never taken away.
        adsRemoved |= module.adsRemoved;
        currentCharacterId = module.currentCharacterId;
        characterStats = module.characterStats ?? characterStats;
        currentChapter = module.currentChapter;
        lastLoginDate = module.lastLoginDate;
        lastSaveDate = module.lastSaveDate;
        currentDay = module.currentDay;
        claimedDays = module.claimedDays ?? claimedDays;
        weekStartDate = module.weekStartDate;
        gameTimeHour = module.gameTimeHour;
        gameTimeDay = module.gameTimeDay;
    }

    /// <summary>
    /// Replaces lists whole and doesn't merge them: if the record has completedQuestIds [a, b], an
    /// empty list in the module leaves none, while null leaves a and b.
    /// </summary>
    public void ApplyQuests(SaveModule_Quests? module)
    {
        if (module == null)
        {
            return;
        }

        currentQuestID = module.currentQuestID;
        completedQuestsInt = module.completedQuestsInt ?? completedQuestsInt;
        activeQuests = module.activeQuests ?? activeQuests;
        completedQuestsList = module.completedQuestsList ?? completedQuestsList;
        modularActiveQuests = module.modularActiveQuests ?? modularActiveQuests;
        modularCompletedQuests = module.modularCompletedQuests ?? modularCompletedQuests;
        activeQuestsProgress = module.activeQuestsProgress ?? activeQuestsProgress;
        completedQuestIds = module.completedQuestIds ?? completedQuestIds;
        failedQuestsProgress = module.failedQuestsProgress ?? failedQuestsProgress;
        completedTutorials = module.completedTutorials ?? completedTutorials;
    }

    public void ApplyInventory(SaveModule_Inventory? module)
    {
        if (module == null)
        {
            return;
        }

        unlockedCharacters = module.unlockedCharacters ?? unlockedCharacters;
        collectedItems = module.collectedItems ?? collectedItems;
        ownedSkins = module.ownedSkins ?? ownedSkins;
        // Null is a permitted value here, as for equippedStyleId below, so it replaces the
        // record's id, unlike a null list.
        equippedSkinId = module.equippedSkinId;
        styleMastery = module.styleMastery ?? styleMastery;
        equippedStyleId = module.equippedStyleId;
        equippedItemsSerialized = module.equippedItemsSerialized ?? equippedItemsSerialized;
        partyMembers = module.partyMembers ?? partyMembers;
        allyLevelsSerialized = module.allyLevelsSerialized ?? allyLevelsSerialized;
        unlockedAchievements = module.unlockedAchievements ?? unlockedAchievements;
        redeemedCodes = module.redeemedCodes ?? redeemedCodes;
    }

    /// <summary>
    /// Each map is decided for itself, so a module may bring some and leave others. Dictionaries
    /// built from the earlier pairs are out of date after this and have to be built again.
    /// </summary>
    public void ApplyGameState(SaveModule_GameState? module)
    {
        if (module == null)
        {
            return;
        }

        gameFlagsSerialized = module.gameFlagsSerialized ?? gameFlagsSerialized;
        gameIntValuesSerialized = module.gameIntValuesSerialized ?? gameIntValuesSerialized;
        gameFloatValuesSerialized = module.gameFloatValuesSerialized ?? gameFloatValuesSerialized;
        gameStringValuesSerialized = module.gameStringValuesSerialized ?? gameStringValuesSerialized;
    }

    /// <summary>
    /// None of these can be null, so there is no fallback: a module still at its initial values
    /// sets graphic to 2 and renderScale to 0.7, whatever the record held.
    /// </summary>
    public void ApplySettings(SaveModule_Settings? module)
    {
        if (module == null)
        {
            return;
        }

        musicVolume = module.musicVolume;
        sfxVolume = module.sfxVolume;
        language = module.language;
        postProcessing = module.postProcessing;
        ssao = module.ssao;
        graphic = module.graphic;
        renderScale = module.renderScale;
        cameraSensitivity = module.cameraSensitivity;
    }

    /// <summary>
    /// Overwrites the counters and both dates, null included. Whoever wants to compare the record's
    /// saveTimestamp with the module's has to do so before this call.
    /// </summary>
    public void ApplyDaily(SaveModule_Daily? module)
    {
        if (module == null)
        {
            return;
        }

        saveTimestamp = module.saveTimestamp;
        dailyQuestResetDate = module.dailyQuestResetDate;
        activeDailyQuestIds = module.activeDailyQuestIds ?? activeDailyQuestIds;
        dailyQuestProgress = module.dailyQuestProgress ?? dailyQuestProgress;
        dailyRerollsUsed = module.dailyRerollsUsed;
        dailyTokens = module.dailyTokens;
        previousDayDailyIds = module.previousDayDailyIds ?? previousDayDailyIds;
        dailyCompletionCount = module.dailyCompletionCount;
    }
}
