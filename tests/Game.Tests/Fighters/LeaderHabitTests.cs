/*
 * Plays out fights against single leaders and waits for the attack, clip, combo or effect by which
 * a habit shows. Most tests follow one path: Meet brings the leader, a blow or a key sets the
 * scene, and WaitFor advances the field frame by frame until a condition holds or its time is up.
 * The conditions run once per frame and some do more than look, moving the player or noting what
 * they saw. The limits are generous because the leader himself chooses when to act, while the
 * player is healed throughout so that he lives to see it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Bosses;

namespace Corvane.Game.Tests.Fighters;

/// <summary>Each leader has one habit that can be read.</summary>
public sealed class LeaderHabitTests
{
    [Fact]
    public void Bondans_ticket_stays_on_the_forehead_until_the_fight_is_over()
    {
        using var field = new EnemyCourse();
        BossAI bondan = Meet(field, "bondan");
        // He puts the ticket on in the course of the fight, hence the long limit.
        Assert.True(WaitFor(field, () => field.Host.World.FindByName("ticket") != null, 300f));
        bondan.TakeDamage(field.Blow(99999f));
        Assert.True(WaitFor(field, () => field.Host.World.FindByName("ticket") == null, 10f));
    }

    [Fact]
    public void Dimas_builds_a_wall_when_he_is_left_alone_and_only_a_strong_blow_opens_it()
    {
        using var field = new EnemyCourse();
        BossAI dimas = Meet(field, "dimas");
        Assert.True(WaitFor(field, () => dimas.AnimationPlayer!.Current?.Clip?.Name == "dimas_wall", 20f));
        // The guard is set by hand before each blow, so that the second one meets it too, whatever
        // the first has done to his state. Only the result of TakeDamage tells whether a blow got
        // through.
        dimas.Body.Begin(FighterState.Guarding);
        Assert.False(dimas.TakeDamage(field.Blow(10f)));
        dimas.Body.Begin(FighterState.Guarding);
        Assert.True(dimas.TakeDamage(field.Blow(10f, HitPower.Strong)));
    }

    /// <summary>Whoever only hides behind his arms is taken by them and thrown; then both are free, and he goes on.</summary>
    [Fact]
    public void Dimas_takes_hold_of_whoever_only_guards()
    {
        using var field = new EnemyCourse();
        BossAI dimas = Meet(field, "dimas");
        field.Host.Devices.Set(Key.Q, true);
        // The pair must be led by him; one in which he is the one being led would not do. The key
        // stays down to the end, so the player does nothing but guard.
        Assert.True(WaitFor(field, () => dimas.Body.Pair is { } pair && pair.Leader == dimas.Body, 90f));
        // Both have to hold in the same frame: the hold has been let go and the player lies on the
        // ground.
        Assert.True(WaitFor(field, () => dimas.Body.Pair == null && field.Player.Object.Get<FighterBody>()!.IsDown, 5f));
        Assert.True(WaitFor(field, () => dimas.CurrentAttackId.Length > 0, 20f));
    }

    [Fact]
    public void Fajar_nods_and_a_friend_kicks()
    {
        using var field = new EnemyCourse();
        BossAI fajar = Meet(field, "fajar");
        Assert.True(WaitFor(field, () => fajar.Minions.Any(friend => friend.CurrentAttackId == "fajar/friend"), 60f));
    }

    [Fact]
    public void Rafael_answers_whoever_hits_him_in_the_bow()
    {
        using var field = new EnemyCourse();
        BossAI rafael = Meet(field, "rafael");
        // The attack and the clip are both asked for, since a time between 0.35 and 0.6 says
        // nothing unless it is the bow that is playing. A missing player or clip simply fails the
        // pattern, and the wait goes on.
        Assert.True(WaitFor(field, () => rafael is { CurrentAttackId: "rafael/bow", AnimationPlayer.Current: { Clip.Name: "rafael_bow", Time: > 0.35f and < 0.6f } }, 60f));
        rafael.TakeDamage(field.Blow(5f));
        // The answer has to come in the very next frame.
        field.Frame();
        Assert.Equal("rafael/counter", rafael.CurrentAttackId);
    }

    /// <summary>His longest string is for somebody who stands before him: whoever lies is left alone with it.</summary>
    [Fact]
    public void Rafael_bows_only_to_whoever_stands()
    {
        using var field = new EnemyCourse();
        BossPatternController strings = Meet(field, "rafael").Get<BossPatternController>()!;
        FighterBody player = field.Player.Object.Get<FighterBody>()!;
        strings.RequestPhaseTransition(2);
        bool hasLain = false;
        Assert.True(WaitFor(field, () =>
        {
            // The first frame with this combo ends the wait, so hasLain tells whether the player
            // was down just as it began. If it never begins, the wait itself fails.
            bool isNew = strings.ActiveCombo?.comboId == "rafael_manners";
            hasLain |= isNew && player.IsDown;
            return isNew;
        }, 120f));
        Assert.False(hasLain);
    }

    [Theory]
    [InlineData(-1f, false), InlineData(1f, true)]
    public void Haryo_sees_only_hair_on_his_left(float side, bool turns)
    {
        using var field = new EnemyCourse();
        BossAI haryo = Meet(field, "haryo");
        // Caught well before contact, so that the blow is still to come after the 0.15 s in which
        // he may turn.
        Assert.True(WaitFor(field, () => haryo.CurrentAttackId == "haryo/right" && haryo.SecondsToContact is > 0.4f and < 0.7f, 60f));
        float yaw = haryo.Transform.Yaw;
        // The player is put 1.3 m away, 40 degrees to one side of where he was facing.
        Vector3 place = haryo.Transform.Position + Vector3.Transform(Vector3.UnitZ * 1.3f, Maths.Turn(yaw + side * 40f));
        field.Player.Object.Get<Corvane.Game.Player.PlayerManager>()!.Teleport(place, field.Player.Rotation);
        field.Wait(0.15f);
        // More than half of the 40 degrees counts as turning. DeltaAngle takes care of the full
        // circle: from 350 to 10 is 20 degrees, not 340.
        Assert.Equal(turns, MathF.Abs(Maths.DeltaAngle(yaw, haryo.Transform.Yaw)) > 20f);
    }

    [Theory]
    [InlineData("fajar", "fajar_offside"), InlineData("galih", "galih_behind")]
    public void Whoever_gets_behind_him_while_he_is_open_is_answered_there(string name, string answer)
    {
        using var field = new EnemyCourse();
        BossAI boss = Meet(field, name);
        BossPatternController strings = boss.Get<BossPatternController>()!;
        Assert.True(WaitFor(field, () =>
        {
            // Repeated in every frame of his recovery, so the player stays behind him even if he
            // turns. It stops once the answer has begun, which is then left to run as it will.
            if (boss.IsInAttackRecovery && strings.ActiveCombo?.comboId != answer)
            {
                field.Player.Object.Get<Corvane.Game.Player.PlayerManager>()!.Teleport(boss.Transform.Position - boss.Transform.Forward * 1.4f, field.Player.Rotation);
            }

            return strings.ActiveCombo?.comboId == answer;
        }, 30f));
    }

    [Fact]
    public void Galih_leaves_whoever_stands_under_the_last_bulb_in_peace()
    {
        using var field = new EnemyCourse();
        BossAI galih = Meet(field, "galih");
        // Seven tenths of his health in one light blow bring him to the stage in which the spare
        // bulb appears.
        galih.TakeDamage(field.Blow(galih.MaxEffectiveHealth * 0.7f, HitPower.Light));
        Assert.True(WaitFor(field, () => field.Host.World.FindByName("SpareBulb") != null, 20f));
        field.Player.Object.Get<Corvane.Game.Player.PlayerManager>()!.Teleport(galih.PatrolOrigin, field.Player.Rotation);
        // Time for an attack already under way to run out, as it would count against him below.
        field.Wait(4f);
        // Here the wait is meant to fail: eight seconds without a single attack.
        Assert.False(WaitFor(field, () => galih.IsBusyAttacking, 8f));
        field.Player.Object.Get<Corvane.Game.Player.PlayerManager>()!.Teleport(galih.PatrolOrigin + new Vector3(6f, 0f, 0f), field.Player.Rotation);
        // The counterpart: 6 m off the spot he attacks again, so the quiet came from the place and
        // not from a leader who has stopped fighting.
        Assert.True(WaitFor(field, () => galih.IsBusyAttacking, 8f));
    }

    [Fact]
    public void Rafael_forgets_to_bow_in_the_end_and_is_out_of_breath_afterwards()
    {
        using var field = new EnemyCourse();
        BossAI rafael = Meet(field, "rafael");
        BossPatternController strings = rafael.Get<BossPatternController>()!;
        rafael.TakeDamage(field.Blow(rafael.MaxEffectiveHealth * 0.7f, HitPower.Light));
        Assert.True(WaitFor(field, () => strings.IsInFrenzy, 20f));
        // The order matters: first the frenzy, then the attack that belongs to it, then the
        // exhaustion, during which he is open. Three seconds later the frenzy has to be over.
        Assert.True(WaitFor(field, () => rafael.CurrentAttackId == "rafael/free", 10f));
        Assert.True(WaitFor(field, () => strings.OverlayState == BossOverlayState.Exhaustion, 15f));
        Assert.True(rafael.IsInAttackRecovery);
        field.Wait(3f);
        Assert.False(strings.IsInFrenzy);
    }

    [Theory]
    [InlineData("dimas", "dimas_ram"), InlineData("rizky", "rizky_rush")]
    public void Whoever_always_keeps_away_is_run_after(string name, string run)
    {
        using var field = new EnemyCourse();
        BossAI boss = Meet(field, name);
        boss.TakeDamage(field.Blow(boss.MaxEffectiveHealth * 0.4f, HitPower.Light));
        field.Wait(4f);
        bool hasRun = false;
        for (int i = 0; i < 25 * 60 && !hasRun; i++)
        {
            // Always back, away from him, round the field.
            field.Stats.Heal(9999f, false);
            Vector3 away = Maths.Normalize(Maths.Level(field.Player.Position - boss.Transform.Position)), place = boss.Transform.Position + away * 4.1f;
            // The clamp keeps the player within 17 m of the middle on both axes. With the boss at
            // x 15 and the player fleeing along x, 19.1 becomes 17, so he is caught up with at the
            // edge until the direction changes.
            field.Player.Object.Get<Corvane.Game.Player.PlayerManager>()!.Teleport(Vector3.Clamp(place, new Vector3(-17f, 0f, -17f), new Vector3(17f, 1f, 17f)), field.Player.Rotation);
            field.Frame();
            hasRun = boss.Get<BossPatternController>()!.ActiveCombo?.comboId == run;
        }

        Assert.True(hasRun);
    }

    /// <summary>
    /// The cast throws for anyone who is not a leader, so a wrong name fails at once.
    /// </summary>
    private static BossAI Meet(EnemyCourse field, string name) => (BossAI)field.Meet(name, 2f);

    /// <summary>
    /// Asks the condition before each frame, sixty times for every second, so one that already
    /// holds costs no time. It returns false when the time is up and leaves the judgement to the
    /// caller, as some want exactly that.
    /// </summary>
    private static bool WaitFor(EnemyCourse field, Func<bool> condition, float seconds)
    {
        for (int i = 0; i < seconds * 60f; i++)
        {
            if (condition())
            {
                return true;
            }

            field.Stats.Heal(9999f, false);
            field.Frame();
        }

        return false;
    }

    /// <summary>Whoever sees it vanish thinks that it is over.</summary>
    [Theory]
    [InlineData(0), InlineData(12)]
    public void The_ring_around_a_fallen_leader_is_there_until_it_strikes(int kicks)
    {
        using var field = new EnemyCourse();
        var rizky = (BossAI)field.Meet("rizky");
        double warned = 0.0, struck = 0.0;
        rizky.ApplyKnockdown(field.Blow(5f, HitPower.Strong), true, 0.5f);
        for (int i = 0; i < 8 * 60 && struck == 0.0; i++)
        {
            field.Stats.Heal(9999f, false);
            // The count goes down only while he is lying, as the state is asked first. Twelve
            // kicks thus fall in twelve frames on the ground, and none is lost while he is still
            // falling.
            if (rizky.Body.State == FighterState.Lying && kicks-- > 0)
            {
                rizky.TakeDamage(field.Blow(5f));
            }

            field.Frame();
            // Keeps the time since which the warning has been seen without a break; any gap sets
            // it back to zero. Seen from 3.0, gone at 3.5 and back at 3.6, with the strike at 4.0,
            // it leaves 0.4 s, which is too short.
            warned = !IsSeen(field, "ShockwaveWarn") ? 0.0 : warned == 0.0 ? field.Host.Time.Now : warned;
            struck = IsSeen(field, "ShockwaveRing") ? field.Host.Time.Now : 0.0;
        }

        // Without a strike, struck is still zero and the difference cannot reach 0.9.
        Assert.InRange(struck - warned, 0.9, 2.2);
    }

    /// <summary>Whoever turns and leaves once he has seen the ring gets away, also from right beside the one who lies there.</summary>
    [Theory]
    [InlineData("rafael", false), InlineData("galih", false), InlineData("galih", true)]
    public void Whoever_leaves_the_ring_at_once_is_out_of_it_in_time(string name, bool rolls)
    {
        // Seconds the player needs to notice the ring before he starts to move.
        const float Sees = 0.4f;
        using var field = new EnemyCourse();
        var leader = (BossAI)field.Meet(name, 1.2f);
        leader.ApplyKnockdown(field.Blow(5f, HitPower.Strong), true, 0.5f);
        Assert.True(WaitFor(field, () => IsSeen(field, "ShockwaveWarn"), 5f));
        Vector3 away = Maths.Normalize(Maths.Level(field.Player.Position - leader.Transform.Position));
        // Put at exactly 1 m from him, wherever the knockdown has left the two.
        field.Player.Position = leader.Transform.Position + away;
        field.Wait(Sees);
        field.Stats.Heal(9999f, false);
        field.Host.Devices.Set(Key.S, true);
        field.Host.Devices.Set(Key.LeftShift, rolls);
        Assert.True(WaitFor(field, () => IsSeen(field, "ShockwaveRing"), 3f));
        // Asked in the frame in which the ring first shows, with the distance in the message to
        // tell how far the player got.
        Assert.False(field.Stats.IsKnockedDown, $"{Vector3.Distance(field.Player.Position, leader.Transform.Position):0.0} m away");
    }

    [Fact]
    public void Kevin_keeps_his_clearance_for_customers_whom_it_can_reach()
    {
        using var field = new EnemyCourse();
        var kevin = (BossAI)field.Meet("kevin");
        kevin.TakeDamage(field.Blow(kevin.MaxEffectiveHealth * 0.7f, HitPower.Light));
        float distance = 0f;
        // A distance of zero means that the clearance has not been seen yet. If it never comes,
        // the zero stays and misses the lower bound.
        for (int i = 0; i < 60 * 60 && distance == 0f; i++)
        {
            field.Stats.Heal(9999f, false);
            // For the first ten seconds he is put back to 14 m whenever he comes within 12 and is
            // not attacking, so he has every chance to use it too far away. After that he may come
            // close.
            if (i < 10 * 60 && !kevin.IsBusyAttacking && Vector3.Distance(kevin.Transform.Position, field.Player.Position) < 12f)
            {
                // The customer runs away.
                kevin.PutAt(field.Player.Position + Vector3.UnitZ * 14f, 180f);
            }

            field.Frame();
            distance = kevin.CurrentAttackId == "kevin/clearance" ? Vector3.Distance(kevin.Transform.Position, field.Player.Position) : 0f;
        }

        Assert.InRange(distance, 0.1f, 5f);
    }

    /// <summary>
    /// Looks through the emitters in the world afresh on each call, so the answer holds for the
    /// current frame only.
    /// </summary>
    private static bool IsSeen(EnemyCourse field, string effect)
    {
        var emitters = new List<EffectEmitter>();
        field.Host.World.FindAll(emitters);
        return emitters.Exists(emitter => emitter.Effect == effect);
    }
}
