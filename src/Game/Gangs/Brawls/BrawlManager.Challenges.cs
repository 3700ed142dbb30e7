using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Gangs.Brawls;

/// <content>How often a day a school can be challenged. It counts for this computer, whichever saved game is played.</content>
public sealed partial class BrawlManager
{
    private const string DateKey = "BrawlLastChallengeDate", CountKey = "BrawlChallengesToday";

    [AtLeast(1)] public int maxDailyChallenges = 1;

    [Inject] private TestSwitches _switches = null!;

    public int GetRemainingChallenges() => _switches.IsBrawlLimitOff ? maxDailyChallenges : Math.Max(0, maxDailyChallenges - UsedToday);

    /// <summary>The next midnight.</summary>
    public DateTime GetNextResetTime() => Host.Calendar.LocalNow.Date.AddDays(1);

    private int UsedToday => IsNewDay ? 0 : Host.Preferences.GetInt(CountKey);

    /// <summary>A clock that once ran far ahead costs one day, not years.</summary>
    private bool IsNewDay => Host.Preferences.GetText(DateKey) != WallCalendar.Write(Host.Calendar.LocalNow);

    private void RecordChallenge()
    {
        if (!_switches.IsBrawlLimitOff)
        {
            Keep(UsedToday + 1);
        }
    }

    private void GiveChallengeBack()
    {
        if (!_switches.IsBrawlLimitOff)
        {
            Keep(Math.Max(0, UsedToday - 1));
        }
    }

    private void Keep(int used)
    {
        Host.Preferences.SetInt(CountKey, used);
        Host.Preferences.SetText(DateKey, WallCalendar.Write(Host.Calendar.LocalNow));
        Host.Preferences.Flush();
    }
}
