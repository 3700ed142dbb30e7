using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs.Boards;

/// <summary>A line of the fighters' board.</summary>
/// <param name="Id">The person's id; for the player that of whom he plays.</param>
public sealed record IndividualRank(string Id, string DisplayName, int RepTotal, int CurrentRank, bool IsPlayer);

/// <summary>
/// The town's fighters by their names. What the player wins in a friendly match the other loses, and the other way round.
/// Friends stand on the board as soon as the player can know them. It is never wiped.
/// </summary>
public sealed class LeaderboardServiceImpl
{
    /// <summary>Whom everybody knows, with the name he has made for himself.</summary>
    private static readonly (string Id, int Reputation)[] s_known =
    [
        ("rafael", 700), ("haryo", 900), ("galih", 1500), ("yoga", 250), ("dimas", 220), ("fajar", 200), ("rizky", 800), ("kevin", 450), ("anton", 350),
    ];

    private readonly AssetStore _assets;
    private readonly SaveSystemManager _saves;
    private readonly CharacterManager _characters;
    private readonly QuestManager _quests;
    private IndividualRank[]? _table;
    private CharacterBaseStats? _played;

    public LeaderboardServiceImpl(Host host, SaveSystemManager saves, CharacterManager characters, QuestManager quests)
    {
        (_assets, _saves, _characters, _quests) = (host.Assets, saves, characters, quests);
        saves.OnReloadFromSave += Forget;
        quests.OnQuestsLoadedFromSave += Forget;

        // Somebody may be known from now on.
        quests.QuestCompleted += _ => Rank();
    }

    /// <summary>The player has another place: the old and the new one.</summary>
    public event Action<int, int>? OnRankChanged;

    /// <summary>Whether the last change came from somebody who is on the board from now on, and not from a match.</summary>
    public bool HasGrown { get; private set; }

    public IndividualRank GetPlayerRank() => Array.Find(Table, static row => row.IsPlayer)!;

    /// <summary>Nothing for whoever isn't on the board.</summary>
    public IndividualRank? GetIndividualRank(string characterId) => Array.Find(Table, row => row.Id == characterId);

    /// <summary>From the first to the last.</summary>
    public IReadOnlyList<IndividualRank> GetLeaderboard() => Table;

    /// <summary>Until the result is known the match counts as given up: whoever ends the game in the middle of it has lost it.</summary>
    public void BeginSparring(string opponentId) => WriteResult(opponentId, SparringOutcome.Forfeit);

    public void RecordSparringResult(string opponentId, SparringOutcome outcome)
    {
        WriteResult(opponentId, outcome);
        Rank();
    }

    /// <summary>For testers: makes the player's name a little greater than that of whoever stands above him.</summary>
    /// <returns>False when nobody does.</returns>
    public bool DebugRankUpOnce()
    {
        int rank = GetPlayerRank().CurrentRank;
        if (rank < 2 || _saves.GetSaveData()?.Gangs is not { } record)
        {
            return false;
        }

        record.repTotal = Table[rank - 2].RepTotal + 1;
        _saves.SaveGame();
        Rank();
        return true;
    }

    /// <summary>Whoever is played from now on has the player's line, and the one before him his own again.</summary>
    private IndividualRank[] Table => _table != null && CharacterBaseStats.IsSame(_played, _characters.GetPlayerSelectedCharacter()) ? _table : _table = Build();

    private void WriteResult(string opponentId, SparringOutcome outcome)
    {
        if (_saves.GetSaveData()?.Gangs is not { } record || _assets.Get<SparringConfigSO>(SparringConfigSO.SharedKey) is not { } config)
        {
            return;
        }

        IndividualRank player = GetPlayerRank();
        IndividualRank? opponent = GetIndividualRank(opponentId);
        int change = outcome == SparringOutcome.Win
            ? RepFormula.CalcRepWin(config.baseWin, player.CurrentRank, opponent?.CurrentRank ?? player.CurrentRank, config.rankBonusDivisor, config.rankBonusCap)
            : RepFormula.CalcRepLoss(config.baseLoss, player.CurrentRank);
        int now = Math.Max(0, player.RepTotal + change);
        record.repTotal = now;
        if (opponent != null)
        {
            SaveModule_Gangs.FighterEntry? entry = record.fighters.Find(fighter => fighter.characterId == opponentId);
            if (entry == null)
            {
                record.fighters.Add(entry = new SaveModule_Gangs.FighterEntry { characterId = opponentId });
            }

            entry.reputation = Math.Max(0, opponent.RepTotal - (now - player.RepTotal));
        }

        _saves.SaveSoon();
    }

    private void Forget() => _table = null;

    private void Rank()
    {
        int before = _table == null ? 0 : GetPlayerRank().CurrentRank, rows = Table.Length;
        _table = Build();
        HasGrown = _table.Length > rows;
        int now = GetPlayerRank().CurrentRank;
        if (before > 0 && now != before)
        {
            OnRankChanged?.Invoke(before, now);
        }
    }

    /// <summary>At equal names the player stands behind the others.</summary>
    private IndividualRank[] Build()
    {
        SaveModule_Gangs? record = _saves.GetSaveData()?.Gangs;
        CharacterBaseStats? played = _played = _characters.GetPlayerSelectedCharacter();
        var rows = new List<IndividualRank>();
        foreach ((string id, int reputation) in s_known)
        {
            Add(_assets.Get<CharacterBaseStats>(id), reputation);
        }

        foreach (NPCDataSO friend in _assets.Get<PhoneContactsSO>("PhoneContacts")?.socialContacts ?? [])
        {
            if (friend is { canSpar: true, sparringLeaderboardInitialRep: > 0 } && friend.IsUnlockedByQuest(_quests))
            {
                Add(friend.sparringStats, friend.sparringLeaderboardInitialRep);
            }
        }

        rows.Add(new IndividualRank(played?.characterId ?? "", played?.characterName ?? "", Math.Max(0, record?.repTotal ?? 0), 0, true));
        return [.. rows.OrderByDescending(static row => row.RepTotal).Select(static (row, index) => row with { CurrentRank = index + 1 })];

        void Add(CharacterBaseStats? who, int reputation)
        {
            if (who != null && !CharacterBaseStats.IsSame(who, played))
            {
                int now = record?.fighters.Find(fighter => fighter.characterId == who.characterId)?.reputation ?? reputation;
                rows.Add(new IndividualRank(who.characterId, who.characterName, Math.Max(0, now), 0, false));
            }
        }
    }
}

/// <summary>What a friendly match does to a name.</summary>
public static class RepFormula
{
    /// <summary>The last places have less to lose.</summary>
    private const int FullRisk = 100, HalfRisk = 300;

    /// <summary>Whoever beats somebody above him wins more, the more places lie between them.</summary>
    public static int CalcRepWin(int baseWin, int playerRank, int opponentRank, int divisor, float cap)
    {
        float more = Math.Max(0, playerRank - opponentRank) / (float)Math.Max(1, divisor);
        return Math.Max(1, (int)MathF.Floor(MathF.Min(1f + more, cap) * baseWin));
    }

    /// <returns>Nothing or less.</returns>
    public static int CalcRepLoss(int baseLoss, int playerRank) => -(playerRank <= FullRisk ? baseLoss : playerRank <= HalfRisk ? baseLoss / 2 : 0);
}
