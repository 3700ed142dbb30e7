using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI.Menus;

/// <summary>Lets the player choose the book that the running game is written into.</summary>
public sealed class SaveSlotPickerUI : Component
{
    public List<SaveSlotUI?> saveSlots = [];
    public Button? closeButton;

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;

    public void OnSlotTapped(SaveSlotUI slot)
    {
        if (!_saves.HasSave(slot.SlotIndex))
        {
            SaveToSlot(slot.SlotIndex);
            return;
        }

        string now = slot.TitleOf(_quests.GetActiveQuests().Select(static quest => quest.questId), _quests.GetCompletedQuests().Select(static quest => quest.questId));
        object[] both = [slot.SlotIndex, slot.GetQuestName().Trim(), slot.SaveData?.Profile.gameTimeDay ?? 1, now.Trim(), _time.CurrentDay,
            TimeManager.Format(slot.SaveData?.Profile.gameTimeHour ?? 8f), TimeManager.Format(_time.CurrentTime), slot.SaveData?.Profile.lastSaveDate?.Trim() ?? ""];
        _uiRegistry.ShowConfirmation(Host.Texts.Get("SAVES_OVERWRITE", values: both), () => SaveToSlot(slot.SlotIndex), null);
    }

    /// <summary>The game moves to that book once it is written there, and stays in its own when it can't be.</summary>
    public void SaveToSlot(int slot)
    {
        SaveNotice.SaveAndTell(Host, _saves, _uiRegistry, slot);
        Close();
    }

    public void Close() => Object.SetActive(false);

    protected override void OnWake() => closeButton?.Clicked.Add(Close);

    protected override void OnEnable()
    {
        foreach (SaveSlotUI? slot in saveSlots)
        {
            if (slot != null)
            {
                slot.OnSlotSelected += OnSlotTapped;
                slot.Refresh();
                slot.SetSelected(slot.SlotIndex == _saves.GetSelectedSlot());
            }
        }

        // Whoever only presses the key again writes into the book that he plays in, and not over another game.
        saveSlots.Find(slot => slot?.SlotIndex == _saves.LiveSlot)?.slotButton?.Focus();
    }

    protected override void OnDisable()
    {
        foreach (SaveSlotUI? slot in saveSlots)
        {
            if (slot != null)
            {
                slot.OnSlotSelected -= OnSlotTapped;
            }
        }
    }
}
