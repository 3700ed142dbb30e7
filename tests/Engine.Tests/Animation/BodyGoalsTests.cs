/*
 * Checks how hooks on a ClipPlayer pull the animated body towards goals for feet, hands, gaze and
 * spine, and how sockets follow the result. A test adds hooks, lets the shared game run frames and
 * then reads the pose. Many hooks capture local variables of their test, so a goal or weight can
 * change between frames without a second hook. xunit builds a new instance for each test case, so
 * hooks and errors of one case do not reach the next. The pose is kept in body space and skeleton
 * measure, which JointOf turns into world places.
 */
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Tests.Animation;

public sealed class BodyGoalsTests : IDisposable
{
    private readonly TestGame _game = new();
    private readonly Transform _body;
    private readonly ClipPlayer _player;

    public BodyGoalsTests()
    {
        // The body stands off the origin and is turned by 130 degrees, so a mix-up of body space
        // and world space shows as a wrong place instead of passing by chance.
        _body = _game.World.Create("Budi").Transform;
        _body.Place(new Vector3(3f, 1f, -2f), Maths.Turn(130f));
        _player = _body.Object.Add<ClipPlayer>();
        _player.Height = 1.6f;
    }

    public void Dispose() => _game.Dispose();

    private float Scale => _player.Height / Skeleton.Height;

    /// <summary>
    /// Scale comes before PointToWorld, because the pose knows nothing of the player's height.
    /// Goals hand out joints in world space already, which is why hooks use goals.JointOf and the
    /// checks use this method.
    /// </summary>
    private Vector3 JointOf(Bone bone) => _body.PointToWorld(_player.Pose.JointOf(bone) * Scale);

    [Fact]
    public void A_foot_on_a_step_stands_on_it_and_both_knees_point_forward()
    {
        const float Step = 0.2f;
        _game.Frames(1);
        // Both heights are taken before the hook exists, so they are the measure for what it
        // changes.
        float right = JointOf(Bone.RightFoot).Y, left = JointOf(Bone.LeftFoot).Y;
        _player.AddHook(goals =>
        {
            // The hips sink by 3 cm while the right foot has to keep its height, so the right knee
            // must bend too and not only the one on the step.
            goals.Hips -= new Vector3(0f, 0.03f, 0f);
            goals.LeftFoot.Place = goals.LeftFoot.Animated + new Vector3(0f, Step, 0f);
            goals.RightFoot.PlaceWeight = goals.LeftFoot.PlaceWeight = 1f;
            goals.RightFoot.TurnWeight = goals.LeftFoot.TurnWeight = 1f;
        }, 0);
        _game.Frames(2);
        Assert.Equal(right, JointOf(Bone.RightFoot).Y, 0.01f);
        Assert.Equal(left + Step, JointOf(Bone.LeftFoot).Y, 0.01f);
        foreach (Bone thigh in (Bone[])[Bone.RightUpperLeg, Bone.LeftUpperLeg])
        {
            // With the order thigh, knee, foot in Bone, this runs from the middle between hip
            // joint and foot to the knee. It therefore points the way the knee bends, and a
            // positive dot product with Forward means that it bends ahead.
            Vector3 knee = JointOf(thigh + 1) - (JointOf(thigh) + JointOf(thigh + 2)) / 2f;
            Assert.True(Vector3.Dot(knee, _body.Forward) > 0f, $"the knee of {thigh} bends backwards");
        }

        // The sole counts as flat if the foot's turn moves the up axis by less than one degree.
        Quaternion sole = _player.Pose[Bone.LeftFoot];
        Assert.True(Maths.Angle(Vector3.UnitY, Vector3.Transform(Vector3.UnitY, sole)) < 1f);
    }

    [Fact]
    public void Hands_reach_their_goal_or_stretch_towards_it_and_weight_0_changes_no_bit()
    {
        _game.Frames(1);
        // The array is a copy, so later frames cannot change what is compared.
        Quaternion[] plain = _player.Pose.Turns.ToArray();
        Vector3 near = default, far = default;
        // The hook reads this variable when it runs. At 0 the goals are set but carry no weight,
        // and the turns must then equal the plain ones exactly, without a tolerance.
        float weight = 0f;
        _player.AddHook(goals =>
        {
            // 0.3 m ahead of the shoulder is within the arm's reach and 3 m is far beyond it, so
            // one hook covers both the hit and the stretch.
            near = goals.JointOf(Bone.RightUpperArm) + _body.Forward * 0.3f;
            far = goals.JointOf(Bone.LeftUpperArm) + _body.Forward * 3f;
            (goals.RightHand.Place, goals.RightHand.PlaceWeight) = (near, weight);
            (goals.LeftHand.Place, goals.LeftHand.PlaceWeight) = (far, weight);
        }, 0);
        // A paused clip adds no movement of its own, so any difference comes from the goals. Hooks
        // still run while the player is paused, as the check after the weight is raised needs.
        _player.IsPaused = true;
        _game.Frames(3);
        Assert.Equal(plain, _player.Pose.Turns.ToArray());

        weight = 1f;
        _game.Frames(1);
        Assert.True(Vector3.Distance(near, JointOf(Bone.RightHand)) < 0.002f);
        Vector3 shoulder = JointOf(Bone.LeftUpperArm), hand = JointOf(Bone.LeftHand);
        // The arm has to be nearly straight but may not grow: from shoulder to hand there must be
        // between 98 % of 0.531 and 0.532, both in skeleton measure times Scale.
        Assert.InRange(Vector3.Distance(shoulder, hand), 0.98f * 0.531f * Scale, 0.532f * Scale);
        // A goal out of reach still sets the direction, so the hand must lie on the line from
        // shoulder to goal within half a degree.
        Assert.True(Maths.Angle(far - shoulder, hand - shoulder) < 0.5f);
    }

    [Fact]
    public void Whoever_is_looked_at_only_now_and_then_stands_just_like_one_who_always_is()
    {
        ClipPlayer seldom = _game.World.Create("Agus").Add<ClipPlayer>();
        seldom.Height = _player.Height;
        // Both stand in the same place because the look goal below is a fixed world point, which
        // would ask for other angles from elsewhere.
        seldom.Transform.Place(_body.Position, _body.Rotation);
        MotionClip wave = ClipReader.Read("""
            clip wave 0.4 loop
            0 hips 0 .92 0 turn 0 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0 | rhand .3 -.1 .3 10 40 | lhand -.23 -.53 .03 8 0 | rfoot .10 0 .02 8 0 0 | lfoot -.10 0 .02 -8 0 0
            .2 hips .05 .8 0 | rhand .4 .3 .2 30 80
            """, "test")[0];
        float lift = 0f;
        for (int frame = 0; frame < 60; frame++)
        {
            // The clip restarts with a fade in frames 5, 30 and 55. The last one falls into the
            // pause of frames 51 to 55, so a restart while paused is covered too.
            if (frame % 25 == 5)
            {
                Each(player => player.Play(wave, 0.1f, fromStart: true));
            }

            if (frame == 20)
            {
                Each(player => player.AddHook(goals => goals.LookAt(new Vector3(9f, 2f, 4f), 0.1f, 0.7f, 1f), 0));
            }
            else if (frame == 40)
            {
                Each(player => player.AddHook(goals =>
                {
                    goals.LeftHand.Place = goals.LeftHand.Animated + new Vector3(0f, lift, 0f);
                    (goals.LeftHand.PlaceWeight, goals.LeftHand.Grip) = (1f, 0.8f);
                }, 1));
            }

            // The value is written before the frame runs, so the hooks of both players read the
            // same lift for it.
            lift = frame * 0.004f;
            Each(player => (player.Transform.Position, player.IsPaused) = (player.Transform.Position + new Vector3(0.02f, 0f, 0f), frame is > 50 and < 56));
            _game.Frames(1);
            // This read sets the two players apart and must stay. The test reads _player in each
            // frame, but seldom only in frames 9, 19 and so on up to 59.
            _ = _player.Pose;
            if (frame % 10 == 9)
            {
                // Gaze is compared before the pose of seldom is read, so it has to be up to date
                // by itself.
                Assert.Equal(_player.Gaze, seldom.Gaze);
                Assert.Equal(_player.Pose.Turns.ToArray(), seldom.Pose.Turns.ToArray());
                Assert.Equal(_player.Pose.Joints.ToArray(), seldom.Pose.Joints.ToArray());
            }
        }

        // Without this check, two gazes that both stayed at zero would pass the comparisons above.
        Assert.NotEqual(Vector2.Zero, seldom.Gaze);

        void Each(Action<ClipPlayer> act)
        {
            act(_player);
            act(seldom);
        }
    }

    [Fact]
    public void A_hand_closes_as_far_as_it_shall_wherever_its_arm_went_and_the_other_one_stays_as_it_was()
    {
        // Null asks for no grip and leaves the hand as the clip has it, which differs from 0, an
        // open hand.
        float? grip = null;
        _player.AddHook(goals =>
        {
            (goals.RightHand.Place, goals.RightHand.PlaceWeight) = (goals.JointOf(Bone.RightUpperArm) + _body.Forward * 0.3f, 1f);
            (goals.RightHand.Turn, goals.RightHand.TurnWeight) = (_body.Rotation * Maths.Turn(70f, 20f), 1f);
            goals.RightHand.Grip = grip;
        }, 0);
        _player.IsPaused = true;
        // Each call of Bend runs a frame of its own before it reads the pose. The pause keeps the
        // clip from moving the hand between these calls.
        float asInClip = Bend(Bone.RightHand), other = Bend(Bone.LeftHand);
        foreach ((float closed, float least, float most) in ((float, float, float)[])[(0f, 0f, 30f), (0.5f, 60f, 120f), (1f, 150f, 180f)])
        {
            grip = closed;
            Assert.InRange(Bend(Bone.RightHand), least, most);
            Assert.Equal(other, Bend(Bone.LeftHand), 0.1f);
        }

        grip = null;
        Assert.Equal(asInClip, Bend(Bone.RightHand), 0.1f);

        float Bend(Bone hand)
        {
            _game.Frames(1);
            // The angle between the turns of the hand and of the bone two after it, in degrees.
            // Abs is needed because a quaternion and its negative are the same turn, and Min
            // because rounding above 1 would make Acos return NaN. A dot product of 0.7071 gives
            // twice 45, so 90 degrees.
            return 2f * MathF.Acos(MathF.Min(1f, MathF.Abs(Quaternion.Dot(_player.Pose[hand], _player.Pose[hand + 2])))) / Maths.DegreesToRadians;
        }
    }

    [Fact]
    public void Hooks_ask_in_their_order_and_a_failing_one_stops_nobody()
    {
        string asked = "";
        // The hooks are added as 5, 9, 1, 1, so the order "abc" can only come from their numbers.
        // The failing hook shares number 1 with "a" and was added before it, so "a" also shows
        // that the round goes on after a failure.
        _player.AddHook(_ => asked += "b", 5);
        _player.AddHook(_ => asked += "c", 9);
        _player.AddHook(_ => throw new InvalidOperationException("no grip"), 1);
        _player.AddHook(_ => asked += "a", 1);
        _game.Frames(1);
        Assert.Equal("abc", asked);
        Assert.Contains(_game.Errors, error => error.Contains("no grip") && error.Contains("Budi"));
    }

    [Fact]
    public void The_gaze_follows_until_the_neck_ends_and_the_spine_reaches_evenly()
    {
        Vector3 target = default;
        float yaw = 50f;
        _player.AddHook(goals =>
        {
            // The goal is set anew from the head's joint in each frame, one metre away, so yaw
            // alone decides the angle.
            target = goals.JointOf(Bone.Head) + Vector3.Transform(Vector3.UnitZ, _body.Rotation * Maths.Turn(yaw));
            goals.LookAt(target, 0f, 1f);
        }, 0);
        _game.Frames(1);
        // Turns in the pose are relative to the body and not to the parent bone, so the body's
        // rotation is enough to bring the head's forward axis into the world.
        Vector3 Gaze() => Vector3.Transform(Vector3.UnitZ, _body.Rotation * _player.Pose[Bone.Head]);
        Assert.True(Maths.Angle(target - JointOf(Bone.Head), Gaze()) < 1f);
        yaw = 150f;
        _game.Frames(1);
        // 150 degrees is more than the neck allows, so the angle between chest and head has to
        // stop at FurthestLook.
        Assert.Equal(BodyGoals.FurthestLook, Maths.Angle(Vector3.Transform(Vector3.UnitZ, _body.Rotation * _player.Pose[Bone.Chest]), Gaze()), 0.5f);

        Vector3 goal = default;
        _player.AddHook(goals =>
        {
            Vector3 start = goals.JointOf(Bone.Spine);
            // The line from spine to neck is taken into body space, pitched by 25 degrees there
            // and taken back. A turn keeps its length, so bending alone can reach the goal.
            goal = start + Vector3.Transform(goals.JointOf(Bone.Neck) - start, _body.Rotation * Maths.Turn(0f, 25f) * Quaternion.Inverse(_body.Rotation));
            goals.ReachWithSpine(Bone.Spine, Bone.Neck, goal);
        }, 1);
        _game.Frames(1);
        Assert.True(Vector3.Distance(goal, JointOf(Bone.Neck)) < 0.01f);
    }

    [Theory]
    [InlineData(-20f, 65f)]
    [InlineData(20f, -65f)]
    [InlineData(12f, 176f)]
    [InlineData(-12f, -176f)]
    public void Whoever_leans_and_looks_aside_holds_his_head_upright(float lean, float aside)
    {
        _player.AddHook(goals =>
        {
            // The spine bends before the look is asked for, so LookAt has to make up for a lean
            // that is already there.
            goals.Bend(Bone.Spine, Maths.Turn(0f, lean));
            goals.LookAt(goals.JointOf(Bone.Head) + Vector3.Transform(Vector3.UnitZ * 40f, _body.Rotation * Maths.Turn(aside)), 0.2f, 0.9f);
        }, 0);
        _game.Frames(1);
        // This is the head's sideways axis in the world. If the head is upright its Y is 0, and
        // 0.06 allows a tilt of about 3.4 degrees.
        Vector3 ear = Vector3.Transform(Vector3.UnitX, _body.Rotation * _player.Pose[Bone.Head]);
        Assert.InRange(ear.Y, -0.06f, 0.06f);
    }

    /// <summary>Where a target lies in degrees aside, how much the head turns to it, and what is left to the eyes.</summary>
    [Theory]
    [InlineData(25f, 0f, 1f, 25f)]
    [InlineData(-80f, 0f, 1f, -BodyGoals.FurthestAside)]
    [InlineData(40f, 1f, 1f, 0f)]
    [InlineData(25f, 0f, 0f, 0f)]
    public void Eyes_go_the_way_that_the_head_leaves(float aside, float headWeight, float eyesWeight, float gaze)
    {
        _player.AddHook(goals =>
        {
            // The angle counts from where the head points already. With 25 degrees aside and a
            // head weight of 0 the eyes get all 25, with a head weight of 1 nothing is left for
            // them, and 80 degrees to the other side stops at FurthestAside.
            Vector3 ahead = Vector3.Transform(Vector3.UnitZ, goals.TurnOf(Bone.Head) * Maths.Turn(aside));
            goals.LookAt(goals.JointOf(Bone.Head) + ahead * 40f, 0f, headWeight, eyesWeight);
        }, 0);
        _game.Frames(1);
        Assert.Equal(gaze, _player.Gaze.X, 1f);
    }

    [Fact]
    public void A_socket_is_never_a_frame_old()
    {
        _game.Frames(1);
        Transform socket = _player.SocketOf(Bone.RightHand).Transform;
        SceneObject sword = _game.World.Create("Sword", socket);
        Assert.Same(socket.Object, _player.SocketOf(Bone.RightHand));
        Assert.True(Vector3.Distance(JointOf(Bone.RightHand), sword.Transform.Position) < 1e-4f);

        Vector3 before = sword.Transform.Position;
        // No frame runs between the move and the check, so the socket has to follow its body when
        // it is read.
        _body.Position += new Vector3(0f, 2f, 0f);
        Assert.True(Vector3.Distance(before + new Vector3(0f, 2f, 0f), sword.Transform.Position) < 1e-4f);

        _player.AddHook(goals =>
        {
            (goals.RightHand.Place, goals.RightHand.PlaceWeight) = (goals.JointOf(Bone.RightUpperArm) + new Vector3(0f, -0.3f, 0f), 1f);
        }, 0);
        _game.Frames(1);
        // The goal hangs 0.3 m below the shoulder. The sword must be there after the very frame in
        // which the hook first ran, and not one frame later.
        Assert.True(Vector3.Distance(JointOf(Bone.RightUpperArm) + new Vector3(0f, -0.3f, 0f), sword.Transform.Position) < 0.002f);
    }
}
