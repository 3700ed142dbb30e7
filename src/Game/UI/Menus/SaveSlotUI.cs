/*
 * Shows one save slot as a button with title, details and portrait, and announces a click on it to
 * its listeners. Refresh asks the save system for the slot's record and hands it to Initialize,
 * which keeps it and redraws; a change of language redraws from the kept record. SaveSlotPickerUI
 * also calls TitleOf with the quests of the running game, so that the stored game and the running
 * one are named by the same rule.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Menus;

/// <summary>An exercise book with the game of one slot: how far the story is, when it was saved, and who plays.</summary>
public sealed class SaveSlotUI : Component
{
    private const string QuestPrefix = "M";

    public int slotIndex = 1;
    public Button? slotButton;
    public Label? questText;
    public Label? infoText;
    public Portrait? portrait;

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private TownScenes _town = null!;

    public event Action<SaveSlotUI>? OnSlotSelected;

    public int SlotIndex => slotIndex;

    public bool IsSelected { get; private set; }

    public bool HasSaveData { get; private set; }

    public SaveData? SaveData { get; private set; }

    /// <summary>The number in a main quest's id; -1 for any other id.</summary>
    public static int MainQuestNumber(string? questId) =>
        questId != null && questId.StartsWith(QuestPrefix, StringComparison.Ordinal)
        && int.TryParse(questId.AsSpan(QuestPrefix.Length), NumberStyles.None, CultureInfo.InvariantCulture, out int number) ? number : -1;

    /// <summary>
    /// The arguments may disagree: with hasData true but no record, UpdateVisuals treats the slot
    /// as unfilled and asks for its state.
    /// </summary>
    public void Initialize(SaveData? saveData, bool hasData)
    {
        SaveData = saveData;
        HasSaveData = hasData;
        UpdateVisuals();
    }

    public void SetSelected(bool selected)
    {
        IsSelected = selected;
        if (slotButton != null)
        {
            slotButton.IsChosen = selected;
        }
    }

    public void Refresh()
    {
        bool hasData = _saves.HasSave(slotIndex);
        Initialize(hasData ? _saves.GetSaveData(slotIndex) : null, hasData);
    }

    public string GetQuestName() => TitleOf(SaveData?.Quests.activeQuestsProgress.Select(static quest => quest.questId) ?? [], SaveData?.Quests.completedQuestIds ?? []);

    /// <summary>The main quest that runs, else the last one that was completed.</summary>
    public string TitleOf(IEnumerable<string> running, IEnumerable<string> completed)
    {
        // Append(-1) keeps Max from throwing on an empty list and marks that no main quest was
        // found. Running M02 and M05 give 5; completed ones count only while this is -1, and a
        // game with neither counts as quest 1.
        int number = running.Select(MainQuestNumber).Append(-1).Max();
        number = number < 0 ? completed.Select(MainQuestNumber).Append(-1).Max() : number;
        number = number < 0 ? 1 : number;
        // Pads to two digits: 5 becomes M05_TITLE, 12 becomes M12_TITLE. When that title is
        // missing, the number goes into a general text instead.
        string key = $"{QuestPrefix}{number:00}_TITLE";
        string title = Host.Texts.Get(key, "Quest");
        return Texts.IsMissing(title, key) ? Host.Texts.Get("SAVES_QUEST", values: [number], fallback: $"Quest {number}") : title;
    }

    protected override void OnWake()
    {
        slotButton?.Clicked.Add(Select);
        // Held from waking to destruction, so a slot that is disabled in between is still
        // rewritten when the language changes.
        Host.Texts.LanguageChanged += Translate;
    }

    protected override void OnDestroy()
    {
        slotButton?.Clicked.Remove(Select);
        Host.Texts.LanguageChanged -= Translate;
    }

    private void Select() => OnSlotSelected?.Invoke(this);

    private void Translate(int language) => UpdateVisuals();

    private void UpdateVisuals()
    {
        bool isFilled = HasSaveData && SaveData != null;
        // Damaged and busy slots have their own texts; any other state reads as empty. The same
        // key with _HINT added gives the info line, such as SAVES_BUSY_HINT.
        string state = isFilled ? "" : _saves.GetSlotState(slotIndex) switch
        {
            SlotState.Damaged => "SAVES_DAMAGED",
            SlotState.Busy => "SAVES_BUSY",
            _ => "SAVES_EMPTY",
        };
        questText?.Text = isFilled ? GetQuestName().Trim() : Host.Texts.Get(state);

        infoText?.Text = isFilled ? Describe(SaveData!) : Host.Texts.Get(state + "_HINT");

        if (portrait != null)
        {
            portrait.Object.SetActive(isFilled && !string.IsNullOrEmpty(SaveData!.Profile.currentCharacterId));
            portrait.Person = isFilled ? SaveData!.Profile.currentCharacterId ?? "" : "";
        }
    }

    /// <summary>A game goes on where this place begins, so nobody wonders.</summary>
    private string PlaceOf(SaveData record) => (record.Profile.place is [var x, var y, var z, ..] ? PlaceNames.At(new Vector3(x, y, z), _town.Places, Host.Texts) : null)
        ?? Host.Texts.Get(record.Profile.currentScene ?? "", PlaceNames.Table, fallback: "");

    private string Describe(SaveData record)
    {
        // The level comes from the stats of the character being played; playerLevel steps in when
        // the list has no entry for that id.
        int level = record.Profile.characterStats.Find(stats => stats.characterId == record.Profile.currentCharacterId)?.currentLevel ?? record.Profile.playerLevel;
        string date = string.IsNullOrWhiteSpace(record.Profile.lastSaveDate) ? "-" : record.Profile.lastSaveDate.Trim();
        // TrimEnd drops the last line break when PlaceOf finds no name.
        return $"{date}\n{Host.Texts.Get("SAVES_PROGRESS", values: [level, record.Profile.gameTimeDay])}\n{PlaceOf(record)}".TrimEnd();
    }
}
