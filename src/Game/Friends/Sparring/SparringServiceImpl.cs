using System.Globalization;
using Corvane.Game.Save;

namespace Corvane.Game.Friends.Sparring;

/// <summary>Three friendly matches a day are enough, by the calendar on the wall.</summary>
public sealed class SparringServiceImpl(SaveSystemManager saves, Engine.Calendar calendar)
{
    private const int DailyChallengeLimit = 3;

    public bool CanAcceptChallenge => RemainingToday > 0;

    public int RemainingToday => Math.Max(0, DailyChallengeLimit - UsedToday);

    private string Today => calendar.LocalNow.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    private int UsedToday => saves.GetStringValue(SaveKeys.LastSparringResetDate) == Today ? saves.GetIntValue(SaveKeys.SparringChallengesUsedToday) : 0;

    public void ConsumeSlot()
    {
        saves.SetIntValue(SaveKeys.SparringChallengesUsedToday, UsedToday + 1);
        saves.SetStringValue(SaveKeys.LastSparringResetDate, Today);
        saves.SaveGame();
    }
}
