using System.Globalization;
using System.Text.Json;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Storage;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Economy;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Kiosk;

/// <summary>Sells prints. What is on them is the player's before any of them is shown, and one save keeps all of it.</summary>
public sealed class GachaDraw(Host host, SaveSystemManager saves, MoneyManager money, SkinManager wardrobe, StyleMasteryService styles, GangManager gang,
    PlayerRegistry players, CharacterManager characters)
{
    private const int MAX_HISTORY = 100;

    /// <summary>In per cent of a level: what is little to somebody who has come far would be three levels to a beginner.</summary>
    private const float MostExperience = 50f;

    private const string SinceSRKey = "Gacha_PullsSinceSR", SinceSSRKey = "Gacha_PullsSinceSSR", FeaturedKey = "Gacha_GuaranteedFeatured", TotalKey = "Gacha_TotalPulls", HistoryKey = "Gacha_History";

    private GachaRules? _rules;

    public GachaPoolSO Pool => host.Assets.Get<GachaPoolSO>(GachaPoolSO.AssetKey)!;

    /// <summary>With so many more prints at the latest one of them is a costume.</summary>
    public int PullsUntilSR => Math.Max(1, Pool.srPityThreshold - Counters.SinceSR);

    public int PullsUntilSSR => Math.Max(1, Pool.ssrPityThreshold - Counters.SinceSSR);

    /// <summary>What hangs in the window, as long as he hasn't got it.</summary>
    public CostumeSO? Featured => Pool.featuredSSR is { } featured && IsWanted(featured) ? featured : null;

    /// <summary>Whether the next of the rarest prints shows it for certain.</summary>
    public bool IsFeaturedSure => Counters.IsFeaturedSure;

    private GachaRules Rules => _rules ??= new GachaRules(Pool);

    private PullCounters Counters
    {
        get => new(ReadCount(SinceSRKey), ReadCount(SinceSSRKey), ReadCount(TotalKey), saves.GetStringValue(FeaturedKey) == "1");
        set
        {
            saves.SetStringValue(SinceSRKey, value.SinceSR.ToString(CultureInfo.InvariantCulture));
            saves.SetStringValue(SinceSSRKey, value.SinceSSR.ToString(CultureInfo.InvariantCulture));
            saves.SetStringValue(TotalKey, value.Total.ToString(CultureInfo.InvariantCulture));
            saves.SetStringValue(FeaturedKey, value.IsFeaturedSure ? "1" : "0");
        }
    }

    /// <returns>The share of each kind of print in the long run, the rarest first.</returns>
    internal IEnumerable<(PrintKind Kind, float Share)> GetShares() => Pool.Kinds.Zip(Rules.GetShares(Featured != null));

    /// <summary>Whether there is anything new in it for him.</summary>
    internal bool HasNews(PrintKind kind) => kind.IsAmount || kind.Pool.Any(IsWanted);

    public GachaReward Decorate() => Rules.Decorate(host.Chance);

    /// <summary>The last hundred prints, the oldest first.</summary>
    public PullHistoryData GetHistory()
    {
        string stored = saves.GetStringValue(HistoryKey);
        try
        {
            return stored.Length > 0 ? new Serializer(host.Log).FromText<PullHistoryData>(stored) ?? new PullHistoryData() : new PullHistoryData();
        }
        catch (JsonException failure)
        {
            host.Log.Warning($"[GachaDraw] The album can't be read and begins anew: {failure.Message}");
            return new PullHistoryData();
        }
    }

    public int PriceOf(bool isMulti) => isMulti ? Pool.multiPullCost : Pool.singlePullCost;

    /// <returns>What was printed, in that order; nothing for somebody who can't pay.</returns>
    public IReadOnlyList<GachaReward> Pull(bool isMulti)
    {
        if (saves.GetSaveData() == null || !money.SpendCurrency(CurrencyType.Diamond, PriceOf(isMulti)))
        {
            return [];
        }

        PullCounters counters = Counters;
        PullHistoryData album = GetHistory();
        var rewards = new GachaReward[isMulti ? Pool.multiPullCount : 1];
        for (int i = 0; i < rewards.Length; i++)
        {
            rewards[i] = Limit(Rules.Draw(ref counters, host.Chance, IsWanted));
            GrantReward(rewards[i]);
            album.entries.Add(new PullEntry
            {
                index = counters.Total, tier = rewards[i].tier.ToString(), type = rewards[i].rewardType.ToString(),
                name = rewards[i].rewardObject?.Name ?? rewards[i].rewardType.ToString(), qty = rewards[i].quantity,
            });
        }

        album.entries.RemoveRange(0, Math.Max(0, album.entries.Count - MAX_HISTORY));
        Counters = counters;
        saves.SetStringValue(HistoryKey, new Serializer(host.Log).ToText(album));
        saves.SaveGame();
        return rewards;
    }

    /// <summary>A count that can't be right begins at 0.</summary>
    private int ReadCount(string key) => int.TryParse(saves.GetStringValue(key), NumberStyles.None, CultureInfo.InvariantCulture, out int count) ? count : 0;

    /// <summary>Whether it would be of any use to him.</summary>
    internal bool IsWanted(Asset prize) => prize switch
    {
        CostumeSO costume => !wardrobe.IsSkinOwned(costume),
        CombatStance style => !styles.IsOwned(style.StyleId) || styles.GetLevel(style.StyleId) < styles.GetMaxLevel(style.StyleId),
        CharacterBaseStats friend => !gang.IsAllyAvailable(friend),
        _ => false,
    };

    private GachaReward Limit(GachaReward reward) => reward.rewardType == GachaRewardType.EXP && players.GetComponent<PlayerStats>() is { } stats
        ? reward with { quantity = Math.Min(reward.quantity, (int)stats.XpShare(MostExperience)) } : reward;

    private void GrantReward(GachaReward reward)
    {
        switch (reward.rewardObject)
        {
            case CostumeSO costume:
                wardrobe.AddOwnedSkin(costume);
                break;
            case CombatStance style:
                styles.GrantOrConvertDuplicate(style.StyleId);
                break;
            case CharacterBaseStats friend:
                gang.AddAvailableAlly(friend);
                break;
            default:
                GrantAmount(reward.rewardType, reward.quantity);
                break;
        }
    }

    private void GrantAmount(GachaRewardType type, int amount)
    {
        if (type != GachaRewardType.EXP)
        {
            money.AddCurrency(type == GachaRewardType.GOLD ? CurrencyType.Gold : CurrencyType.Diamond, amount);
        }
        else if (players.GetComponent<PlayerStats>() is { } stats)
        {
            stats.GainXp(amount);
        }
        else if (characters.GetPlayerSelectedCharacter() is { } absent)
        {
            // Nobody stands in the street just now: it waits for whoever is played.
            CharacterStatsData kept = saves.GetCharacterStats(absent.characterId) ?? new CharacterStatsData
            {
                characterId = absent.characterId, currentLevel = 1, vitality = absent.initialVitality, strength = absent.initialStrength, defense = absent.initialDefense,
                dexterity = absent.initialDexterity, charm = absent.initialCharm, combatMastery = absent.initialCombatMastery,
            };
            kept.currentXP += amount;
            saves.UpdateCharacterStats(kept);
        }
    }
}
