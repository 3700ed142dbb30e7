using Corvane.Game.Core;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs;

/// <summary>How each gang stands to the player's. The saved game alone knows it, so that another one brings its own.</summary>
public sealed class FactionServiceImpl(SaveSystemManager saves)
{
    public const int WinsToAware = 3, WinsToNeutral = 6;

    private const string StreetReason = "street_brawl_threshold_reached";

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
            saves.SaveGame();
            OnFactionStateChanged?.Invoke(gang, before, state, reason);
        }
    }

    public int GetStreetBrawlWins(CharacterFaction gang) => Math.Max(0, Find(gang)?.streetBrawlWins ?? 0);

    /// <summary>Whom the player beats often enough in the street thinks better of him. Only the Heritage and the Strays count.</summary>
    public void IncrementStreetBrawlWins(CharacterFaction gang)
    {
        if (gang is not (CharacterFaction.TheHeritage or CharacterFaction.TheStrays) || Take(gang) is not { } entry)
        {
            return;
        }

        int wins = entry.streetBrawlWins = GetStreetBrawlWins(gang) + 1;
        saves.SaveGame();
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

    private SaveModule_Gangs.GangEntry? Find(CharacterFaction gang) => GangPointsServiceImpl.Find(saves, GangFactionMap.ToGangId(gang));

    private SaveModule_Gangs.GangEntry? Take(CharacterFaction gang) => GangPointsServiceImpl.Take(saves, GangFactionMap.ToGangId(gang));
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
