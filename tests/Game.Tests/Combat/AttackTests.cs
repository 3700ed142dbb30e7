/*
 * Checks the player's attacks by playing them out in a simulated fight and reading back events,
 * distances, poses and health. Each test builds its own FightCourse with a partner in front of the
 * player, then starts a move by a press or directly through StartSpecificAttack. Time is moved on
 * by Wait or frame by frame, so an outcome has to be waited for before it is asserted. Handlers on
 * the combat events write into captured locals and must be attached before the blow they watch.
 * Where a distance starts as NaN, a blow that never lands fails the comparison by itself.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;

namespace Corvane.Game.Tests.Combat;

public sealed class AttackTests
{
    [Theory]
    [InlineData("street", 20)]
    [InlineData("street", 30)]
    [InlineData("street", 60)]
    [InlineData("street", 144)]
    [InlineData("silat", 60)]
    [InlineData("boxing", 30)]
    [InlineData("boxing", 144)]
    public void Four_presses_are_four_moves_that_all_land(string style, int framesPerSecond)
    {
        using var fight = new FightCourse(framesPerSecond: framesPerSecond);
        fight.TakeUp(style);
        var wantedMoves = new List<Attack> { fight.Combat.CurrentStance!.NormalStartingAttack! };
        // The expected chain is read from the style's own data: the starting attack, then three
        // Quick follow-ups. A style taken up here therefore needs a Quick chain of at least four
        // moves.
        while (wantedMoves.Count < 4)
        {
            wantedMoves.Add(wantedMoves[^1].GetFollowUpByTiming(ComboTiming.Quick)!);
        }

        var moves = new List<string>();
        var landed = new List<bool>();
        // This event reports misses as well as hits, so the two lists stay in step and a move
        // without contact appears as false.
        fight.Combat.OnAttackResolved += (_, attack, contact) =>
        {
            moves.Add(attack.Key);
            landed.Add(contact);
        };
        var misses = new List<string>();
        fight.Combat.OnHitConfirmed += () =>
        {
            Attack attack = fight.Host.Assets.Get<Attack>(fight.Combat.CurrentAttackId)!;
            // Knockback may already have moved the partner for one frame when the distance is
            // read, and that frame is longer at a low rate. A strength of 2 would allow 0.1 m more
            // at 20 frames per second, but only about 0.014 m at 144.
            float wanted = attack.ContactDistance, pushed = attack.KnockbackStrength / framesPerSecond;
            if (fight.Distance - wanted < -0.12f || fight.Distance - wanted > 0.12f + pushed)
            {
                misses.Add($"{fight.Combat.CurrentAttackId} at {fight.Distance:F2} m instead of {wanted:F2} m");
            }
        };
        for (int i = 0; i < 4; i++)
        {
            fight.Attack();
            fight.Wait(0.35f);
        }

        // The last move needs time to finish, or the state below would not be Idle yet.
        fight.Wait(1.5f);
        Assert.Equal(wantedMoves.Select(move => move.Key), moves);
        Assert.Equal(4, moves.Distinct().Count());
        Assert.DoesNotContain(false, landed);
        Assert.Empty(misses);
        Assert.Equal(PlayerState.Idle, fight.Combat.CurrentState);
    }

    [Fact]
    public void Every_blow_of_every_style_touches_where_it_wants_to()
    {
        using var fight = new FightCourse();
        // The filter keeps attacks that make contact beyond 0.5 m and have a NodeId, and leaves
        // out lunges, because the partner is placed only 1.5 m away.
        foreach (Attack attack in fight.Host.Assets.KeysOf<Attack>().Select(key => fight.Host.Assets.Get<Attack>(key)!).Where(attack => attack.ContactDistance > 0.5f && attack.NodeId.Length > 0 && !attack.IsLungeAttack))
        {
            // An earlier blow may have floored the partner, and the next measurement needs him on
            // his feet.
            while (fight.Partner.IsKnockedDown || fight.Partner.IsDead)
            {
                fight.Wait(0.2f);
            }

            // The place is taken from where the player stands now, since the blow before may have
            // carried him forward. The half turn makes the partner face him.
            fight.Partner.Transform.Place(fight.Course.Body.Position + Vector3.UnitZ * 1.5f, Maths.Turn(180f));
            fight.Wait(0.1f);
            // NaN stays if no hit comes, and as every comparison with NaN is false, the assertion
            // then fails.
            float distance = float.NaN;
            void Note() => distance = fight.Distance;
            fight.Combat.OnHitConfirmed += Note;
            fight.Combat.StartSpecificAttack(attack, fight.Partner.Transform, null);
            fight.Wait(1.5f);
            // The handler belongs to this round's distance, so it is taken off before the next
            // attack adds its own.
            fight.Combat.OnHitConfirmed -= Note;
            Assert.True(MathF.Abs(distance - attack.ContactDistance) < 0.08f, $"{attack.Key} met at {distance:F2} m instead of {attack.ContactDistance:F2} m");
        }
    }

    [Theory]
    [InlineData("street/jab")]
    [InlineData("street/round")]
    [InlineData("street/elbow")]
    [InlineData("silat/palm")]
    [InlineData("silat/side")]
    [InlineData("silat/chop")]
    [InlineData("silat/sweep")]
    [InlineData("street/low")]
    [InlineData("boxing/jab")]
    [InlineData("boxing/over")]
    [InlineData("boxing/right")]
    public void Whoever_steps_into_a_blow_lifts_his_feet(string key)
    {
        // The same blow is started from near, middle and far, so the step that closes the gap
        // differs while the contact distance must stay the same.
        foreach (float apart in new[] { 1.3f, 1.6f, 1.95f })
        {
            using var fight = new FightCourse(apart);
            ClipPlayer clips = fight.Combat.AnimationPlayer!;
            Attack attack = fight.Host.Assets.Get<Attack>(key)!;
            float distance = float.NaN;
            fight.Combat.OnHitConfirmed += () => distance = fight.Distance;
            Bone[] toes = [Bone.RightToes, Bone.LeftToes];
            Vector3[] before = [.. toes.Select(foot => clips.SocketOf(foot).Transform.Position)];
            float[] slides = [0f, 0f];
            // A toe counts as on the ground up to 1.5 cm above the lower of the two starting
            // heights. With toes at 0.02 m and 0.03 m the limit is 0.035 m.
            float ground = before.Min(foot => foot.Y) + 0.015f;
            fight.Combat.StartSpecificAttack(attack, fight.Partner.Transform, null);
            for (int frame = 0; frame < 60; frame++)
            {
                fight.Course.Frame();
                for (int i = 0; i < 2; i++)
                {
                    Vector3 now = clips.SocketOf(toes[i]).Transform.Position;
                    // Only level movement between two frames that both have the toe on the ground
                    // is added, so a lifted foot may travel freely. The sum for each foot over 60
                    // frames must stay under 0.12 m.
                    slides[i] += now.Y < ground && before[i].Y < ground ? Maths.Level(now - before[i]).Length() : 0f;
                    before[i] = now;
                }
            }

            Assert.True(slides.Max() < 0.12f, $"from {apart} m his feet slide {slides[0]:F2} and {slides[1]:F2} m");
            Assert.Equal(attack.ContactDistance, distance, 0.08f);
        }
    }

    [Fact]
    public void A_press_that_comes_too_late_for_the_chain_opens_the_next()
    {
        using var fight = new FightCourse(1.2f);
        fight.Attack();
        fight.Wait(0.44f);
        Assert.Equal(1, fight.Combat.AttackSequence);
        fight.Attack();
        fight.Wait(0.3f);
        // The sequence goes on to 2 but the move is the jab again, so the late press opened a new
        // chain instead of getting the follow-up.
        Assert.Equal((2, "street/jab"), (fight.Combat.AttackSequence, fight.Combat.CurrentAttackId));
    }

    /// <summary>One press while he still reels is his answer to the blow; one made right after it came is forgotten.</summary>
    [Theory]
    [InlineData(0.6f, 1)]
    [InlineData(0.05f, 0)]
    public void A_press_from_the_last_moment_of_reeling_is_done(float after, int blows)
    {
        using var fight = new FightCourse();
        fight.Stats.TakeDamage(fight.Blow(10f, HitPower.Strong));
        fight.Wait(after);
        // Both presses must fall within the hit stun. Without this check the 0.6 s case could pass
        // simply because he was free again.
        Assert.True(fight.Stats.IsInHitStun);
        fight.Attack();
        fight.Wait(0.7f);
        Assert.Equal(blows, fight.Combat.AttackSequence);
    }

    [Fact]
    public void Who_lies_is_hit_by_the_move_for_that_until_he_gets_up()
    {
        using var fight = new FightCourse();
        Attack knockdown = fight.Host.Assets.Get<Attack>("street/round")!;
        fight.Combat.StartSpecificAttack(knockdown, fight.Partner.Transform, null);
        fight.Wait(1.3f);
        Assert.True(fight.Partner.IsKnockedDown);
        // Health is read after the knockdown, so the damage of street/round can't be taken for
        // that of the stomp.
        float before = fight.Partner.CurrentHealth;
        fight.Attack(MouseButton.Right);
        fight.Wait(0.1f);
        Assert.Equal("street/stomp", fight.Combat.CurrentAttackId);
        fight.Wait(0.8f);
        Assert.True(fight.Partner.CurrentHealth < before, "the stomp missed");
        fight.Wait(3f);
        Assert.False(fight.Partner.IsKnockedDown);
    }

    /// <summary>One kick reaches him before he gets up. A second press made meanwhile doesn't wait until he stands.</summary>
    [Theory]
    [InlineData(0.1f)]
    [InlineData(0.3f)]
    [InlineData(0.6f)]
    public void Two_presses_on_somebody_who_lies_are_one_kick(float between)
    {
        using var fight = new FightCourse();
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>("street/round"), fight.Partner.Transform, null);
        fight.Wait(1.3f);
        var blows = new List<(string, bool)>();
        // Listening starts only after the knockdown, so street/round itself isn't in the list. The
        // comparison then demands exactly one stomp, and that it made contact.
        fight.Combat.OnAttackResolved += (_, attack, contact) => blows.Add((attack.Key, contact));
        fight.Attack(MouseButton.Right);
        fight.Wait(between);
        fight.Attack(MouseButton.Right);
        fight.Wait(3f);
        Assert.Equal([("street/stomp", true)], blows);
    }

    /// <summary>The player has time to leave, and isn't led back to him when he stands.</summary>
    [Theory]
    [InlineData(0.4f)]
    [InlineData(0.8f)]
    [InlineData(1.3f)]
    public void A_press_on_somebody_who_lies_is_forgotten_before_he_stands(float after)
    {
        using var fight = new FightCourse();
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>("street/round"), fight.Partner.Transform, null);
        fight.Wait(after);
        Assert.True(fight.Partner.IsKnockedDown);
        // StartSpecificAttack may have counted too, so the number is taken just before the press
        // and compared with itself later.
        int before = fight.Combat.AttackSequence;
        fight.Attack();
        // Five seconds reach past his getting up, when a press that had been kept would show as a
        // higher sequence.
        fight.Wait(5f);
        Assert.Equal((false, before), (fight.Partner.IsKnockedDown, fight.Combat.AttackSequence));
    }

    [Fact]
    public void A_press_is_seen_within_two_frames()
    {
        using var fight = new FightCourse();
        ClipPlayer clips = fight.Combat.AnimationPlayer!;
        Vector3 before = clips.Pose.JointOf(Bone.LeftHand);
        fight.Attack();
        fight.Course.Frame();
        Assert.Equal("street_jab", clips.Current!.Clip!.Name);
        // The clip alone could be chosen without having moved anything yet, so the hand must have
        // left its earlier place too.
        Assert.NotEqual(before, clips.Pose.JointOf(Bone.LeftHand));
    }

    [Theory]
    [InlineData("street", 2.4f)]
    [InlineData("street", 4f)]
    [InlineData("silat", 4f)]
    [InlineData("boxing", 4f)]
    [InlineData("street", 6.5f)]
    public void From_afar_he_runs_and_leaps_in_no_faster_than_anybody_can(string style, float apart)
    {
        using var fight = new FightCourse(apart);
        fight.TakeUp(style);
        float distance = float.NaN, fastest = 0f;
        fight.Combat.OnHitConfirmed += () => distance = fight.Distance;
        fight.Attack();
        Vector3 before = fight.Course.Body.Position;
        for (int i = 0; i < 100; i++)
        {
            fight.Course.Frame();
            Vector3 now = fight.Course.Body.Position;
            // Metres per frame times 60 gives metres per second, which holds for a course that
            // runs at 60 frames per second. The limit of 9 m/s thus allows 0.15 m in one frame.
            fastest = MathF.Max(fastest, Maths.Level(now - before).Length() * 60f);
            before = now;
            // The opening move is checked once, in the eleventh frame, as i starts at 0. In the
            // other rounds the first half of the condition is already true.
            Assert.True(i != 10 || fight.Combat.CurrentAttackId == style + "/run", $"he opens with {fight.Combat.CurrentAttackId}");
        }

        Assert.Equal(fight.Host.Assets.Get<Attack>(style + "/run")!.ContactDistance, distance, 0.15f);
        Assert.True(fastest < 9f, $"he flies at {fastest:F1} m/s");
    }

    [Fact]
    public void Fighters_hear_of_an_attack_also_amid_a_heap_of_things()
    {
        using var fight = new FightCourse();
        // The listener sits on a box of the Enemy layer, about 2.1 m from the origin on the level.
        Listener listener = fight.Course.Box(new Vector3(1.5f, 0.9f, 1.5f), new Vector3(0.5f, 1.8f, 0.5f), layer: Layers.Enemy).Add<Listener>();
        for (int i = 0; i < 40; i++)
        {
            // Forty boxes lie in five rows of eight, with x from -4 to 3 and z from -2 to -6, and
            // their layers alternate. Box 9 lies at x = -3, z = -3, because i / 8 is a
            // whole-number division.
            fight.Course.Box(new Vector3(i % 8 - 4f, 0.1f, -2f - i / 8), new Vector3(0.2f, 0.2f, 0.2f), layer: i % 2 == 0 ? Layers.Obstacle : Layers.Prop);
        }

        fight.Attack();
        fight.Wait(0.2f);
        // Single also fails if the listener is told twice of the same attack.
        Assert.Equal(CombatActionType.Attack, Assert.Single(listener.Heard).Type);
    }

    [Fact]
    public void Walls_and_heights_protect()
    {
        using var fight = new FightCourse(1.4f);
        // The wall is 0.1 m thick and stands at z = 0.7, halfway to the partner, so the gap closer
        // would have to pass through it to land.
        fight.Course.Box(new Vector3(0f, 1.5f, 0.7f), new Vector3(6f, 3f, 0.1f), layer: Layers.Obstacle);
        fight.Wait(0.1f);
        fight.Combat.StartSpecificAttack(fight.Combat.CurrentStance!.GapCloserAttack, fight.Partner.Transform, null);
        fight.Wait(1.2f);
        Assert.Equal(fight.Partner.maxHealth, fight.Partner.CurrentHealth);
        Assert.True(fight.Course.Body.Position.Z < 0.5f, "he went through the wall");

        using var below = new FightCourse(1f);
        // This block reaches from z = 0.6 to 2.6 and its top is at 3 m. The partner is put on that
        // top, close on the level but out of reach in height.
        below.Course.Box(new Vector3(0f, 1.5f, 1.6f), new Vector3(2f, 3f, 2f));
        below.Partner.Transform.Position = new Vector3(0f, 3f, 0.9f);
        below.Wait(0.3f);
        below.Attack();
        below.Wait(1f);
        Assert.Equal(below.Partner.maxHealth, below.Partner.CurrentHealth);
    }

    [Fact]
    public void Five_hundred_hits_leave_no_more_behind_than_fifty()
    {
        using var fight = new FightCourse(1f);
        Attack[] blows = [.. new[] { "street/cross", "street/upper", "boxing/jab" }.Select(key => fight.Host.Assets.Get<Attack>(key)!)];
        int landed = 0;
        fight.Combat.OnHitConfirmed += () => landed++;
        fight.Partner.maxHealth = 1e6f;
        int CountAfter(int hits)
        {
            for (int i = 0; i < hits; i++)
            {
                // Both go back to their places before each blow, or steps and knockback would add
                // up until nothing landed.
                fight.Course.Body.Position = Vector3.Zero;
                fight.Partner.Transform.Position = Vector3.UnitZ;
                fight.Combat.StartSpecificAttack(blows[i % blows.Length], fight.Partner.Transform, null);
                fight.Wait(0.7f);
            }

            return fight.Effects.ObjectCount + fight.Host.Services.Resolve<CameraShakeDriver>()!.TextCount;
        }

        int few = CountAfter(50);
        // The count after the first 50 hits is the measure, and 450 more in the same fight must
        // leave it unchanged. Anything left behind by each hit would raise it.
        Assert.Equal(few, CountAfter(450));
        // Equal counts would prove nothing if the blows had missed, so more than 450 of the 500
        // must have landed.
        Assert.True(landed > 450, $"only {landed} blows landed");
    }

    /// <summary>
    /// Keeps the actions it is told of in order of arrival, so a test can check both their number
    /// and their kind.
    /// </summary>
    private sealed class Listener : Component, ICombatEventListener
    {
        public List<CombatAction> Heard { get; } = [];

        public void OnCombatAction(CombatAction action) => Heard.Add(action);
    }
}
