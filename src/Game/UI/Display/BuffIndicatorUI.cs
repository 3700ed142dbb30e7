/*
 * Shows the player's running buffs in a row of slots that are made once, when the component wakes.
 * Each late frame Collapse reduces the buffs to one of each kind in _visible, and the slot with
 * the same index draws it. The same pass looks for a slot that is held down, and Tell opens or
 * closes the tooltip when that has changed.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Player;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Display;

/// <summary>What works on the player for a while, each with the seconds that are left. Holding one tells what it comes from.</summary>
public sealed class BuffIndicatorUI : Component
{
    public int maxSlots = 4;
    public float slotSpacing = 78f;
    public float tooltipHoldSeconds = 0.35f;
    [MustBeSet] public Template? slotTemplate;
    public Rectangle? tooltip;
    public Label? tooltipTitle;
    public Label? tooltipBody;

    [Inject] private IPlayerService _players = null!;

    private readonly List<Slot> _slots = [];
    private readonly List<ActiveBuff> _visible = [];
    /// <summary>
    /// Index of the slot that Tell last dealt with, -1 for none. It is set even where no tooltip
    /// opens, so the same hold isn't handled again each frame.
    /// </summary>
    private int _told = -1;

    /// <summary>How many are seen now.</summary>
    public int ShownCount => _visible.Count;

    /// <summary>Each kind once, with the one that lasts longest, in the order in which they came.</summary>
    public static void Collapse(IReadOnlyList<ActiveBuff> buffs, int most, List<ActiveBuff> shown)
    {
        shown.Clear();
        for (int i = 0; i < buffs.Count; i++)
        {
            int at = 0;
            while (at < shown.Count && shown[at].Type != buffs[i].Type)
            {
                at++;
            }

            // When the list is full a new kind is left out, but a longer buff of a kind already in
            // it still takes that one's place. With room for two, A until 10, B until 20, A until
            // 15 and C until 30 become A until 15 and B until 20.
            if (at == shown.Count && at < most)
            {
                shown.Add(buffs[i]);
            }
            else if (at < shown.Count && buffs[i].EndTime > shown[at].EndTime)
            {
                shown[at] = buffs[i];
            }
        }
    }

    protected override void OnWake()
    {
        for (int i = 0; i < maxSlots; i++)
        {
            SceneObject thing = World.Copy(slotTemplate!, Transform, active: false);
            var place = (Rectangle)thing.Transform;
            // Slots stand side by side from the template's own place: at a spacing of 78 the third
            // is moved by 156.
            place.Offset = place.Offset with { X = place.Offset.X + slotSpacing * i };
            _slots.Add(new Slot(thing, thing.GetBelow<Dial>(true)!, thing.GetBelow<Label>(true)!, thing.GetBelow<Button>(true)!));
        }

        tooltip?.Object.SetActive(false);
    }

    protected override void OnLateFrame()
    {
        if (_players.GetComponent<PlayerStats>() is { } player)
        {
            Collapse(player.ActiveBuffs, _slots.Count, _visible);
        }
        else
        {
            _visible.Clear();
        }

        int held = -1;
        for (int i = 0; i < _slots.Count; i++)
        {
            Slot slot = _slots[i];
            if (slot.Object.IsActive != i < _visible.Count)
            {
                slot.Object.SetActive(i < _visible.Count);
            }

            if (i < _visible.Count)
            {
                slot.Show(_visible[i], Time.Now);
                // A press counts only after tooltipHoldSeconds. If several slots are held, the
                // last one wins; a slot whose buff is gone isn't asked, so its tooltip closes.
                held = slot.Button.IsPressed && slot.Button.SincePress >= tooltipHoldSeconds ? i : held;
            }
        }

        if (held != _told)
        {
            Tell(held);
        }
    }

    private void Tell(int index)
    {
        _told = index;
        // The test for -1 must come first, since it can't be used as an index. Only buffs that
        // come from an item have something to tell.
        bool isShown = index >= 0 && _visible[index].Source is ItemSO;
        tooltip?.Object.SetActive(isShown);
        if (isShown && tooltipTitle != null && tooltipBody != null)
        {
            var item = (ItemSO)_visible[index].Source!;
            (tooltipTitle.Text, tooltipBody.Text) = (item.GetDisplayName(Host.Texts), item.GetDescription(Host.Texts));
        }
    }

    private sealed class Slot(SceneObject thing, Dial dial, Label seconds, Button button)
    {
        private ActiveBuff _shown;
        /// <summary>
        /// No real count is below 0, so -1 makes the first Show write its text.
        /// </summary>
        private int _left = -1;

        public SceneObject Object => thing;

        public Button Button => button;

        public void Show(in ActiveBuff buff, double now)
        {
            dial.Value = buff.Remaining01(now);
            if (buff.Id != _shown.Id || buff.Type != _shown.Type)
            {
                _shown = buff;
                dial.Thing = (buff.Source as ItemSO)?.itemIcon?.Name ?? "";
            }

            // Rounded up, so 2.1 seconds read as 3, and 0 appears only when the time is over.
            int left = Math.Max(0, (int)Math.Ceiling(buff.EndTime - now));
            if (left != _left)
            {
                _left = left;
                seconds.Text = left.ToString(CultureInfo.InvariantCulture);
            }
        }
    }
}
