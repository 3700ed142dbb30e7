/*
 * Clicks the button above it when the input action named after its own label's text is pressed.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Display;

/// <summary>Stands beside the number on a button: the key with that number clicks it.</summary>
public sealed class NumberKey : Component
{
    private const string Answer = "Answer";

    [Inject] private UserInterface _interface = null!;

    private Button? _button;
    private InputAction? _key;

    protected override void OnWake()
    {
        _button = GetAbove<Button>(true);
        // A label reading 2 gives the action Answer2; the text is read just here, so changing it
        // later leaves the key as it was.
        _key = _interface.Actions[Actions.Interface].Find(Answer + Get<Label>()?.Text);
    }

    protected override void OnFrame()
    {
        if (_key is { WasPressed: true } && _button != null && _interface.TopScreen == GetAbove<Screen>(true))
        {
            _button.Click();
        }
    }
}
