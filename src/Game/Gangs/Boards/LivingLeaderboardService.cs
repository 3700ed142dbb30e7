using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save;

namespace Corvane.Game.Gangs.Boards;

/// <summary>The other gangs have a life too: whenever the hour of the day changes, two neighbours on the board fight for points.</summary>
public sealed class LivingLeaderboardService
{
    private const int DeltaPerFight = 150, TopOfTheNews = 5;
    private const float UpsetChance = 0.3f;

    private readonly Host _host;
    private readonly GangLeaderboardServiceImpl _gangBoard;
    private readonly GangPointsServiceImpl _points;

    public LivingLeaderboardService(Host host, GangLeaderboardServiceImpl board, GangPointsServiceImpl points, SaveSystemManager saves, TimeManager time)
    {
        (_host, _gangBoard, _points) = (host, board, points);
        time.OnTimeOfDayChanged += _ =>
        {
            if (saves.IsGameRunning)
            {
                RunOneFight();
            }
        };
    }

    /// <summary>Somebody has climbed into the upper half: winner, loser and the winner's new place.</summary>
    public event Action<Gang, Gang, int>? OnGangWarNews;

    public void RunOneFight()
    {
        GangRank[] rivals = [.. _gangBoard.GetGangLeaderboard().Where(static row => !row.IsPlayerGang)];
        int upper = _host.Chance.Whole(0, rivals.Length - 1);
        (GangRank winner, GangRank loser) = _host.Chance.Happens(UpsetChance) ? (rivals[upper + 1], rivals[upper]) : (rivals[upper], rivals[upper + 1]);

        // Nobody loses his place to a fight that he wasn't in.
        if (winner.CurrentRank > _gangBoard.PlayerRank && winner.Gp + GainOf(winner.Gang) >= _points.GetWeeklyTotal())
        {
            return;
        }

        _points.Exchange(winner.Gang, loser.Gang, DeltaPerFight);
        int now = _gangBoard.RankOf(winner.Gang.Faction);
        if (now < winner.CurrentRank && now <= TopOfTheNews)
        {
            OnGangWarNews?.Invoke(winner.Gang, loser.Gang, now);
        }
    }

    private int GainOf(Gang gang) => Math.Min(DeltaPerFight, GangPointsServiceImpl.NpcDeltaClamp - _points.GetNpcGpDelta(gang));
}
