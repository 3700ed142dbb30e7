/*
 * Plays frames on a PlayerCourse and measures where the bones of the player end up: on steps,
 * before a bench, through a pause, in a jump and over a kerb. Clips gives the playback of the
 * current player, At reads the place of a bone from it, and SoleOf turns the height of an ankle
 * into that of the sole. Heights are in metres, and the floor lies at zero. The limits are
 * tolerances on the visible pose, so they depend on the course having run long enough to settle.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Player.Feet;

namespace Corvane.Game.Tests.Player;

public sealed class FeetTests : IDisposable
{
    private readonly PlayerCourse _course = new();

    private ClipPlayer Clips => _course.Player.Animator!.Playback!;

    public void Dispose() => _course.Dispose();

    [Fact]
    public void EachSoleStandsOnItsOwnStepWithTheKneeInFront()
    {
        // The box reaches from x = 0.03 to 2.03 and its top lies at 0.2, so its edge runs just
        // beside the middle of the body and only one foot finds it.
        _course.Box(new Vector3(1.03f, 0.1f, 0f), new Vector3(2f, 0.2f, 2f));
        _course.Body.Position = new Vector3(0f, 0.2f, 0f);
        _course.Wait(2f);
        float top = _course.Body.Position.Y;
        // He may have turned round meanwhile.
        (Bone upper, Bone lower) = At(Bone.RightFoot).X > At(Bone.LeftFoot).X ? (Bone.RightFoot, Bone.LeftFoot) : (Bone.LeftFoot, Bone.RightFoot);
        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(Clips.Turned));
        Assert.Equal(0.2f, SoleOf(upper), 0.02f);
        Assert.Equal(0f, SoleOf(lower), 0.02f);
        Assert.True(At(Bone.Hips).Y < top + 0.85f, $"The hips are {At(Bone.Hips).Y - top} m above the higher foot.");
        // Counting on from a thigh gives its knee and then its foot, so this relies on the order
        // of the Bone values. The knee is compared with the middle of the line from hip to foot:
        // it may lie at most 1 cm behind that, seen the way he looks.
        Assert.All(new[] { Bone.LeftUpperLeg, Bone.RightUpperLeg }, thigh =>
        {
            Vector3 straight = Vector3.Lerp(At(thigh), At(thigh + 2), 0.5f);
            Assert.True(Vector3.Dot(At(thigh + 1) - straight, ahead) >= -0.01f, $"{thigh}: knee at {At(thigh + 1)}, leg from {At(thigh)} to {At(thigh + 2)}");
        });
    }

    [Fact]
    public void NoFootRestsOnABenchThatTheBodyStandsBefore()
    {
        // The bench begins at z = 0.23 and is 0.44 high. A sole that took it for ground would
        // stand far above the 0.1 allowed here.
        _course.Box(new Vector3(0f, 0.22f, 0.4f), new Vector3(1.6f, 0.44f, 0.34f));
        Clips.Play(_course.Host.Animation.ClipOf("guard_idle")!);
        _course.Wait(2f);
        Assert.InRange(SoleOf(Bone.RightFoot), -0.02f, 0.1f);
        Assert.InRange(SoleOf(Bone.LeftFoot), -0.02f, 0.1f);
    }

    [Fact]
    public void APauseChangesNothingInThePoseNorAfterIt()
    {
        _course.Box(new Vector3(0f, 0f, 0f), new Vector3(4f, 0.4f, 40f), Maths.Turn(0f, -12f));
        _course.Hold(Engine.Input.Key.W, 1f);
        // The key stays down, so the pause falls in the middle of a run on the tilted slab and not
        // in a pose at rest.
        _course.Hold(Engine.Input.Key.W);
        _course.Frame();
        // The turns are copied into an array, so that later frames can't change what they are
        // compared with.
        Quaternion[] before = [.. Clips.Pose.Turns];
        Vector3 hips = At(Bone.Hips);
        _course.Host.Time.TakeHold("test");
        _course.Frame();
        _course.Wait(2f);
        Assert.Equal(hips, At(Bone.Hips));
        Assert.Equal(before, Clips.Pose.Turns.ToArray());
        _course.Host.Time.ReleaseHold("test");
        _course.Wait(0.5f);
        // One component that isn't a number makes the length so too; a time step of zero carried
        // on past the pause would show here.
        Assert.All(Clips.Pose.Turns.ToArray(), turn => Assert.True(float.IsFinite(turn.Length())));
    }

    [Fact]
    public void InTheAirTheClipsHaveTheFeetAndTheGroundIsLeftAndEnteredOnce()
    {
        FootIK feet = _course.Player.FootIK!;
        int left = 0, entered = 0;
        // Both are counted from before the jump, so a ground lost or found twice in one leap gives
        // more than (1, 1).
        feet.GroundedExited += () => left++;
        feet.GroundedEntered += _ => entered++;
        _course.Hold(Engine.Input.Key.Space, 0.1f);
        _course.Wait(0.1f);
        Assert.Equal(ValidationType.ForceInvalid, feet.Validation);
        _course.Wait(2f);
        Assert.Equal((1, 1, ValidationType.CheckIsGrounded), (left, entered, feet.Validation));
    }

    [Fact]
    public void AKerbIsClimbedWithoutAJerk()
    {
        // The kerb begins at z = 2 and is 0.16 high. Taken in one frame it would lift the hips by
        // far more than the 0.06 allowed.
        _course.Box(new Vector3(0f, 0.08f, 5f), new Vector3(10f, 0.16f, 6f));
        _course.Hold(Engine.Input.Key.W);
        float worstBody = 0f, worstPicture = 0f;
        (float hips, float eye) = (At(Bone.Hips).Y, _course.Host.Cameras.Main!.View.Forward.Y);
        for (int i = 0; i < 90; i++)
        {
            _course.Frame();
            worstBody = MathF.Max(worstBody, MathF.Abs(At(Bone.Hips).Y - hips));
            worstPicture = MathF.Max(worstPicture, MathF.Abs(_course.Host.Cameras.Main!.View.Forward.Y - eye));
            (hips, eye) = (At(Bone.Hips).Y, _course.Host.Cameras.Main!.View.Forward.Y);
        }

        // Without this check he could pass by never reaching the kerb at all.
        Assert.True(_course.Body.Position.Y > 0.15f);
        Assert.True(worstBody < 0.06f && worstPicture < 0.003f, $"In one frame the hips rise {worstBody} m and the view turns by {worstPicture}.");
    }

    private Vector3 At(Bone bone) => Clips.SocketOf(bone).Transform.Position;

    /// <summary>
    /// The ankle height is that of the model skeleton, so it is scaled to his own: at half the
    /// height half of it is taken off.
    /// </summary>
    private float SoleOf(Bone foot) => At(foot).Y - Skeleton.AnkleHeight * Clips.Height / Skeleton.Height;
}
