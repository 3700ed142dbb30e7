/*
 * Covers what keeps blows off the player or makes them hurt: parry, held guard, dodge, hit stun,
 * mercy before death, and revival. Blows are not swung by the partner but handed straight to
 * Stats.TakeDamage, built by FightCourse.Blow, so the moment of impact is exact. TakeDamage
 * answers true when a blow counts as a hit, and false when it was parried, dodged, guarded or
 * refused. The waits between steps matter, since guard, stun and protection all run on game time.
 */
using System.Numerics;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core;
using Corvane.Game.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class DefenceTests
{
    [Theory]
    [InlineData(0f)]
    [InlineData(0.08f)]
    public void A_guard_raised_just_before_a_blow_turns_it_back_however_short_the_press(float held)
    {
        using var fight = new FightCourse();
        fight.Wait(0.4f);
        fight.Course.Hold(Key.Q, held);
        fight.Wait(0.1f);
        // A parry costs no health, stuns the attacker and starts a counter by itself, without an
        // attack button being pressed.
        Assert.False(fight.Stats.TakeDamage(fight.Blow(30f)));
        Assert.Equal(fight.Stats.MaxHealth, fight.Stats.CurrentHealth);
        Assert.True(fight.Partner.IsStunned);
        Assert.True(fight.Combat.IsParryCounterAttacking);
        fight.Course.Release(Key.Q);
        fight.Wait(0.8f);
        Assert.True(fight.Partner.CurrentHealth < fight.Partner.maxHealth, "the counter missed");
        Assert.Equal(PlayerState.Idle, fight.Combat.CurrentState);

        (fight.Partner.role, int blows) = (SparringRole.Beat, fight.Partner.AttackSequence);
        // The stun must wear off and the partner, now told to beat, must start a new attack within
        // four seconds; the count taken before shows that it is a new one.
        fight.Wait(4f);
        Assert.True(fight.Partner.AttackSequence > blows, "he never came to himself again");
    }

    [Fact]
    public void A_held_guard_takes_two_blows_and_breaks_at_the_third()
    {
        using var fight = new FightCourse();
        // Takes the whole defence away for 60 seconds, longer than the test lasts, so that an
        // unguarded blow of 10 costs exactly 10.
        fight.Stats.ApplyBuff(ItemEffectType.DEFENSE_BUFF, -fight.Stats.Defense, 60f, null);
        fight.Course.Hold(Key.Q);
        fight.Wait(0.3f);
        float[] costs = new float[4];
        for (int i = 0; i < 4; i++)
        {
            float before = fight.Stats.CurrentHealth;
            // The third blow breaks the guard and costs its full 10, yet is still answered with
            // false because it met a guard. Only the fourth, at i = 3, counts as a plain hit.
            Assert.Equal(i == 3, fight.Stats.TakeDamage(fight.Blow(10f)));
            costs[i] = MathF.Round(before - fight.Stats.CurrentHealth, 2);
            fight.Wait(0.1f);
        }

        // What comes after the break meets no guard any more, though he still stands as if.
        Assert.Equal([1f, 1f, 10f, 10f], costs);
        // About 1.6 seconds after the break he is still without a guard; a second later it is up
        // again. The key stays down throughout, so no new press is needed.
        fight.Wait(1.4f);
        Assert.NotEqual(PlayerState.Guarding, fight.Combat.CurrentState);
        fight.Wait(1f);
        Assert.Equal(PlayerState.Guarding, fight.Combat.CurrentState);
    }

    [Fact]
    public void A_dodge_lets_blows_pass_and_ends_where_walls_are_not()
    {
        using var fight = new FightCourse();
        // The wall stands at z = -1.5, so the dodge has to go the other way and end between 2.3
        // and 2.8.
        fight.Course.Box(new Vector3(0f, 1f, -1.5f), new Vector3(4f, 2f, 0.2f));
        // The partner stood at z = 1.5, short of where the dodge ends, and would be in its way.
        fight.Partner.Transform.Position = new Vector3(5f, 0f, 5f);
        fight.Wait(0.1f);
        PersonFigure figure = fight.Course.Player.Object.GetBelow<PersonFigure>()!;
        // Reads five material values and the flash colour afresh at each call, so the look before
        // the dodge can be compared with the look after it. A glow that is not fully taken back
        // makes the arrays differ.
        Vector4[] LookOf() => [.. new[] { Material.BaseColor, Material.Tint, Material.RimColor, Material.RimPower, Material.Emission }.Select(name => figure.Value(name)), figure.Flash.Rgba];
        Vector4[] before = LookOf();
        fight.Tap(Key.LeftShift);
        fight.Wait(0.1f);
        Assert.True(figure.Flash.B > figure.Flash.R && figure.Flash.A > 0f, $"He glows {figure.Flash}.");
        Assert.False(fight.Stats.TakeDamage(fight.Blow(30f)));
        Assert.Equal(fight.Stats.MaxHealth, fight.Stats.CurrentHealth);
        fight.Wait(0.9f);
        Assert.InRange(fight.Course.Body.Position.Z, 2.3f, 2.8f);
        Assert.Equal(before, LookOf());
        Assert.True(fight.Course.Player.IsMovementEnabled);
        // The protection ends with the dodge: the same kind of call that was answered false during
        // it now hits.
        Assert.True(fight.Stats.TakeDamage(fight.Blow(5f)));
    }

    [Fact]
    public void Blows_hold_him_for_a_while_even_if_the_body_has_no_answer()
    {
        using var fight = new FightCourse();
        // Without reactions there is no clip whose end could free him, so stun and the lock on
        // turning must run on their own time: still on after 0.2 seconds, over after 0.6.
        fight.Stats.Reactions = null;
        Assert.True(fight.Stats.TakeDamage(fight.Blow(5f)));
        fight.Wait(0.2f);
        Assert.Equal((true, false), (fight.Stats.IsInHitStun, fight.Course.Player.IsRotationEnabled));
        fight.Wait(0.4f);
        Assert.Equal((false, true), (fight.Stats.IsInHitStun, fight.Course.Player.IsRotationEnabled));
    }

    [Fact]
    public void Who_dies_with_a_broken_guard_can_raise_it_in_the_next_fight()
    {
        using var fight = new FightCourse();
        fight.Course.Hold(Key.Q);
        fight.Wait(0.3f);
        // Three blows on a held guard break it, as in the test of the held guard; their damage of
        // 1 keeps him alive.
        for (int i = 0; i < 3; i++)
        {
            fight.Stats.TakeDamage(fight.Blow(1f));
        }

        fight.Course.Release(Key.Q);
        // Both ways of surviving a deadly blow are switched off, the mercy here and the spared
        // health in EndFriendship, so that the next blow kills at once.
        fight.Stats.MercyHealthRatio = 0f;
        fight.EndFriendship();
        fight.Stats.TakeDamage(fight.Blow(9999f));
        Assert.True(fight.Stats.IsDead);
        fight.Wait(2.5f);
        fight.Stats.Revive();
        // Revival leaves him outside combat mode, and the guard is to be tried in a fight.
        fight.Mode.EnterCombatImmediate();
        fight.Wait(0.3f);
        fight.Course.Hold(Key.Q);
        fight.Wait(0.2f);
        Assert.True(fight.Guard.IsGuarding);
    }

    [Fact]
    public void He_survives_one_deadly_blow_and_can_do_everything_after_he_was_revived()
    {
        using var fight = new FightCourse();
        fight.EndFriendship();
        // Hurts him first without killing. The mercy is left as it is here, so the deadly blow
        // that follows stops at 1 health, and the next one, 1.5 seconds later, kills.
        fight.Stats.TakeDamage((int)(fight.Stats.MaxHealth * 0.6f), true);
        Assert.True(fight.Stats.TakeDamage(fight.Blow(9999f)));
        Assert.Equal(1f, fight.Stats.CurrentHealth);
        fight.Wait(1.5f);
        Assert.True(fight.Stats.TakeDamage(fight.Blow(9999f)));
        Assert.True(fight.Stats.IsDead);
        fight.Wait(2f);

        fight.Stats.Revive();
        fight.Wait(0.2f);
        Assert.Equal(fight.Stats.MaxHealth, fight.Stats.CurrentHealth);
        Assert.False(fight.Mode.IsCombatModeEnabled);
        fight.Mode.EnterCombatImmediate();
        // Attack and guard are both tried after the revival, since a state left over from death
        // could block either.
        fight.Attack();
        fight.Wait(0.1f);
        Assert.Equal(PlayerState.Attacking, fight.Combat.CurrentState);
        fight.Wait(1f);
        fight.Course.Hold(Key.Q);
        fight.Wait(0.1f);
        Assert.Equal(PlayerState.Guarding, fight.Combat.CurrentState);
    }

    /// <summary>Two blows in a row give him a moment, but not for ever: later, dazed by something else, he can be struck.</summary>
    [Fact]
    public void Two_blows_in_a_row_are_forgotten_once_he_was_free()
    {
        using var fight = new FightCourse();
        fight.EndFriendship();
        Assert.True(Strikes());
        Assert.True(Strikes());
        Assert.False(Strikes());
        fight.Wait(3f);
        // A stun that does not come from blows must not bring the old protection back, so the
        // strike lands while he is dazed.
        fight.Stats.ApplyStun(1f);
        fight.Wait(0.1f);
        Assert.True(Strikes());

        // Blow does not set IsFair; it is switched on here because the protection after two blows
        // is what this test is about.
        bool Strikes() => fight.Stats.TakeDamage(fight.Blow(1f) with { IsFair = true });
    }
}
