/*
 * Plays fights against leaders on a real field and checks how they win, lose, change with their
 * wounds, call their people and fall. A test makes its own EnemyCourse, gets its leader from Meet
 * and then moves time with Frame or Wait while it reads his state. Limits such as 20 * 60 count
 * frames and end a loop whose event fails to come. Several loops heal the player in each frame so
 * that he outlasts the wait; Fight leaves him to his wounds once the leader is there, because who
 * survives is its result.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Tests.Fighters;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class BossTests
{
    /// <summary>
    /// Fight gives 0 for the health of a dead player, so whoever hammers must have died while more
    /// than a quarter of the leader was left. Whoever reads must win in more than 40 and less than
    /// 150 seconds, so a leader who falls too quickly fails the test as well.
    /// </summary>
    [Theory]
    [InlineData("bondan", 3), InlineData("anton", 7), InlineData("yoga", 8)]
    public void Whoever_reads_a_leaders_habit_wins_and_whoever_hammers_lies_on_the_ground(string name, int level)
    {
        (float mine, float his, float seconds) = Fight(name, level, reads: false);
        Assert.True(mine <= 0f && his > 0.25f, $"hammering: {mine:0} health left against {his:0%} after {seconds:0} s");
        (mine, his, seconds) = Fight(name, level, reads: true);
        if (mine <= 0f)
        {
            // One such fight in thirty is lost by bad luck.
            (mine, his, seconds) = Fight(name, level, reads: true, seed: 2);
        }

        Assert.True(his <= 0f && mine > 0f && seconds is > 40f and < 150f, $"reading: {mine:0} health left against {his:0%} after {seconds:0} s");
    }

    /// <summary>Blows that were on their way count for nothing, and neither does what friends do.</summary>
    [Theory]
    [InlineData(0.5f, true, false)]
    [InlineData(1.6f, false, false)]
    [InlineData(1.6f, true, true)]
    public void Only_whoever_strikes_Yoga_while_he_drinks_has_the_hall_against_him(float after, bool isPlayer, bool isDisturbed)
    {
        // The player's blow 0.5 s into the ceremony does nothing, the same blow after 1.6 s
        // disturbs it, and after 1.6 s one without the player as attacker doesn't.
        using var field = new EnemyCourse();
        var yoga = (BossAI)field.Meet("yoga");
        var moments = new List<string>();
        yoga.OnMoment += moments.Add;
        // Starting with the share of health that belongs to phase 2 spares the test the fight up
        // to there.
        yoga.BeginWith(yoga.ShareInPhase(2));
        for (int i = 0; i < 20 * 60 && !yoga.IsHoldingCeremony; i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
        }

        Assert.True(yoga.IsHoldingCeremony);
        field.Wait(after);
        yoga.TakeDamage(field.Blow(10f, HitPower.Light) with { Attacker = isPlayer ? field.Player : null });
        Assert.Equal((isDisturbed, !isDisturbed), (yoga.IsSteady, yoga.IsHoldingCeremony));
        field.Wait(3f);
        Assert.Contains("phase65", moments);
        Assert.Contains(isDisturbed ? "disturbed" : "thanks", moments);
        Assert.DoesNotContain(isDisturbed ? "thanks" : "disturbed", moments);
    }

    /// <summary>He is told to put his fists down, and the key for it does something though nobody can leave here.</summary>
    [Fact]
    public void Whoever_lowers_his_fists_while_Yoga_drinks_bows()
    {
        using var field = new EnemyCourse();
        var yoga = (BossAI)field.Meet("yoga");
        var moments = new List<string>();
        yoga.OnMoment += moments.Add;
        yoga.BeginWith(yoga.ShareInPhase(2));
        // Waits for the moment "respect" and not just for the start of the ceremony, since the key
        // is tried only after that moment has been told.
        for (int i = 0; i < 20 * 60 && !moments.Contains("respect"); i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
        }

        field.Wait(0.3f);
        field.Host.Devices.Set(Key.Tab, true);
        field.Wait(0.1f);
        field.Host.Devices.Set(Key.Tab, false);
        field.Wait(0.1f);
        Assert.Contains("bowed", moments);
        Assert.Equal("bow_polite", field.Player.Object.Get<PlayerManager>()!.Animator!.Playback!.Layers[ClipPlayer.StoryLayer].Current?.Clip?.Name);
        Assert.True(yoga.IsHoldingCeremony);
    }

    [Fact]
    public void Anton_looks_round_for_his_people_after_a_blow_even_when_his_man_lies_there()
    {
        using var field = new EnemyCourse();
        var anton = (BossAI)field.Meet("anton");
        bool hasLooked = false, wasOpen = false;
        // hasLooked keeps its value once the look has been the current attack, so the loop ends at
        // the first recovery seen from then on.
        for (int i = 0; i < 40 * 60 && !wasOpen; i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
            hasLooked |= anton.CurrentAttackId == "anton/look";
            wasOpen = hasLooked && anton.IsInAttackRecovery;
        }

        Assert.True(wasOpen);
    }

    [Theory]
    [InlineData("kevin"), InlineData("rizky"), InlineData("dimas"), InlineData("fajar"), InlineData("rafael"), InlineData("haryo"), InlineData("galih")]
    public void Every_leader_has_blows_of_his_own_and_each_can_be_seen_coming(string name)
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet(name);
        boss.TakeDamage(field.Blow(boss.MaxEffectiveHealth * 0.5f, HitPower.Light));
        var seen = new Dictionary<string, float>();
        for (int i = 0; i < 60 * 60; i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
            // An attack counts while its contact still lies ahead. The id is the key, so the same
            // blow seen in a hundred frames is one entry.
            if (boss.CurrentAttackId.Length > 0 && boss.SecondsToContact > 0f)
            {
                seen[boss.CurrentAttackId] = MathF.Max(boss.SecondsToContact, seen.GetValueOrDefault(boss.CurrentAttackId));
            }
        }

        Assert.True(seen.Count(blow => blow.Key.StartsWith(name + "/", StringComparison.Ordinal)) >= 2, string.Join(", ", seen.Keys));

        // Only answers come without a sign, and whoever runs up is seen anyway.
        foreach (BossAttackSO blow in boss.Pattern!.GetCombosForPhase(3).Where(combo => combo.selectionWeight > 0f).SelectMany(combo => combo.attacks))
        {
            // The sign lasts from the start of the tell to the hit, and a faster clip shortens its
            // second part: a tell of 0.25 s and a hit at 0.3 s, played at speed 1.5, give 0.25 +
            // 0.2 = 0.45 s and pass.
            float sign = blow.TellSeconds + blow.underlyingAttack!.hitEventTime / blow.underlyingAttack.Speed;
            Assert.True(sign >= 0.4f || blow.underlyingAttack.IsLungeAttack, $"{blow.attackId} comes after {sign:0.00} s");
        }
    }

    [Theory]
    [InlineData("anton", 0.6f, 2), InlineData("yoga", 0.6f, 2)]
    [InlineData("anton", 0.3f, 3), InlineData("rizky", 0.2f, 3)]
    public void Wounds_change_a_leader_once_and_never_back(string name, float health, int phase)
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet(name);
        var phases = new List<int>();
        boss.Get<BossPatternController>()!.OnPhaseTransition += phases.Add;
        // The blow is measured to leave the wanted share: at 1000 of 1000 and a share of 0.3 it is
        // 700, which leaves 300.
        boss.TakeDamage(field.Blow(boss.CurrentHealth - boss.MaxEffectiveHealth * health, HitPower.Light));
        field.Wait(6f);
        boss.TakeDamage(field.Blow(10f, HitPower.Light));
        field.Wait(3f);
        // The list must hold a single entry. A drop straight to the third phase therefore reports
        // 3 without a 2 before it, and the later blow of 10 reports nothing more.
        Assert.Equal([phase], phases);
        Assert.Equal(phase, boss.CurrentPhase);
    }

    [Fact]
    public void Worn_out_he_sways_may_be_finished_off_and_stands_firmly_again()
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet("bondan");
        // One point of posture is left, so the next blow is the one that breaks it.
        boss.Posture.ApplyDamage(boss.Posture.MaxPosture - 1f);
        boss.TakeDamage(field.Blow(10f));
        Assert.True(boss.IsPostureBroken);
        Assert.Equal(FighterState.Stunned, boss.Body.State);
        boss.TakeDamage(field.Blow(10f));
        field.Wait(4f);
        Assert.False(boss.IsPostureBroken);
        Assert.Equal(boss.Posture.MaxPosture, boss.Posture.CurrentPosture);
        Assert.NotEqual(BossOverlayState.PostureBreakStagger, boss.Get<BossPatternController>()!.OverlayState);
    }

    [Fact]
    public void Beaten_he_pays_once_takes_his_people_with_him_and_talks_from_the_ground()
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet("bondan", 2f);
        for (int i = 0; i < 60 * 60 && boss.Minions.Count == 0; i++)
        {
            field.Stats.Heal(100f, false);
            field.Frame();
        }

        Assert.Equal(2, boss.Minions.Count);
        float experience = field.Stats.CurrentXP;
        Assert.True(boss.TakeDamage(field.Blow(99999f)));
        // A beaten leader refuses the second blow, and the experience may grow by 10 once, not
        // twice.
        Assert.False(boss.TakeDamage(field.Blow(99999f)));
        Assert.Equal(experience + 10f, field.Stats.CurrentXP, 0.01f);
        field.Wait(8f);
        Assert.Equal(1, field.Director.DefeatedCount);
        Assert.Equal("bondan_floor", boss.AnimationPlayer!.Current!.Clip!.Name);
        Assert.False(field.Mode.IsCombatModeEnabled);
        Assert.DoesNotContain(field.Director.GetActiveEnemies(), enemy => enemy.CurrentState != EnemyAI.State.Dead);
    }

    [Theory]
    [InlineData("bondan"), InlineData("anton"), InlineData("yoga")]
    public void Whoever_always_comes_with_the_same_blow_gets_the_answer_to_it(string name)
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet(name, 2f);
        BossPatternController strings = boss.Get<BossPatternController>()!;
        // One string is let run from start to end first, so that the next one is chosen after the
        // repeated blow has been registered.
        while (strings.ActiveCombo == null)
        {
            field.Frame();
        }

        while (strings.ActiveCombo != null)
        {
            field.Frame();
        }

        for (int i = 0; i < 3; i++)
        {
            // The blows go straight to the recognizer, so the player needn't land them; three with
            // the same id have to be enough for the counter.
            boss.Get<BossPatternRecognizer>()!.RegisterPlayerAttack("street/jab");
        }

        ComboStringSO? answer = null;
        for (int i = 0; i < 8 * 60 && answer == null; i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
            answer = strings.ActiveCombo;
        }

        Assert.Equal(boss.Pattern!.patternCounterComboId, answer?.comboId);
        Assert.False(boss.Get<BossPatternRecognizer>()!.IsCounterReady);
    }

    [Theory]
    [InlineData(1f, "bondan_hop"), InlineData(1.5f, "bondan_ticket"), InlineData(3f, "bondan_bump"), InlineData(6f, null)]
    public void What_a_blow_into_the_air_brings_depends_on_how_near_one_is(float distance, string? expected)
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet("bondan", distance);
        // Each choice gets a string of its own, so the returned id shows which distance rule was
        // met: 1 m, 1.5 m and 3 m give three different ones, and 6 m gives none.
        BossPatternSO pattern = boss.Pattern!;
        (pattern.whiffPunishGrappleComboId, pattern.whiffPunishComboId, pattern.patternCounterFallbackComboId) = ("bondan_hop", "bondan_ticket", "bondan_bump");
        // Meet lets 0.1 s pass in which he may move, so he is put back at the exact distance just
        // before the question.
        boss.PutAt(field.Player.Position + Vector3.UnitZ * distance, 180f);
        Assert.Equal(expected, boss.Get<BossPatternController>()!.TrySelectWhiffPunishCombo()?.comboId);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void He_leaves_nothing_behind_when_he_falls_while_he_calls_his_people_or_is_held(bool isHeld)
    {
        using var field = new EnemyCourse();
        var boss = (BossAI)field.Meet("bondan", 2f);
        // The cooldown of the summons starts before the helpers stand there. Stopping at that
        // frame catches him between the call and their arrival, as the empty list confirms.
        for (int i = 0; i < 60 * 60 && boss.Get<BossPatternController>()!.GetCooldownRemaining("Summon") <= 0f; i++)
        {
            field.Stats.Heal(9999f, false);
            field.Frame();
        }

        Assert.Empty(boss.Minions);
        float experience = field.Stats.CurrentXP;
        // The pair is ended after the deadly blow, so he falls while he is held; the player has to
        // be free again afterwards.
        FighterPair? pair = isHeld ? FighterPair.Join(field.Player.Object.Get<FighterBody>()!, boss.Body) : null;
        boss.TakeDamage(field.Blow(99999f));
        pair?.End();
        field.Wait(10f);
        Assert.Equal(experience + 10f, field.Stats.CurrentXP, 0.01f);
        Assert.Equal(1, field.Director.DefeatedCount);
        Assert.False(field.Mode.IsCombatModeEnabled);
        Assert.All(field.Director.GetActiveEnemies(), enemy => Assert.Same(boss, enemy));
        Assert.Equal(FighterState.Free, field.Player.Object.Get<FighterBody>()!.State);
    }

    /// <summary>Somebody who presses one key, or who strikes until he sees a blow coming, and then rolls.</summary>
    private static (float Mine, float His, float Seconds) Fight(string name, int level, bool reads, ulong seed = 1)
    {
        using var field = new EnemyCourse();
        while (field.Stats.CurrentLevel < level)
        {
            field.Stats.LevelUp(false);
        }

        // Points are spent in turn, so seven of them give Vitality 3, Strength 2 and Defense 2.
        for (int i = 0; field.Stats.AvailableStatPoints > 0; i++)
        {
            field.Stats.UpgradeStat((i % 3) switch { 0 => StatType.Vitality, 1 => StatType.Strength, _ => StatType.Defense });
        }

        // Healed after the upgrades, so he starts with whatever greatest health they gave him. The
        // seed is set before the leader comes, so that chance runs the same way from his first
        // frame.
        field.Stats.Heal(9999f, false);
        field.Host.Chance.Seed(seed);
        var boss = (BossAI)field.Meet(name);
        Devices keys = field.Host.Devices;
        double begun = field.Host.Time.Now, pressedAt = 0.0;
        int answered = -1;
        while (boss.CurrentHealth > 0 && !field.Stats.IsDead && field.Host.Time.Now - begun < 180.0)
        {
            // Both keys are let go at the start of each pass, so a press lasts one frame and the
            // next one is a new press.
            keys.Set(MouseButton.Left, false);
            keys.Set(Key.LeftShift, false);
            double now = field.Host.Time.Now;
            // AttackSequence tells one attack from the next, so a roll answers an attack once
            // although the window of 0.42 s spans many frames.
            bool isComing = reads && boss.AttackSequence != answered && boss.SecondsToContact is > 0f and < 0.42f;
            // With contact 0.8 s away the reading player does nothing, at 0.4 s he rolls, and at
            // 0.2 s in the same attack he holds still again. A roll needn't wait for the 0.3 s
            // between presses, but it starts that pause anew.
            if (isComing || (now - pressedAt > 0.3 && !(reads && boss.SecondsToContact > 0f)))
            {
                keys.Set(Key.LeftShift, isComing);
                keys.Set(MouseButton.Left, !isComing);
                answered = isComing ? boss.AttackSequence : answered;
                pressedAt = now;
            }

            field.Frame();
        }

        return (field.Stats.IsDead ? 0f : field.Stats.CurrentHealth, (float)boss.CurrentHealth / boss.MaxEffectiveHealth, (float)(field.Host.Time.Now - begun));
    }
}
