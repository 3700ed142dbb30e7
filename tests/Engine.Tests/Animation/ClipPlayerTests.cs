/*
 * Checks how a ClipPlayer fades, tells events and marks, layers, mixes and moves its body. Most
 * tests need no game: they make a player, call Play and push time on with Advance, or with Step
 * where they want to read PendingMove. The tests with a TestGame cover what needs a scene, content
 * files or the list of errors. The clips are small texts built on one standing pose, with round
 * numbers so that the expected values can be worked out by hand.
 */
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Tests.Animation;

public class ClipPlayerTests
{
    /// <summary>
    /// The empty last line leaves a line break at the end, so the clip text added behind it begins
    /// on a line of its own.
    /// </summary>
    private const string Standing = """
        pose stand
        hips 0 .92 0 turn 0 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0
        rhand .23 -.5 0 0 0 0 | lhand -.23 -.5 0 0 0 0 | rfoot .1 0 0 0 0 0 | lfoot -.1 0 0 0 0 0

        """;

    /// <summary>
    /// Speeds follow from travel over length: stride makes 1 m/s, dash and side 4, sprint 6, back
    /// -1 and runback -2. The second number of travel goes sideways. The tests below rely on these
    /// values, so a change here changes what they expect.
    /// </summary>
    private static readonly ClipLibrary s_clips = Read("""
        clip rest 2 loop
        0 use stand
        clip bow 1
        on start 0 half .5
        0 use stand
        1 chest 0 60 0
        clip nod 1 loop
        on step .3
        0 use stand
        .5 head 0 40 0
        clip click 0.001
        0 use stand
        clip stride 1 loop travel 1
        on step 0
        0 use stand
        clip dash .5 loop travel 2
        on step 0
        0 use stand
        clip side .5 loop travel 0 2
        0 use stand
        clip sprint .5 loop travel 3
        0 use stand
        clip back 1 loop travel -1
        0 use stand
        clip runback .5 loop travel -1
        0 use stand
        clip turnabout 1
        0 use stand | root 0 0 0
        1 root 0 2 90
        """);

    private static ClipLibrary Read(string text)
    {
        var clips = new ClipLibrary();
        // The pose comes first because the clips refer to it by "use stand".
        clips.Add(Standing + text, "test.txt");
        return clips;
    }

    private static MotionClip Clip(string name) => s_clips.Find(name)!;

    [Fact]
    public void A_fade_has_a_fixed_speed_and_turns_round_where_it_stands()
    {
        var player = new ClipPlayer();
        ClipState rest = player.Play(Clip("rest"), 0.4f);
        // Nothing was playing before, so there is nothing to fade from and the first clip has full
        // weight at once.
        Assert.Equal(1f, rest.Weight);
        ClipState nod = player.Play(Clip("nod"), 0.4f);
        Assert.True(nod.IsCurrent && nod.Weight >= 0.01f);
        // Twelve steps of a sixtieth are 0.2 s, half of the fade, so the weights end at 0.5 each.
        // Their sum has to be 1 all the way.
        for (int i = 0; i < 12; i++)
        {
            player.Advance(1f / 60f);
            Assert.Equal(1f, rest.Weight + nod.Weight, 0.01f);
        }

        Assert.Equal(0.5f, nod.Weight, 0.001f);
        // Playing the clip that is fading out gives back the same state, and its weight rises from
        // where it is. At 1 / 0.4 a second, 0.1 s adds 0.25, from 0.5 to 0.75.
        Assert.Same(rest, player.Play(Clip("rest"), 0.4f));
        float before = rest.Time;
        player.Advance(0.1f);
        Assert.Equal((0.75f, 0.25f), (MathF.Round(rest.Weight, 3), MathF.Round(nod.Weight, 3)));
        // The clip went on while it faded and was not started over.
        Assert.Equal(before + 0.1f, rest.Time, 0.001f);
        // The little extra takes the fade past its end in spite of rounding. The state that has
        // faded out is then set back to time 0.
        player.Advance(0.1001f);
        Assert.Equal((1f, 0f, 0f), (rest.Weight, nod.Weight, nod.Time));
    }

    /// <summary>
    /// The cases range from frames much shorter than the gap between 0.3 and 0.31 to a frame as
    /// long as the whole clip, in which all events fall due together.
    /// </summary>
    [Theory]
    [InlineData(10, false, "0 0.3 0.31 1 end ")]
    [InlineData(240, false, "0 0.3 0.31 1 end ")]
    [InlineData(3, false, "0 0.3 0.31 1 end ")]
    [InlineData(10, true, "0 0.3 0.31 1 end 0 0.3 0.31 1 end 0 ")]
    [InlineData(1, true, "0 0.3 0.31 1 end 0 0.3 0.31 1 end 0 ")]
    public void Events_come_once_and_in_order_however_long_a_frame_is(int framesPerSecond, bool isLooping, string expected)
    {
        var player = new ClipPlayer();
        string heard = "";
        ClipState state = player.Play(Clip("bow"));
        state.IsLooping = isLooping;
        // The events are added from last to first, so the expected order can only come from their
        // times.
        foreach (float at in (float[])[1f, 0.31f, 0.3f, 0f])
        {
            state.Events.Add(at, () => heard += at + " ");
        }

        // A clip that does not loop tells its end once although time runs on to 2 s. A looping one
        // tells it in each round.
        state.Events.End = () => heard += "end ";
        for (int i = 0; i < framesPerSecond * 2; i++)
        {
            // The tiny extra makes the frames add up to slightly more than 2 s. The looping cases
            // therefore reach the second end and the 0 of a third round.
            player.Advance(1f / framesPerSecond + 1e-6f);
        }

        Assert.Equal(expected, heard);
    }

    [Fact]
    public void Only_the_current_clip_speaks()
    {
        var player = new ClipPlayer();
        string heard = "";
        ClipState bow = player.Play(Clip("bow"));
        foreach (float at in (float[])[0f, 0.3f, 0.31f, 1f])
        {
            bow.Events.Add(at, () => heard += at + " ");
        }

        for (int i = 0; i < 480; i++)
        {
            // In steps of 1/240 the first time at or after 0.305 is 74/240, about 0.308. The
            // change thus falls between the events at 0.3 and 0.31, and the later one must stay
            // silent although the clip runs on while it fades.
            if (bow.Time >= 0.305f && bow.IsCurrent)
            {
                player.Play(Clip("rest"), 0.5f);
            }

            player.Advance(1f / 240f);
        }

        Assert.Equal("0 0.3 ", heard);
        // Once a state has faded out its time is 0 and its events are gone, so whoever plays it
        // again has to add them anew.
        Assert.Equal((0f, 0), (bow.Time, bow.Events.Count));
    }

    [Fact]
    public void An_event_may_change_everything_while_it_is_told()
    {
        var player = new ClipPlayer();
        string heard = "";
        ClipState bow = player.Play(Clip("bow"));
        // The event empties the list it is being told from and adds one at 0.4. That one is still
        // ahead within the same Advance and must be told, while those at 0.3 and 0.5 are gone.
        bow.Events.Add(0.2f, () => { heard += "a"; bow.Events.Clear(); bow.Events.Add(0.4f, () => heard += "b"); });
        bow.Events.Add(0.3f, () => heard += "never");
        bow.Events.Add(0.5f, () => heard += "never");
        // Marks are written in the clip and heard through the player, so clearing the state's
        // events leaves them alone. Bow has one at 0 and one at 0.5, with the events in between.
        player.Marked += mark => heard += $"[{mark.Name} {mark.Weight}]";
        player.Advance(0.9f);
        Assert.Equal("[start 1]ab[half 1]", heard);

        heard = "";
        bow.Events.End = () => { heard += "end"; player.Play(Clip("nod"), 0f); };
        // This Advance would take the clip from 0.9 to 1.9 and so past 1.5. The end at 1 comes
        // first and changes to another clip, which silences what is left.
        bow.Events.Add(1.5f, () => heard += "never");
        player.Advance(1f);
        Assert.Equal("end", heard);
        Assert.True(player.IsPlaying(Clip("nod")));
    }

    [Fact]
    public void A_clip_runs_on_when_played_again_but_an_ended_one_starts_over()
    {
        var player = new ClipPlayer();
        int ends = 0;
        ClipState bow = player.Play(Clip("bow"));
        bow.Events.End = () => ends++;
        player.Advance(0.4f);
        player.Play(Clip("bow"));
        Assert.Equal(0.4f, bow.Time, 0.001f);
        player.Advance(0.7f);
        player.Advance(0.7f);
        // Time runs on after the end: 0.4 and twice 0.7 make 1.8 lengths, and still the end was
        // told only once.
        Assert.Equal((1, 1.8f), (ends, MathF.Round(bow.NormalizedTime, 3)));
        player.Play(Clip("bow"), 0f);
        // Bow had passed its end, so playing it again starts it at 0. Its End handler is kept and
        // counts a second time below.
        Assert.Equal(0f, bow.Time);
        player.Advance(1.1f);
        Assert.Equal(2, ends);

        // From the start onto itself: what was shown fades out of itself.
        Quaternion bent = player.Pose[Bone.Chest];
        player.Play(Clip("bow"), 0.4f, fromStart: true);
        Assert.Equal((0f, true), (bow.Time, bow.Weight > ClipState.Weightless));
        Assert.True(ClipMeasures.AngleBetween(bent, player.Pose[Bone.Chest]) < 1f);
        player.Advance(0.2f);
        // Half of the fade is over, so the chest has left the bent pose but is not yet upright.
        Assert.InRange(ClipMeasures.AngleBetween(bent, player.Pose[Bone.Chest]), 15f, 45f);
    }

    [Fact]
    public void The_last_pose_can_be_held_and_a_written_time_shows_at_once()
    {
        var player = new ClipPlayer();
        ClipState bow = player.Play(Clip("bow"), 0f);
        // This is the largest float below 1, so it shows the last pose without reaching the end.
        bow.NormalizedTime = 0.99999994f;
        bow.IsPaused = true;
        float pitch = Maths.Angles(player.Pose[Bone.Chest]).X;
        Assert.Equal(60f, pitch, 0.1f);
        Quaternion[] held = player.Pose.Turns.ToArray();
        player.Advance(10f);
        Assert.Equal(held, player.Pose.Turns.ToArray());

        player.Play(Clip("bow"));
        // Before, only the state was paused. Here the whole player is, and the pose must not
        // change either.
        player.IsPaused = true;
        player.Advance(10f);
        Assert.Equal(held, player.Pose.Turns.ToArray());
        player.IsPaused = false;
        // With nothing playing any more, the player keeps showing the last pose instead of falling
        // back to another.
        player.StopAll();
        player.Advance(1f);
        Assert.Equal(held, player.Pose.Turns.ToArray());
    }

    [Fact]
    public void A_layer_covers_the_parts_it_has_until_it_fades()
    {
        var player = new ClipPlayer();
        player.Play(Clip("rest"));
        player.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.Head;
        ClipState bow = player.Play(Clip("nod"), 0.2f, ClipPlayer.StoryLayer);
        // Half of nod is where the head is bent furthest, by 40 degrees. Speed 0 holds it there,
        // so only the layer's weight changes the angle.
        bow.NormalizedTime = 0.5f;
        bow.Speed = 0f;
        player.Advance(0.1f);
        // In an empty layer the clip has full weight at once and the layer itself fades in. After
        // half of the 0.2 s the effective weight is 0.5, which makes 20 of the 40 degrees.
        Assert.Equal((1f, 0.5f), (bow.Weight, MathF.Round(bow.EffectiveWeight, 3)));
        Assert.Equal(20f, Maths.Angles(player.Pose[Bone.Head]).X, 0.5f);
        player.Advance(0.2f);
        Assert.Equal(40f, Maths.Angles(player.Pose[Bone.Head]).X, 0.5f);
        player.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.1f);
        player.Advance(0.2f);
        Assert.Equal(0f, Maths.Angles(player.Pose[Bone.Head]).X, 0.5f);
        // A layer that has faded to 0 lets go of its clip.
        Assert.Null(player.Layers[ClipPlayer.StoryLayer].Current);
    }

    [Fact]
    public void A_mixer_blends_by_speed_and_direction_in_one_phase()
    {
        var mixer = new Mixer
        {
            Clips =
            [
                new MixerClip { Clip = Clip("rest") },
                new MixerClip { Clip = Clip("stride"), At = new Vector2(0f, 0.25f) },
                new MixerClip { Clip = Clip("dash"), At = new Vector2(0f, 1f) },
                new MixerClip { Clip = Clip("side"), At = new Vector2(1f, 0f) },
            ],
        };
        var player = new ClipPlayer { MovesBody = true };
        ClipState state = player.Play(mixer);
        var steps = new List<(string, float)>();
        player.Marked += mark => steps.Add((mark.Clip.Name, MathF.Round(mark.Weight, 2)));

        // The blended feet cover what the blended speed says: between 1 and 4 m/s at full speed 4.
        (Vector2 Direction, Vector3 Speed)[] expected =
        [
            (new(0f, 0.125f), new(0f, 0f, 0.5f)), (new(0f, 0.25f), new(0f, 0f, 1f)), (new(0f, 0.625f), new(0f, 0f, 2.5f)),
            (new(0f, 3f), new(0f, 0f, 4f)), (new(1f, 0f), new(4f, 0f, 0f)), (new Vector2(0.70711f, 0.70711f), new(2.8284f, 0f, 2.8284f)),
        ];
        // A direction of 0.125 lies halfway between rest and stride and gives 0.5 m/s, and 0.625
        // halfway between stride and dash gives 2.5. A direction of 3 lies beyond the last clip
        // and stays at 4. The slanting one splits the same 4 m/s into 2.83 each way.
        foreach ((Vector2 direction, Vector3 speed) in expected)
        {
            state.Direction = direction;
            player.Step(0.1f);
            Assert.True(Vector3.Distance(speed * 0.1f, player.PendingMove.Move) < 0.002f, $"{direction} moves by {player.PendingMove.Move}");
            player.MoveBody();
        }

        state.Parameter = 0.625f;
        // From 0.95 the next step passes the loop's end, where both clips have their mark at 0.
        // Each is told once with its own share, and Clear drops those heard in the loop above.
        state.NormalizedTime = 0.95f;
        steps.Clear();
        player.Advance(0.1f);
        Assert.Equal([("stride", 0.5f), ("dash", 0.5f)], steps);
    }

    [Fact]
    public void Whoever_has_two_fast_ways_ahead_still_steps_backwards_as_fast_as_he_goes()
    {
        var mixer = new Mixer { KeepsUp = true };
        foreach (string name in (string[])["rest", "dash", "sprint", "back", "runback"])
        {
            // The clips sit at their own speeds in metres a second, so the parameter below is a
            // speed and not a share.
            mixer.Clips.Add(new MixerClip { Clip = Clip(name), At = new Vector2(0f, Clip(name).Travel.Z / Clip(name).Length) });
        }

        var player = new ClipPlayer { MovesBody = true };
        ClipState state = player.Play(mixer);
        // The values -3 and 7 lie beyond the quickest clips, at -2 and 6. With KeepsUp the move
        // still has to match them.
        foreach (float speed in (float[])[-0.5f, -1f, -1.5f, -2f, -3f, 2f, 5f, 7f])
        {
            state.Parameter = speed;
            player.Step(0.1f);
            Assert.Equal(speed * 0.1f, player.PendingMove.Move.Z, 0.002f);
            player.MoveBody();
        }
    }

    [Fact]
    public void A_clip_moves_its_body_only_when_asked()
    {
        using var game = new TestGame();
        SceneObject thing = game.World.Create("Walker");
        // Turned by 90 degrees, the body faces along X, so the clip's 2 m ahead lead from (1, 0,
        // 1) to (3, 0, 1).
        thing.Transform.Place(new Vector3(1f, 0f, 1f), Maths.Turn(90f));
        ClipPlayer player = thing.Add<ClipPlayer>();
        player.Play(Clip("turnabout"), 0f);
        game.Frames(30);
        // MovesBody has not been set yet, so the clip plays on the spot.
        Assert.Equal(new Vector3(1f, 0f, 1f), thing.Transform.Position);
        player.Play(Clip("turnabout"), 0f, fromStart: true);
        player.MovesBody = true;
        game.Frames(70);
        Assert.True(Vector3.Distance(new Vector3(3f, 0f, 1f), thing.Transform.Position) < 0.01f, $"{thing.Transform.Position}");
        // The clip's 90 degrees add to the 90 at the start. Abs is needed because 180 and -180 are
        // the same direction.
        Assert.Equal(180f, MathF.Abs(thing.Transform.Yaw), 0.1f);
    }

    [Fact]
    public void Content_names_clips_and_mixers_and_a_missing_clip_stands_in()
    {
        using var game = new TestGame();
        game.Author("clips/a.txt", Standing + "clip rest 2 loop\n0 use stand\nclip stride 1 loop travel 1.5\n0 use stand");
        game.Author("clips/b.txt", "clip broken 1\n0 use nothing");
        // "Stride" is written with a capital here and still has to find the clip named "stride".
        game.Author("moves.json", """{ "is": "Mixer", "clips": [ { "clip": "rest" }, { "clip": "Stride", "at": [0, 0.5] } ] }""");
        Mixer mixer = game.Host.Assets.Get<Mixer>("moves")!;
        ClipPlayer player = game.World.Create("Sari").Add<ClipPlayer>();
        player.Play(new ClipTransition(mixer))!.Parameter = 0.5f;
        player.Step(0.5f);
        // At 0.5 the mixer shows stride alone, which travels 1.5 m a second and so 0.75 m in half
        // a second.
        Assert.Equal(0.75f, player.PendingMove.Move.Z, 0.001f);

        MotionClip missing = game.Host.Animation.ClipOf("stridde");
        // The same missing name is asked for twice, yet the list below may hold only one error for
        // it.
        game.Host.Animation.ClipOf("stridde");
        player.Play(missing);
        game.Frames(2);
        // A transition that names nothing gives null and adds no error.
        Assert.Null(player.Play(new ClipTransition()));
        Assert.Collection(game.Errors,
            error => Assert.Contains("clips/b.txt(2)", error),
            error => Assert.Contains("no clip 'stridde'; is 'stride' meant?", error));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Makers_see_a_scarecrow_where_content_names_a_clip_that_is_not_there(bool isDeveloper)
    {
        using var game = new TestGame(isDeveloper: isDeveloper);
        game.Author("moves.json", """{ "is": "Mixer", "clips": [ { "clip": "stridde" } ] }""");
        Mixer mixer = game.Host.Assets.Get<Mixer>("moves")!;
        ClipPlayer player = game.World.Create("Sari").Add<ClipPlayer>();
        player.Play(mixer);
        game.Frames(3);
        float span = Vector3.Distance(player.Pose.JointOf(Bone.LeftHand), player.Pose.JointOf(Bone.RightHand));
        // Both cases report the missing clip exactly once, but only a developer sees the arms
        // spread, with the hands more than 1.2 m apart.
        Assert.Equal(isDeveloper, span > 1.2f);
        Assert.Contains("stridde", Assert.Single(game.Errors));
    }

    [Fact]
    public void A_hand_holds_on_to_the_partner_wherever_he_goes()
    {
        using var game = new TestGame();
        ClipPlayer holder = game.World.Create("Budi").Add<ClipPlayer>(), held = game.World.Create("Sari").Add<ClipPlayer>();
        // The partner stands 0.7 m ahead and is turned round, so the two face each other.
        held.Transform.Place(new Vector3(0f, 0f, 0.7f), Maths.Turn(180f));
        held.Play(Clip("nod"));
        ClipLibrary clips = Read("clip hold 1 loop with nod .7\n0 use stand | rhand@fchest 0 0 .15 | lhand@fhead 0 0 .12");
        holder.Partner = held;
        holder.Play(clips.Find("hold")!);
        for (int i = 0; i < 20; i++)
        {
            // The partner drifts a little in each frame and nods as well, so a hold worked out
            // only once would be left behind.
            held.Transform.Position += new Vector3(0.003f, 0f, -0.002f);
            game.Frames(1);
            // The point is fixed to the partner's chest, so its offset turns with that bone before
            // it goes into the world. The hand may miss it by less than 3 cm.
            Vector3 wanted = held.Transform.PointToWorld(held.Pose.JointOf(Bone.Chest) + Vector3.Transform(new Vector3(0f, 0.165f, 0.138f), held.Pose[Bone.Chest]));
            Assert.True(Vector3.Distance(wanted, holder.Transform.PointToWorld(holder.Pose.JointOf(Bone.RightHand))) < 0.03f);
        }
    }
}
