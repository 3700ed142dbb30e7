/*
 * Checks the tree built from a style's follow-ups and the service that keeps levels, points,
 * learned moves and ranks for it. The constructor links the moves by name and hands style and
 * service to the tests, which grant, unlock, train, respec, save and load without any fight. The
 * order of calls matters: a style must be owned before its moves can be learned, and a move needs
 * the one before it. The last test stands apart and asks only whose character is being played.
 */
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Tests.Combat;

/// <summary>What is learned, what it costs and what it gives, on a small style of eight moves.</summary>
public sealed class StyleTreeTests
{
    private readonly Dictionary<string, Attack> _moves = [];
    private readonly CombatStance _style;
    /// <summary>
    /// The test framework makes a new instance of the class for each test, so points and levels of
    /// one test don't reach another.
    /// </summary>
    private readonly StyleMasteryService _mastery;

    public StyleTreeTests()
    {
        // jab ─ cross ─ hook ─ upper ─ back to jab        round ─ knee
        //     └ low   └ throw (any), which no press reaches
        Link("hook", (ComboTiming.Quick, "upper"));
        Link("upper", (ComboTiming.Any, "jab"));
        // Quick and delayed both have their own link here, so the one for any timing is never
        // chosen and the throw can't be reached. After the jab only delayed is taken, which leaves
        // quick for the cross.
        Link("cross", (ComboTiming.Quick, "hook"), (ComboTiming.Delayed, "knee"), (ComboTiming.Any, "throw"));
        Link("jab", (ComboTiming.Delayed, "low"), (ComboTiming.Any, "cross"));
        Link("round", (ComboTiming.Delayed, "knee"));
        _style = new CombatStance { StyleId = "street", NormalStartingAttack = _moves["jab"], SpecialStartingAttack = _moves["round"] };
        _mastery = new StyleMasteryService(new StyleMasteryConfig(), new CombatStyleCatalog { Styles = [_style] });
    }

    [Fact]
    public void A_tree_grows_by_the_shortest_chain_of_presses()
    {
        CombatStyleTree tree = CombatStyleTree.For(_style)!;
        // Shorter chains come first, and among equal ones quick before delayed. The knee is found
        // after the round with DQ, not by the longer QQD through the cross, and the way from upper
        // back to jab adds no second jab.
        Assert.Equal(
            ["jab Q", "round D", "cross QQ", "low QD", "knee DQ", "hook QQQ", "upper QQQQ"],
            tree.Nodes.Select(node => $"{node.NodeId} {string.Concat(node.InputPath.Select(press => press.ToString()[0]))}"));
        Assert.Equal(_moves["throw"], Assert.Single(tree.UnreachableNodes));
        Assert.Equal(["jab", "cross", "hook"], tree.ChainTo(tree.Get("hook")!).Select(move => move.NodeId));
        Assert.Same(tree, CombatStyleTree.For(_style));
    }

    [Fact]
    public void A_move_is_learned_after_the_one_before_and_for_points()
    {
        Attack hook = _moves["hook"], upper = _moves["upper"];
        // Refusals have an order: owning the style is asked first. Further down, upper is refused
        // for its locked parent before its mastery level matters.
        Assert.Equal(UnlockRefusal.StyleNotOwned, _mastery.CanUnlock(_style, hook));
        // Gives the style and equips it, with the cross already learned and a point left for the
        // hook.
        _mastery.EnsureBootstrapped(_style);
        Assert.Equal("street", _mastery.EquippedStyleId);
        Assert.Equal(UnlockRefusal.AlreadyUnlocked, _mastery.CanUnlock(_style, _moves["cross"]));
        Assert.Equal(UnlockRefusal.Unreachable, _mastery.CanUnlock(_style, _moves["throw"]));
        Assert.Equal(UnlockRefusal.UnknownNode, _mastery.CanUnlock(_style, new Attack { NodeId = "waltz" }));
        Assert.Equal(UnlockRefusal.ParentLocked, _mastery.CanUnlock(_style, upper));
        Assert.False(_mastery.IsNodeUnlocked(_style, hook));
        Assert.True(_mastery.TryUnlock(_style, hook, out _));
        Assert.True(_mastery.IsNodeUnlocked(_style, hook));
        Assert.Equal(UnlockRefusal.MasteryTooLow, _mastery.CanUnlock(_style, upper));
        _mastery.GrantStylePoints("street", 3);
        Assert.True(_mastery.TryUnlock(_style, upper, out _));

        Assert.True(_mastery.TryUpgrade(_style, hook, out _) && _mastery.TryUpgrade(_style, hook, out _));
        Assert.Equal(1.2f, _mastery.DamageMultiplierFor(_style, hook), 3);
        Assert.False(_mastery.TryUpgrade(_style, hook, out UnlockRefusal refusal));
        Assert.Equal(UnlockRefusal.NotEnoughPoints, refusal);

        // Each step cost one point: hook, upper and two ranks of the hook make 4, which all come
        // back, while the damage falls to 1 and the hook is locked again.
        Assert.Equal(4, _mastery.Respec("street"));
        Assert.Equal((4, 1f, false), (_mastery.GetAvailablePoints("street"), _mastery.DamageMultiplierFor(_style, hook), _mastery.IsNodeUnlocked(_style, hook)));
    }

    [Fact]
    public void Experience_fills_levels_and_ends_with_the_last()
    {
        _mastery.GrantStyle("street");
        // A hair below 100 is already enough for level 2 and leaves nothing over. The 900 then pay
        // for two more levels, 604 together, and 296 remain.
        _mastery.AddMasteryXp("street", 99.995f);
        Assert.Equal((2, 0f), (_mastery.GetLevel("street"), _mastery.GetXp("street")));
        _mastery.AddMasteryXp("street", 900f);
        Assert.Equal((4, 296f), (_mastery.GetLevel("street"), _mastery.GetXp("street")));

        // Three moves to learn for one point each, one of them beside the others, and seven to train three times.
        int last = _mastery.GetMaxLevel("street");
        Assert.Equal(1 + 1 + (7 * 3), last);
        // From level 4 only the levels up to the last are granted, so 19 of the 99 points asked
        // for.
        Assert.Equal(last - 4, _mastery.GrantStylePoints("street", 99));
        int heard = 0;
        _mastery.OnStyleProgressChanged += _ => heard++;
        // At the last level experience is dropped without an event, and nothing is left to fill.
        _mastery.AddMasteryXp("street", 1000f);
        Assert.Equal((0, 0f), (heard, _mastery.GetXpToNextLevel("street")));
    }

    [Fact]
    public void Fights_teach_the_style_they_are_fought_in()
    {
        _mastery.EnsureBootstrapped(_style);
        _mastery.AwardKillXp(10f);
        Assert.Equal(100f * 0.02f * 1.2f, _mastery.GetXp("street"), 3);
        _mastery.NotifyNodeLanded(_style, _moves["jab"], 0f);
        _mastery.TryUnlock(_style, _moves["hook"], out _);
        _mastery.NotifyNodeLanded(_style, _moves["hook"], 0f);
        _mastery.Respec("street");
        _mastery.TryUnlock(_style, _moves["hook"], out _);
        _mastery.NotifyNodeLanded(_style, _moves["hook"], 0f);
        // The kill gave 2.4, so the three landings add exactly 50 together. Paying again for the
        // hook after it was unlearned and relearned would change this sum.
        Assert.Equal(52.4f, _mastery.GetXp("street"), 3);
        Assert.False(_mastery.GrantOrConvertDuplicate("street"));
        // Getting a style he already has returns false and lifts it from level 1 to 3 instead.
        Assert.Equal(3, _mastery.GetLevel("street"));
    }

    [Fact]
    public void A_quest_can_pay_for_the_whole_tree_and_tells_afterwards_what_it_paid()
    {
        _mastery.GrantStyle("street");
        int promised = _mastery.RewardPointsFor("street", 0);
        Assert.Equal(promised, _mastery.GrantQuestStylePoints("street", 0));
        // The answer is the same before and after payment, although paying has raised the level.
        // What was paid is remembered, so it isn't worked out again from the new state.
        Assert.Equal(promised, _mastery.RewardPointsFor("street", 0));
        Assert.True(_mastery.TryUnlock(_style, _moves["hook"], out _) && _mastery.TryUnlock(_style, _moves["upper"], out _));
        // The same reward of the same style pays only once, even when its points have been spent.
        Assert.Equal(0, _mastery.GrantQuestStylePoints("street", 0));
    }

    [Fact]
    public void What_was_learned_comes_back_and_damage_in_the_record_is_limited()
    {
        _mastery.EnsureBootstrapped(_style);
        _mastery.GrantStylePoints("street", 5);
        _mastery.TryUnlock(_style, _moves["hook"], out _);
        _mastery.TryUpgrade(_style, _moves["hook"], out _);
        List<StyleMasterySaveEntry> saved = _mastery.ToSaveEntries();
        // Loading nothing empties the service first, so what is compared next can only come from
        // the saved entries.
        _mastery.LoadFromSave(null, "");
        Assert.Empty(_mastery.OwnedStyleIds);
        _mastery.LoadFromSave(saved, "street");
        // Five levels on top of the first make 6. Learning the hook and training it once took two
        // points, so 4 are left.
        Assert.Equal(("street", 6, 4, 1), (_mastery.EquippedStyleId, _mastery.GetLevel("street"), _mastery.GetAvailablePoints("street"), _mastery.GetNodeRank("street", "hook")));

        // Level 500 is cut to the highest, rank 7 to 3 and rank -1 raised to 0. There are fewer
        // ranks than moves, an entry without an id and one that is null, and loading has to get
        // past them all. A style that isn't owned can't be equipped, so the equipped id ends up
        // empty.
        _mastery.LoadFromSave(
            [
                new() { styleId = "street", masteryLevel = 500, rankedNodeIds = ["jab", "hook", "knee"], nodeRanks = [7, -1] },
                new() { styleId = "lost", masteryLevel = 30 },
                new() { styleId = "" },
                null!,
            ], "ballet");
        Assert.Equal(("", _mastery.GetMaxLevel("street"), 3, 0), (_mastery.EquippedStyleId, _mastery.GetLevel("street"), _mastery.GetNodeRank("street", "jab"), _mastery.GetNodeRank("street", "hook")));

        // This version doesn't know the style; another one may.
        Assert.Equal(30, _mastery.GetLevel("lost"));
        Assert.False(new StyleMasteryService(new StyleMasteryConfig(), null).CanBeSaved);
    }

    /// <summary>
    /// Ids are compared without regard to case, and with nobody spawned the selected character
    /// counts as his own. The tree is gated only for the player's own character, and only if he
    /// doesn't already know all of it.
    /// </summary>
    [Theory]
    [InlineData("arga", "arga", false, true, true)]
    [InlineData("arga", "ARGA", true, true, false)]
    [InlineData("arga", "bimo", false, false, false)]
    [InlineData("arga", null, false, true, true)]
    public void Whoever_a_quest_lends_to_the_player_knows_his_own_moves(string selected, string? spawned, bool knowsAll, bool isOwn, bool isGated)
    {
        var played = new CharacterBaseStats { characterId = selected };
        CharacterBaseStats? here = spawned == null ? null : new CharacterBaseStats { characterId = spawned, styleTreeFullyUnlocked = knowsAll };
        Assert.Equal((isOwn, isGated), (PlayerCombat.IsPlayerOwnCharacter(played, here), PlayerCombat.IsStyleTreeGated(played, here)));
    }

    /// <summary>
    /// Replaces the follow-ups of a move, so all ways out of it must be given in one call.
    /// </summary>
    private void Link(string from, params (ComboTiming Press, string To)[] ways) =>
        Move(from).FollowUps = [.. ways.Select(way => new FollowUpAttack { RequiredTiming = way.Press, NextAttack = Move(way.To) })];

    /// <summary>
    /// A name asked for the first time creates its move and stores it. Links can therefore name
    /// moves that are described later, and each name stands for one and the same object.
    /// </summary>
    private Attack Move(string name) => _moves.TryGetValue(name, out Attack? known) ? known : _moves[name] = new Attack { NodeId = name };
}
