using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Gangs.Brawls;

/// <content>
/// How often a day a school can be challenged. It counts for this computer, whichever saved game is played; an invitation isn't
/// a challenge, and stands until it is won.
/// </content>
public sealed partial class BrawlManager
{
    private const string DateKey = "BrawlLastChallengeDate", CountKey = "BrawlChallengesToday";

    [AtLeast(1)] public int maxDailyChallenges = 1;

    [Inject] private TestSwitches _switches = null!;

    private bool _wasInvited;

    public int GetRemainingChallenges() => _switches.IsBrawlLimitOff || _tracker.IsInvited ? maxDailyChallenges : Math.Max(0, maxDailyChallenges - UsedToday);

    /// <summary>The next midnight that brings a new one.</summary>
    public DateTime GetNextResetTime() => IsNewDay ? Host.Calendar.LocalNow.Date.AddDays(1) : WallCalendar.Next(Days, Host.Calendar.LocalNow);

    private int UsedToday => IsNewDay ? 0 : Host.Preferences.GetInt(CountKey);

    /// <summary>On which there were challenges.</summary>
    private string Days => Host.Preferences.GetText(DateKey);

    private bool IsNewDay => Host.Calendar.LocalNow >= WallCalendar.Next(Days, Host.Calendar.LocalNow);

    private void RecordChallenge()
    {
        _wasInvited = _tracker.IsInvited;
        if (!_switches.IsBrawlLimitOff && !_wasInvited)
        {
            Keep(UsedToday + 1);
        }
    }

    private void GiveChallengeBack()
    {
        if (!_switches.IsBrawlLimitOff && !_wasInvited)
        {
            Keep(Math.Max(0, UsedToday - 1));
        }
    }

    private void Keep(int used)
    {
        Host.Preferences.SetInt(CountKey, used);
        Host.Preferences.SetText(DateKey, WallCalendar.With(Days, Host.Calendar.LocalNow));
        Host.Preferences.Flush();
    }
}
