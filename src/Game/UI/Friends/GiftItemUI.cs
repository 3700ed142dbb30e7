/*
 * One entry in the list of presents: Initialize fills it with an item and a callback, and a click
 * hands that item back to the owner, which marks the chosen entry through IsSelected.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Friends;

/// <summary>Something that could be given away, and how many of it there are.</summary>
public sealed class GiftItemUI : Component
{
    public Plate? plate;
    public Button? button;

    private Action<ItemSO>? _onSelect;
    private bool _isSelected;

    public ItemSO? Item { get; private set; }

    public bool IsSelected
    {
        get => _isSelected;
        set
        {
            _isSelected = value;
            if (button != null)
            {
                button.IsChosen = value;
            }
        }
    }

    public void Initialize(ItemSO item, Action<ItemSO> onSelect, int count)
    {
        (Item, _onSelect) = (item, onSelect);
        if (plate != null)
        {
            (plate.Picture, plate.Count) = (item.itemIcon?.Name ?? "", count);
        }

        IsSelected = false;
    }

    /// <summary>
    /// The callback is looked up at the click, so waking before Initialize does no harm.
    /// </summary>
    protected override void OnWake() => button?.Clicked.Add(() => _onSelect?.Invoke(Item!));
}
