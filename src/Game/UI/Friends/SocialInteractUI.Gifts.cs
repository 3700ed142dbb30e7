using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Quests;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Friends;

/// <content>Presents: whatever the player owns may be one.</content>
public sealed partial class SocialInteractUI
{
    public SceneObject? giftUIPanel;

    /// <summary>The chosen thing, in place of what he says.</summary>
    public SceneObject? giftSheet;
    public Rectangle? giftItemContainer;
    public AssetKey<Template> giftItemTemplate;
    public Image? selectedGiftImage;
    public Label? selectedGiftText;
    public Label? selectedGiftAbout;
    public Button? confirmGiftButton;

    /// <summary>What he would get now.</summary>
    public ItemSO? SelectedGift => _selectedGiftItem;

    private readonly List<GiftItemUI> _spawnedGiftItems = [];
    private ItemSO? _selectedGiftItem;
    private Control? _lastFocus;

    /// <summary>What he may have: nothing that a quest needs, unless it is for him.</summary>
    private IEnumerable<ItemSO> Presents(string npcId) =>
        _inventory.GetOwnedItems().Where(item => !_quests.Need(item.itemID) || _quests.AskForPresent(npcId, item.itemID, _time.CurrentTimeOfDay));

    /// <summary>What he has come to give him, as the story says: nobody has to look for that among everything he owns.</summary>
    private ItemSO? FindBrought(string npcId) =>
        _quests.GetPriorityActiveQuest() is { status: QuestStatus.Active } quest && quest.GetCurrentObjective(_time.CurrentTimeOfDay) is { type: ObjectiveType.GiftNPC, targetType.Length: > 0 } step && step.npcId == npcId
            ? _inventory.GetOwnedItems().FirstOrDefault(item => item.itemID == step.targetType) : null;

    private void GiveGift() => ShowGifts(true);

    private void ShowGifts(bool areShown)
    {
        uiPanel?.SetActive(!areShown);
        giftUIPanel?.SetActive(areShown);
        giftSheet?.SetActive(areShown);
        greetingText?.Object.SetActive(!areShown);
        noteText?.Object.SetActive(!areShown);
        if (areShown)
        {
            FillGifts();
        }
        else if (_interface.IsFocusSeen && Object.IsActive)
        {
            giveGiftButton?.Focus();
        }
    }

    private void FillGifts()
    {
        _spawnedGiftItems.ForEach(static entry => entry.Object.Destroy());
        _spawnedGiftItems.Clear();
        if (giftItemContainer != null && Host.Assets.Get(giftItemTemplate) is { } template)
        {
            // What somebody has asked for lies on top.
            foreach (IGrouping<ItemSO, ItemSO> things in Presents(_currentNPCData?.npcId ?? "").GroupBy(static item => item)
                .OrderByDescending(things => _quests.AskForPresent(_currentNPCData?.npcId ?? "", things.Key.itemID, _time.CurrentTimeOfDay)))
            {
                GiftItemUI entry = World.Copy(template, giftItemContainer, active: true).Get<GiftItemUI>()!;
                entry.Initialize(things.Key, OnSelected, things.Count());
                _spawnedGiftItems.Add(entry);
            }
        }

        Select(null);
        if (_interface.IsFocusSeen)
        {
            (_spawnedGiftItems is [var first, ..] ? first.button : closeButton)?.Focus();
        }
    }

    /// <summary>Choosing what is chosen already gives it.</summary>
    private void OnSelected(ItemSO item)
    {
        if (_selectedGiftItem == item)
        {
            ConfirmGift();
        }
        else
        {
            Select(item);
        }
    }

    private void Select(ItemSO? item)
    {
        _selectedGiftItem = item;
        _spawnedGiftItems.ForEach(entry => entry.IsSelected = item != null && entry.Item == item);
        selectedGiftText?.Text = item?.GetDisplayName(Host.Texts) ?? Text("SOCIAL_GIFT_PROMPT");
        selectedGiftAbout?.Text = item?.GetDescription(Host.Texts) ?? "";
        if (selectedGiftImage != null)
        {
            selectedGiftImage.Picture = item?.itemIcon;
        }

        Show(confirmGiftButton, item != null);
    }

    /// <summary>With keys or pad, whatever has the focus is the one.</summary>
    private void FollowFocus()
    {
        if (_interface.Focused == _lastFocus)
        {
            return;
        }

        _lastFocus = _interface.Focused;
        if (_interface.IsFocusSeen && _spawnedGiftItems.Find(entry => entry.button == _lastFocus) is { Item: { } item })
        {
            Select(item);
        }
    }

    private void ConfirmGift()
    {
        if (_selectedGiftItem is not { } item || _currentNPCData is not { } friend)
        {
            return;
        }

        string taste = _relationships.IsFavoriteGift(BondId, item) ? "gift_loved" : _relationships.IsDislikedGift(BondId, item) ? "gift_awful" : "gift_fine";
        string? thanks = _friendTalks.GetThanks(friend.npcId, taste, item.itemID, _relationships.GetRelationshipData(BondId)?.receivedGifts.Contains(item) == true);
        string id = BondId;
        _days.MarkAsInteractedToday(friend);
        _inventory.RemoveItem(item);
        Log.Info($"[SocialInteractUI] Gifted {item.itemID} to {friend.npcName}");
        Play(thanks, null, "");

        // Whoever asked for this present is content once his friend has thanked for it.
        _relationships.GiveGiftToCharacter(id, item);
    }
}
