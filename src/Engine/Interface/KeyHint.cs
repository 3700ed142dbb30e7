namespace Corvane.Engine.Interface;

/// <summary>Hides the text on its object while fingers play: they have no keys.</summary>
public sealed class KeyHint : Component
{
    [Inject] private UserInterface _interface = null!;

    /// <summary>From the last key to the end of its word.</summary>
    public float LastWidth => Object.Get<Label>() is { Layout.Inlines: { Length: > 0 } keys } label ? label.Rectangle.Width - keys[^1].X : 0f;

    protected internal override void OnFrame()
    {
        if (Object.Get<Label>() is { } label)
        {
            label.Enabled = !_interface.Actions.IsTouchForced;
        }
    }
}
