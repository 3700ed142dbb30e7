namespace Corvane.Engine.Interface;

/// <summary>Makes the screen on its object count only while an action is held: the heads-up display by hand.</summary>
public sealed class HeldScreen : Component
{
    [Inject] private UserInterface _interface = null!;

    public string Action { get; set; } = "HeadsUp";

    protected internal override void OnFrame()
    {
        if (Object.Get<Screen>() is { } screen && _interface.Actions.Find(Action) is { } action)
        {
            screen.Enabled = action.IsDown;
        }
    }
}
