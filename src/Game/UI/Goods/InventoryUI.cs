/*
 * Shows what the player owns as a grid of slots, with the chosen thing on a sheet beside it, and
 * pauses the game while it is enabled. RefreshInventory throws the slots away and builds them anew
 * whenever the inventory, the tab or the language changes, then passes the thing to show to
 * Choose, which fills the sheet and sets the lock of the use button. EquipOrUseItem does the work
 * and saves. OnFrame lets the sheet follow the focus and unlocks the button once a wait is over.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Goods;

/// <summary>The backpack: every thing once with its number, and the chosen one on the sheet. The game stands still meanwhile.</summary>
public sealed class InventoryUI : Component
{
    /// <summary>In a fight, seconds between two things.</summary>
    private const double CombatItemCooldown = 45.0;
    private const int LeastSlots = 18;

    /// <summary>So long the button tells what was used: whoever presses once more to go on doesn't eat twice.</summary>
    private const double Tells = 2.0;

    public Button? closeButton;
    public Tabs? tabs;
    public Rectangle? itemsContainer;
    public AssetKey<Template> slotTemplate;
    public SceneObject? sheet;
    public Image? iconImage;
    public Label? nameText;
    public Label? aboutText;
    public Rectangle? stats;
    public AssetKey<Template> statTemplate;
    public Button? useButton;
    public Label? useText;
    public Label? noteText;
    public Label? keysText;
    public string openSFX = "";
    public string closeSFX = "";

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private InventoryManager _inventory = null!;

    /// <summary>
    /// In the order shown, things first and then the empty places, whose Item is null.
    /// RefreshInventory relies on this when it takes a slot's index for the index of a thing.
    /// </summary>
    private readonly List<(ItemSO? Item, Button Button)> _slots = [];
    private ItemSO? _chosen;
    private Control? _lastFocus;
    /// <summary>
    /// Negative infinity stands for nothing used yet: the time since then is infinite, so IsTelling
    /// is false.
    /// </summary>
    private double _usedAt = double.NegativeInfinity;

    public void Close()
    {
        if (closeSFX.Length > 0)
        {
            _audio.PlaySFX(closeSFX);
        }

        _screens.Close(Screens.Backpack);
    }

    /// <summary>Eats, drinks, puts on or takes off; what is for others stays for them.</summary>
    public void EquipOrUseItem(ItemSO item)
    {
        // Gear is put on or taken off by the same call, and neither the gift rule nor the wait in
        // a fight applies to it.
        if (item.itemType != ItemType.ITEM)
        {
            if (_inventory.IsEquipped(item))
            {
                _inventory.UnequipItem(item.itemType);
            }
            else
            {
                _inventory.EquipItem(item);
            }
        }
        else if (item.IsGiftOnly || WaitsFor > 0)
        {
            // Leaves before the save below, as nothing has changed.
            return;
        }
        else if (_playerRegistry.GetComponent<PlayerStats>() is { } player)
        {
            player.ApplyBuff(item.effectType, item.effectValue, item.duration, item);
            // Set outside a fight too, though WaitsFor counts it only in combat mode: whoever eats
            // 10 seconds before a fight still waits 35 seconds in it. The time is kept by the
            // inventory, so closing the backpack doesn't shorten the wait.
            _inventory.NextUseAt = Time.RealNow + CombatItemCooldown;
            // This and the note come before the removal, so that a refresh set off by RemoveItem
            // already finds them: Choose reads both to lock the button with the message.
            _usedAt = Time.RealNow;
            Tell(Host.Texts.Get("ITEM_USED", values: [item.GetDisplayName(Host.Texts)]));
            _inventory.RemoveItem(item);
            _audio.PlaySFX("Eat");
        }

        _saves.SaveGame();
    }

    /// <summary>Seconds until something can be used in this fight.</summary>
    private int WaitsFor => _fights.IsCombatModeEnabled ? Math.Max(0, (int)Math.Ceiling(_inventory.NextUseAt - Time.RealNow)) : 0;

    /// <summary>
    /// This and WaitsFor need a clock that goes on while the game is paused, because the backpack
    /// pauses it.
    /// </summary>
    private bool IsTelling => Time.RealNow - _usedAt < Tells;

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(Close);
        useButton?.Clicked.Add(UseChosen);
        tabs?.Changed.Add(_ => RefreshInventory());
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        _inventory.Changed += RefreshInventory;
        Host.Texts.LanguageChanged += Translate;
        _interface.Actions[Actions.Player]["Backpack"].Started += CloseByKey;
        if (openSFX.Length > 0)
        {
            _audio.PlaySFX(openSFX);
        }

        // Forgets the last message before the first refresh; otherwise a backpack reopened within
        // two seconds would still lock the button.
        _usedAt = double.NegativeInfinity;
        Tell("");
        RefreshInventory();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        _inventory.Changed -= RefreshInventory;
        Host.Texts.LanguageChanged -= Translate;
        _interface.Actions[Actions.Player]["Backpack"].Started -= CloseByKey;
    }

    protected override void OnFrame()
    {
        if (_interface.Focused != _lastFocus)
        {
            _lastFocus = _interface.Focused;
            // On an empty place, or on a control that is no slot, Find gives no item and the sheet
            // keeps what it shows.
            if (_interface.IsFocusSeen && _slots.Find(slot => slot.Button == _lastFocus).Item is { } item)
            {
                Choose(item);
            }
        }

        // The lock is set only in Choose, so someone has to call it again when the wait or the
        // message runs out. Gifts are left out because they stay locked, and their sheet would be
        // rebuilt in every frame.
        if (useButton is { IsLocked: true } && _chosen is { IsGiftOnly: false } && WaitsFor == 0 && !IsTelling)
        {
            Choose(_chosen);
        }
    }

    private void CloseByKey(InputAction key) => Close();

    private void Translate(int language) => RefreshInventory();

    private void UseChosen()
    {
        if (_chosen != null)
        {
            EquipOrUseItem(_chosen);
        }
    }

    /// <summary>
    /// Tab 1 holds what works for a time, tab 2 what heals, tab 3 gear, and any other value, or no
    /// tabs, shows everything. HEAL goes by its duration: 10 seconds puts it on tab 1, none on tab
    /// 2. HEAL_PERCENT is on tab 2 whatever its duration. An item that does something else without
    /// a duration appears only among everything.
    /// </summary>
    private bool IsShown(ItemSO item) => (tabs?.Chosen ?? 0) switch
    {
        1 => item is { itemType: ItemType.ITEM, effectType: not (ItemEffectType.NONE or ItemEffectType.HEAL_PERCENT), duration: > 0f },
        2 => item is { itemType: ItemType.ITEM, effectType: ItemEffectType.HEAL_PERCENT } or { itemType: ItemType.ITEM, effectType: ItemEffectType.HEAL, duration: 0f },
        3 => item.itemType != ItemType.ITEM,
        _ => true,
    };

    private void RefreshInventory()
    {
        // Must be read before the slots are destroyed, since the focus goes with them.
        int focused = _slots.FindIndex(slot => slot.Button.IsFocused);
        foreach ((_, Button button) in _slots)
        {
            button.Object.Destroy();
        }

        _slots.Clear();

        // In the order of the town's list, so that nothing jumps when it is put on.
        List<ItemSO> things = [.. _inventory.AllItems.Where(item => (_inventory.HasItem(item) || _inventory.IsEquipped(item)) && IsShown(item))];
        // Empty places fill the grid up to the least number: 4 things are followed by 14 empty
        // ones, while 20 things get none.
        for (int i = 0; i < Math.Max(things.Count, LeastSlots); i++)
        {
            AddSlot(i < things.Count ? things[i] : null);
        }

        sheet?.SetActive(things.Count > 0);
        if (things.Count == 0)
        {
            keysText?.Bind("KEYS_READ_PAGES");
            Tell(Host.Texts.Get("BACKPACK_EMPTY"));
            _chosen = null;
            return;
        }

        // Keeps the chosen thing if it is still there. If not, the thing now at the focused index
        // follows, so after the last of three in a row is used up, index 2 is clamped to 1.
        // Without a focused slot, -1 becomes 0.
        Choose(_chosen != null && things.Contains(_chosen) ? _chosen : things[Math.Clamp(focused, 0, things.Count - 1)]);
        // Gives the focus back only if a slot had it or nothing has it now, so that it isn't
        // pulled away from the use button or the tabs.
        if (_interface.IsFocusSeen && (focused >= 0 || _interface.Focused == null))
        {
            _slots.Find(slot => slot.Item == _chosen).Button.Focus();
        }
    }

    private void AddSlot(ItemSO? item)
    {
        if (itemsContainer == null || Host.Assets.Get(slotTemplate) is not { } template)
        {
            return;
        }

        SceneObject slot = World.Copy(template, itemsContainer, active: true);
        Button button = slot.Get<Button>()!;
        button.Interactable = item != null;
        if (item != null)
        {
            Plate plate = slot.Get<Plate>()!;
            plate.Picture = item.itemIcon?.Name ?? "";
            // The worn one is counted on top of those in the bag: two owned and one put on show 3.
            plate.Count = _inventory.GetOwnedItems().Count(other => other == item) + (_inventory.IsEquipped(item) ? 1 : 0);
            plate.Icon = _inventory.IsEquipped(item) ? "check" : "";
            // The first click chooses and the next one is passed on to the use button. With keys
            // the focus has already chosen the thing in OnFrame, so a single press uses it.
            button.Clicked.Add(() =>
            {
                if (_chosen == item)
                {
                    useButton?.Click();
                }
                else
                {
                    Choose(item);
                }
            });
        }

        _slots.Add((item, button));
    }

    private void Choose(ItemSO item)
    {
        _chosen = item;
        foreach ((ItemSO? other, Button button) in _slots)
        {
            button.IsChosen = other == item;
        }

        if (iconImage != null)
        {
            iconImage.Picture = item.itemIcon;
        }

        nameText?.Text = item.GetDisplayName(Host.Texts);
        aboutText?.Text = item.GetDescription(Host.Texts);
        ShowEffect(item);
        if (useButton != null && useText != null)
        {
            // The first reason that fits wins: a gift, then the message of the last use, then the
            // wait in a fight. The last two concern only things of type ITEM, so gear stays
            // usable. Null unlocks the button.
            useButton.LockReason = item.IsGiftOnly ? Host.Texts.Get("ITEM_GIFT_ONLY")
                : item.itemType == ItemType.ITEM && IsTelling ? noteText?.Text
                : item.itemType == ItemType.ITEM && WaitsFor > 0 ? Host.Texts.Get("ITEM_USE_COOLDOWN", values: [WaitsFor]) : null;
            useText.Action = useButton.IsLocked ? "" : "Submit";
            keysText?.Bind(useButton.IsLocked ? "KEYS_READ_PAGES" : "KEYS_BACKPACK");
            useText.Text = useButton.IsLocked ? $"<color=#F0B429>{useButton.LockReason}</color>"
                : Host.Texts.Get(item.itemType == ItemType.ITEM ? "BACKPACK_USE" : _inventory.IsEquipped(item) ? "BACKPACK_TAKE_OFF" : "BACKPACK_PUT_ON");
        }
    }

    /// <summary>What it does; for gear, what the player has now and would have then.</summary>
    private void ShowEffect(ItemSO item)
    {
        if (stats == null || Host.Assets.Get(statTemplate) is not { } template)
        {
            return;
        }

        while (stats.ChildCount > 0)
        {
            stats.Children[0].Object.Destroy();
        }

        // There is nothing to compare for a consumable, for an effect without a matching stat or
        // without a player, so a single line describes the effect, or none if the description is
        // empty.
        if (item.itemType == ItemType.ITEM || ItemEffects.StatOf(item.effectType) is not { } stat || _playerRegistry.GetComponent<PlayerStats>() is not { } player)
        {
            if (ItemEffects.Describe(item, Host.Texts) is { Length: > 0 } effect)
            {
                Line(effect, "", "");
            }

            return;
        }

        // With 20 now, a new thing of +8 and a worn one of +5 to the same stat, the result is 20 +
        // 8 - 5 = 23. If the shown thing is the one being worn, it is 20 - 8 = 12, the value after
        // taking it off.
        float now = player.GetTotalStatLevel(stat), then = now + (_inventory.IsEquipped(item) ? -item.effectValue : item.effectValue - WornValue(item));
        // An unchanged value counts as a gain in colour and arrow.
        string color = then >= now ? "#196B36" : "#B3242F", arrow = then >= now ? "caret-up" : "caret-down";
        Line(ItemEffects.NameOf(item.effectType, Host.Texts), $"{now:0.#} →", $"<color={color}>{then:0.#} <sprite name=\"{arrow}\"></color>");

        void Line(string name, string before, string after)
        {
            SceneObject line = World.Copy(template, stats, active: true);
            line.Transform.Find("Name")?.Object.Get<Label>()?.Text = name;
            line.Transform.Find("Now")?.Object.Get<Label>()?.Text = before;
            line.Transform.Find("Then")?.Object.Get<Label>()?.Text = after;
        }
    }

    /// <summary>What the thing that would come off gives to the same value.</summary>
    private float WornValue(ItemSO item) =>
        _inventory.GetEquippedItem(item.itemType) is { } worn && worn.effectType == item.effectType ? worn.effectValue : 0f;

    private void Tell(string text) => noteText?.Text = text;
}
