/*
 * Checks the attacks and styles among the assets, and how they play in a fight. One test reads
 * through the attacks and styles and gathers what is wrong with them; others press attacks on a
 * FightCourse and compare move names or health lost; the last asks follow-up links directly,
 * without a fight. Where damage is compared, the character's base damage is fixed and critical
 * hits are switched off, since chance would spoil the ratios.
 */
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;

namespace Corvane.Game.Tests.Combat;

public sealed class StyleTests
{
    [Fact]
    public void Every_move_can_be_played_chained_and_read()
    {
        using var fight = new FightCourse();
        var problems = new List<string>();
        // Problems are collected instead of asserted at once, so a single run names all the faulty
        // moves and styles it comes across.
        void Check(bool isRight, string problem)
        {
            if (!isRight)
            {
                problems.Add(problem);
            }
        }

        // Whoever looks round or drinks his tea in the middle of a fight hurts nobody.
        foreach (Attack attack in fight.Host.Assets.KeysOf<Attack>().Select(key => fight.Host.Assets.Get<Attack>(key)!).Where(attack => attack.DamageMultiplier > 0f))
        {
            // A missing animation, clip or event gives null and fails the pattern, so it is
            // reported just like a blow that is off by 0.011 seconds or more.
            Check(attack.Animation?.Clip?.TimeOf(attack.IsRangedProjectile ? "release" : "hit") is { } hit && MathF.Abs(hit - attack.hitEventTime) < 0.011f, $"{attack.Key} lands at another time than its clip");
            Check(attack.ActiveHitboxes.Length > 0, $"{attack.Key} strikes with nothing");
            // A move with follow-ups must land more than 0.05 seconds before its shortest duration
            // ends, and its input window must open by 0.1 and close within that duration. A hit at
            // 0.3 played at speed 1.5 lands at 0.2, so the duration has to be above 0.25.
            Check(attack.FollowUps.Count == 0 || (attack.hitEventTime / attack.Speed < attack.MinAnimationDuration - 0.05f
                && attack.InputWindow.X <= 0.1f && attack.InputWindow.Y < attack.MinAnimationDuration), $"{attack.Key} can't be chained");
            Check(!attack.IsKnockdownAttack || attack.KnockdownForwardForce > 0f, $"{attack.Key} knocks nobody down");
            // Only what the player can learn has a name.
            foreach (string key in attack.NodeId.Length == 0 ? [] : new[] { attack.DisplayNameKey, attack.DescriptionKey })
            {
                for (int language = 0; language < 2; language++)
                {
                    fight.Host.Texts.SetLanguage(language);
                    Check(fight.Host.Texts.Has(key), $"{key} has no text in language {language}");
                }
            }
        }

        foreach (CombatStance style in fight.Host.Assets.KeysOf<CombatStance>().Select(key => fight.Host.Assets.Get<CombatStance>(key)!).Where(style => style.DisplayNameKey.Length > 0))
        {
            Check(style is { GapCloserAttack: not null, KnockDownAttack: not null, ParryAttack: not null, NormalStartingAttack: not null, IdleCombatAnimation: not null }, $"{style.Key} is incomplete");
            Attack last = style.NormalStartingAttack!;
            // At most eleven links are followed. A chain that runs in a circle stops there on a
            // move which still has follow-ups, and the check below reports it.
            for (int moves = 1; moves < 12 && last.GetFollowUpByTiming(ComboTiming.Quick) is { } next; moves++)
            {
                last = next;
            }

            Check(last.FollowUps.Count == 0 && last.Power == HitPower.Strong, $"{style.Key} hammers on without an end, or ends weakly with {last.Key}");
        }

        Assert.Empty(problems);
    }

    [Fact]
    public void Another_style_is_taken_up_in_the_middle_of_a_fight()
    {
        using var fight = new FightCourse(1.2f);
        fight.Attack();
        fight.Combat.ApplyEquippedStyle("silat");
        fight.Wait(0.3f);
        Assert.Equal("silat_idle", fight.Combat.AnimationPlayer!.Current!.Clip!.Name);
        // No style of this name is taken up: the next attack is still the first one of silat.
        fight.Combat.ApplyEquippedStyle("ballet");
        fight.Attack();
        fight.Wait(0.1f);
        Assert.Equal("silat/palm", fight.Combat.CurrentAttackId);
    }

    [Fact]
    public void A_move_comes_once_it_is_learned_and_hurts_more_once_it_is_trained()
    {
        using var fight = new FightCourse();
        StyleMasteryService mastery = fight.Host.Services.Resolve<StyleMasteryService>()!;
        mastery.GrantStyle("silat");
        mastery.Equip("silat");
        mastery.GrantStylePoints("silat", 4);
        var (elbow, damage) = (fight.Host.Assets.Get<Attack>("silat/elbow")!, new List<float>());
        // The id is kept so that he remains the same character for the style tree; only his damage
        // and his luck are fixed.
        fight.Stats.characterData = new CharacterBaseStats { characterId = fight.Stats.characterData!.characterId, baseDamage = 5f, baseCritChance = 0f };
        Assert.DoesNotContain(elbow.Key, Chain());
        Assert.True(mastery.TryUnlock(fight.Combat.CurrentStance, elbow, out _));
        Assert.Contains(elbow.Key, Chain());
        Assert.True(mastery.TryUpgrade(fight.Combat.CurrentStance, elbow, out _) && mastery.TryUpgrade(fight.Combat.CurrentStance, elbow, out _));
        // Played only for its effect on damage: the first entry comes from the chain after
        // learning, the second from this one after two upgrades.
        Chain();
        StyleMasteryConfig config = mastery.Config!;
        // The bonus per point counts points spent in the style, 1 for learning and 3 after two
        // upgrades. The two ranks of the elbow itself multiply on top of that.
        float learned = 1f + config.DamageBonusPerPoint, trained = 1f + (3f * config.DamageBonusPerPoint);
        Assert.Equal(trained / learned * (1f + (2f * config.DamageBonusPerNodeRank)), damage[1] / damage[0], 0.03f);

        // Presses attack about every 0.05 seconds for 1.5 seconds and notes which move is running
        // each time. Health is read before the press, so a loss in that step while the elbow runs
        // is taken as the elbow's damage. The comparison above relies on one such entry per call.
        List<string> Chain()
        {
            var moves = new List<string>();
            for (float time = 0f; time < 1.5f; time += 0.05f)
            {
                float health = fight.Partner.CurrentHealth;
                fight.Attack();
                fight.Wait(0.05f);
                moves.Add(fight.Combat.CurrentAttackId);
                if (moves[^1] == elbow.Key && fight.Partner.CurrentHealth < health)
                {
                    damage.Add(health - fight.Partner.CurrentHealth);
                }
            }

            // The rest lets the chain run out, so the next call starts again from its first move.
            fight.Wait(1.5f);
            return moves;
        }
    }

    [Fact]
    public void In_the_street_each_blow_of_a_chain_loads_the_next()
    {
        using var fight = new FightCourse();
        fight.Stats.characterData = new CharacterBaseStats { characterId = fight.Stats.characterData!.characterId, baseDamage = 5f, baseCritChance = 0f };
        var shares = new List<float>();
        float health = fight.Partner.CurrentHealth;
        // Runs at each confirmed hit: the health lost since the hit before, divided by the move's
        // own multiplier, makes different moves comparable. The health must be noted anew here, or
        // the next share would include this blow too.
        fight.Combat.OnHitConfirmed += () =>
        {
            shares.Add((health - fight.Partner.CurrentHealth) / fight.Host.Assets.Get<Attack>(fight.Combat.CurrentAttackId)!.DamageMultiplier);
            health = fight.Partner.CurrentHealth;
        };
        for (int i = 0; i < 3; i++)
        {
            fight.Attack();
            fight.Wait(0.35f);
        }

        // This rest breaks the chain, so the fourth blow carries no load and has to equal the
        // first.
        fight.Wait(1.5f);
        fight.Attack();
        fight.Wait(0.5f);
        Assert.Equal(4, shares.Count);
        float load = fight.Combat.CurrentStance!.LoadPerBlow;
        // With a load of 0.1 the shares would be 1, 1.1, 1.2 and again 1.
        Assert.Equal([1f, 1f + load, 1f + (2f * load), 1f], shares.Select(share => share / shares[0]), (a, b) => MathF.Abs(a - b) < 0.005f);
    }

    [Fact]
    public void Follow_ups_go_by_the_timing_first()
    {
        var (a, b) = (new Attack(), new Attack());
        FollowUpAttack Link(ComboTiming timing, Attack? next) => new() { RequiredTiming = timing, NextAttack = next };
        // A link with the exact timing wins even if it leads nowhere, so the one for any timing
        // isn't used in its place.
        Assert.Null(new Attack { FollowUps = [Link(ComboTiming.Any, a), Link(ComboTiming.Quick, null)] }.GetFollowUpByTiming(ComboTiming.Quick));
        Assert.Same(a, new Attack { FollowUps = [Link(ComboTiming.Quick, b), Link(ComboTiming.Any, a)] }.GetFollowUpByTiming(ComboTiming.Delayed));
        // With neither the exact timing nor one for any, the link that is there is taken after
        // all. The tree of a style relies on this too, as a late link can be reached by a quick
        // press.
        Assert.Same(b, new Attack { FollowUps = [Link(ComboTiming.Quick, b)] }.GetFollowUpByTiming(ComboTiming.Delayed));
    }
}
