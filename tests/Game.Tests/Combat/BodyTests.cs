/*
 * Checks how the bodies of two or more fighters meet: where a blow touches, whom it hits, how they
 * are shown, and what a shared move allows. Each test builds a FightCourse, adds further partners
 * through Join where it needs them, and moves time on by Wait or by single frames. Stepping by
 * frames matters where a pose, the time scale or a health change has to be read at the moment it
 * occurs. Hit handlers pass their findings on through captured locals and have to be attached
 * before the attack starts.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Fighters;

namespace Corvane.Game.Tests.Combat;

/// <summary>What everybody who gives and takes blows has in common.</summary>
public sealed class BodyTests
{
    [Theory]
    [InlineData(1.6f)]
    [InlineData(1.75f)]
    [InlineData(2.1f)]
    public void Every_blow_touches_face_body_or_leg_of_small_and_tall_people(float height)
    {
        using var fight = new FightCourse();
        fight.Partner.maxHealth = 1e6f;
        // Only the partner's height changes, so the player's blows have to adapt to him.
        fight.Partner.AnimationPlayer!.Height = height;
        FighterBody his = fight.Partner.Body;
        ClipPlayer own = fight.Combat.AnimationPlayer!;
        List<string> faults = [];
        foreach (Attack attack in fight.Host.Assets.KeysOf<Attack>().Select(key => fight.Host.Assets.Get<Attack>(key)!).Where(attack => attack.ContactDistance > 0.5f && attack.NodeId.Length > 0))
        {
            // The partner must be free again after the last blow, or the next would meet a body
            // that lies or reels.
            while (!his.IsFree)
            {
                fight.Wait(0.2f);
            }

            // Lunges start from 3 m and other blows from 1.5 m, so each has room for its own
            // approach.
            fight.Partner.Transform.Place(fight.Course.Body.Position + Vector3.UnitZ * (attack.IsLungeAttack ? 3f : 1.5f), Maths.Turn(180f));
            fight.Wait(0.1f);
            bool landed = false;
            void Note() => landed = true;
            fight.Combat.OnHitConfirmed += Note;
            fight.Combat.StartSpecificAttack(attack, fight.Partner.Transform, null);
            // The loop stops in the frame of contact, so that the gap below is measured in that
            // pose. After 100 frames without a hit the blow counts as missed.
            for (int i = 0; i < 100 && !landed; i++)
            {
                fight.Course.Frame();
            }

            fight.Combat.OnHitConfirmed -= Note;
            var part = new BlowTouch(attack, attack.ActiveHitboxes[0]);
            float gap = his.GapTo(part.PlaceOn(own, his), part.Radius, out HitPosition where, out _);
            // Up to 6.5 cm of gap or overlap is accepted. Below a height of 2 m, a touch on
            // another part than the attack aims at must be within 4 cm: a gap of 5 cm there is a
            // fault at 1.75 m, but not at 2.1 m.
            if (!landed || MathF.Abs(gap) > 0.065f || (height < 2f && where != attack.Position && MathF.Abs(gap) > 0.04f))
            {
                faults.Add($"{attack.Key}: {(landed ? $"{gap * 100f:F0} cm from his {where}" : "missed")}");
            }

            fight.Wait(1.2f);
        }

        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    [Theory]
    [InlineData("street/jab", 1)]
    [InlineData("street/round", 1)]
    [InlineData("silat/sweep", 3)]
    public void One_punch_hits_one_man_and_a_sweep_all(string key, int wanted)
    {
        using var fight = new FightCourse(1.2f);
        // The two others stand 0.5 m to either side and slightly nearer than the partner aimed at,
        // so a blow that reaches too wide is noticed.
        SparringPartner[] all = [fight.Partner, Join(fight, new Vector3(0.5f, 0f, 1.1f)), Join(fight, new Vector3(-0.5f, 0f, 1.1f))];
        fight.Wait(0.2f);
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>(key), fight.Partner.Transform, null);
        fight.Wait(0.8f);
        Assert.Equal(wanted, all.Count(partner => partner.CurrentHealth < partner.maxHealth));
        // A count of one could also come from a neighbour, so the one aimed at is checked
        // separately.
        Assert.True(fight.Partner.CurrentHealth < fight.Partner.maxHealth, "it met somebody else");
    }

    [Fact]
    public void Who_stands_chest_to_chest_is_shown_apart_but_not_from_a_fist_that_touches()
    {
        using var fight = new FightCourse(0.6f);
        FighterBody own = fight.Combat.Body, his = fight.Partner.Body;
        var apart = new ShownApart();
        float real = fight.Distance;
        Show();
        // The shown distance is the real 0.6 m plus what the two offsets put between them. At
        // least ShownApart.Least must result, less 1 cm of tolerance.
        Assert.InRange(real + Vector3.Distance(own.ShownAside, his.ShownAside), ShownApart.Least - 0.01f, 1.3f);
        // Only the picture is spread. The real distance, which decides about blows, must not
        // change.
        Assert.Equal(real, fight.Distance);

        float whenTouching = float.NaN;
        fight.Combat.OnHitConfirmed += () =>
        {
            // The offsets are worked out within the hit handler, because they have to be small at
            // the moment of touch and not after it.
            Show();
            whenTouching = own.ShownAside.Length() + his.ShownAside.Length();
        };
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>("street/hook"), fight.Partner.Transform, null);
        fight.Wait(1f);
        // Without a hit the value would still be NaN, which lies in no range, so a miss fails here
        // too.
        Assert.InRange(whenTouching, 0f, 0.1f);

        void Show()
        {
            // Begin has to come before the bodies are added and Move after both are in.
            apart.Begin();
            apart.Add(own);
            apart.Add(his);
            apart.Move(1f);
        }
    }

    [Fact]
    public void The_star_of_a_blow_stands_behind_the_head_that_it_met_and_goes_along()
    {
        using var fight = new FightCourse(1.2f);
        Transform? star = null;
        List<PooledHitEffect> shown = [];
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>("street/jab"), fight.Partner.Transform, null);
        for (int i = 0; i < 60 && star == null; i++)
        {
            fight.Course.Frame();
            fight.Host.World.FindAll(shown);
            // Other pooled effects can be in the list, so the star is picked by its name. It stays
            // null until one appears, which keeps the loop running.
            star = shown.Find(effect => effect.Name.StartsWith("HitEffect"))?.Transform;
        }

        fight.Course.Frame();
        Vector3 eye = fight.Host.Cameras.Main!.Transform.Position, head = fight.Partner.AnimationPlayer!.SocketOf(Bone.Head).Transform.Position;
        // Both distances are measured from the camera, so a positive difference means that the
        // star is farther off than the head. With the head at 4 m it would have to be between 4.5
        // m and 4.75 m away.
        Assert.InRange(Vector3.Distance(star!.Position, eye) - Vector3.Distance(head, eye), 0.5f, 0.75f);
        float before = star.Position.X;
        // The partner is moved by 1 m at once, and the star must have made about the same way
        // within 0.05 s.
        fight.Partner.Transform.Position += Vector3.UnitX;
        fight.Wait(0.05f);
        Assert.InRange(star.Position.X - before, 0.8f, 1.2f);
    }

    [Fact]
    public void Only_the_players_own_fight_stops_the_world()
    {
        using var fight = new FightCourse(4f);
        SparringPartner other = Join(fight, new Vector3(0f, 0f, 5.2f));
        fight.Wait(0.2f);
        // The partner strikes somebody 1.2 m behind him while the player stands 4 m off and takes
        // no part, so no frame may be slowed.
        Assert.Equal(0, FrozenFrames(fight.Partner, other.Transform));
        // Zero frozen frames would mean nothing if the blow hadn't landed.
        Assert.True(other.CurrentHealth < other.maxHealth, "the blow missed");
        fight.Partner.Transform.Position = fight.Course.Body.Position + Vector3.UnitZ * 1.1f;
        fight.Wait(0.5f);
        Assert.InRange(FrozenFrames(fight.Partner, fight.Course.Body), 3, 12);

        int FrozenFrames(CharacterCombat attacker, Transform victim)
        {
            attacker.StartSpecificAttack(fight.Host.Assets.Get<Attack>("boxing/cross"), victim, null);
            int frozen = 0;
            for (int i = 0; i < 40; i++)
            {
                fight.Course.Frame();
                // Any time scale below 1 counts as frozen, so slowed frames are included along
                // with full stops.
                frozen += fight.Host.Time.Scale < 1f ? 1 : 0;
            }

            return frozen;
        }
    }

    [Fact]
    public void One_move_has_two_bodies_until_it_gives_back_both()
    {
        using var fight = new FightCourse(1f);
        SparringPartner third = Join(fight, new Vector3(0.9f, 0f, 0.5f));
        FighterBody own = fight.Combat.Body, his = fight.Partner.Body;
        FighterPair pair = FighterPair.Join(own, his)!;
        Assert.Equal((FighterState.Paired, FighterState.Paired, false), (own.State, his.State, fight.Course.Player.IsMovementEnabled));
        // A body already in a pair can't be joined to a third, which shows as null instead of an
        // exception.
        Assert.Null(FighterPair.Join(third.Body, his));
        // While paired, a blow from outside is refused, but one from the other half of the pair
        // does its 20 damage and leaves the pair intact.
        Assert.False(fight.Stats.TakeDamage(fight.Blow() with { Attacker = third.Transform }));
        Assert.True(fight.Partner.TakeDamage(fight.Blow(20f) with { Attacker = fight.Course.Body }));
        Assert.Equal((fight.Partner.maxHealth - 20f, FighterState.Paired), (fight.Partner.CurrentHealth, his.State));
        fight.Attack();
        fight.Wait(0.2f);
        // A press made during the shared move starts no attack.
        Assert.Equal(0, fight.Combat.AttackSequence);

        pair.LetGo();
        // LetGo frees only the second body. The first stays paired until End.
        Assert.Equal((FighterState.Paired, FighterState.Free), (own.State, his.State));
        pair.End();
        Assert.Equal(FighterState.Free, own.State);
        pair = FighterPair.Join(own, his)!;

        int ended = 0;
        pair.Ended += () => ended++;
        pair.HasFallen = true;
        fight.Partner.Object.SetActive(false);
        // The partner was switched off during the move, and End is called on top of that. Ended
        // must still be raised just once, and the player must be able to move again.
        pair.End();
        Assert.Equal((1, FighterState.Free, FighterState.Free, true), (ended, own.State, his.State, fight.Course.Player.IsMovementEnabled));
    }

    [Fact]
    public void Five_around_him_strike_only_after_a_sign_and_before_his_eyes()
    {
        using var fight = new FightCourse(1.5f, SparringRole.Beat);
        List<SparringPartner> all = [fight.Partner];
        for (int i = 1; i < 5; i++)
        {
            // The five stand 72 degrees apart on a circle of 1.5 m, each turned to its centre: the
            // one at 72 degrees gets a yaw of 252.
            Vector3 place = Vector3.Transform(Vector3.UnitZ * 1.5f, Maths.Turn(i * 72f));
            // Join leaves a partner only standing, so the role is set afterwards. The beats of
            // 5.7, 6.4, 7.1 and 7.8 keep the four added ones from striking in step.
            all.Add(Join(fight, place, i * 72f + 180f));
            (all[i].role, all[i].beat) = (SparringRole.Beat, 5f + i * 0.7f);
        }

        int[] shownFor = new int[5];
        float last = fight.Stats.CurrentHealth;
        int taken = 0;
        for (int frame = 0; frame < 1200; frame++)
        {
            fight.Course.Frame();
            if (fight.Stats.CurrentHealth < last)
            {
                taken++;
                // The blow is put down to whoever has been in his combo longest. The counters are
                // updated only further down, so they still hold the frames up to the one before
                // the blow.
                int by = Array.IndexOf(shownFor, shownFor.Max());
                Vector3 seen = fight.Host.Cameras.Main!.WorldToShare(all[by].Transform.Position + Vector3.UnitY);
                Assert.True(shownFor[by] > 18, $"a blow comes after {shownFor[by]} frames");
                // Z above 0 means in front of the camera, and X between 0 and 1 within the width
                // of the picture. The height isn't checked.
                Assert.True(seen is { Z: > 0f, X: > 0f and < 1f }, $"a blow comes from outside the picture: {seen}");
                // Healing after each blow keeps the player alive for all 1200 frames. It comes
                // before last is read, so the gain doesn't hide the next loss.
                fight.Stats.Heal(1000f, false);
            }

            last = fight.Stats.CurrentHealth;
            for (int i = 0; i < 5; i++)
            {
                // One frame outside a combo sets the count back to 0, so only an unbroken sign
                // counts.
                shownFor[i] = all[i].IsInCombo ? shownFor[i] + 1 : 0;
            }
        }

        // The checks above run only when a blow lands, so at least six are needed for the test to
        // mean anything.
        Assert.True(taken > 5, $"only {taken} blows came");
    }

    [Fact]
    public void A_bar_that_heals_turns_green_and_has_its_own_colour_again()
    {
        using var fight = new FightCourse();
        EnemyHealthBar bar = fight.Partner.healthBar!;
        // Null stands for a bar without a colour of its own, and it must come back as null after
        // the flash just as white comes back as white.
        foreach (Color? own in new Color?[] { null, Color.White })
        {
            bar.SetBarColor(own);
            bar.FlashHeal();
            Assert.Equal(bar.healFlashColor, bar.immediateHealthBar!.Paint);
            fight.Wait(bar.healFlashDuration + 0.1f);
            Assert.Equal(own, bar.immediateHealthBar.Paint);
        }
    }

    /// <summary>
    /// Puts a further copy of the sparring partner into the fight. The default yaw of 180 degrees
    /// turns him towards a player who stands on the side of smaller z, and the Stand role holds
    /// unless the caller sets another.
    /// </summary>
    private static SparringPartner Join(FightCourse fight, Vector3 place, float yaw = 180f)
    {
        SparringPartner partner = fight.Host.World.Copy(fight.Host.Assets.Get<Template>("people/sparring")!, null, place, Maths.Turn(yaw)).Get<SparringPartner>()!;
        partner.role = SparringRole.Stand;
        return partner;
    }
}
