/*
 * Checks how combat mode is entered, held and left, and what the fighter's body shows meanwhile.
 * Most tests build a FightCourse, whose constructor already puts the player in combat, so a test
 * that needs peace calls ExitCombat first. The last one uses an EnemyCourse, where an opponent is
 * there only if the test brings one. Time passes only through the waits and frames that a test
 * asks for.
 */
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Tests.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class CombatModeTests
{
    [Fact]
    public void Whoever_holds_the_fight_keeps_it_until_all_have_let_go()
    {
        using var fight = new FightCourse();
        // The nameless holder and "escort" count separately, so letting go of one leaves the other
        // in force and ExitCombat has no effect yet.
        fight.Mode.SetForceCombatMode(true);
        fight.Mode.SetForceCombatMode(true, "escort");
        fight.Mode.SetForceCombatMode(false);
        fight.Mode.ExitCombat();
        Assert.True(fight.Mode.IsCombatModeEnabled);
        fight.Mode.SetForceCombatMode(false, "escort");
        // Letting go of the last hold does not end the fight by itself; it takes the ExitCombat
        // that follows.
        Assert.Equal(CombatModeState.InCombat, fight.Mode.GetCurrentCombatState());
        fight.Mode.ExitCombat();
        Assert.Equal(CombatModeState.Normal, fight.Mode.GetCurrentCombatState());

        fight.Mode.SetForceCombatMode(true, "quest");
        // ResetCombat drops the "quest" hold too, where ExitCombat would have been refused.
        fight.Mode.ResetCombat();
        Assert.False(fight.Mode.IsCombatModeForced() || fight.Mode.IsCombatModeEnabled);
    }

    [Fact]
    public void Leaving_during_the_greeting_leaves_for_good_and_gives_the_body_back()
    {
        using var fight = new FightCourse(apart: 6f);
        fight.Mode.ExitCombat();
        fight.Tap(Key.Tab);
        Assert.Equal(CombatModeState.EnteringCombat, fight.Mode.GetCurrentCombatState());
        Assert.Equal("street_in", fight.Combat.AnimationPlayer!.Current!.Clip!.Name);
        fight.Wait(0.2f);
        // Only 0.2 seconds into the greeting, so the clip is cut short. The two seconds after it
        // would reveal an entry that goes on regardless.
        fight.Mode.ExitCombat();
        fight.Wait(2f);
        Assert.Equal(CombatModeState.Normal, fight.Mode.GetCurrentCombatState());
        Assert.False(fight.Course.Player.Animator!.IsExternalAnimationActive);
        // Walking has to bring back the movement Mixer; a body still held by the greeting would
        // keep a single clip.
        fight.Course.Hold(Key.S, 0.8f);
        Assert.IsType<Mixer>(fight.Combat.AnimationPlayer.Current!.Motion);
    }

    [Fact]
    public void His_guard_stays_up_when_he_runs_and_when_he_is_told_to_stand()
    {
        using var fight = new FightCourse(apart: 6f);
        ClipPlayer clips = fight.Combat.AnimationPlayer!;
        fight.Course.Hold(Key.S, 0.8f);
        Assert.Contains("sprint_fight", Assert.IsType<Mixer>(clips.Current!.Motion).Clips.Select(moving => moving.Clip!.Name));
        // Forced standing must pick the idle of the fighting style, not the peaceful one, as
        // combat mode is still on.
        fight.Course.Player.ForceIdleAnimation(0.2f);
        Assert.Equal("street_idle", clips.Current!.Clip!.Name);
        fight.Mode.ExitCombat();
        fight.Course.Hold(Key.S, 0.8f);
        Assert.Contains("arga_run", Assert.IsType<Mixer>(clips.Current!.Motion).Clips.Select(moving => moving.Clip!.Name));
    }

    [Fact]
    public void Outside_a_fight_nobody_strikes()
    {
        using var fight = new FightCourse();
        fight.Mode.ExitCombat();
        fight.Wait(0.3f);
        fight.Attack();
        fight.Wait(0.5f);
        // A sequence of 0 shows that no attack was even begun, not just that it was over by now.
        Assert.Equal((PlayerState.Idle, 0), (fight.Combat.CurrentState, fight.Combat.AttackSequence));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Raised_fists_are_a_fight_only_against_somebody(bool hasOpponent)
    {
        using var course = new EnemyCourse();
        course.Mode.fightImage = course.Host.World.Create("Banner").Add<Group>();
        course.Mode.fightImage.Object.SetActive(false);
        if (hasOpponent)
        {
            course.Meet("ipul", 9f);
            course.Mode.ExitCombat();
        }

        course.Mode.ToggleCombatMode();
        // The limit of 300 frames keeps an entry that never finishes from hanging the run; the
        // state compared below then fails instead.
        for (int frame = 0; course.Mode.GetCurrentCombatState() == CombatModeState.EnteringCombat && frame < 300; frame++)
        {
            course.Frame();
        }

        // Combat mode is reached in both cases, but the banner may appear only when there is an
        // opponent.
        Assert.Equal((CombatModeState.InCombat, hasOpponent), (course.Mode.GetCurrentCombatState(), course.Mode.fightImage.Object.IsActive));
    }
}
