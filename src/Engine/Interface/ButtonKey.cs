namespace Corvane.Engine.Interface;

/// <summary>
/// The key beside a button's words stands there only while it does what they say: on the button itself, and on the cards and lines
/// that it is there for. Whoever has chosen another button presses that one.
/// </summary>
public sealed class ButtonKey : Component
{
    [Inject] private UserInterface _interface = null!;

    private Label? _label;
    private Screen? _screen;
    private Button? _button;

    protected internal override void OnFrame()
    {
        if ((_label ??= Object.Get<Label>()) is { Action.Length: > 0 } label && (_screen ??= Object.GetAbove<Screen>(true)) is { } screen && screen == _interface.TopScreen)
        {
            _button ??= Object.GetAbove<Button>(true);
            label.LeftOut = _interface.FindPressed(screen) is { } pressed && pressed != _button && (pressed.IsIdle || pressed.IsLocked || HasOwnWords(pressed)) ? label.Action : "";
        }
    }

    private static bool HasOwnWords(Control control) => control.Rectangle.Plate is { Look: not (Look.Row or Look.Slot or Look.Bare or Look.Book or Look.App or Look.Answer) };
}
