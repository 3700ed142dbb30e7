/*
 * Checks how ordinary enemies fight, take blows, help one another and end a fight, with the real
 * game running on an EnemyCourse. A test places its people with Meet or Challenge, hands blows
 * straight to TakeDamage or ApplyKnockdown where it needs them, and moves time with Frame or Wait
 * before it looks at the result. Blow makes a hit that comes from the player, and tests change a
 * copy of it where power, push or direction matters.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.ChainWeapon;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests.Fighters;

public sealed class EnemyTests
{
    [Fact]
    public void Six_wait_at_arms_length_and_strike_one_after_the_other()
    {
        using var field = new EnemyCourse();
        field.Challenge("Rusher, Swarm, Berserker, Tank, CounterFighter, Grappler");
        field.Wait(4f);
        // The state of the last frame is kept for each enemy, so that a blow is counted in the
        // frame in which he starts to attack and not in those that follow.
        Dictionary<EnemyAI, EnemyAI.State> before = field.Director.GetActiveEnemies().ToDictionary(enemy => enemy, enemy => enemy.CurrentState);
        // Negative infinity lets the first blow pass the check of the gap, since there is none
        // before it.
        double last = double.NegativeInfinity;
        int blows = 0, waiting = 0, right = 0, frames = 25 * 60;
        for (int i = 0; i < frames; i++)
        {
            field.Stats.Heal(100f, false);
            field.Frame();
            int striking = 0;
            foreach (EnemyAI enemy in field.Director.GetActiveEnemies())
            {
                bool strikes = enemy.CurrentState == EnemyAI.State.Attacking;
                striking += strikes ? 1 : 0;
                if (strikes && before.GetValueOrDefault(enemy) != EnemyAI.State.Attacking)
                {
                    Assert.True(field.Host.Time.Now - last > 1.15, $"{enemy.Name} strikes {field.Host.Time.Now - last:0.0} s after the last one");
                    last = field.Host.Time.Now;
                    blows++;
                }

                before[enemy] = enemy.CurrentState;
                if (enemy.CurrentState == EnemyAI.State.Circling)
                {
                    waiting++;
                    // An enemy is counted anew in each frame he circles, so more than three
                    // quarters of the waiting time has to be spent between 3.3 and 8 metres.
                    right += Vector3.Distance(enemy.Transform.Position, field.Player.Position) is > 3.3f and < 8f ? 1 : 0;
                }
            }

            Assert.True(striking <= 2, "three strike at once");
        }

        Assert.InRange(blows, 8, 20);
        Assert.True(right > waiting * 0.75f, $"only {100 * right / waiting} % of those who wait keep their distance");
    }

    [Fact]
    public void Whoever_falls_last_ends_the_fight_pays_once_and_counts_for_his_quest()
    {
        using var field = new EnemyCourse();
        EnemyAI first = field.Meet("ipul"), second = field.Meet("gembul", 5f, "M02", 2f);
        float experience = field.Stats.CurrentXP;
        Assert.True(first.TakeDamage(field.Blow(9999f)));
        Assert.False(first.TakeDamage(field.Blow(9999f)));
        Assert.True(second.TakeDamage(field.Blow(9999f)));
        Assert.Equal(experience + 1f + 2f, field.Stats.CurrentXP, 0.01f);
        // The last one vanishes right after his fall; the fight must end and count him all the
        // same.
        second.Object.Destroy();
        field.Wait(1f);
        Assert.False(field.Mode.IsCombatModeEnabled);
        Assert.Equal(2, field.Director.DefeatedCount);
        // Death is final: asking for another state leaves him dead. The director's list has to be
        // empty 7 s later.
        first.TransitionToEnemyState(EnemyAI.State.Circling);
        Assert.Equal(EnemyAI.State.Dead, first.CurrentState);
        field.Wait(7f);
        Assert.Empty(field.Director.GetActiveEnemies());
    }

    [Fact]
    public void A_row_of_chairs_keeps_nobody_from_his_man()
    {
        using var field = new EnemyCourse();
        for (int i = 0; i < 14; i++)
        {
            // The chairs stand from x = -4 to 13 * 0.62 - 4 = 4.06 at z = 3, between the player
            // and the enemy at z = 8, and the paths aren't baked again for them.
            field.Host.World.Copy(field.Host.Assets.Get<Template>("breakables/chair")!, null, new Vector3(i * 0.62f - 4f, 0f, 3f), Quaternion.Identity);
        }

        field.Wait(0.1f);
        EnemyAI enemy = field.Meet("ipul", 8f);
        for (int i = 0; i < 9 * 60 && enemy.CurrentState != EnemyAI.State.Attacking; i++)
        {
            field.Frame();
        }

        Assert.Equal(EnemyAI.State.Attacking, enemy.CurrentState);
    }

    [Fact]
    public void Whoever_stands_on_a_stage_without_a_way_down_leaps_to_his_man()
    {
        using var field = new EnemyCourse();
        SceneObject stage = field.Host.World.Create("Stage", scene: field.Host.World.Persistent);
        stage.Transform.Position = new Vector3(0f, 0.6f, 7f);
        stage.Add<BoxCollider>().Size = new Vector3(8f, 1.2f, 6f);
        // The stage has to stand before the paths are baked again. Its top is at 0.6 + 0.6 = 1.2,
        // and he is set down at 1.25 after Meet has placed him on the ground.
        field.FindWays();
        EnemyAI enemy = field.Meet("ipul", 3f);
        enemy.Transform.Position = new Vector3(0f, 1.25f, 7f);
        for (int i = 0; i < 15 * 60 && enemy.Transform.Position.Y > 0.2f; i++)
        {
            field.Frame();
        }

        Assert.InRange(enemy.Transform.Position.Y, -0.1f, 0.2f);
    }

    [Fact]
    public void A_fight_that_ends_lets_those_who_lie_get_up_first()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("ipul");
        enemy.ApplyKnockdown(field.Blow(1f, HitPower.Strong), true, 1f);
        field.Wait(0.2f);
        Assert.Equal(EnemyAI.State.Knockdown, enemy.CurrentState);
        // Leaving the fight while he lies there must not cut the fall short; Idle comes once he
        // has got up.
        enemy.ExitCombatMode();
        Assert.Equal(EnemyAI.State.Knockdown, enemy.CurrentState);
        field.Wait(5f);
        Assert.Equal((EnemyAI.State.Idle, FighterState.Free), (enemy.CurrentState, enemy.Body.State));
    }

    [Fact]
    public void Armour_stops_most_of_a_few_blows_breaks_and_is_whole_again()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("parjo");
        // Takes the chance of a poise break out of the test, so the row of losses is fixed. With
        // three blows to break and a reduction of 0.75 it is 2, 2, 10, 10: 2.5 is cut to 2, the
        // blow that breaks the armour already does full damage, and so does the one after it.
        enemy.poiseBreakChance = 0f;
        EnemyArchetype type = enemy.Archetype!;
        var taken = new List<int>();
        for (int i = 0; i <= type.ArmorHitsToBreak; i++)
        {
            int before = enemy.CurrentHealth;
            enemy.TakeDamage(field.Blow(10f, HitPower.Light));
            taken.Add(before - enemy.CurrentHealth);
        }

        int soft = (int)(10f * (1f - type.ArmorDamageReduction));
        Assert.Equal([.. Enumerable.Repeat(soft, type.ArmorHitsToBreak - 1), 10, 10], taken);
        field.Wait(type.ArmorBreakDuration + 0.1f);
        Assert.False(enemy.IsArmorBroken);
    }

    [Fact]
    public void Wounds_make_a_berserker_wilder_and_nothing_calms_him()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("codet");
        var stages = new List<BerserkerStage>();
        enemy.OnBerserkerStageChanged += stages.Add;
        float speed = enemy.MoveSpeed;
        // The first blow leaves 60 % and changes nothing; the second leaves 20 % and leads
        // straight to Berserk.
        enemy.TakeDamage(field.Blow(enemy.MaxEffectiveHealth * 0.4f));
        Assert.Empty(stages);
        enemy.TakeDamage(field.Blow(enemy.MaxEffectiveHealth * 0.4f));
        Assert.Equal([BerserkerStage.Berserk], stages);
        Assert.True(enemy.MoveSpeed > speed * 1.3f);
    }

    [Fact]
    public void Health_comes_from_character_rank_and_difficulty_unless_somebody_fixes_it()
    {
        using var field = new EnemyCourse("hard");
        EnemyAI enemy = field.Meet("gembul");
        // The cast cuts the fraction off: a base of 50 gives 126.5 and so 126.
        Assert.Equal((int)(enemy.characterData!.baseHealth * 2.2f * 1.15f), enemy.CurrentHealth);
        // A fixed value sets health and its maximum alike, and it stays when the difficulty is
        // applied again with no settings.
        enemy.SetExplicitHpOverride(500);
        enemy.ApplyDifficultySettings(null);
        Assert.Equal((500, 500), (enemy.CurrentHealth, enemy.MaxEffectiveHealth));
    }

    [Fact]
    public void A_fallen_leader_leaves_the_others_at_a_loss()
    {
        using var field = new EnemyCourse();
        EnemyAI leader = field.Meet("tarno", 6f), follower = field.Meet("ipul", 4.5f, "", 1.5f);
        leader.TakeDamage(field.Blow(9999f));
        field.Wait(0.1f);
        Assert.True(follower.IsOpen);
        // By now 0.1 s of the panic has gone and the loop leaves out 0.3 s, so the last look comes
        // about 0.2 s before the end. Until then he may circle but not attack.
        for (float panic = leader.Archetype!.PanicDurationOnDeath - 0.3f; panic > 0f; panic -= 0.1f)
        {
            field.Wait(0.1f);
            Assert.True(follower.CurrentState is EnemyAI.State.HitStun or EnemyAI.State.Circling);
        }
    }

    [Fact]
    public void A_medic_goes_to_whoever_is_hurt_and_patches_him_up()
    {
        using var field = new EnemyCourse();
        EnemyAI medic = field.Meet("darma", 6f), friend = field.Meet("gembul", 5f, "", 2f);
        friend.TakeDamage(field.Blow(friend.MaxEffectiveHealth * 0.6f));
        int hurt = friend.CurrentHealth;
        // The loop stops at the first change, so a single heal is measured. It is rounded up: 0.25
        // of 150 is 37.5 and gives 38.
        for (int i = 0; i < 30 && friend.CurrentHealth == hurt; i++)
        {
            field.Stats.Heal(100f, false);
            field.Wait(1f);
        }

        Assert.Equal(hurt + (int)MathF.Ceiling(medic.Archetype!.HealAmountPercent * friend.MaxEffectiveHealth), friend.CurrentHealth);
    }

    [Fact]
    public void Light_blows_from_the_front_leave_a_heavy_one_cold()
    {
        using var field = new EnemyCourse();
        EnemyAI heavy = field.Meet("gembul", 4f);
        heavy.TakeDamage(field.Blow(1f, HitPower.Light));
        Assert.NotEqual(EnemyAI.State.HitStun, heavy.CurrentState);
        // HitDirection points to where the blow comes from. He faces the player, so the usual blow
        // meets his front and the negated forward his back.
        heavy.TakeDamage(field.Blow(1f, HitPower.Light) with { HitDirection = -heavy.Transform.Forward });
        Assert.Equal(EnemyAI.State.HitStun, heavy.CurrentState);
    }

    [Fact]
    public void Light_blows_keep_a_heavy_one_from_nothing()
    {
        using var field = new EnemyCourse();
        EnemyAI heavy = field.Meet("gembul", 4f);
        // If the taps stunned him, one each 0.8 s would keep breaking off his own attack; within
        // 15 of them he has to start it.
        for (int taps = 0; taps < 15 && heavy.CurrentState != EnemyAI.State.Attacking; taps++)
        {
            heavy.TakeDamage(field.Blow(1f, HitPower.Light));
            field.Wait(0.8f);
        }

        Assert.Equal(EnemyAI.State.Attacking, heavy.CurrentState);
    }

    [Fact]
    public void Whom_a_heavy_blow_drives_into_a_wall_sticks_there_once()
    {
        using var field = new EnemyCourse();
        SceneObject wall = field.Host.World.Create("Wall", scene: field.Host.World.Persistent);
        wall.Layer = Layers.Obstacle;
        // The near face is at 5.8 - 0.2 = 5.6, which is 1.2 m behind the place where the enemy
        // starts.
        wall.Transform.Position = new Vector3(0f, 1.5f, 5.8f);
        wall.Add<BoxCollider>().Size = new Vector3(6f, 3f, 0.4f);
        EnemyAI enemy = field.Meet("ipul", 4.4f);
        int met = 0;
        enemy.Body.MetWall += _ => met++;
        HitData blow = field.Blow(1f, HitPower.Strong) with { KnockbackForce = Vector3.UnitZ * 5f, KnockbackDuration = 0.4f };
        // Has the same push as the strong blow but less power, and must not count as meeting the
        // wall.
        Assert.True(enemy.TakeDamage(blow with { Power = HitPower.Medium }));
        field.Wait(0.2f);
        Assert.Equal(0, met);
        Assert.True(enemy.TakeDamage(blow));
        field.Wait(0.6f);
        Assert.Equal((1, FighterState.Hit), (met, enemy.Body.State));
        Assert.True(enemy.Transform.Forward.Z < -0.99f, "his back is at the wall");
        // Already at the wall, he gets the strong blow again: met stays 1, and he comes free
        // instead of sticking a second time.
        Assert.True(enemy.TakeDamage(blow));
        field.Wait(1.5f);
        Assert.Equal((1, FighterState.Free), (met, enemy.Body.State));
    }

    [Fact]
    public void A_chain_flies_with_its_wielder_and_falls_with_him()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("dodi", 4f);
        RopeLifecycleController life = enemy.Object.GetBelow<RopeLifecycleController>()!;
        SwungChain chain = life.Get<SwungChain>()!;
        ChainHitboxSampler sampler = enemy.Object.GetBelow<ChainHitboxSampler>()!;
        // Without a rope the points follow from what Configure is given: a reach of 1 gives 6,
        // while 2.4 and 2.5 both give 18. The real chain is put back before the fight.
        sampler.Rope = null;
        foreach ((float reach, int points) in ((float, int)[])[(1f, 6), (2.4f, 18), (2.5f, 18)])
        {
            sampler.Configure(reach, 4, 3);
            Assert.Equal(points, sampler.GetSamplePoints().Count);
        }

        sampler.Configure(1.7f, 4, 3);
        sampler.Rope = chain;
        field.Stats.Heal(9999f, false);
        float health = field.Stats.CurrentHealth;
        for (int i = 0; i < 1200 && life.CurrentMode != SimulationMode.ActiveSwing; i++)
        {
            field.Frame();
        }

        field.Wait(1.2f);
        Assert.True(field.Stats.CurrentHealth < health, "the chain meets the player");
        enemy.ApplyKnockdown(field.Blow(1f, HitPower.Strong), true, 1f);
        field.Wait(1.2f);
        // A fall switches the chain's simulation off with its first joint near the ground; 5 s
        // later it has to run again with that joint raised.
        Assert.Equal(SimulationMode.Disabled, life.CurrentMode);
        Assert.True(chain.Joints[0].Y < 0.1f, "it lies on the ground");
        field.Wait(5f);
        Assert.NotEqual(SimulationMode.Disabled, life.CurrentMode);
        Assert.True(chain.Joints[0].Y > 0.4f, "he has taken it up again");
    }

    /// <summary>Some of them put a hand on the heart for the fallen, and that has no end of its own; others have lost sight of the player. Neither keeps them out of a fight that goes on until they are beaten.</summary>
    [Fact]
    public void Nobody_who_has_to_be_beaten_stays_away()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("wening", 12f);
        // The forced mode makes this a fight he can't stay out of: 6 s later he has to have come
        // from 12 m to within 8, although he was still mourning when it began.
        field.Mode.SetForceCombatMode(true, "Test");
        enemy.Mourn();
        Assert.True(enemy.IsGesturing);
        field.Wait(6f);
        Assert.InRange(Vector3.Distance(enemy.Transform.Position, field.Player.Position), 0f, 8f);

        enemy.LoseTrack();
        // Asked without a frame in between, so he may not drop out even for a moment.
        Assert.True(enemy.IsInCombat);
    }
}
