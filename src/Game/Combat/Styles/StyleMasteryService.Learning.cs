/*
 * Turns fights and rewards into progress of a style. XP becomes levels in AddMasteryXp, levels
 * stand for points, and points are spent on unlocking or upgrading moves of the style's tree.
 * CanUnlock and CanUpgrade change nothing and name the first obstacle; TryUnlock and TryUpgrade
 * ask them before they book anything. Quest rewards raise the level itself instead of filling a
 * separate purse of points. Changes to level, spent points or unlocked moves are written first and
 * then announced through OnStyleProgressChanged.
 */
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Styles;

/// <content>What experience, points and rewards do.</content>
public sealed partial class StyleMasteryService
{
    /// <summary>So little missing to a level is rounding.</summary>
    private const float Rounding = 0.01f;

    /// <summary>
    /// The style whose whole tree was paid for last, and the sum. It is kept because PointsOwed
    /// finds nothing missing right after the payment; the next such payment overwrites it.
    /// </summary>
    private (string StyleId, int Points) _lastFunded = ("", 0);

    public UnlockRefusal CanUnlock(CombatStance? stance, Attack? attack)
    {
        // The var pattern matches whatever Find returns and only names it. Once the refusal is
        // None, node and progress are not null, which the code below relies on.
        if (Find(stance, attack, out CombatStyleTree.Node? node, out StyleProgress? progress) is var refusal && refusal != UnlockRefusal.None)
        {
            return refusal;
        }

        CombatStyleTree.Node? parent = TreeFor(stance!.StyleId)!.Get(node!.ParentNodeId);
        // The order decides which reason is reported when several apply: a locked parent comes
        // before a low level, and that before missing points. A free parent counts as known.
        return IsKnown(node, progress!) ? UnlockRefusal.AlreadyUnlocked
            : node.ParentNodeId != null && (parent == null || !IsKnown(parent, progress!)) ? UnlockRefusal.ParentLocked
            : progress!.Level < RequiredMasteryFor(node) ? UnlockRefusal.MasteryTooLow
            : GetAvailablePoints(stance.StyleId) < CostFor(node) ? UnlockRefusal.NotEnoughPoints
            : UnlockRefusal.None;
    }

    public bool TryUnlock(CombatStance? stance, Attack? attack, out UnlockRefusal refusal)
    {
        refusal = CanUnlock(stance, attack);
        if (refusal != UnlockRefusal.None)
        {
            return false;
        }

        CombatStyleTree.Node node = TreeFor(stance!.StyleId)!.Get(attack)!;
        StyleProgress progress = Progress(stance.StyleId)!;
        // Both entries are made before the events, so listeners see the points spent and the move
        // unlocked.
        progress.SpentPoints += CostFor(node);
        progress.Unlocked.Add(node.NodeId);
        OnNodeUnlocked?.Invoke(stance.StyleId, node.NodeId);
        OnStyleProgressChanged?.Invoke(stance.StyleId);
        return true;
    }

    public UnlockRefusal CanUpgrade(CombatStance? stance, Attack? attack)
    {
        if (Find(stance, attack, out CombatStyleTree.Node? node, out StyleProgress? progress) is var refusal && refusal != UnlockRefusal.None)
        {
            return refusal;
        }

        // A move has to be known before it can be raised, and free moves count as known.
        return !IsKnown(node!, progress!) ? UnlockRefusal.NodeLocked
            : GetNodeRank(stance, attack) >= Config!.MaxNodeRank ? UnlockRefusal.RankMaxed
            : GetAvailablePoints(stance!.StyleId) < Config.NodeRankCost ? UnlockRefusal.NotEnoughPoints
            : UnlockRefusal.None;
    }

    public bool TryUpgrade(CombatStance? stance, Attack? attack, out UnlockRefusal refusal)
    {
        refusal = CanUpgrade(stance, attack);
        if (refusal != UnlockRefusal.None)
        {
            return false;
        }

        StyleProgress progress = Progress(stance!.StyleId)!;
        // Ranks are booked into the same SpentPoints as unlocks, so Respec gives both back in one
        // sum.
        progress.SpentPoints += Config!.NodeRankCost;
        progress.Ranks[attack!.EffectiveNodeId] = GetNodeRank(stance, attack) + 1;
        OnStyleProgressChanged?.Invoke(stance.StyleId);
        return true;
    }

    /// <summary>Takes all points back. What has landed once stays known, so nothing is paid twice.</summary>
    /// <returns>How many points came back.</returns>
    public int Respec(string? styleId)
    {
        if (Progress(styleId) is not { } progress)
        {
            return 0;
        }

        // Read before it is cleared, for the return value. Level, XP and Landed are left alone.
        int spent = progress.SpentPoints;
        progress.SpentPoints = 0;
        progress.Unlocked.Clear();
        progress.Ranks.Clear();
        OnStyleProgressChanged?.Invoke(styleId!);
        return spent;
    }

    /// <returns>Whether the style is new to him.</returns>
    public bool GrantStyle(string? styleId)
    {
        // TryAdd checks and inserts in one step, so progress in a style he already owns is not
        // overwritten.
        if (string.IsNullOrEmpty(styleId) || !_styles.TryAdd(styleId, new StyleProgress()))
        {
            return false;
        }

        OnStyleGranted?.Invoke(styleId);
        OnStyleProgressChanged?.Invoke(styleId);
        return true;
    }

    /// <summary>A style that he knows already makes him better at it.</summary>
    public bool GrantOrConvertDuplicate(string? styleId)
    {
        if (GrantStyle(styleId))
        {
            return true;
        }

        AddMasteryXp(styleId, Config?.DuplicateStyleXp ?? 0f);
        return false;
    }

    public void AddMasteryXp(string? styleId, float amount)
    {
        // Written as a negation so that NaN is refused along with zero and negative amounts. At
        // the highest level nothing is added and no event is raised.
        if (!(amount > 0f) || Progress(styleId) is not { } progress || Config is not { } config || GetMaxLevel(styleId) is var last && progress.Level >= last)
        {
            return;
        }

        int before = progress.Level;
        progress.Xp += amount;
        // One large amount can climb several levels. With the default curve, 350 XP at level 1
        // pays 100, then 230, and leaves 20 at level 3, if the maximum allows it.
        while (config.XpToNextLevel(progress.Level) is > 0f and var need && progress.Xp >= need - Rounding)
        {
            progress.Level++;
            // The tolerance can let a level through with slightly too little XP; without the floor
            // at zero the rest would turn negative.
            progress.Xp = MathF.Max(0f, progress.Xp - need);
            if (progress.Level >= last)
            {
                progress.Xp = 0f;
                break;
            }
        }

        // Raised once with the final level, even when several were climbed.
        if (progress.Level > before)
        {
            OnLevelReached?.Invoke(styleId!, progress.Level);
        }

        OnStyleProgressChanged?.Invoke(styleId!);
    }

    /// <summary>Somebody was beaten: the style that did it learns from it.</summary>
    public void AwardKillXp(float combatMastery)
    {
        if (Progress(EquippedStyleId) is { } progress && Config is { } config)
        {
            // By default, level 1 needs 100 XP, so a kill is worth 2, and 2.4 with a combat
            // mastery of 10.
            AddMasteryXp(EquippedStyleId, config.XpToNextLevel(progress.Level) * config.KillXpLevelFraction * MasteryBonus(combatMastery));
        }
    }

    /// <summary>A move that was learned teaches something the first time it lands.</summary>
    public void NotifyNodeLanded(CombatStance? stance, Attack? attack, float combatMastery)
    {
        // Landed.Add comes last because it records as well as checks: a move that lands before it
        // is unlocked is not marked, and can still pay later.
        if (attack != null && Config is { } config && Progress(stance?.StyleId) is { } progress
            && progress.Unlocked.Contains(attack.EffectiveNodeId) && progress.Landed.Add(attack.EffectiveNodeId))
        {
            AddMasteryXp(stance!.StyleId, config.FirstLandingXp * MasteryBonus(combatMastery));
        }
    }

    /// <returns>How many points came of it: there are no more than the style has use for.</returns>
    public int GrantStylePoints(string? styleId, int points)
    {
        if (points <= 0 || Progress(styleId) is not { } progress || Config is not { } config)
        {
            return 0;
        }

        int each = Math.Max(1, config.PointsPerMasteryLevel), before = progress.Level;
        // Points are rounded up to whole levels: 5 points at 2 a level give 3 levels, and 6 is
        // returned unless the maximum cuts it short. The long keeps the sum from overflowing, and
        // the outer Max keeps the level from falling.
        progress.Level = Math.Max(before, (int)Math.Min(GetMaxLevel(styleId), before + (((long)points + each - 1) / each)));
        OnStyleProgressChanged?.Invoke(styleId!);
        return (progress.Level - before) * each;
    }

    /// <summary>What a quest promises: a number, or as many as the rest of the tree costs.</summary>
    public int RewardPointsFor(string? styleId, int authoredPoints) => authoredPoints > 0 ? authoredPoints : FullBaseTreeRewardFor(styleId);

    /// <summary>Whoever asks right after they were paid hears what was paid.</summary>
    public int FullBaseTreeRewardFor(string? styleId) =>
        !string.IsNullOrEmpty(styleId) && styleId == _lastFunded.StyleId ? _lastFunded.Points : PointsOwed(styleId, out _);

    public int GrantQuestStylePoints(string? styleId, int authoredPoints) => authoredPoints > 0 ? GrantStylePoints(styleId, authoredPoints) : GrantPointsForFullBaseTree(styleId);

    private int GrantPointsForFullBaseTree(string? styleId)
    {
        // Returning here when nothing is owed also leaves _lastFunded and the level untouched.
        if (PointsOwed(styleId, out int level) is var owed && owed <= 0)
        {
            return 0;
        }

        StyleProgress progress = Progress(styleId)!;
        progress.Level = level;
        // XP towards the next level is kept, except at the top, where no next level is left to
        // fill.
        progress.Xp = level >= GetMaxLevel(styleId) ? 0f : progress.Xp;
        _lastFunded = (styleId!, owed);
        OnStyleProgressChanged?.Invoke(styleId!);
        return owed;
    }

    /// <summary>What is missing to learn everything that is still locked.</summary>
    private int PointsOwed(string? styleId, out int level)
    {
        level = 0;
        if (Progress(styleId) is not { } progress || TreeFor(styleId) is not { } tree || Config is not { } config)
        {
            return 0;
        }

        level = progress.Level;
        CombatStyleTree.Node[] locked = [.. tree.Nodes.Where(node => !IsKnown(node, progress))];
        int cost = locked.Sum(CostFor);
        // Also covers an empty list, on which the Max further down would throw.
        if (cost <= 0)
        {
            return 0;
        }

        // Rounded up to whole levels. Spent points are added because a level stands for all points
        // earned so far, including those already used: cost 7, spent 3 and 2 a level need level 5.
        int each = Math.Max(1, config.PointsPerMasteryLevel), needed = (cost + progress.SpentPoints + each - 1) / each;
        // Points alone may not do, since the deepest locked move can ask for a higher level. At
        // level 1 with 1 point a level, a cost of 4 and a required level of 6 lead to level 6, and
        // 5 points are owed.
        level = Math.Min(Math.Max(1, Math.Max(needed, Math.Max(locked.Max(RequiredMasteryFor), progress.Level))), GetMaxLevel(styleId));
        return Math.Max(0, (level - progress.Level) * config.PointsPerMasteryLevel);
    }

    private UnlockRefusal Find(CombatStance? stance, Attack? attack, out CombatStyleTree.Node? node, out StyleProgress? progress)
    {
        progress = Progress(stance?.StyleId);
        CombatStyleTree? tree = TreeFor(stance?.StyleId);
        node = tree?.Get(attack);
        // Says why a move can't be used: missing input or config first, then a style he doesn't
        // own, and last whether the move stands in the style without a press leading to it.
        return stance == null || attack == null || Config == null ? UnlockRefusal.UnknownNode
            : progress == null ? UnlockRefusal.StyleNotOwned
            : node != null ? UnlockRefusal.None
            : tree?.IsUnreachable(attack) == true ? UnlockRefusal.Unreachable : UnlockRefusal.UnknownNode;
    }

    private bool IsKnown(CombatStyleTree.Node node, StyleProgress progress) => IsFree(node) || progress.Unlocked.Contains(node.NodeId);

    /// <summary>By how much fights teach more of a style, as a share.</summary>
    public float LearntFaster(float combatMastery) => MasteryBonus(combatMastery) - 1f;

    /// <summary>
    /// Negative mastery counts as zero, and without a config the factor is 1, so XP is never
    /// reduced by it.
    /// </summary>
    private float MasteryBonus(float combatMastery) => 1f + (MathF.Max(0f, combatMastery) * (Config?.CombatMasteryXpBonusPerPoint ?? 0f));
}
