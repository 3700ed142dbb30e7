using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;

namespace Corvane.Game.UI.Display;

/// <summary>
/// The hour, the weekday and the part of the day on the heads-up display. When hours have passed in a talk or over a paper, one
/// sees them pass, unless a fight comes first.
/// </summary>
public sealed class ClockUI : Component
{
    /// <summary>From so many minutes at once the clock runs through them, in so many seconds.</summary>
    private const int Jump = 15;
    private const float RunsFor = 1.8f;
    private const int Day = 24 * 60;

    public Label? clockText;
    public Label? dayText;

    [Inject] private TimeManager _time = null!;
    [Inject] private ICombatModeService _fights = null!;

    private int _minute = -1;
    private int _language = -1;
    private int _day, _writtenDay;
    private float _from, _run = 1f;

    protected override void OnFrame()
    {
        if (clockText == null || dayText == null)
        {
            return;
        }

        int minute = (int)(_time.CurrentTime * 60f);
        if (_minute >= 0 && _day == _time.CurrentDay && _run >= 1f && minute - _minute >= Jump && !_fights.IsCombatModeEnabled)
        {
            if (GetAbove<Group>() is { Alpha: < 1f })
            {
                // Nobody sees it yet.
                return;
            }

            (_from, _run) = (_minute, 0f);
        }

        _day = _time.CurrentDay;
        if (_run < 1f)
        {
            _run = MathF.Min(1f, _run + Time.FrameTime / RunsFor);
            float eased = _run * _run * (3f - 2f * _run);
            minute = (int)float.Lerp(_from, minute, eased);
            if (_run >= 1f)
            {
                clockText.Transform.Punch(new Vector3(0f, 6f, 0f), 0.5f, 8f);
            }
        }

        if ((minute, _day, Host.Texts.Language) == (_minute, _writtenDay, _language))
        {
            return;
        }

        (_minute, _writtenDay, _language) = (minute, _day, Host.Texts.Language);
        string sign = _time.CurrentTimeOfDay == TimeOfDay.Night ? "moon" : "sun";
        clockText.Text = $"<color=#F6C344><size=62%><sprite name=\"{sign}\"></size></color> {minute % Day / 60}:{minute % 60:00}";
        string? day = Weekdays.GetDisplayLabel(Weekdays.FromDayNumber(_time.CurrentDay), Host.Texts);
        string time = Host.Texts.Get("TIME_" + _time.CurrentTimeOfDay.ToString().ToUpperInvariant());
        dayText.Text = $"{day} {time.ToLowerInvariant()}";
    }
}
