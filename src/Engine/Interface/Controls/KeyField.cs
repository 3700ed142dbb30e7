using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

/// <summary>Shows what an action hangs on. Once pressed it takes the next key or button for it.</summary>
public sealed class KeyField : Control, IPointerClick
{
    /// <summary>Whoever has no such device in his hands isn't held here.</summary>
    private const double Patience = 6.0;

    private double _asksUntil;

    public string Action { get; set; } = "";

    /// <summary>Which of the four ways, for an action that is a direction: up, left, down, right.</summary>
    public int Direction { get; set; }

    /// <summary>Whether it is about the gamepad's button.</summary>
    public bool IsPad { get; set; }

    public Label? Label { get; set; }

    public bool IsAsking => Interface?.Asking == this;

    public void OnPointerClick(PointerEvent pointer)
    {
        if (IsUsable)
        {
            _asksUntil = Time.RealNow + Patience;
            Interface?.Ask(this);
        }
    }

    protected internal override void OnEnable()
    {
        if (Interface != null)
        {
            Interface.Actions.Changed += Write;
        }

        Write();
    }

    protected internal override void OnDisable()
    {
        if (Interface != null)
        {
            Interface.Actions.Changed -= Write;
        }

        base.OnDisable();
    }

    /// <summary>Looks for a new press; true while it goes on asking.</summary>
    internal bool Take(Devices devices)
    {
        Actions actions = Interface!.Actions;
        if (devices.WasRawPressed(Key.Escape) || devices.WasRawPressed(PadButton.Start) || Time.RealNow > _asksUntil || !IsUsable)
        {
            return false;
        }

        if (Pressed(devices) is not { } button)
        {
            // With a gamepad in hand nobody can press a key.
            return IsPad || !devices.WasRawPressed(PadButton.B);
        }

        actions.Change(actions[Actions.Player][Action], button, Direction);
        return false;
    }

    internal void Write()
    {
        if (Label != null && Interface is { } user)
        {
            Label.Text = IsAsking ? user.Text(IsPad ? "KEYS_PRESS_PAD" : "KEYS_PRESS", "…") : user.Actions.NameOf(user.Actions[Actions.Player][Action], IsPad, Direction);
        }
    }

    private object? Pressed(Devices devices)
    {
        if (!IsPad)
        {
            for (Key key = Key.A; key <= Key.KpEqual; key++)
            {
                if (devices.WasRawPressed(key))
                {
                    return key;
                }
            }

            for (MouseButton button = MouseButton.Left; button <= MouseButton.Extra; button++)
            {
                if (devices.WasRawPressed(button))
                {
                    return button;
                }
            }

            return null;
        }

        for (PadButton button = PadButton.A; button <= PadButton.RightStick; button++)
        {
            if (devices.WasRawPressed(button))
            {
                return button;
            }
        }

        return devices.Value(PadAxis.LeftTrigger) > 0.5f ? PadAxis.LeftTrigger : devices.Value(PadAxis.RightTrigger) > 0.5f ? PadAxis.RightTrigger : null;
    }
}
