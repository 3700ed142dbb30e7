using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Dialogs;

/// <summary>News with one button. What comes while one is read waits for its turn.</summary>
public sealed class MessageDialogUI : Component
{
    public Label? messageText;
    public Button? okButton;

    private readonly Queue<Message> _waiting = [];
    private Message? _shown;
    private float _usualHeight;

    private sealed record Message(string Text, Action? OnConfirm);

    public void ShowMessageDialog(string message, Action? onConfirm)
    {
        var next = new Message(message, onConfirm);

        // Two parts of the game may report the same mishap.
        if (next == _shown || _waiting.Contains(next))
        {
            return;
        }

        _waiting.Enqueue(next);
        ShowNext();
    }

    public void HideConfirmation()
    {
        _shown = null;
        Object.SetActive(false);
    }

    protected override void OnWake() => okButton?.Clicked.Add(OnOkClicked);

    private void OnOkClicked()
    {
        Action? callback = _shown?.OnConfirm;
        HideConfirmation();
        callback?.Invoke();
        ShowNext();
    }

    /// <summary>A long message gets a longer sheet, and never runs into the button.</summary>
    private void MakeRoom()
    {
        if (messageText?.Rectangle is { Above: { } sheet } text)
        {
            _usualHeight = _usualHeight > 0f ? _usualHeight : sheet.Height;
            sheet.Height = _usualHeight + MathF.Max(0f, messageText.ContentHeight(text.Width) - text.Height);
        }
    }

    private void ShowNext()
    {
        if (_shown != null || !_waiting.TryDequeue(out _shown))
        {
            return;
        }

        messageText?.Text = _shown.Text;
        Object.SetActive(true);
        MakeRoom();
    }
}
