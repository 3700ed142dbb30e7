/*
 * Brings the numbers of a slot's record into fixed ranges. LoadGameAsync calls LimitValues once
 * the record is read and before ApplyLoadedData, so the game takes over the corrected fields. The
 * local function Limit corrects one field by reference and notes the change in a shared list. If
 * that list holds anything at the end, a warning names the changes and the kept copy of the file,
 * if there is one.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Corvane.Engine.Storage;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>No game that was played has such values, and none can go on with them: whatever lies outside what is possible is brought to its nearest end.</summary>
public sealed partial class SaveSystemManager
{
    private const int MostDays = 1_000_000;
    private const float MostPoints = 999f;

    private void LimitValues(int slot)
    {
        SaveData record = _slotSaveData[slot];
        var changes = new List<string>();
        SaveModule_Profile profile = record.Profile;
        Limit(ref profile.playerLevel, 1, PlayerStats.HighestLevel);
        Limit(ref profile.playerExperience, 0f, float.MaxValue);
        Limit(ref profile.playerMoney, 0, int.MaxValue);
        Limit(ref profile.playerGems, 0, SaveData.MAX_PLAYER_DIAMONDS);
        Limit(ref profile.gameTimeHour, 0f, 24f);
        // The day must be limited before examDay, trainingDay and tillDay, which have it as their
        // upper end. With day 5, an examDay of 9 becomes 5. A day of -3 is 1 by then, so Clamp
        // gets no upper end below its lower one, for which it would throw.
        Limit(ref profile.gameTimeDay, 1, MostDays);
        Limit(ref profile.playedSeconds, 0.0, double.MaxValue);
        foreach (CharacterStatsData stats in profile.characterStats)
        {
            Limit(ref stats.currentLevel, 1, PlayerStats.HighestLevel);
            Limit(ref stats.currentXP, 0f, float.MaxValue);
            Limit(ref stats.availableStatPoints, 0, (int)MostPoints);
            Limit(ref stats.vitality, 0f, MostPoints);
            Limit(ref stats.strength, 0f, MostPoints);
            Limit(ref stats.defense, 0f, MostPoints);
            Limit(ref stats.dexterity, 0f, MostPoints);
            Limit(ref stats.charm, 0f, MostPoints);
            Limit(ref stats.combatMastery, 0f, MostPoints);
        }

        foreach (SerializableRelationshipEntry friend in record.Friends.relationships)
        {
            Limit(ref friend.relationshipLevel, 0, 100);
        }

        foreach (QuestObjectiveProgress step in record.Quests.activeQuestsProgress.SelectMany(static quest => quest.objectiveProgress))
        {
            Limit(ref step.current, 0, int.MaxValue);
        }

        foreach (StyleMasterySaveEntry style in record.Inventory.styleMastery)
        {
            Limit(ref style.masteryXp, 0f, float.MaxValue);
            Limit(ref style.masteryLevel, 1, (int)MostPoints);
            Limit(ref style.spentPoints, 0, (int)MostPoints);
        }

        Limit(ref record.Quests.leftInHands, 0f, 1f);
        Limit(ref record.Daily.dailyTokens, 0, int.MaxValue);
        Limit(ref record.Daily.dailyRerollsUsed, 0, int.MaxValue);
        Limit(ref record.Daily.dailyCompletionCount, 0, int.MaxValue);
        Limit(ref record.Daily.sparringMatches, 0, int.MaxValue);
        Limit(ref record.Daily.examDay, 0, profile.gameTimeDay);
        Limit(ref record.Daily.trainingDay, 0, profile.gameTimeDay);
        Limit(ref record.Daily.examDays, 0, Purses.PaidDays);
        Limit(ref record.Daily.tillDay, 0, profile.gameTimeDay);
        Limit(ref record.Daily.tillWage, 0, Purses.DailyWage);
        Limit(ref record.Daily.tillDays, 0, Purses.PaidDays);
        if (changes.Count > 0)
        {
            // Limit changed only the record in memory, so Keep gets the bytes as they stand on the
            // disk, before a later save replaces them. A guest run or a slot without a file keeps
            // nothing.
            string kept = _isGuest || !Host.Saves.Exists(GetFileNameForSlot(slot)) ? "" : Keep(slot, Host.Saves.LoadBytes(GetFileNameForSlot(slot), SaveMode.Encrypted), SavedAt(record));
            Log.Warning($"[SaveSystemManager] Slot {slot} held impossible values: {string.Join(", ", changes)}.{(kept.Length > 0 ? $" Its file was kept as {kept}." : "")}");
        }

        // The noted name is the caller's expression after its last dot: "strength 1200 became
        // 999".
        void Limit<T>(ref T value, T low, T high, [CallerArgumentExpression(nameof(value))] string name = "") where T : struct, INumber<T>
        {
            // Negated because NaN fails both comparisons; testing for below low or above high
            // would let it pass. Clamp would return NaN again, so NaN becomes the low end, while
            // positive infinity becomes the high one.
            if (!(value >= low && value <= high))
            {
                T limited = T.IsNaN(value) ? low : T.Clamp(value, low, high);
                changes.Add($"{name.Split('.')[^1]} {value} became {limited}");
                value = limited;
            }
        }
    }
}
