using Corvane.Game.Characters;

namespace Corvane.Game.Save;

/// <summary>Copies the state of the running game into the record of its slot.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>The latest stats of every character that was played, by character id.</summary>
    private readonly Dictionary<string, CharacterStatsData> _allCharacterStats = [];

    public void UpdateCharacterStats(CharacterStatsData stats) => _allCharacterStats[stats.characterId] = stats;

    public CharacterStatsData? GetCharacterStats(string characterId) => _allCharacterStats.GetValueOrDefault(characterId);

    public void UpdatePlayerPosition(int slot)
    {
        if (_gameRegistry.CurrentScene is { IsMainMenu: false } scene)
        {
            _slotSaveData[slot].currentScene = scene.sceneName;
        }
    }

    public void UpdateCurrencyValues(int slot)
    {
        if (_moneyRegistry.IsRegistered)
        {
            _slotSaveData[slot].playerMoney = _moneyRegistry.Gold;
            _slotSaveData[slot].playerGems = _moneyRegistry.Diamond;
        }
    }

    public void UpdateCharacterValues(int slot)
    {
        CharacterBaseStats? character = _characterService.GetPlayerSelectedCharacter() ?? _characterService.GetCurrentCharacter()
            ?? _characterService.GetDefaultCharacter() ?? _characterService.GetAvailableCharacters()?.FirstOrDefault();
        _slotSaveData[slot].currentCharacterId = character?.characterId ?? "";
    }

    public void UpdateCharacterStatsValues(int slot)
    {
        if (_allCharacterStats.Count > 0)
        {
            _slotSaveData[slot].characterStats = [.. _allCharacterStats.Values];
        }
    }

    public void UpdateSettingValues(int slot)
    {
        SaveData record = _slotSaveData[slot];
        record.musicVolume = _settingsRegistry.MusicVolume;
        record.sfxVolume = _settingsRegistry.SfxVolume;
        record.language = (int)_settingsRegistry.CurrentLanguage;
        record.postProcessing = _settingsRegistry.PostProcessing;
        record.ssao = _settingsRegistry.SSAO;
        record.graphic = _settingsRegistry.Graphic;
        record.renderScale = _settingsRegistry.RenderScale;
        record.cameraSensitivity = _settingsRegistry.CameraSensitivity;
    }

    public void UpdateTimeValues(int slot)
    {
        _slotSaveData[slot].gameTimeHour = _timeRegistry.CurrentTime;
        _slotSaveData[slot].gameTimeDay = _timeRegistry.CurrentDay;
    }

    /// <summary>
    /// The order is fixed: quests, scene, advertising, money, character, stats, relationships, costumes, styles, inventory,
    /// gang, settings, clock.
    /// </summary>
    private void GatherState(int slot)
    {
        UpdatePlayerPosition(slot);
        UpdateCurrencyValues(slot);
        UpdateCharacterValues(slot);
        UpdateCharacterStatsValues(slot);
        UpdateSettingValues(slot);
        UpdateTimeValues(slot);
    }

    private void PrintSaveData(int slot)
    {
        SaveData record = _slotSaveData[slot];
        Debug($"Save Data Summary (Slot {slot}):\n- Player ID: {record.playerID}\n- Player Name: {record.playerName}\n"
            + $"- Current Chapter: {record.currentChapter}\n- Current Character ID: {record.currentCharacterId}\n- Save Timestamp: {record.saveTimestamp}");
    }
}
