using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.UI.Display;

/// <summary>The hour, the weekday and the part of the day on the heads-up display.</summary>
public sealed class ClockUI : Component
{
    public Label? clockText;
    public Label? dayText;

    [Inject] private TimeManager _time = null!;

    private int _minute = -1;
    private int _language = -1;

    protected override void OnFrame()
    {
        if (clockText == null || dayText == null)
        {
            return;
        }

        int minute = (int)(_time.CurrentTime * 60f);
        if (minute == _minute && Host.Texts.Language == _language)
        {
            return;
        }

        (_minute, _language) = (minute, Host.Texts.Language);
        string sign = _time.CurrentTimeOfDay == TimeOfDay.Night ? "moon" : "sun";
        clockText.Text = $"<color=#F6C344><size=62%><sprite name=\"{sign}\"></size></color> {minute / 60 % 24}:{minute % 60:00}";
        string? day = Weekdays.GetDisplayLabel(Weekdays.FromDayNumber(_time.CurrentDay), Host.Texts);
        string time = Host.Texts.Get("TIME_" + _time.CurrentTimeOfDay.ToString().ToUpperInvariant());
        dayText.Text = $"{day} {time.ToLowerInvariant()}";
    }
}
