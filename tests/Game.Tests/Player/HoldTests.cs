/*
 * Tries whether the states that take the player's freedom exclude each other and give it back. The
 * first test walks him to a place he can't reach. The second runs through the pairs of Doing on
 * one shared course: Begin starts a state, Check looks for contradictions while time passes, and
 * Try ends what was begun and puts him back for the next pair. Faults are gathered in a list and
 * asserted at the end, so one run tells which pairs fail.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Tests.Combat;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Player;

/// <summary>What the player may do while he sits, rolls, reels, is held, talks or fights.</summary>
public sealed class HoldTests
{
    /// <summary>
    /// The values are tried in pairs, each with itself too, so ten of them make a hundred runs.
    /// Guards has no case of its own in Begin and falls to the default there; a new value would do
    /// the same until it gets one.
    /// </summary>
    private enum Doing
    {
        Sits,
        Rolls,
        Reels,
        IsStunned,
        Lies,
        IsHeld,
        Talks,
        Strikes,
        Guards,
        Jumps,
    }

    /// <summary>Somebody pushes him back again and again on his way to a place where others wait for him.</summary>
    [Fact]
    public void Whoever_is_walked_somewhere_is_free_again_also_when_he_never_arrives()
    {
        using var fight = new FightCourse(apart: 6f);
        bool isThere = false;
        fight.Course.Player.MoveToPosition(new Vector3(0f, 0f, -2f), () => isThere = true);
        // He gets 480 frames, about eight seconds. He is put back to the start before each, so he
        // stays 2 m from his goal and the callback can only come because the walk is given up.
        for (int frame = 0; frame < 8 * 60 && !isThere; frame++)
        {
            fight.Course.Body.Position = Vector3.Zero;
            fight.Wait(1f / 60f);
        }

        Assert.True(isThere);
        Assert.False(fight.Course.Player.IsMovingToPosition);
    }

    [Fact]
    public void Whatever_he_does_first_and_then_he_does_one_thing_at_a_time_and_is_free_in_the_end()
    {
        using var fight = new FightCourse(apart: 6f);
        Seat seat = Seat.Place(fight.Host.World.Active, new Vector3(0f, 0f, -3f), 180f);
        List<string> faults = [];
        foreach (Doing first in Enum.GetValues<Doing>())
        {
            foreach (Doing then in Enum.GetValues<Doing>())
            {
                Try(first, then);
            }
        }

        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));

        void Try(Doing first, Doing then)
        {
            Begin(first);
            Check();
            Begin(then);
            Check();
            // Twelve looks 0.2 s apart cover 2.4 s, so that the end of a state is seen as well as
            // its beginning.
            for (int i = 0; i < 12; i++)
            {
                fight.Wait(0.2f);
                Check();
            }

            // Only what was taken is given back: a blow that has passed frees nobody who talks.
            bool isKept = first is Doing.IsHeld or Doing.Talks || then is Doing.IsHeld or Doing.Talks;
            Expect(!isKept || !fight.Course.Player.IsMovementEnabled, "is free though somebody holds him");
            // Everything is released whichever pair was tried: the guard key, the hold by its
            // name, the input and the chair. What was never taken must bear this too.
            fight.Course.Release(Key.Q);
            fight.Course.Player.Release("test");
            fight.Course.Player.EnableAllPlayerInput();
            fight.Course.Player.ForceStandUp();
            fight.Wait(1.2f);
            Vector3 place = fight.Course.Body.Position;
            fight.Course.Hold(Key.W, 0.4f);
            Expect(Vector3.Distance(place, fight.Course.Body.Position) > 0.5f, "can't walk in the end");
            // The next pair uses the same course, so place, health and combat mode are set back
            // here. Without this a fault would be told under the wrong pair.
            fight.Course.Player.Teleport(Vector3.Zero, Quaternion.Identity);
            fight.Stats.Revive();
            fight.Mode.EnterCombatImmediate();
            fight.Wait(0.3f);

            void Check()
            {
                PlayerStats stats = fight.Stats;
                // Hit stun, stun and knockdown count together as one, since one may pass into
                // another; sitting, dodging and fighting count one each.
                int bodies = new[]
                {
                    fight.Course.Player.IsSitting, fight.Course.Player.Dodge!.IsDodging, stats.IsInHitStun || stats.IsStunned || stats.IsKnockedDown,
                    fight.Combat.CurrentState is PlayerState.Attacking or PlayerState.Guarding,
                }.Count(does => does);
                Expect(bodies <= 1, "does two things at once");
                // Attacking and guarding are left out, because he may be free to move during
                // these.
                Expect(bodies == 0 || fight.Combat.CurrentState is PlayerState.Attacking or PlayerState.Guarding || !fight.Course.Player.IsMovementEnabled, "walks while he does it");
                Expect(!fight.Course.Player.Grounded || fight.Course.Player.VerticalVelocity > -5f, "falls while he stands");
            }

            void Expect(bool holds, string fault)
            {
                // The pair goes into the text first. Check runs 14 times in a Try, and the same
                // fault of the same pair is still listed only once.
                fault = $"{first}, {then}: {fault}";
                if (!holds && !faults.Contains(fault))
                {
                    faults.Add(fault);
                }
            }
        }

        void Begin(Doing doing)
        {
            switch (doing)
            {
                case Doing.Sits: fight.Course.Player.SitOnChairImmediate(seat.Transform); break;
                case Doing.Rolls: fight.Tap(Key.LeftShift); break;
                case Doing.Reels: fight.Stats.TakeDamage(fight.Blow(1f)); break;
                case Doing.IsStunned: fight.Stats.ApplyStun(0.5f); break;
                case Doing.Lies: fight.Stats.ApplyKnockdown(fight.Blow(1f), true, 0.2f); break;
                case Doing.IsHeld: fight.Course.Player.Hold("test"); break;
                case Doing.Talks: fight.Course.Player.DisableAllPlayerInput(); break;
                case Doing.Strikes: fight.Attack(); break;
                case Doing.Jumps: fight.Tap(Key.Space); break;
                // The key for guarding is only pressed here; Try lets it go once the pair has been
                // watched.
                default: fight.Course.Hold(Key.Q); break;
            }

            // Two frames let a key that was just pressed take effect before Check looks.
            fight.Course.Frame();
            fight.Course.Frame();
        }
    }
}
