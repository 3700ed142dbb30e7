using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs.Boards;

/// <summary>
/// Wipes the gangs' board when a new week has begun on the calendar: as soon as the hour of the day changes, a place is entered
/// or somebody looks at a board. However long nobody played, it is one week. What the old one still owes is paid first.
/// </summary>
public sealed class WeeklyLeaderboardServiceImpl
{
    /// <summary>The Crown is used to these places, and takes it badly when it loses them.</summary>
    private const int CrownDisplacementThreshold = 3;

    private readonly GangPointsServiceImpl _points;
    private readonly GangLeaderboardServiceImpl _gangBoard;
    private readonly FactionServiceImpl _factions;
    private readonly LeaderboardRewards _rewards;
    private readonly SaveSystemManager _saves;
    private readonly Calendar _calendar;

    public WeeklyLeaderboardServiceImpl(GangPointsServiceImpl points, GangLeaderboardServiceImpl board, FactionServiceImpl factions, LeaderboardRewards rewards,
        SaveSystemManager saves, Calendar calendar, TimeManager time, GameManager game)
    {
        (_points, _gangBoard, _factions, _rewards, _saves, _calendar) = (points, board, factions, rewards, saves, calendar);
        time.OnTimeOfDayChanged += _ => SyncWeek();
        game.OnLoadingComplete += SyncWeek;
    }

    /// <summary>A new week has begun; with the diamonds that the old one still paid.</summary>
    public event Action<int>? OnResetComplete;

    /// <summary>Whether the board is being wiped: whoever loses his place now has lost it to nobody.</summary>
    public bool IsResetting { get; private set; }

    /// <summary>Weeks begin on Thursdays at midnight, as on 1 January 1970.</summary>
    private int CurrentIndex => (int)((_calendar.UtcNow - DateTime.UnixEpoch).TotalDays / 7.0);

    /// <summary>Whole days until the board is wiped, at least one.</summary>
    public int DaysLeft => Math.Max(1, (int)Math.Ceiling((DateTime.UnixEpoch.AddDays((CurrentIndex + 1) * 7.0) - _calendar.UtcNow).TotalDays));

    public void SyncWeek()
    {
        if (IsResetting || !_saves.IsGameRunning || _saves.GetSaveData()?.Gangs is not { } record || record.lastResetWeekIndex == CurrentIndex)
        {
            return;
        }

        // A week that lies ahead comes from a calendar that was wrong; the board must not wait for it.
        if (record.lastResetWeekIndex is <= 0 || record.lastResetWeekIndex > CurrentIndex)
        {
            BeginWeek(record);
            _saves.SaveSoon();
        }
        else
        {
            Reset(record);
        }
    }

    private void Reset(SaveModule_Gangs record)
    {
        IsResetting = true;
        try
        {
            bool isCrownOut = record.crownWasInTopNAtWeekStart && _gangBoard.RankOf(CharacterFaction.Crown) > CrownDisplacementThreshold;

            // Whoever turns the calendar back and on again meets the same week, and has had what it pays.
            int paid = CurrentIndex > record.latestWeekIndex ? _rewards.PayWhatIsLeft() : 0;
            _points.BeginWeek();
            BeginWeek(record);
            if (isCrownOut && _factions.GetFactionState(CharacterFaction.Crown) == FactionState.Neutral)
            {
                _factions.SetFactionState(CharacterFaction.Crown, FactionState.Active, "leaderboard_displacement");
            }

            _saves.SaveSoon();
            OnResetComplete?.Invoke(paid);
        }
        finally
        {
            IsResetting = false;
        }
    }

    private void BeginWeek(SaveModule_Gangs record)
    {
        record.lastResetWeekIndex = CurrentIndex;
        record.latestWeekIndex = Math.Max(record.latestWeekIndex, CurrentIndex);
        record.crownWasInTopNAtWeekStart = _gangBoard.RankOf(CharacterFaction.Crown) <= CrownDisplacementThreshold;
    }
}
