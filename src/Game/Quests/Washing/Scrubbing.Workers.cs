using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Physics;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Washing;

/// <content>Those who hold brushes and buckets, and the picture of them.</content>
public sealed partial class Scrubbing
{
    /// <summary>How far from the wall one stands, how far the brush may be aside, and how quickly one steps after it.</summary>
    private const float Away = 1.35f, Aside = 0.5f, StepSpeed = 0.9f;

    /// <summary>How far he turns to a brush that is aside, in degrees, and how quickly.</summary>
    private const float MostTurned = 42f, TurnSpeed = 150f;

    /// <summary>So far from the middle he has room between his friends.</summary>
    private const float Elbows = 0.6f;

    /// <summary>What friends take off, how quickly their brushes move, and how high they reach.</summary>
    private const float FriendlyStrength = 0.22f, FriendlyPace = 0.8f, FriendlyHeight = 2.9f;

    /// <summary>Whoever has done so much knows how.</summary>
    private const float Learnt = 0.04f;

    private readonly List<QuestPerson> _people = [];
    private readonly List<Helper> _helpers = [];
    private int _stepping;

    private float Distance => Throws ? ThrowingDistance : Away;

    private sealed class Helper(HelpingHand hand, QuestPerson person, LongBrush brush, Vector2 at, (Vector3, float)? home)
    {
        public readonly (Vector3, float)? Home = home;
        public readonly HelpingHand Hand = hand;
        public readonly QuestPerson Person = person;
        public readonly LongBrush Brush = brush;
        public Vector2 At = at;
    }

    private void TakeUp(PlayerManager player)
    {
        _worker = player;
        HoldPlayer(player);
        Vector3 place = OnWall(new Vector2(Math.Clamp(_at.X, -Elbows, Elbows), 0f), Distance);
        ShowWall();
        player.MoveToPosition(place, () =>
        {
            if (!this.IsAlive() || player.Animator is not { Playback: { } body } animator)
            {
                PutDown();
                return;
            }

            player.Transform.Rotation = Maths.Look(-coat!.Transform.Forward);
            animator.SetExternalAnimationActive(true);
            _stepping = 0;
            body.Play(stand);
            if (Throws)
            {
                TakeBucket(body);
            }
            else if (Shines)
            {
                TakeLamp(body);
            }
            else
            {
                _brush = LongBrush.Give(body, pole, brush);
                (_brush.Place, _brush.Out) = (OnWall(_at, 0f), coat.Transform.Forward);
            }

            _mayStopAt = Time.Now + SecondsToBreak;
            World.Find<LessonsUI>()?.Insist(Share >= Learnt ? "" : Throws ? "throw" : Shines ? "shine" : "scrub");
            CountLit();
            Thing.Offer(pause);
            if (!Throws && !Shines)
            {
                CallFriends();
            }
        });
    }

    private void PutDown()
    {
        if (_worker is not { } player)
        {
            return;
        }

        _worker = null;
        World.Find<LessonsUI>()?.Insist("");
        if (_brush.IsAlive())
        {
            _brush.Object.Destroy();
        }

        _brush = null;
        PutBucketDown();
        PutLampDown();
        if (_held.IsAlive())
        {
            _held.Object.Destroy();
        }

        _held = null;
        foreach (Helper helper in _helpers)
        {
            if (helper.Person.IsAlive())
            {
                helper.Brush.Object.Destroy();
                helper.Person.clips?.Play(helper.Person.rest);

                // Nobody stands before a wall that is done, and hides it.
                helper.Person.Home = helper.Home;
            }
        }

        _helpers.Clear();
        LookAway();
        if (player.IsAlive())
        {
            player.Animator?.SetExternalAnimationActive(false);
            player.Animator?.ForceIdle(ClipTransition.UsualFade);
            player.LookAhead(true);
            FreePlayer();
        }

        Thing.Offer(begin);
    }

    private void ShowWall()
    {
        VirtualCamera view = LookFrom(OnWall(new Vector2(eye.X, eye.Y), eye.Z), OnWall(new Vector2(target.X, target.Y), target.Z), fieldOfView, 1.1f);

        // Nobody stands before what is read by the light of a lamp; whoever scrubs is to be seen.
        view.LookAt = Shines ? Transform : null;
    }

    private void CallFriends()
    {
        _people.Clear();
        World.FindAll(_people);
        foreach (QuestPerson person in _people)
        {
            if (person.Who == bucketHolder && person.clips is { } holder)
            {
                _held = HeldThing.Give(holder, bucket);
            }
            else if (person.clips is { } body && helpers.Find(hand => hand.person == person.Who && (hand.afterTalk.Length == 0 || _talks.WasHeard(hand.afterTalk))) is { } hand)
            {
                (Vector3, float)? home = person.Home;
                person.Home = null;
                Vector2 at = new((hand.from + hand.to) * 0.5f, 1.2f);
                Vector3 place = OnWall(at with { Y = 0f }, Away);
                body.Transform.Place(Maths.Level(body.Transform.Position - place).Length() > Aside ? place : body.Transform.Position, Maths.Look(-coat!.Transform.Forward));

                LongBrush brush = LongBrush.Give(body, pole, this.brush);
                (brush.Place, brush.Out) = (OnWall(at, 0f), coat!.Transform.Forward);
                body.Play(stand);
                _helpers.Add(new Helper(hand, person, brush, at, home));
            }
        }
    }

    /// <summary>They go on where something is left in their own part.</summary>
    private void Help()
    {
        foreach (Helper helper in _helpers)
        {
            if (!helper.Person.IsAlive())
            {
                continue;
            }

            Vector2 goal = coat!.FindLeft(helper.At, helper.Hand.from, helper.Hand.to) ?? helper.At;
            goal.Y = MathF.Min(goal.Y, FriendlyHeight);

            // Up and down, as one scrubs.
            goal += new Vector2(0.1f, 0.22f) * MathF.Sin((float)(Time.Now % 1000.0) * 5.2f);
            Vector2 before = helper.At;
            helper.At = Flat(Maths.MoveToward(new Vector3(helper.At, 0f), new Vector3(goal, 0f), FriendlyPace * Time.FrameTime));
            coat.Rub(before, helper.At, radius, strength * FriendlyStrength);
            helper.Brush.Place = OnWall(helper.At, 0f);
        }
    }

    /// <summary>Whoever can't reach it from here goes a few steps along the wall.</summary>
    private void StepAside(PlayerManager player)
    {
        Vector3 place = coat!.Transform.PointToLocal(player.Transform.Position);
        float gap = Math.Clamp(_at.X, -Elbows, Elbows) + place.X, step = MathF.Abs(gap) > (_stepping == 0 ? Aside : Aside * 0.3f) ? MathF.Sign(gap) : 0f;
        if ((int)step != _stepping)
        {
            _stepping = (int)step;
            player.Animator?.Playback?.Play(_stepping == 0 ? stand : _stepping > 0 ? toRight : toLeft);
        }

        if (_brush.IsAlive())
        {
            // Both hands reach the pole only if his shoulders come with it.
            float ahead = Maths.Yaw(-coat.Transform.Forward), aside = Maths.Yaw(Maths.Level(OnWall(_at, 0f) - player.Transform.Position));
            player.Transform.Yaw = Maths.MoveTowardAngle(player.Transform.Yaw, _stepping == 0 ? Maths.MoveTowardAngle(ahead, aside, MostTurned) : ahead, TurnSpeed * Time.FrameTime);
        }

        Vector3 way = new(-step * StepSpeed, 0f, Distance - place.Z);
        player.Get<CharacterBody>()?.Move(coat.Transform.DirectionToWorld(way) * Time.FrameTime);
    }
}
