/*
 * Checks the finisher, in which attacker and victim are bound together as a pair and the camera
 * moves in. The partner is first brought close to defeat with a blow of 95 percent of his health,
 * then an ordinary attack is pressed, which turns into the finisher. One test lets it play to the
 * end, the other breaks it off, and both check that the two bodies are released.
 */
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Tests.Combat;

public sealed class FinisherTests
{
    [Theory]
    [InlineData("street")]
    [InlineData("silat")]
    [InlineData("boxing")]
    public void Who_is_nearly_beaten_is_finished_off_and_the_camera_comes_back(string style)
    {
        using var fight = new FightCourse(1.3f);
        fight.TakeUp(style);
        SceneCamera eye = fight.Host.Cameras.Main!;
        // The camera must have come to rest before its view is taken as the measure for all three
        // rounds.
        fight.Wait(1f);
        float view = eye.FieldOfView;
        // Repeated because something left over from one finisher, in the pair or the camera, would
        // show only in the next.
        for (int round = 0; round < 3; round++)
        {
            fight.Partner.TakeDamage(fight.Blow(fight.Partner.maxHealth * 0.95f));
            fight.Wait(1.2f);
            // The blow may have moved him, so he is put back 1.3 in front of the player, within
            // reach of the finisher.
            fight.Partner.Transform.Position = fight.Course.Body.Position + (fight.Course.Body.Forward * 1.3f);
            fight.Wait(0.1f);
            fight.Attack();
            fight.Wait(0.3f);
            Assert.Equal((style + "/finish", FighterState.Paired, FighterState.Paired), (fight.Combat.CurrentAttackId, fight.Combat.Body.State, fight.Partner.Body.State));
            Assert.InRange(fight.Distance, 0.7f, 1.3f);
            // A field of view smaller by more than 2 means that the camera has closed in.
            Assert.True(eye.FieldOfView < view - 2f, "the camera stays away");
            fight.Wait(3f);
            Assert.Equal((true, FighterState.Free, true), (fight.Partner.IsDead, fight.Combat.Body.State, fight.Course.Player.IsMovementEnabled));
            Assert.True(fight.Partner.IsKnockedDown);
            fight.Wait(0.6f);
            // He still lies there while the player is free again, so the player has to have been
            // moved off him.
            Assert.True(fight.Partner.Body.WayOff(fight.Course.Body.Position).Length() > 0.4f, "he stands in the one who lies there");
            fight.Wait(4.4f);
            // The sparring partner recovers from his death with full health, which the next round
            // relies on.
            Assert.Equal(fight.Partner.maxHealth, fight.Partner.CurrentHealth);
            Assert.Equal(view, eye.FieldOfView, 0.1f);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_finisher_that_is_broken_off_frees_both(bool isVictimGone)
    {
        using var fight = new FightCourse(1.3f);
        fight.Partner.TakeDamage(fight.Blow(fight.Partner.maxHealth * 0.95f));
        fight.Wait(1.2f);
        fight.Attack();
        fight.Wait(0.25f);
        Assert.Equal(FighterState.Paired, fight.Partner.Body.State);
        if (isVictimGone)
        {
            // Marks the pair as fallen before the victim vanishes, so the attacker has to cope
            // with a partner who is gone in the middle of the move.
            fight.Partner.Body.Pair!.HasFallen = true;
            fight.Partner.Object.SetActive(false);
        }
        else
        {
            // Somebody begins to talk to the player.
            fight.Course.Player.DisableAllPlayerInput();
            // Input comes back at once, so what frees the two must be the interruption itself and
            // not a lasting lock.
            fight.Course.Player.EnableAllPlayerInput();
        }

        fight.Wait(0.1f);
        Assert.DoesNotContain(fight.Host.Log.Lines, line => line.Level == LogLevel.Error);
        Assert.Equal((FighterState.Free, PlayerState.Idle, true), (fight.Combat.Body.State, fight.Combat.CurrentState, fight.Course.Player.IsMovementEnabled));
        Assert.Null(fight.Partner.Body.Pair);
    }
}
