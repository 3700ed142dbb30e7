/*
 * Puts a message with two buttons on screen and runs the callback that belongs to the pressed one,
 * after the dialog has closed and forgotten both.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Dialogs;

/// <summary>A question with two answers. Its answer may open the next question.</summary>
public sealed class ConfirmationUI : Component
{
    public Label? messageText;
    public Button? okButton;
    public Button? cancelButton;

    private Action? _onConfirm;
    private Action? _onCancel;

    public void ShowConfirmation(string message, Action? onConfirmCallback, Action? onCancelCallback)
    {
        messageText?.Text = message;

        (_onConfirm, _onCancel) = (onConfirmCallback, onCancelCallback);
        Object.SetActive(true);
    }

    public void HideConfirmation()
    {
        Object.SetActive(false);
        ResetCallbacks();
    }

    public void ResetCallbacks() => _onConfirm = _onCancel = null;

    protected override void OnWake()
    {
        okButton?.Clicked.Add(() => Answer(_onConfirm));
        cancelButton?.Clicked.Add(() => Answer(_onCancel));
    }

    protected override void OnDestroy() => ResetCallbacks();

    private void Answer(Action? callback)
    {
        // The chosen callback is already in the parameter, so clearing the fields doesn't lose it.
        // Hiding after the call instead would close a question that the callback had just opened,
        // and drop its answers.
        HideConfirmation();
        callback?.Invoke();
    }
}
