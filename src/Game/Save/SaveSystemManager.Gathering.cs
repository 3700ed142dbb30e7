using Corvane.Game.Characters;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>Copies the state of the running game into the record of its slot.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>The latest stats of every character that was played, by character id.</summary>
    private readonly Dictionary<string, CharacterStatsData> _allCharacterStats = [];

    /// <summary>Keeps how far a character has come; the next save writes it.</summary>
    public void UpdateCharacterStats(CharacterStatsData stats) => _allCharacterStats[stats.characterId] = stats;

    /// <summary>How far a character had come when it was last kept.</summary>
    public CharacterStatsData? GetCharacterStats(string characterId) => _allCharacterStats.GetValueOrDefault(characterId);

    /// <summary>Keeps where the player is. Whoever fights or falls goes on where he last stood.</summary>
    public void UpdatePlayerPosition(int slot)
    {
        if ((_game.GoesOnIn ?? _game.GotOnAt?.Scene ?? _game.CurrentScene) is not { IsMainMenu: false } scene)
        {
            return;
        }

        SaveModule_Profile profile = _slotSaveData[slot].Profile;
        float[] before = profile.currentScene == scene.sceneName ? profile.place : [];
        profile.currentScene = scene.sceneName;
        profile.place = (_game.GoesOnIn != null ? null : _game.GotOnAt?.Place ?? (_fights.IsCombatModeEnabled ? null : _game.StandingPlace)) ?? before;
    }

    public void UpdateCurrencyValues(int slot)
    {
        _slotSaveData[slot].Profile.playerMoney = (int)Math.Min(int.MaxValue, (long)_money.Gold + _money.Owed);
        _slotSaveData[slot].Profile.playerGems = _money.Diamond;
    }

    public void UpdateCharacterValues(int slot)
    {
        CharacterBaseStats? character = _characters.GetPlayerSelectedCharacter() ?? _characters.GetCurrentCharacter()
            ?? _characters.GetDefaultCharacter() ?? _characters.GetAvailableCharacters()?.FirstOrDefault();
        _slotSaveData[slot].Profile.currentCharacterId = character?.characterId ?? "";
    }

    public void UpdateCharacterStatsValues(int slot)
    {
        if (_allCharacterStats.Count > 0)
        {
            _slotSaveData[slot].Profile.characterStats = [.. _allCharacterStats.Values];
        }
    }

    public void UpdateStyleValues(int slot)
    {
        if (_styles.CanBeSaved)
        {
            _slotSaveData[slot].Inventory.styleMastery = _styles.ToSaveEntries();
            _slotSaveData[slot].Inventory.equippedStyleId = _styles.EquippedStyleId;
        }
    }

    /// <summary>For earlier versions of the game, which took them from the slot. Here they belong to the device.</summary>
    public void UpdateSettingValues(int slot)
    {
        SaveData record = _slotSaveData[slot];
        record.Settings.musicVolume = _settings.MusicVolume;
        record.Settings.sfxVolume = _settings.SfxVolume;
        record.Settings.language = (int)_settings.CurrentLanguage;
        record.Settings.postProcessing = _settings.PostProcessing;
        record.Settings.ssao = _settings.SSAO;
        record.Settings.graphic = _settings.Graphic;
        record.Settings.renderScale = _settings.RenderScale;
        record.Settings.cameraSensitivity = _settings.CameraSensitivity;
    }

    public void UpdateTimeValues(int slot)
    {
        _slotSaveData[slot].Profile.gameTimeHour = _time.CurrentTime;
        _slotSaveData[slot].Profile.gameTimeDay = _time.CurrentDay;
    }

    /// <summary>
    /// The order is fixed: quests, scene, advertising, money, character, stats, relationships, costumes, styles, inventory,
    /// gang, settings, clock, talk.
    /// </summary>
    private void GatherState(int slot)
    {
        UpdateQuestData(slot);
        _slotSaveData[slot].Profile.currentChapter = _quests.CurrentChapter;
        UpdatePlayerPosition(slot);
        _slotSaveData[slot].Profile.adsRemoved |= _ads.AreRemoved;
        UpdateCurrencyValues(slot);
        UpdateCharacterValues(slot);
        UpdateCharacterStatsValues(slot);
        _relationships.SaveRelationships();
        UpdateStyleValues(slot);
        UpdateSettingValues(slot);
        UpdateTimeValues(slot);
        UpdateBookmark(slot);
    }

    private void PrintSaveData(int slot)
    {
        SaveData record = _slotSaveData[slot];
        Debug($"Save Data Summary (Slot {slot}):\n- Player ID: {record.Profile.playerID}\n- Player Name: {record.Profile.playerName}\n"
            + $"- Current Chapter: {record.Profile.currentChapter}\n- Current Character ID: {record.Profile.currentCharacterId}\n- Save Timestamp: {record.Daily.saveTimestamp}");
    }
}
