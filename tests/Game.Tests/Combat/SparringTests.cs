/*
 * Tries out fights against a sparring partner: how far he follows, when raised fists start
 * training, whether device or frame rate changes the outcome, how hammering fares against
 * watching, and what camera and clock do. Each test builds its own course, places bodies, deals
 * blows or presses buttons, and lets time run with Wait or Frame before it reads the state. The
 * course is disposed at the end of the test, so no fight carries over into the next.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Tests.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class SparringTests
{
    [Fact]
    public void The_partner_follows_a_little_way_and_goes_home_afterwards()
    {
        using var fight = new FightCourse(role: SparringRole.Beat);
        Vector3 home = fight.Partner.Transform.Position;
        // The buff lasts 60 seconds and the test waits 13, so the player keeps this defence
        // through all of it.
        fight.Stats.ApplyBuff(ItemEffectType.DEFENSE_BUFF, 10000f, 60f, null);
        fight.Course.Body.Position = new Vector3(0f, 0f, -3f);
        fight.Wait(4f);
        Assert.InRange(fight.Distance, 0.5f, 2.3f);

        fight.Course.Body.Position = new Vector3(0f, 0f, -7f);
        fight.Wait(3f);
        Assert.True(fight.Distance > 3f, "he left his place for good");

        fight.Mode.ExitCombat();
        fight.Wait(6f);
        Assert.True(Maths.Level(fight.Partner.Transform.Position - home).Length() < 0.4f, $"he stands at {fight.Partner.Transform.Position}");
        Assert.Equal(fight.Partner.maxHealth, fight.Partner.CurrentHealth);
    }

    [Fact]
    public void Raised_fists_ask_for_training_but_not_right_after_a_real_fight()
    {
        using var fight = new EnemyCourse();
        SparringPartner partner = fight.Host.World.Copy(fight.Host.Assets.Get<Template>("people/sparring")!, null, new Vector3(3f, 0f, 0f), Maths.Turn(-90f)).Get<SparringPartner>()!;
        EnemyAI enemy = fight.Meet("udin");
        enemy.TakeDamage(fight.Blow(9999f));
        fight.Wait(0.5f);
        Assert.False(fight.Director.IsFightOn);
        fight.Mode.EnterCombatImmediate();
        fight.Wait(0.5f);
        // About half a second after the enemy fell, raised fists don't count as training yet, and
        // SparedHealth stays 0. With another 2.5 seconds gone, the same call sets it to 1.
        Assert.Equal(0f, fight.Stats.SparedHealth);

        fight.Wait(2.5f);
        fight.Mode.EnterCombatImmediate();
        fight.Wait(0.3f);
        Assert.Equal(1f, fight.Stats.SparedHealth);
        Assert.True(partner.CurrentHealth > 0f);
    }

    [Fact]
    public void Mouse_and_pad_fight_the_same_fight_at_any_frame_rate()
    {
        // Four fights are played, mouse and pad at 20 and at 60 frames a second. Each comes back
        // as one line of text, so a difference in moves, order, misses or the partner's rounded
        // health makes a second distinct line.
        string[] fights = [.. from pad in new[] { false, true } from rate in new[] { 20, 60 } select Play(pad, rate)];
        Assert.True(fights.Distinct().Count() == 1, string.Join(Environment.NewLine, fights));

        static string Play(bool pad, int rate)
        {
            using var fight = new FightCourse(framesPerSecond: rate);
            Devices devices = fight.Host.Devices;
            if (pad)
            {
                devices.SetPad(0, true);
            }

            List<string> story = [];
            fight.Combat.OnAttackResolved += (_, attack, landed) => story.Add($"{attack.Key}{(landed ? "" : " missed")}");
            // States other than guarding and dodging are written down as empty text, which the
            // Where at the end drops again.
            fight.Combat.Body.StateChanged += (_, now) => story.Add(now is FighterState.Guarding or FighterState.Dodging ? now.ToString() : "");
            // Each button is held for 0.1 seconds and the rest of its time is waited out, so the
            // two quick presses start 0.35 seconds apart whatever the frame rate.
            foreach ((float seconds, Action<bool> button) in new (float, Action<bool>)[] { (0.35f, Quick), (0.35f, Quick), (1.4f, Special), (0.5f, Guard), (1.2f, Dodge), (1.2f, Quick) })
            {
                button(true);
                fight.Wait(0.1f);
                button(false);
                fight.Wait(seconds - 0.1f);
            }

            return string.Join(", ", story.Where(part => part.Length > 0)) + $", {fight.Partner.CurrentHealth:F0}";

            void Quick(bool isDown) => Press(isDown, PadButton.X, () => devices.Set(MouseButton.Left, isDown));
            void Special(bool isDown) => Press(isDown, PadButton.Y, () => devices.Set(MouseButton.Right, isDown));
            void Dodge(bool isDown) => Press(isDown, PadButton.B, () => devices.Set(Key.LeftShift, isDown));

            // The pad guards with a trigger, which is an axis and not a button, so Guard can't go
            // through Press and sets 1 or 0 itself.
            void Guard(bool isDown)
            {
                if (pad)
                {
                    devices.Set(0, PadAxis.LeftTrigger, isDown ? 1f : 0f);
                }
                else
                {
                    devices.Set(Key.Q, isDown);
                }
            }

            void Press(bool isDown, PadButton button, Action otherwise)
            {
                if (pad)
                {
                    devices.Set(0, button, isDown);
                }
                else
                {
                    otherwise();
                }
            }
        }
    }

    /// <summary>Both are equally strong, and neither can fall: what counts is who deals more than he takes.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_only_hammers_loses_and_who_watches_wins(bool watches)
    {
        using var fight = new FightCourse(1.5f, SparringRole.FightBack);
        fight.Partner.BaseAttackDamage = (int)fight.Stats.BaseDamage;
        fight.Partner.maxHealth = 1e5f;
        // A heavy blow before combat mode is on must not make him start a fight by himself, even
        // after seven seconds. The light one below is dealt once the mode is on.
        fight.Partner.TakeDamage(fight.Blow(1000f));
        fight.Wait(7f);
        Assert.False(fight.Mode.IsCombatModeEnabled, "he goes on without asking");
        fight.Mode.EnterCombatImmediate();
        fight.Wait(0.1f);
        fight.Partner.TakeDamage(fight.Blow(1f));
        // The partner's health is noted only after both of these blows, so they don't count as
        // dealt.
        float taken = 0f, last = fight.Stats.CurrentHealth, his = fight.Partner.CurrentHealth, pause = 0f;
        // The right side is worked out before either variable is set, so last is still the old
        // health. A fall from 100 to 80 adds 20, and healing from 55 upwards adds nothing.
        fight.Stats.OnHealthChanged += (now, _) => (taken, last) = (taken + MathF.Max(0f, last - now), now);
        // 1800 rounds are thirty seconds, by the sixtieth of a second that pause loses in each.
        for (int frame = 0, presses = 0; frame < 1800; frame++)
        {
            if (fight.Stats.CurrentHealth < 60f)
            {
                fight.Stats.Heal(1000f, false);
            }

            // He raises his guard when the blow is near, and strikes at whoever does nothing.
            bool comes = watches && fight.Partner.TryGetNextContact(out _, out _, out float seconds) && seconds < 0.12f;
            fight.Host.Devices.Set(Key.Q, comes);
            pause -= 1f / 60f;
            if (pause <= 0f && (!watches || fight.Partner.Body.State is FighterState.Free or FighterState.Hit or FighterState.Stunned))
            {
                presses++;
                // The hammerer presses again after 0.13 seconds. The watcher leaves 0.3 after his
                // first three presses and 0.8 after every fourth.
                pause = !watches ? 0.13f : presses % 4 == 0 ? 0.8f : 0.3f;
                fight.Attack();
            }
            else
            {
                fight.Course.Frame();
            }
        }

        float dealt = his - fight.Partner.CurrentHealth;
        // The watcher must deal more than three times what he takes, while the hammerer must deal
        // less than he takes.
        Assert.True(watches ? dealt > taken * 3f : dealt < taken, $"he deals {dealt:F0} and takes {taken:F0}");
    }

    [Fact]
    public void The_camera_sees_both_from_the_side_also_after_the_player_rolled_past()
    {
        using var fight = new FightCourse(1.2f);
        // From the first place the partner stands ahead, from the second the player is past him,
        // so the way between them turns round and the camera and the player's facing have to
        // follow.
        foreach (float place in new[] { 0f, 2.4f })
        {
            fight.Course.Body.Position = new Vector3(0f, 0f, place);
            fight.Wait(3f);
            SceneCamera eye = fight.Host.Cameras.Main!;
            Vector3 way = fight.Partner.Transform.Position - fight.Course.Body.Position;
            Assert.InRange(Maths.Angle(Maths.Level(eye.View.Forward), way), 30f, 100f);
            // The point halfway between the two must lie near the middle of the picture, at 0.5 of
            // its width give or take 0.08.
            Assert.InRange(eye.WorldToShare(fight.Course.Body.Position + way * 0.5f).X, 0.42f, 0.58f);
            Assert.True(Maths.Angle(fight.Course.Body.Forward, way) < 10f, "he looks away from his opponent");
        }
    }

    [Theory]
    [InlineData(0.05f)]
    [InlineData(0.3f)]
    public void A_strong_last_blow_stands_still_then_runs_slowly_and_a_pause_stops_either(float pauseAfter)
    {
        using var fight = new FightCourse(1.3f);
        GameClock time = fight.Host.Time;
        LastHitCameraEffect closeUp = fight.Host.Services.Resolve<LastHitCameraEffect>()!;
        // This blow is one point short of his full health, so the partner lives on and the push is
        // what ends the fight.
        fight.Partner.TakeDamage(fight.Blow(fight.Partner.maxHealth - 1f));
        fight.Wait(1.5f);
        fight.Combat.StartSpecificAttack(fight.Host.Assets.Get<Attack>("street/push"), fight.Partner.Transform, null);
        // Single frames are run so that the time is taken in the very frame in which he dies. If
        // he hasn't died after 120 frames, the checks below fail instead of the loop running on.
        for (int i = 0; i < 120 && !fight.Partner.IsDead; i++)
        {
            fight.Course.Frame();
        }

        double struck = time.RealNow;
        Assert.True(time.Scale == 0f && !time.IsPaused && closeUp.IsEffectActive);
        fight.Wait(pauseAfter);
        float motion = time.SlowMotion;
        // The still moment lasts 0.12 seconds. After 0.05 slow motion hasn't begun and is still 1;
        // after 0.3 it has.
        Assert.Equal(pauseAfter < 0.12f, motion == 1f);
        time.TakeHold("menu");
        fight.Wait(2f);
        // Two seconds under the menu stop the clock, but neither change the slow motion nor end
        // the close-up.
        Assert.Equal((0f, motion, true), (time.Scale, time.SlowMotion, closeUp.IsEffectActive));
        time.ReleaseHold("menu");
        while (closeUp.IsEffectActive && time.RealNow < struck + 5.0)
        {
            fight.Course.Frame();
            Assert.True(time.Scale is > 0f and <= 1f);
        }

        // Whatever is left of the still moment runs out under the menu.
        Assert.InRange(time.RealNow - struck - 2.0, 0.6 + Math.Min(0.12, pauseAfter) - 0.05, 0.6 + 0.12 + 0.05);
        fight.Wait(0.1f);
        Assert.Equal(1f, time.Scale);
    }
}
