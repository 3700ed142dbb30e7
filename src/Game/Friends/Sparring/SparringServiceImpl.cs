using Corvane.Game.Core;
using Corvane.Game.Save;

namespace Corvane.Game.Friends.Sparring;

/// <summary>Three friendly matches a day are enough, by the calendar on the wall.</summary>
public sealed class SparringServiceImpl(SaveSystemManager saves, Engine.Calendar calendar)
{
    private const int DailyChallengeLimit = 3;

    public bool CanAcceptChallenge => RemainingToday > 0;

    public int RemainingToday => Math.Max(0, DailyChallengeLimit - UsedToday);

    private int UsedToday => saves.GetSaveData()?.Daily is { } daily && !IsNewDay(daily.sparringDate) ? daily.sparringMatches : 0;

    /// <exception cref="InvalidOperationException">There is no match left today: whoever asks looks before.</exception>
    public void ConsumeSlot()
    {
        if (!CanAcceptChallenge)
        {
            throw new InvalidOperationException($"[SparringServiceImpl] No sparring slots remaining today ({UsedToday}/{DailyChallengeLimit}).");
        }

        if (saves.GetSaveData()?.Daily is { } daily)
        {
            (daily.sparringMatches, daily.sparringDate) = (UsedToday + 1, WallCalendar.With(daily.sparringDate, calendar.LocalNow));
            saves.SaveSoon();
        }
    }

    private bool IsNewDay(string had) => calendar.LocalNow >= WallCalendar.Next(had, calendar.LocalNow);
}
