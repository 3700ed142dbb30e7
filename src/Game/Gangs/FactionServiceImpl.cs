using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs;

/// <summary>How each gang stands to the player's. The saved game alone knows it, so that another one brings its own.</summary>
public sealed class FactionServiceImpl(Host host, SaveSystemManager saves, QuestManager quests)
{
    public const int WinsToAware = 3, WinsToNeutral = 6;

    private const string StreetReason = "street_brawl_threshold_reached", BeatenReason = "beaten_at_their_corner", FledReason = "ran_away_from_them";

    /// <summary>With the gang, its old and its new state, and the reason.</summary>
    public event Action<CharacterFaction, FactionState, FactionState, string>? OnFactionStateChanged;

    /// <summary>Neutral for whoever has no state, and for one that no game can have saved.</summary>
    public FactionState GetFactionState(CharacterFaction gang) =>
        Find(gang) is { factionState: >= 0 and <= (int)FactionState.Estranged } entry ? (FactionState)entry.factionState : FactionState.Neutral;

    public void SetFactionState(CharacterFaction gang, FactionState state, string reason)
    {
        FactionState before = GetFactionState(gang);
        if (state != before && Take(gang) is { } entry)
        {
            entry.factionState = (int)state;
            saves.SaveSoon();
            OnFactionStateChanged?.Invoke(gang, before, state, reason);
        }
    }

    /// <summary>
    /// What they show him in the street. Their leader's friend is theirs, until he runs away from them; whoever beats them before he
    /// knows their leader is their enemy, as he is to the Crown when others have pushed it off the top of the board.
    /// </summary>
    public GangFeeling FeelingOf(CharacterFaction gang) => GetFactionState(gang) switch
    {
        FactionState.Hostile or FactionState.Active => GangFeeling.Enemy,
        FactionState.Provoked when !IsLeaderFriend(gang) => GangFeeling.Enemy,
        FactionState.Aware => GangFeeling.None,
        _ => IsLeaderFriend(gang) ? GangFeeling.Friend : GangFeeling.None,
    };

    public bool IsLeaderFriend(CharacterFaction gang) => host.Assets.Get<GangProfileSO>("gangs/" + GangFactionMap.ToGangId(gang)) is { leaderQuestId.Length: > 0 } profile && quests.IsQuestCompleted(profile.leaderQuestId);

    /// <summary>He has challenged them at their corner, and this came of it.</summary>
    public void NoteBrawl(CharacterFaction gang, FightOutcome outcome)
    {
        if (outcome == FightOutcome.Fled)
        {
            SetFactionState(gang, FactionState.Hostile, FledReason);
        }
        else if (outcome == FightOutcome.Won)
        {
            IncrementStreetBrawlWins(gang);
            if (!IsLeaderFriend(gang))
            {
                SetFactionState(gang, FactionState.Provoked, BeatenReason);
            }
            else if (!CountsWins(gang) && FeelingOf(gang) == GangFeeling.Enemy)
            {
                SetFactionState(gang, FactionState.Restored, BeatenReason);
            }
        }
    }

    public int GetStreetBrawlWins(CharacterFaction gang) => Math.Max(0, Find(gang)?.streetBrawlWins ?? 0);

    /// <summary>Whom the player beats often enough in the street thinks better of him. Only the Heritage and the Strays count.</summary>
    public void IncrementStreetBrawlWins(CharacterFaction gang)
    {
        if (!CountsWins(gang) || Take(gang) is not { } entry)
        {
            return;
        }

        int wins = entry.streetBrawlWins = GetStreetBrawlWins(gang) + 1;
        saves.SaveSoon();
        FactionState state = GetFactionState(gang);
        if (wins >= WinsToNeutral && (state is FactionState.Hostile or FactionState.Aware))
        {
            SetFactionState(gang, FactionState.Neutral, StreetReason);
        }
        else if (wins >= WinsToAware && state == FactionState.Hostile)
        {
            SetFactionState(gang, FactionState.Aware, StreetReason);
        }
    }

    private static bool CountsWins(CharacterFaction gang) => gang is CharacterFaction.TheHeritage or CharacterFaction.TheStrays;

    private SaveModule_Gangs.GangEntry? Find(CharacterFaction gang) => GangPointsServiceImpl.Find(saves, GangFactionMap.ToGangId(gang));

    private SaveModule_Gangs.GangEntry? Take(CharacterFaction gang) => GangPointsServiceImpl.Take(saves, GangFactionMap.ToGangId(gang));
}

public enum GangFeeling
{
    None,
    Friend,
    Enemy,
}

/// <summary>Saved by number.</summary>
public enum FactionState
{
    Hostile = 0,
    Aware = 1,
    Neutral = 2,
    Provoked = 3,
    Restored = 4,
    Active = 5,
    Defeated = 6,
    Allied = 7,
    NoContract = 8,
    Estranged = 9,
}
