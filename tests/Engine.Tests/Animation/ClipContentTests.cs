/*
 * Checks the clips of the content folder as they are played: their measures, feet that stay
 * planted while a body speeds up and stops, the speed of mixed steps, and the cost of a crowd. The
 * clips are loaded once, on first use, and shared by the tests. Some tests move the body
 * themselves and tell the mixer a matching speed, while the fighters' test goes the other way and
 * reads from PendingMove how far the clips would carry the body.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Xunit.Abstractions;

namespace Corvane.Engine.Tests.Animation;

public class ClipContentTests(ITestOutputHelper output)
{
    /// <summary>
    /// A problem while loading throws out of the Lazy, which keeps the exception and throws it
    /// again at each later use. One broken clip therefore fails each test that needs the library.
    /// </summary>
    private static readonly Lazy<ClipLibrary> s_clips = new(() =>
    {
        var clips = new ClipLibrary();
        clips.AddFolder(Path.Combine(ContentFolder.Find(), "data", "clips"), problem => throw new ContentException(problem));
        return clips;
    });

    [Fact]
    public void All_clips_keep_their_measure()
    {
        output.WriteLine(ClipMeasures.Heading);
        var faults = new List<string>();
        foreach (MotionClip clip in s_clips.Value.All)
        {
            ClipMeasures measures = ClipMeasures.Of(clip);
            output.WriteLine(measures.ToString());
            // The limits are joined inside a negation so that NaN, which fails any comparison,
            // counts as a fault. Knee angles are written out but have no limit.
            if (!(measures.Slide < 0.02f && measures.OutOfReach < 0.01f && measures.Turn < 60f && measures.Below < 0.065f && measures.Waist < 65f && measures.Neck < 95f))
            {
                // Faults are collected instead of asserted one by one, so a single run names each
                // clip that breaks a limit.
                faults.Add(measures.ToString());
            }
        }

        Assert.True(faults.Count == 0, $"{ClipMeasures.Heading}\n{string.Join('\n', faults)}");
    }

    /// <summary>
    /// Each row holds a name for messages, the full speed in metres a second and the turning in
    /// degrees a second.
    /// </summary>
    public static TheoryData<string, float, float> Ways => new()
    {
        { "walk", 1.3f, 0f }, { "between walk and run", 2.6f, 0f }, { "run", 4.2f, 0f }, { "sprint", 5.5f, 0f }, { "turn on the spot", 0f, 120f }, { "run in a curve", 3.5f, 60f },
    };

    [Theory]
    [MemberData(nameof(Ways))]
    public void Planted_feet_stay_put_from_the_first_step_to_the_last(string way, float fullSpeed, float turning)
    {
        using var game = new TestGame();
        Transform body = game.World.Create("Walker").Transform;
        ClipPlayer player = body.Object.Add<ClipPlayer>();
        ClipState state = player.Play(Mixer.BySpeed(5.5f, Clip("idle"), Clip("walk"), Clip("run"), Clip("sprint")));
        Vector3?[] planted = [null, null];
        float speed = 0f, worst = 0f, hips = player.Pose.JointOf(Bone.Hips).Y, jerk = 0f;
        string where = "";
        for (int frame = 0; frame < 300; frame++)
        {
            // The body stands, starts after frame 30 and is told to stop at frame 200, so both
            // changes of pace are measured as well as the steady way.
            bool isGoing = frame is > 30 and < 200;
            // Each frame closes a sixth of the gap: towards 4.2 the speed goes 0.7, then 1.28. On
            // the way down it would only creep towards zero, so the next line cuts it off below
            // 0.05.
            speed += ((isGoing ? fullSpeed : 0f) - speed) / 6f;
            speed = speed < 0.05f ? 0f : speed;
            body.Yaw += isGoing ? turning / 60f : 0f;
            body.Position += body.Forward * (speed / 60f);
            // The parameter is the share of the mixer's full speed of 5.5. It must match the
            // distance moved in this frame, or the feet would slide through the test's own fault.
            state.Parameter = speed / 5.5f;
            game.Frames(1);
            // Only frames on the way count for the jerk, but the last height is kept in each
            // frame, so the first step is compared with the frame just before it.
            jerk = MathF.Max(jerk, !isGoing ? 0f : MathF.Abs(player.Pose.JointOf(Bone.Hips).Y - hips));
            hips = player.Pose.JointOf(Bone.Hips).Y;
            Matrix4x4 matrix = body.ToWorld;
            for (int foot = 0; foot < 2; foot++)
            {
                Vector3 toes = Vector3.Transform(player.Pose.JointOf(foot == 0 ? Bone.RightToes : Bone.LeftToes), matrix);
                // Toes higher than 2.4 cm count as lifted. Their place is forgotten, and the next
                // touch sets a new one.
                if (toes.Y > 0.024f)
                {
                    planted[foot] = null;
                    continue;
                }

                // The slide is measured from the first touch and not from the frame before, so a
                // slow creep adds up and is found.
                planted[foot] ??= toes;
                float slide = Maths.Level(toes - planted[foot]!.Value).Length();
                if (slide > worst)
                {
                    (worst, where) = (slide, $"{(foot == 0 ? "right" : "left")} in frame {frame}");
                }
            }
        }

        output.WriteLine($"{way}: {worst * 100f:0.0} cm, {where}; the hips move up or down by {jerk * 100f:0.0} cm in a frame");
        Assert.True(jerk < 0.02f, $"{way}: in one frame the hips move up or down by {jerk * 100f:0.0} cm");
        Assert.True(worst < 0.02f, $"{way}: the {where} has slid {worst * 100f:0.0} cm");
    }

    [Fact]
    public void Whoever_is_carried_into_a_blow_steps_after_it_instead_of_leaning_like_a_plank()
    {
        using var game = new TestGame();
        Transform body = game.World.Create("Fighter").Transform;
        ClipPlayer player = body.Object.Add<ClipPlayer>();
        player.Play(Clip("street_idle"));
        game.Frames(30);
        player.Play(Clip("street_cross"), 0.05f, fromStart: true);
        for (int frame = 0; frame < 20; frame++)
        {
            // Eight frames carry the body 0.36 m forward in all. The twelve after them give the
            // feet time to catch up.
            body.Position += body.Forward * (frame < 8 ? 0.045f : 0f);
            game.Frames(1);
        }

        // Both values are in body space, where Z points ahead. One foot has to be in front of the
        // hips, or the body would lean forward with nothing under it.
        float front = MathF.Max(player.Pose.JointOf(Bone.LeftToes).Z, player.Pose.JointOf(Bone.RightToes).Z), hips = player.Pose.JointOf(Bone.Hips).Z;
        Assert.True(front > hips, $"his hips are {(hips - front) * 100f:0} cm before his front foot");
    }

    [Fact]
    public void Fighters_keep_their_speed_in_every_direction()
    {
        Mixer mixer = Mixer.BySpeed(4.2f, Clip("street_idle"), Clip("walk_fwd"), Clip("walk_back"), Clip("walk_left"), Clip("walk_right"),
            Clip("run_fight"), Clip("run_back"), Clip("run_left"), Clip("run_right"));
        var player = new ClipPlayer();
        ClipState state = player.Play(mixer);
        for (float speed = 0.3f; speed < 2.4f; speed += 0.3f)
        {
            for (float yaw = -180f; yaw < 180f; yaw += 30f)
            {
                Vector3 way = Vector3.Transform(new Vector3(0f, 0f, speed), Maths.Turn(yaw));
                // The direction is a share of the full speed of 4.2, so 2.1 m/s straight ahead
                // becomes (0, 0.5).
                state.Direction = new Vector2(way.X, way.Z) / 4.2f;
                player.Step(0.1f);

                // Nobody runs sideways as fast as ahead, which bends the ways in between.
                Vector3 moved = player.PendingMove.Move / 0.1f;
                // The clips may miss the wanted way by up to 16 degrees, but the speed by no more
                // than a twentieth.
                Assert.True(Maths.Angle(way, moved) < 16f && MathF.Abs(moved.Length() - speed) < 0.05f * speed, $"{speed} m/s to {yaw}° gives {moved}");
                player.MoveBody();
            }
        }
    }

    [Fact]
    public void A_hundred_walking_people_cost_little_time_and_no_memory()
    {
        using var game = new TestGame();
        // All hundred players share one mixer. What differs between them is in the state that Play
        // returns.
        Mixer walking = Mixer.BySpeed(5.5f, Clip("idle"), Clip("walk"), Clip("run"), Clip("sprint"));
        var bodies = new List<Transform>();
        for (int i = 0; i < 100; i++)
        {
            bodies.Add(game.World.Create("Walker").Transform);
            bodies[i].Object.Add<ClipPlayer>().Play(walking).Parameter = 0.3f;
        }

        game.Frames(1);

        // Other tests run beside this one and the code is still being compiled, so the quickest frame says what it costs.
        double best = double.MaxValue;
        long allocated = long.MaxValue;
        // At least 100 frames run. After that the loop ends as soon as some frame took less than 2
        // ms and the latest one allocated nothing, or after 3000 frames at the latest. The time is
        // the best of all frames, the memory that of the last.
        for (int frame = 0; frame < 3000 && (frame < 100 || best >= 2.0 || allocated > 0); frame++)
        {
            foreach (Transform body in bodies)
            {
                // The bodies move as fast as the parameter 0.3 says, and outside the measured
                // stretch, so only Advance and Finish are counted.
                body.Position += new Vector3(0f, 0f, 0.3f * 5.5f / 60f);
            }

            long before = GC.GetAllocatedBytesForCurrentThread();
            long start = Stopwatch.GetTimestamp();
            game.Host.Animation.Advance();
            game.Host.Animation.Finish();
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            allocated = GC.GetAllocatedBytesForCurrentThread() - before;
        }

        output.WriteLine($"{best:0.00} ms");
        Assert.Equal(0, allocated);
        Assert.True(best < 2.0, $"a frame takes {best:0.00} ms");
    }

    private static MotionClip Clip(string name) => s_clips.Value.Find(name)!;
}
