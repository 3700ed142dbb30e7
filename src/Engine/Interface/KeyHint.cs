namespace Corvane.Engine.Interface;

/// <summary>
/// Tells what the keys do here. It says nothing while fingers play, who have no keys, and leaves out the key that presses things
/// while it would press something that can't be done.
/// </summary>
public sealed class KeyHint : Component
{
    private const string Press = "Submit";

    [Inject] private UserInterface _interface = null!;

    /// <summary>From the last key to the end of its word.</summary>
    public float LastWidth => Object.Get<Label>() is { Layout.Inlines: { Length: > 0 } keys } label ? label.Rectangle.Width - keys[^1].X : 0f;

    protected internal override void OnFrame()
    {
        if (Object.Get<Label>() is { } label)
        {
            label.Enabled = !_interface.Actions.IsTouchForced;
            label.LeftOut = label.Text.Contains(Press) && Object.GetAbove<Screen>() is { } screen && screen == _interface.TopScreen
                && _interface.FindPressed(screen) is { } meant && (meant.IsLocked || meant.IsIdle) ? Press : "";
        }
    }
}
