/*
 * Plays keys on a PlayerCourse and checks where the body goes and what is seen of it: run,
 * braking, lean, clips, turning at rest, and ways past people, furniture and posts. Hold with a
 * time presses a key, lets the time pass and lets go; without a time the key stays down until
 * Release. Body.Yaw is where he faces for the game and the forward of the model is what one sees,
 * and several tests depend on the two being read apart. Play runs one fixed course of keys at a
 * given frame rate and returns a Run to compare.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Player;

namespace Corvane.Game.Tests.Player;

public sealed class MovingTests
{
    /// <summary>
    /// The longest time in seconds from pressing Space until he has left the ground.
    /// </summary>
    private const float StartsWithin = 0.1f;

    /// <summary>
    /// End is where he stands before the jump. Length adds up the straight distances covered under
    /// each key, not the curved way, and serves as the measure for the tolerance on End.
    /// </summary>
    private readonly record struct Run(Vector3 End, float Length, float JumpHeight, float JumpDelay);

    [Fact]
    public void TheSameKeysLeadTheSameWayAtEveryFrameRate()
    {
        // The middle one, at 60 frames per second, is what the others are measured by. After 10 m
        // of way an end may lie less than 0.2 m off.
        Run[] runs = [.. new[] { 30, 60, 144 }.Select(Play)];
        string told = string.Join(" ", runs);
        Assert.All(runs, run =>
        {
            Assert.True(Vector3.Distance(run.End, runs[1].End) < runs[1].Length * 0.02f, told);
            Assert.True(MathF.Abs(run.JumpHeight - 1.2f) < 0.04f, told);
            Assert.True(run.JumpDelay <= StartsWithin + 1e-3f, told);
        });
    }

    [Fact]
    public void Who_stops_a_run_catches_himself_but_not_between_two_keys()
    {
        using var course = new PlayerCourse();
        bool IsBraking() => course.Player.Animator!.IsBraking;
        course.Hold(Key.W, 1f);
        // One frame without any key lies between W and D. It is too short for a stop, so he must
        // not be caught braking by it.
        course.Frame();
        course.Hold(Key.D, 0.5f);
        Assert.False(IsBraking());
        course.Wait(0.1f);
        Assert.True(IsBraking());
        // A new key ends the braking within 0.05 s; he needn't come to a stand first.
        course.Hold(Key.W);
        course.Wait(0.05f);
        Assert.False(IsBraking());
        course.Wait(0.5f);
        course.Release(Key.W);
        course.Wait(1f);
        Assert.Equal((false, 0f), (IsBraking(), course.Player.Speed));
    }

    /// <summary>What he holds doesn't lean with him, so that it would hang beside his hand.</summary>
    [Fact]
    public void Who_is_stopped_in_the_middle_of_a_bend_stands_upright()
    {
        using var course = new PlayerCourse();
        float Leans() => Maths.Angle(Vector3.UnitY, course.Player.model!.Transform.Up);
        course.Hold(Key.W);
        course.Wait(1f);
        course.Hold(Key.D);
        course.Wait(0.1f);
        // The lean is taken while he bends, and checked below to be more than one degree.
        // Otherwise he would also count as upright if he had never leant.
        float before = Leans();
        course.Player.Hold("talk");
        course.Wait(0.3f);
        Assert.True(before > 1f, $"he never leant: {before}");
        Assert.Equal(0f, Leans(), 0.1f);
    }

    [Fact]
    public void Who_stands_takes_his_ease_and_sets_off_with_a_step_of_its_own()
    {
        using var course = new PlayerCourse();
        string Clip() => course.Player.Animator!.Playback!.Current!.Motion.Name;
        course.Wait(1.5f);
        Assert.Equal("arga_stand", Clip());
        course.Hold(Key.W);
        course.Wait(0.1f);
        Assert.Equal("arga_start", Clip());
        course.Wait(0.5f);
        // A run is a mixture of clips and has no single name to compare, so the clip is looked for
        // among those mixed.
        Assert.Contains("arga_run", Assert.IsType<Mixer>(course.Player.Animator!.Playback!.Current!.Motion).Clips.Select(moving => moving.Clip!.Name));
        course.Release(Key.W);
        course.Wait(1.4f);
        Assert.Equal("arga_stand", Clip());
        // With Left Control held he has no starting step: 0.1 s after W the motion is a mixture
        // already, where it was "arga_start" above.
        course.Hold(Key.LeftControl);
        course.Hold(Key.W);
        course.Wait(0.1f);
        Assert.IsType<Mixer>(course.Player.Animator!.Playback!.Current!.Motion);
    }

    /// <summary>Only what one sees of him turns: what lies before him still answers, and the next key leads where it always does.</summary>
    [Fact]
    public void Who_has_run_against_a_wall_turns_to_the_room_without_facing_otherwise()
    {
        using var course = new PlayerCourse();
        course.Box(new Vector3(0f, 1.5f, 3f), new Vector3(12f, 3f, 0.2f));
        course.Hold(Key.W, 1.5f);
        // The yaw of the model, levelled so that a lean doesn't count. It is compared with the yaw
        // of the body, which must not change while he waits.
        float SeenYaw() => Maths.Yaw(Maths.Level(course.Player.model!.Transform.Forward));
        (Vector3 place, float yaw, Vector3 view) = (course.Body.Position, course.Body.Yaw, course.Host.Cameras.Main!.View.Forward);
        course.Wait(3f);
        Assert.InRange(MathF.Abs(Maths.DeltaAngle(yaw, SeenYaw())), 0f, 40f);

        // Only who waits there turns round.
        course.Wait(22f);
        Assert.InRange(MathF.Abs(Maths.DeltaAngle(yaw, SeenYaw())), 100f, 180f);
        Assert.Equal(yaw, course.Body.Yaw, 0.01f);
        Assert.True(Vector3.Distance(place, course.Body.Position) < 0.2f && Vector3.Distance(view, course.Host.Cameras.Main.View.Forward) < 0.05f);
        // The wall lies towards positive Z, so a head that looks into the room has a negative part
        // along that axis.
        Vector3 head = course.Player.Animator!.Playback!.SocketOf(Bone.Head).Transform.Forward;
        Assert.True(Vector3.Dot(head, Vector3.UnitZ) < 0f, $"His head looks to {head}.");

        // D still leads towards positive X, as it did before he turned, and once he moves the
        // model and the body face the same way again.
        course.Hold(Key.D, 0.3f);
        Assert.True(course.Body.Position.X > place.X + 0.4f);
        Assert.Equal(course.Body.Yaw, SeenYaw(), 1f);
    }

    /// <summary>Metres ahead of where he stops.</summary>
    [Theory]
    [InlineData(1.5f)]
    [InlineData(5f)]
    public void Nobody_turns_his_back_to_what_he_has_come_for(float ahead)
    {
        using var course = new PlayerCourse();
        course.Hold(Key.W, 1f);
        course.Wait(0.2f);
        Vector3 goal = course.Body.Position + course.Body.Forward * ahead;
        // The goal is given as a function that is asked for the place. In the six seconds after
        // that he may turn aside, by 30 degrees at least, but less than a right angle, so the goal
        // stays before him.
        course.Host.Services.Resolve<PlayerRegistry>()!.Interest = () => goal;
        course.Wait(6f);
        float aside = Maths.Angle(Maths.Level(course.Player.model!.Transform.Forward), Maths.Level(goal - course.Body.Position));
        Assert.InRange(aside, 30f, 85f);
    }

    /// <summary>Behind him is a corner without another way out.</summary>
    [Fact]
    public void Nobody_is_locked_in_by_somebody_who_stands_in_the_only_way()
    {
        using var course = new PlayerCourse();
        // The two boxes leave a gap 0.8 wide, from x = -0.4 to 0.4. The guard in its middle has a
        // radius of 0.28, which leaves 0.12 on either side: nobody fits through without his giving
        // way.
        course.Box(new Vector3(-1.4f, 1f, 2f), new Vector3(2f, 2f, 1f));
        course.Box(new Vector3(1.4f, 1f, 2f), new Vector3(2f, 2f, 1f));
        SceneObject guard = course.Host.World.Create("Guard");
        guard.Transform.Position = new Vector3(0f, 0f, 2f);
        CharacterBody body = guard.Add<CharacterBody>();
        (body.Center, body.Radius, body.Height) = (new Vector3(0f, 0.875f, 0f), 0.28f, 1.75f);
        var way = new WayPast(body);

        // These steps build on each other: the first half second ends at the guard, and the next
        // walk starts from there and gets past. After the spawn at z = 1 he must be a hindrance
        // again, so the way opened once doesn't stay open.
        Assert.True(Walks(0.5f) < 1.6f, "He is there, like a wall.");
        Assert.True(Walks(1.5f) > 3f);
        course.Spawn(new Vector3(0f, 0f, 1f));
        Assert.True(Walks(0.3f) < 1.6f, "The next time he is in the way again.");

        float Walks(float seconds)
        {
            course.Hold(Key.W);
            // The walk ends by the clock of the course. Watch has to follow every frame, since it
            // is what lets the way open while he pushes.
            for (double end = course.Host.Time.RealNow + seconds; course.Host.Time.RealNow < end;)
            {
                course.Frame();
                way.Watch(course.Player);
            }

            course.Release(Key.W);
            return course.Body.Position.Z;
        }
    }

    /// <summary>Two chairs and a table have him between them; he only holds the key.</summary>
    [Fact]
    public void Whoever_has_run_between_chairs_gets_out_and_past_them()
    {
        using var course = new PlayerCourse();
        // The chairs leave 0.65 between them and end at z = 1.2, where the table begins. He starts
        // at 0.7 in this pocket with W leading straight at the table, so he must first get back
        // out to go round.
        course.Box(new Vector3(-0.55f, 0.5f, 0.8f), new Vector3(0.45f, 1f, 0.8f));
        course.Box(new Vector3(0.55f, 0.5f, 0.8f), new Vector3(0.45f, 1f, 0.8f));
        course.Box(new Vector3(0f, 0.5f, 1.4f), new Vector3(0.8f, 1f, 0.4f));
        course.Spawn(new Vector3(0f, 0f, 0.7f));
        course.Hold(Key.W, 4f);
        Assert.True(course.Body.Position.Z > 3f, $"He is still there: {course.Body.Position}");
    }

    /// <summary>The back of a bus stop, whose wall stands on a ledge as high as his knees, between posts: he runs against it at a slant, and goes along it.</summary>
    [Theory]
    [InlineData(35f)]
    [InlineData(50f)]
    [InlineData(-50f)]
    public void Whoever_runs_along_a_wall_gets_past_its_posts(float slant)
    {
        using var course = new PlayerCourse();
        Quaternion turn = Maths.Turn(slant);
        Vector3 along = Vector3.Transform(Vector3.UnitZ, turn), off = Vector3.Transform(slant > 0f ? -Vector3.UnitX : Vector3.UnitX, turn);
        Vector3 wall = new Vector3(0f, 0f, 1f) - off * 0.1f;
        // This box is centred on the ground, so only 0.45 of its height of 0.9 stands above it;
        // the other two reach up 2 m.
        course.Box(wall, new Vector3(0.1f, 0.9f, 12f), turn);
        course.Box(wall - off * 0.7f, new Vector3(0.1f, 4f, 12f), turn);
        course.Box(wall + along * 1.2f + off * 0.12f, new Vector3(0.14f, 4f, 0.14f), turn);
        course.Spawn(new Vector3(0f, 0f, -0.3f));
        course.Hold(Key.W, 4f);
        // Only the way along the wall counts, so drifting off from it doesn't pass. The post
        // stands 1.2 m along, and 3 m is well beyond it.
        Assert.True(Vector3.Dot(course.Body.Position, along) > 3f, $"He is still there: {course.Body.Position}");
    }

    private static Run Play(int framesPerSecond)
    {
        using var course = new PlayerCourse(framesPerSecond);
        float length = 0f;
        foreach (Key key in new[] { Key.W, Key.D, Key.S })
        {
            Vector3 start = course.Body.Position;
            course.Hold(key, 1.2f);
            length += Vector3.Distance(start, course.Body.Position);
        }

        // He comes to rest before his place is taken, so the end includes the run-out, and the
        // jump starts from a stand.
        course.Wait(1f);
        Vector3 end = course.Body.Position;
        double pressed = course.Host.Time.RealNow, left = 0.0;
        course.Hold(Key.Space);
        float top = 0f;
        while (course.Host.Time.RealNow < pressed + 1.0)
        {
            course.Frame();
            top = MathF.Max(top, course.Body.Position.Y);
            // The first frame more than 1 cm above the ground sets the time, and later ones leave
            // it. Zero means "not yet", so without a jump the delay comes out negative, and it is
            // the height that fails the test.
            left = left == 0.0 && top > 0.01f ? course.Host.Time.RealNow : left;
        }

        return new Run(end, length, top, (float)(left - pressed));
    }
}
