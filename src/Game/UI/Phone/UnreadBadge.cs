using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Friends.Phone;

namespace Corvane.Game.UI.Phone;

/// <summary>Says how many messages wait, on whatever opens them. Gone while there are none.</summary>
public sealed class UnreadBadge : Component
{
    private const int Most = 99;

    public SceneObject? badge;
    public Label? countText;

    [Inject] private PhoneMessageService _messages = null!;

    protected override void OnEnable()
    {
        _messages.OnInboxChanged += Show;
        Show();
    }

    protected override void OnDisable() => _messages.OnInboxChanged -= Show;

    private void Show()
    {
        int count = _messages.UnreadCount();
        badge?.SetActive(count > 0);
        countText?.Text = count > Most ? $"{Most}+" : count.ToString(CultureInfo.InvariantCulture);
    }
}
