namespace Corvane.Engine.Interface;

/// <summary>Hides the text on its object while fingers play: they have no keys.</summary>
public sealed class KeyHint : Component
{
    [Inject] private UserInterface _interface = null!;

    protected internal override void OnFrame()
    {
        if (Object.Get<Label>() is { } label)
        {
            label.Enabled = !_interface.Actions.IsTouchForced;
        }
    }
}
