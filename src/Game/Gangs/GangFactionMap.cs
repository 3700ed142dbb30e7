using Corvane.Game.Core;

namespace Corvane.Game.Gangs;

/// <summary>A gang by all its names.</summary>
/// <param name="GangId">Where it belongs to a part of the town; empty for the player's own.</param>
/// <param name="BoardId">On the town's board.</param>
/// <param name="Baseline">The points that it makes at least in a week.</param>
public sealed record Gang(CharacterFaction Faction, string GangId, string BoardId, string DisplayName, int Baseline);

/// <summary>The ten gangs that stand on the town's board, and how they are called elsewhere.</summary>
public static class GangFactionMap
{
    /// <summary>The player's own first, then as strong as they are; at equal points they stand in this order.</summary>
    public static IReadOnlyList<Gang> All { get; } =
    [
        new(CharacterFaction.CorvaneArmy, "", "corvane_army", "Corvane Army", 0),
        new(CharacterFaction.TheShadows, "shadows", "shadows", "The Shadows", 4200),
        new(CharacterFaction.Crown, "crown", "crown", "Crown", 3500),
        new(CharacterFaction.Borderline, "borderline", "borderline", "Borderline", 3000),
        new(CharacterFaction.TheStrays, "strays", "the_strays", "The Strays", 2550),
        new(CharacterFaction.MoneyMaker, "money_maker", "money_maker", "MoneyMaker", 2150),
        new(CharacterFaction.TheHeritage, "heritage", "the_heritage", "The Heritage", 1800),
        new(CharacterFaction.BaraSakti, "bara_sakti", "smk_bara_sakti", "SMK Bara Sakti", 1500),
        new(CharacterFaction.NusaPerkasa, "nusa_perkasa", "sma_nusa_perkasa", "SMA Nusa Perkasa", 1250),
        new(CharacterFaction.GarudaJaya, "garuda_jaya", "sma_garuda_jaya", "SMA Garuda Jaya", 1000),
    ];

    public static Gang Own => All[0];

    public static Gang? Of(CharacterFaction faction)
    {
        for (int i = 0; i < All.Count; i++)
        {
            if (All[i].Faction == faction)
            {
                return All[i];
            }
        }

        return null;
    }

    /// <summary>None for whoever belongs to no part of the town.</summary>
    public static CharacterFaction ToFaction(string gangId) =>
        gangId.Length == 0 ? CharacterFaction.None : All.FirstOrDefault(gang => gang.GangId == gangId)?.Faction ?? CharacterFaction.None;

    public static string ToGangId(CharacterFaction faction) => Of(faction)?.GangId ?? "";
}
