/*
 * Keeps a badge and its number in step with the unread count of the message service. Connecting
 * subscribes Show to inbox changes and draws once; until a service exists, each frame tries again.
 * Disabling unsubscribes and forgets the service, so the next enabling starts afresh.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Phone.Screens;

/// <summary>Says how many messages wait, on whatever opens them. Gone while there are none.</summary>
public sealed class UnreadBadge : Component
{
    private const int Most = 99;

    public SceneObject? badge;
    public Label? countText;

    [Inject] private PhoneMessageRegistry _messages = null!;

    private PhoneMessageService? _inbox;

    protected override void OnEnable() => Connect();

    protected override void OnDisable()
    {
        if (_inbox != null)
        {
            _inbox.OnInboxChanged -= Show;
            _inbox = null;
        }
    }

    /// <summary>The inbox may come up after the display.</summary>
    protected override void OnFrame()
    {
        if (_inbox == null)
        {
            Connect();
        }
    }

    private void Connect()
    {
        // Called only while _inbox is null, so Show is never subscribed twice to the same inbox.
        _inbox = _messages.Instance;
        if (_inbox != null)
        {
            _inbox.OnInboxChanged += Show;
        }

        Show();
    }

    private void Show()
    {
        // Without an inbox the count is 0, which hides the badge.
        int count = _inbox?.UnreadCount() ?? 0;
        badge?.SetActive(count > 0);
        if (countText != null)
        {
            // 99 is written as "99", 100 as "99+".
            countText.Text = count > Most ? $"{Most}+" : count.ToString(CultureInfo.InvariantCulture);
        }
    }
}
