using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs.Boards;

/// <summary>
/// What each gang has won this week. The player's own earns it, and its friends among the leaders lend it their name; the
/// others' follows from the week and from their luck.
/// </summary>
public sealed class GangPointsServiceImpl(SaveSystemManager saves, FactionServiceImpl factions)
{
    /// <summary>What the friendship of a leader is worth, week after week. All of them together pay for no place yet.</summary>
    public const int ForLeader = 700;

    /// <summary>How far luck can carry a rival, up or down.</summary>
    public const int NpcDeltaClamp = 800;

    /// <summary>Somebody's points have changed.</summary>
    public event Action? Changed;

    private SaveModule_Gangs? Record => saves.GetSaveData()?.Gangs;

    public int GetWeeklyTotal() => Earned + ForLeader * GangFactionMap.All.Count(gang => gang != GangFactionMap.Own && factions.IsLeaderFriend(gang.Faction));

    private int Earned => Math.Max(0, Record?.weeklyGpTotal ?? 0);

    public int GetWeeklyTotalFor(Gang gang) => gang == GangFactionMap.Own ? GetWeeklyTotal()
        : Math.Max(0, NpcGangSimulator.GetWeeklyScore(gang, Record?.gangLeaderboardWeekNum ?? 0) + GetNpcGpDelta(gang));

    /// <summary>Nobody falls below nothing.</summary>
    public void AddPoints(int gp)
    {
        if (Record is { } record)
        {
            record.weeklyGpTotal = (int)Math.Clamp((long)Earned + gp, 0, int.MaxValue);
            saves.SaveSoon();
            Changed?.Invoke();
        }
    }

    public int GetNpcGpDelta(Gang gang) => Math.Clamp(Find(saves, gang.GangId)?.gpDelta ?? 0, -NpcDeltaClamp, NpcDeltaClamp);

    /// <summary>One rival has taken points from another.</summary>
    internal void Exchange(Gang winner, Gang loser, int gp)
    {
        Move(winner, gp);
        Move(loser, -gp);
        saves.SaveSoon();
        Changed?.Invoke();
    }

    /// <summary>Wipes the board. Whoever calls it saves the game.</summary>
    internal void BeginWeek()
    {
        if (Record is { } record)
        {
            record.weeklyGpTotal = 0;
            record.gangs.ForEach(static gang => gang.gpDelta = 0);
            record.seen.RemoveAll(static line => GangFactionMap.All.Any(gang => gang.BoardId == line.id));
            record.gangLeaderboardWeekNum++;
            Changed?.Invoke();
        }
    }

    internal static SaveModule_Gangs.GangEntry? Find(SaveSystemManager saves, string gangId)
    {
        if (gangId.Length > 0 && saves.GetSaveData()?.Gangs.gangs is { } gangs)
        {
            foreach (SaveModule_Gangs.GangEntry entry in gangs)
            {
                if (entry.gangId == gangId)
                {
                    return entry;
                }
            }
        }

        return null;
    }

    /// <summary>The gang's entry in the saved game, a new one if it has none; nothing for whoever belongs to no part of the town.</summary>
    internal static SaveModule_Gangs.GangEntry? Take(SaveSystemManager saves, string gangId)
    {
        if (Find(saves, gangId) is { } entry)
        {
            return entry;
        }

        if (gangId.Length == 0 || saves.GetSaveData() is not { } record)
        {
            return null;
        }

        entry = new SaveModule_Gangs.GangEntry { gangId = gangId };
        record.Gangs.gangs.Add(entry);
        return entry;
    }

    private void Move(Gang gang, int gp)
    {
        if (Take(saves, gang.GangId) is { } entry)
        {
            entry.gpDelta = Math.Clamp(GetNpcGpDelta(gang) + gp, -NpcDeltaClamp, NpcDeltaClamp);
        }
    }
}
