/*
 * Moves a slot's record into the running game, either a loaded one through ApplyLoadedData or a
 * fresh one through ResetForNewGame. Both first put shared assets back to their authored values,
 * then hand the record's parts to the character, money, style and other services, and finally name
 * the slot in _liveSlot. Loading catches the failure of a single step and bars the slot from
 * saving, whereas a reset lets an exception through and leaves no slot live.
 */
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Economy;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>Puts a slot's record, or a new one, in force in the whole game.</summary>
public sealed partial class SaveSystemManager
{
    public void ApplyLoadedData() => ApplyLoadedData(_selectedSlot);

    /// <summary>
    /// Each step fails alone. The order is fixed: character, money, styles, costumes, inventory, quests, gang,
    /// relationships, whatever keeps its own state, codes, clock, advertising.
    /// </summary>
    public void ApplyLoadedData(int slot)
    {
        if (slot is < 1 or > SlotCount)
        {
            return;
        }

        // The earlier value is remembered and put back, so a call made during a larger load does
        // not end that load's flag.
        bool wasLoading = _isLoading;
        _isLoading = true;
        int failures = 0;
        try
        {
            // Has to come before the steps, because unlocking only ever clears locks and relies on
            // the authored ones being back. It is not wrapped in Step, so an exception here leaves
            // the method before _liveSlot changes.
            RestoreAssets();
            Step("Character", () => ApplyCharacterValues(slot));
            Step("Money", () => ApplyCurrencyValues(slot));
            Step("Style", () => _styles.LoadFromSave(_slotSaveData[slot].Inventory.styleMastery, _slotSaveData[slot].Inventory.equippedStyleId));
            Step("Quest", () => ApplyQuestData(slot));
            Step("Reload", () => NotifyReloadFromSave());
            Step("Time", () => ApplyTimeValues(_selectedSlot));
            Step("Advertising", () => _ads.ApplyRemoveAdsEntitlement(_slotSaveData[slot].Profile.adsRemoved));
        }
        finally
        {
            _isLoading = wasLoading;
        }

        // The slot becomes live even if steps failed; the bar below is what then keeps the
        // half-applied game from being written over the record.
        _liveSlot = slot;
        (_isSaveDue, UnsavedSeconds) = (false, 0.0);
        if (failures > 0)
        {
            Log.Error($"[ApplyLoadedData] CRITICAL: {failures} subsystem(s) failed to apply for slot {slot}. "
                + "Nothing is saved there, to prevent save overwrite.");
            Bar(slot, SaveTexts.ApplyFailed, slot);
        }

        // Only the outermost load does this. When a larger load is under way, it is left to that
        // one.
        if (!wasLoading)
        {
            SaveWhatWasAsked(slot);
        }

        // Catches whatever the step throws, logs it and counts it in the enclosing method's
        // failures, so the later steps still run.
        void Step(string name, Action apply)
        {
            try
            {
                apply();
            }
            catch (Exception failure)
            {
                Log.Error($"[ApplyLoadedData] {name} apply failed (Slot {slot}): {failure.Message}");
                failures++;
            }
        }
    }

    public void ResetForNewGame() => ResetForNewGame(_selectedSlot);

    /// <summary>Starts a slot afresh: nothing of the game before it stays, in the record or anywhere else.</summary>
    public void ResetForNewGame(int slot)
    {
        if (slot is < 1 or > SlotCount)
        {
            return;
        }

        // No slot is live while the old game is taken apart. If anything below throws, it stays
        // that way, because the slot is set again only after the try block.
        _liveSlot = NoSlot;
        _isResetting = true;
        try
        {
            DropAsked(slot);
            // Must come before the calls below that read the slot, or they would apply the
            // previous game's money, day and time.
            _slotSaveData[slot] = new SaveData();
            _slotHasData[slot] = false;
            _slotDataLoaded[slot] = false;
            _isUnwritten[slot] = false;
            RestoreAssets();
            _characters.RemoveQuestCharacterOverride();
            Play(_characters.GetDefaultCharacter() ?? _characters.GetAvailableCharacters()?.FirstOrDefault());

            _allCharacterStats.Clear();
            _quests.InitializeQuest();
            World.Find<DailyQuestManager>()?.Initialize(_slotSaveData[slot].Daily);
            ApplyCurrencyValues(slot);
            _styles.LoadFromSave(null, "");
            NotifyReloadFromSave();
            ApplyTimeValues(slot);
        }
        finally
        {
            _isResetting = false;
        }

        _liveSlot = slot;
    }

    public void ApplyTimeValues(int slot)
    {
        if (slot is >= 1 and <= SlotCount)
        {
            _time.SetTimeAndDay(_slotSaveData[slot].Profile.gameTimeHour, _slotSaveData[slot].Profile.gameTimeDay);
        }
    }

    /// <summary>
    /// The saved character is looked up by id. If the id is missing or matches nobody available,
    /// the default character is played, and failing that the first available one.
    /// </summary>
    private void ApplyCharacterValues(int slot)
    {
        SaveData record = _slotSaveData[slot];
        UnlockCharacters(record);
        _characters.RemoveQuestCharacterOverride();
        List<CharacterBaseStats> available = _characters.GetAvailableCharacters() ?? [];
        CharacterBaseStats? saved = string.IsNullOrEmpty(record.Profile.currentCharacterId)
            ? null
            : available.Find(character => character.characterId == record.Profile.currentCharacterId);
        Play(saved ?? _characters.GetDefaultCharacter() ?? available.FirstOrDefault());
        ApplyCharacterStatsValues(slot);
    }

    /// <summary>A balance below zero can only come from a damaged record.</summary>
    private void ApplyCurrencyValues(int slot)
    {
        // A stored -50 becomes 0, and 250 stays 250.
        _money.SetCurrency(CurrencyType.Gold, Math.Max(0, _slotSaveData[slot].Profile.playerMoney));
        _money.SetCurrency(CurrencyType.Diamond, Math.Max(0, _slotSaveData[slot].Profile.playerGems));
    }

    private void ApplyCharacterStatsValues(int slot)
    {
        _allCharacterStats.Clear();
        foreach (CharacterStatsData stats in _slotSaveData[slot].Profile.characterStats)
        {
            // If two entries share an id, the later one in the list wins.
            _allCharacterStats[stats.characterId] = stats;
        }
    }

    /// <summary>Right after the authored values are back: locked is who is authored so and was not unlocked in this slot.</summary>
    private void UnlockCharacters(SaveData record)
    {
        foreach (CharacterBaseStats character in _characters.GetSelectableAndAllyCharacters() ?? [])
        {
            // Stays locked only if it was locked and no saved key matches. A character authored as
            // unlocked stays so, whatever the record says.
            character.isLocked &= !record.Inventory.unlockedCharacters.Exists(character.MatchesSaveKey);
        }
    }

    /// <summary>
    /// With null nothing is set, so the character chosen before stays current.
    /// </summary>
    private void Play(CharacterBaseStats? character)
    {
        if (character != null)
        {
            _characters.SetCurrentCharacter(character);
            _characters.SetPlayerSelectedCharacter(character);
        }
    }

    /// <summary>What the last game changed in shared assets is no part of the next one.</summary>
    private void RestoreAssets() => Host.Assets.RestoreAuthored<Asset>();
}
