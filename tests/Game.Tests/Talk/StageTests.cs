/*
 * Runs talks in a real game and measures what the stage makes of them: where actors stand, what
 * their hands hold, what the camera shows and what is gone afterwards. Most tests start a talk by
 * name, let game time pass so that poses and camera can settle, and collect the StageActors from
 * the world. They then compare distances in the world, or turn points into shares of the picture,
 * where 0 to 1 is visible and Y grows upwards.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

/// <summary>Places that are built for one talk.</summary>
public sealed class StageTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so each has its own game and
    /// Dispose closes it.
    /// </summary>
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void In_the_boat_they_turn_round_and_back_and_nothing_of_it_stays()
    {
        // Taken before the talk starts, because the boat must give the player back at exactly this
        // place.
        Vector3 before = _game.The<PlayerManager>().Transform.Position;
        DialogueTreeController talk = _game.Service<Talks>().Start("intan_step3");
        _game.Seconds(0.5);
        StageSet boat = _game.The<StageSet>();
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        StageActor intan = people.Single(static actor => actor.Person == "intan");

        // The water's height doesn't depend on how high the player stands.
        Assert.Equal(-0.28f, intan.Transform.Position.Y, 0.01f);
        // The rotation is kept and its yaw worked out from the turned Z axis, to be compared with
        // the yaw after each turn. DeltaAngle takes the shorter way round, so 350 and 10 degrees
        // are 20 apart. No frame passes between the turn and the check: GoOn and GoBack act at
        // once.
        Quaternion found = intan.Transform.Rotation;
        boat.GoOn();
        Assert.True(MathF.Abs(Maths.DeltaAngle(Maths.Yaw(Vector3.Transform(Vector3.UnitZ, found)), intan.Transform.Yaw)) > 60f);
        boat.GoBack();
        Assert.Equal(0f, Maths.DeltaAngle(Maths.Yaw(Vector3.Transform(Vector3.UnitZ, found)), intan.Transform.Yaw), 0.1f);
        boat.Hide("Lamp");
        Assert.False(boat.Transform.Find("Lamp")!.Object.IsActive);
        boat.Show("Lamp");
        Assert.True(boat.Transform.Find("Lamp")!.Object.IsActive);

        talk.Stop(false);
        _game.Frames(2);
        Assert.Null(_game.Host.World.Find<StageSet>(true));
        Assert.Equal(before, _game.The<PlayerManager>().Transform.Position);
    }

    /// <summary>Four people find no room where the picture of the wall looks: it turns until the one who speaks first is in it.</summary>
    [Fact]
    public void Whoever_speaks_first_is_in_the_widest_picture()
    {
        PlayerManager player = _game.The<PlayerManager>();
        // The place matters: here the wall's own view has no room for four people. The time that
        // follows lets the player settle before the talk is staged.
        player.Teleport(new Vector3(-96.6f, player.Transform.Position.Y + 1f, 89.5f), player.Transform.Rotation);
        _game.Seconds(1.5);
        _game.Service<Talks>().Start("limer");
        _game.Seconds(0.5);
        TalkStage stage = _game.The<TalkStage>();
        Assert.Equal("wide", stage.Picture);
        Assert.False(stage.ViewMissesSpeaker);
    }

    [Fact]
    public void Whoever_holds_out_his_hand_for_what_is_held_out_to_him_gets_hold_of_it()
    {
        _game.Service<Talks>().Start("games_match");
        _game.Seconds(0.5);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        StageActor gives = people.Single(static actor => actor.Person == "mangujang"), takes = people.Single(static actor => actor.Person == "arga");
        Vector3 place = takes.Transform.Position;
        // The two stand 1.3 apart on the Z axis. The giver is turned by 180 degrees and the taker
        // isn't turned, so they face each other.
        gives.Transform.Place(place + new Vector3(0f, 0f, 1.3f), Maths.Turn(180f));
        takes.Transform.Place(place, Quaternion.Identity);
        gives.SetThing("trophy");
        gives.Move("reach");
        takes.Move("reach");
        (takes.Partner, takes.Part) = (gives, "");
        _game.Seconds(0.6);
        // This is how far the wrist stays from the giver's hand while the taker has a partner but
        // no part, and it serves as the measure for the next step.
        float pointing = Vector3.Distance(takes.WristAt(Bone.RightHand), gives.Hand);

        takes.Part = "hand";
        _game.Seconds(0.6);
        // With the part "hand" the wrist must come at least 0.06 nearer, yet stay 0.1 away, since
        // the hand is in front of the wrist. Had it been 0.40 away before, 0.10 to 0.34 would
        // pass.
        Assert.InRange(Vector3.Distance(takes.WristAt(Bone.RightHand), gives.Hand), 0.1f, pointing - 0.06f);

        // Something long is taken by its end.
        gives.SetThing("newspaper");
        gives.Transform.Place(place + new Vector3(0f, 0f, 1.05f), Maths.Turn(180f));
        _game.Seconds(0.6);
        // The nearest corner is measured, because the middle of a long thing may be far from the
        // hand that takes its end.
        Assert.InRange(gives.ThingCorners().Min(corner => Vector3.Distance(corner, takes.WristAt(Bone.RightHand))), 0f, 0.06f);

        // Nor does an empty hand stay out there once it has been taken.
        float heldOut = MathF.Abs(gives.WristAt(Bone.RightHand).Z - gives.Transform.Position.Z);
        gives.SetThing("-");
        _game.Seconds(0.6);
        // Only the reach along Z counts, the line on which the two stand. The empty hand must have
        // come back by at least 0.15.
        Assert.InRange(MathF.Abs(gives.WristAt(Bone.RightHand).Z - gives.Transform.Position.Z), 0f, heldOut - 0.15f);
    }

    [Fact]
    public void Whoever_came_for_a_talk_stands_there_until_nobody_looks()
    {
        DialogueTreeController talk = _game.Service<Talks>().Start("try_ladle");
        _game.Seconds(0.5);
        var actors = new List<StageActor>();
        _game.Host.World.FindAll(actors);
        // The player's own figure isn't counted, for he stays anyway. The count is the upper limit
        // for those who remain, as not every guest has to.
        int guests = actors.Count(static actor => actor.IsGuest && actor.Person != "arga");
        talk.Stop(false);
        _game.Seconds(1.0);
        var left = new List<Remains>();
        _game.Host.World.FindAll(left);
        Assert.InRange(left.Count, 1, guests);

        PlayerManager player = _game.The<PlayerManager>();
        // The player is set 30 away along Z and looks further along it, so the place of the talk
        // is behind his back.
        player.Teleport(player.Transform.Position + new Vector3(0f, 0f, 30f), Quaternion.Identity);
        _game.Seconds(1.0);
        Assert.Null(_game.Host.World.Find<Remains>());
    }

    /// <summary>Aslant he would have his hand beside what it holds, and his feet beside his shadow.</summary>
    [Fact]
    public void Whoever_comes_running_stands_upright_in_a_talk()
    {
        PlayerManager player = _game.The<PlayerManager>();
        player.Animator!.ApplyLean(14f, 9f);
        // Makes sure that the lean has reached the figure, or the check after the talk would prove
        // nothing. A figure has an Up.Y of 0.98 when it is about 11 degrees from upright.
        Assert.True(player.Object.GetBelow<PersonFigure>()!.Transform.Up.Y < 0.98f);
        _game.Service<Talks>().Start("six");
        _game.Seconds(0.5);
        Assert.Equal(1f, player.Object.GetBelow<PersonFigure>()!.Transform.Up.Y, 0.001f);
    }

    /// <summary>Small hands end sooner: a photograph lies between thumb and fingers all the same.</summary>
    [Fact]
    public void What_somebody_small_holds_lies_as_much_nearer_to_the_wrist()
    {
        _game.Service<Talks>().Start("blink");
        _game.Seconds(0.5);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        (float Height, float Away)[] hands = [.. ((string[])["bimo", "intan"]).Select(person =>
        {
            // The two are measured one after the other, each with its own 0.6 seconds to take up
            // the pose. The results keep the order of the names: bimo first, then intan.
            StageActor holds = people.Single(actor => actor.Person == person);
            holds.SetThing("photo");
            holds.Move("hold");
            _game.Seconds(0.6);
            return (holds.Object.Get<ClipPlayer>()!.Height, holds.ThingCorners().Min(corner => Vector3.Distance(corner, holds.WristAt(Bone.RightHand))));
        })];
        // The comparison of the hands only means something if the second person is clearly
        // smaller, so that is checked first.
        Assert.True(hands[1].Height < hands[0].Height - 0.1f);
        Assert.True(hands[1].Away < hands[0].Away - 0.005f, $"{hands[1].Away} and {hands[0].Away}");
    }

    [Fact]
    public void What_is_handed_over_is_there_once()
    {
        _game.Service<Talks>().Start("branch");
        _game.Seconds(0.5);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        _game.Until(() =>
        {
            // The talk is moved on until the horn is in the taker's hand. The check that follows
            // sees that same moment, so a giver who kept his horn a little longer would be caught.
            _game.The<DialogueScreen>().nextDialogue();
            return people.Single(static actor => actor.Person == "arga").Thing == "horn";
        });
        Assert.Equal(["arga"], people.Where(static actor => actor.Thing == "horn").Select(static actor => actor.Person));
    }

    /// <summary>Fists beside it would carry nothing.</summary>
    [Theory]
    [InlineData("friedfish")]
    [InlineData("tray")]
    [InlineData("cake")]
    public void What_is_carried_flat_lies_on_both_palms(string thing)
    {
        _game.Service<Talks>().Start("games_match");
        _game.Seconds(0.5);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        StageActor carries = people.Single(static actor => actor.Person == "mangujang");
        carries.SetThing(thing);
        carries.Move("hold");
        _game.Seconds(1.0);
        Vector3[] corners = [.. carries.ThingCorners()];
        float underside = corners.Min(static corner => corner.Y);
        // Each corner adds its share of the sum, which gives the average of them all.
        Vector3 middle = corners.Aggregate(Vector3.Zero, (sum, corner) => sum + corner / corners.Length);
        // A palm under the thing has its wrist close to the underside: at most 0.05 below it and
        // 0.01 above.
        Assert.All((Bone[])[Bone.RightHand, Bone.LeftHand], hand => Assert.InRange(underside - carries.WristAt(hand).Y, -0.01f, 0.05f));
        // Seen from above, the directions from the middle to the two wrists must be more than 90
        // degrees apart, which a negative dot product says. Two hands on the same side would fail.
        Assert.True(Vector3.Dot(Maths.Level(carries.WristAt(Bone.RightHand) - middle), Maths.Level(carries.WristAt(Bone.LeftHand) - middle)) < 0f);
    }

    /// <summary>Through his own eyes: nothing of it is cut or lies behind the words, and both hands come from below.</summary>
    [Fact]
    public void What_somebody_reads_is_seen_whole()
    {
        // The part of the picture's height, from the bottom, that is kept for the words. Corners
        // must lie above it.
        const float AboveWords = 0.21f;
        _game.Service<Talks>().Start("strike");
        _game.Seconds(1.0);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        StageActor reader = people.First(static actor => actor is { HoldsThing: true, Part: "hand" });
        Vector3[] corners = [.. reader.ThingCorners().Select(_game.Host.Cameras.Main!.WorldToShare)];
        Assert.All(corners, static corner => Assert.True(corner.X is > 0f and < 1f && corner.Y is > AboveWords and < 1f, $"a corner is at {corner}"));
        // Both wrists must be lower in the picture than the lowest corner, so that neither arm
        // crosses what is read.
        Assert.All((Bone[])[Bone.RightHand, Bone.LeftHand], hand => Assert.True(_game.Host.Cameras.Main!.WorldToShare(reader.WristAt(hand)).Y < corners.Min(static corner => corner.Y)));
    }

    /// <summary>Three people close together, and two of whom the one who is asked fills half of the picture.</summary>
    [Theory]
    [InlineData("pencil")]
    [InlineData("shut")]
    public void Nobodys_face_lies_under_the_answers(string talk)
    {
        _game.Service<Talks>().Start(talk);
        DialogueScreen screen = _game.The<DialogueScreen>();
        // The talk is pressed on until it asks something, for the answers are only laid out then.
        _game.Until(() =>
        {
            screen.nextDialogue();
            return screen.IsWaitingChoice;
        });
        _game.Seconds(1.5);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        foreach (Button answer in screen.optionButtons.Where(static button => button.Object.IsActive))
        {
            // Z above 0 means that the eyes are in front of the camera. Somebody behind it also
            // gets a point on the screen, but no face is seen there, so he is left out.
            Assert.All(people, actor => Assert.False(_game.User.ToScreen(actor.Eyes) is { Z: > 0f } face && answer.Rectangle.ScreenArea.Contains(new Vector2(face.X, face.Y)), actor.Person));
        }
    }

    /// <summary>Without his seat he would seem to be a dwarf beside a giant.</summary>
    [Theory]
    [InlineData("bucket3")]
    [InlineData("joko_spar_won")]
    public void Whoever_sits_beside_somebody_standing_is_seen_with_what_he_sits_on(string talk)
    {
        // The seat is taken to be 0.4 above the point where the sitting actor is placed.
        // AboveWords is again the share of the height that the words take.
        const float AboveWords = 0.2f, Seat = 0.4f;
        _game.Service<Talks>().Start(talk);
        _game.Seconds(1.0);
        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        // Single also checks the talk itself: it must have exactly one who sits and one who
        // doesn't.
        StageActor sits = people.Single(static actor => actor.IsSitting), stands = people.Single(static actor => !actor.IsSitting);
        Vector3 seat = _game.Host.Cameras.Main!.WorldToShare(sits.Transform.Position + Vector3.UnitY * Seat);
        Assert.True(seat.X is > 0f and < 1f && seat.Y is > AboveWords and < 1f, $"the seat is at {seat}");
        // The top of the hair is taken as 0.18 above the eyes, so a head cut off by the upper edge
        // fails.
        Vector3 hair = _game.Host.Cameras.Main!.WorldToShare(stands.Eyes + Vector3.UnitY * 0.18f);
        Assert.True(hair.X is > 0f and < 1f && hair.Y is > AboveWords and < 1f, $"the other one's hair is at {hair}");
    }

    [Fact]
    public void Whoever_speaks_does_it_with_his_hands_and_whoever_has_spoken_rests_them()
    {
        _game.Service<Talks>().Start("tegar_topic_Fighting_stranger");
        DialogueScreen screen = _game.The<DialogueScreen>();
        // The names of all whose hands talk are joined, so "arga tegar" equals neither speaker.
        // Each turn is reached only when the one before has put his hands to rest.
        foreach (string speaker in (string[])["arga", "tegar", "arga"])
        {
            _game.Until(() =>
            {
                screen.nextDialogue();
                var people = new List<StageActor>();
                _game.Host.World.FindAll(people);
                return string.Join(' ', people.Where(static actor => actor.TalksWithHands).Select(static actor => actor.Person)) == speaker;
            });
        }
    }

    /// <summary>Half a hand above the words looks like a claw.</summary>
    [Theory]
    [InlineData("pump")]
    [InlineData("fingers")]
    [InlineData("poster")]
    public void An_empty_hand_is_in_the_picture_as_a_whole_or_not_at_all(string talk)
    {
        const float AboveWords = 0.24f;
        _game.Service<Talks>().Start(talk);
        DialogueScreen screen = _game.The<DialogueScreen>();
        TalkStage stage = _game.The<TalkStage>();
        var people = new List<StageActor>();
        // The talk is sampled line by line until it ends or asks something, as moving on doesn't
        // get past a choice.
        while (stage.IsOn && !screen.IsWaitingChoice)
        {
            _game.Seconds(0.9);
            people.Clear();
            _game.Host.World.FindAll(people);
            // The three names belong to one pattern after the last "is", so the actor's conditions
            // hold for each of them. Wider pictures aren't checked.
            foreach (StageActor actor in people.Where(actor => actor is { TalksWithHands: true, HoldsThing: false } && stage.Picture is "single" or "over" or "close"))
            {
                foreach (Bone hand in (Bone[])[Bone.RightHand, Bone.LeftHand])
                {
                    // The fingertips are reckoned from the bone two places after the hand in the
                    // enum, by going 1.4 times as far from the wrist. If that bone is 0.10 away,
                    // the tips are at 0.14. This depends on the order of the bones.
                    Vector3 wrist = actor.WristAt(hand), tips = wrist + (actor.WristAt(hand + 2) - wrist) * 1.4f;
                    (wrist, tips) = (_game.Host.Cameras.Main!.WorldToShare(wrist), _game.Host.Cameras.Main!.WorldToShare(tips));
                    // Only a hand that crosses the edge of the words fails, with the wrist below
                    // and the tips above. One wholly above or wholly below passes.
                    Assert.False(wrist.X is > 0f and < 1f && wrist.Y < AboveWords && tips.Y > AboveWords, $"{stage.Picture} of {actor.Person}: from {wrist} to {tips}");
                }
            }

            screen.nextDialogue();
            screen.nextDialogue();
        }
    }

    [Fact]
    public void The_drum_rolls_down_the_street_and_falls_over_at_its_foot()
    {
        SceneObject stage = _game.Host.World.Copy(_game.Host.Assets.Get<Template>("stages/hilltop")!, null, _game.The<PlayerManager>().Transform.Position, Quaternion.Identity, true);
        RollsDownhill drum = stage.GetBelow<RollsDownhill>(true)!;
        Vector3 top = drum.Transform.Position;
        _game.Seconds(1.0);
        // Until LetGo is called the drum mustn't move at all, so the places are compared exactly.
        Assert.Equal(top, drum.Transform.Position);

        drum.LetGo();
        _game.Seconds(5.0);
        Assert.InRange(Maths.Level(drum.Transform.Position - top).Length(), 5f, 20f);
        // The drum's own upright axis must lie within about 6 degrees of level. The sign is
        // dropped because either end may point slightly up.
        Assert.True(MathF.Abs(Vector3.Transform(Vector3.UnitY, drum.Transform.Rotation).Y) < 0.1f, "It rolls on its side.");

        drum.FallOver();
        _game.Frames(2);
        // FallOver puts the drum at the end of its way, whatever distance it has rolled by then,
        // and sets it upright again.
        Assert.Equal(drum.way.Length(), Maths.Level(drum.Transform.Position - top).Length(), 0.5f);
        Assert.Equal(1f, Vector3.Transform(Vector3.UnitY, drum.Transform.Rotation).Y, 0.01f);
    }
}
