using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.Gangs.Boards;

/// <summary>A line of the gangs' board.</summary>
public sealed record GangRank(Gang Gang, int Gp, int CurrentRank)
{
    public bool IsPlayerGang => Gang == GangFactionMap.Own;
}

/// <summary>The town's ten gangs by this week's points.</summary>
public sealed class GangLeaderboardServiceImpl
{
    private readonly GangPointsServiceImpl _points;
    private GangRank[]? _table;

    public GangLeaderboardServiceImpl(GangPointsServiceImpl points, SaveSystemManager saves, QuestManager quests)
    {
        _points = points;
        points.Changed += Rank;

        // Another game has its own board, and nobody has risen or fallen on it.
        saves.OnReloadFromSave += () => _table = null;
        quests.OnQuestsLoadedFromSave += () => _table = null;

        // Another leader may be his friend from now on.
        quests.QuestCompleted += _ => Rank();
    }

    /// <summary>The player's gang has another place: the old and the new one.</summary>
    public event Action<int, int>? OnGangRankChanged;

    public int PlayerRank => RankOf(CharacterFaction.CorvaneArmy);

    /// <summary>From the first to the last. It stays as it is when points change; ask again then.</summary>
    public IReadOnlyList<GangRank> GetGangLeaderboard() => _table ??= Build();

    /// <summary>0 for whoever isn't on the board.</summary>
    public int RankOf(CharacterFaction faction)
    {
        foreach (GangRank row in _table ??= Build())
        {
            if (row.Gang.Faction == faction)
            {
                return row.CurrentRank;
            }
        }

        return 0;
    }

    /// <summary>At equal points the player's gang stands behind the others: they were there first.</summary>
    private GangRank[] Build() => [.. GangFactionMap.All.Skip(1).Append(GangFactionMap.Own).Select(gang => (Gang: gang, Gp: _points.GetWeeklyTotalFor(gang)))
        .OrderByDescending(static row => row.Gp).Select(static (row, index) => new GangRank(row.Gang, row.Gp, index + 1))];

    private void Rank()
    {
        int before = PlayerRank;
        _table = Build();
        if (PlayerRank != before)
        {
            OnGangRankChanged?.Invoke(before, PlayerRank);
        }
    }
}
