/*
 * Checks how the cloth of a skirt and a ponytail hang and swing on a moving body. A model is made
 * by hand from the skeleton and a few columns of points. In each frame WriteBones first puts the
 * bones where the body is, then Hanging.Move turns the bones of the columns. Both work on the one
 * shared array _bones, from which HemOf reads where a hem has got to.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Tests.Animation;

public sealed class HangingTests
{
    private const float Hem = 0.56f;

    private readonly PersonModel _model = MakeSkirt();
    /// <summary>
    /// Holds the bones of the skeleton and, from Skeleton.BoneCount on, those of the columns; it
    /// has to be long enough for both.
    /// </summary>
    private readonly Matrix4x4[] _bones = new Matrix4x4[64];
    private readonly Pose _pose = new();

    private static PersonModel MakeSkirt()
    {
        // Eight columns go round the hips in steps of 45 degrees from 24, with the sine as X and
        // the cosine as Z. Column 0 is in front on the right, columns 3 (159 degrees) and 4 (204
        // degrees) are behind; the tests choose their columns by this.
        var columns = new HangingColumn[8];
        for (int i = 0; i < columns.Length; i++)
        {
            (float sin, float cos) = MathF.SinCos((24f + i * 45f) * Maths.DegreesToRadians);
            columns[i] = new HangingColumn(HangingKind.Cloth, Bone.Hips, Skeleton.BoneCount + i, [new(sin * 0.18f, 0.975f, cos * 0.13f), new(sin * 0.23f, Hem, cos * 0.18f)]);
        }

        // The upper points are appended in the order of the columns, so that each stands at the
        // index its column has as FirstBone. The lower point needs no joint: HemOf moves it with
        // the bone above it.
        return new PersonModel { Joints = [.. Skeleton.Joints, .. columns.Select(column => column.Points[0])], Columns = columns };
    }

    /// <summary>Where the hem hangs below a column.</summary>
    private Vector3 HemOf(int column) => Vector3.Transform(_model.Columns[column].Points[1], _bones[_model.Columns[column].FirstBone]);

    /// <summary>
    /// Begins with a new Hanging, so no swing is carried over from an earlier call. The last frame
    /// stays in _bones for the assertions.
    /// </summary>
    private void Play(in Stance stance, float seconds, float frameTime, Func<float, Vector3>? path = null)
    {
        PoseSolver.Solve(stance, _pose);
        var hanging = new Hanging(_model);
        for (float time = 0f; time < seconds; time += frameTime)
        {
            _model.WriteBones(_pose, Matrix4x4.CreateTranslation(path?.Invoke(time) ?? Vector3.Zero), _bones);
            hanging.Move(frameTime, _bones);
        }
    }

    /// <summary>
    /// The same bounds hold for short and for long frames, so the result must not depend on how
    /// finely time is cut.
    /// </summary>
    [Theory]
    [InlineData(1f / 240f)]
    [InlineData(1f / 60f)]
    [InlineData(0.1f)]
    public void A_skirt_hangs_down_from_somebody_who_stands(float frameTime)
    {
        Play(Stance.Standing, 3f, frameTime);
        for (int i = 0; i < _model.Columns.Length; i++)
        {
            Vector3 hem = HemOf(i);
            Assert.InRange(hem.Y, Hem - 0.06f, Hem + 0.10f);
            Assert.InRange(Maths.Level(hem).Length(), 0.08f, 0.40f);
        }
    }

    [Fact]
    public void Nothing_moves_on_somebody_in_the_rest_pose()
    {
        _model.WriteBones(new Pose(), Matrix4x4.CreateRotationY(0.35f), _bones);
        // LetHang changes _bones in place, so the hems have to be noted before.
        Vector3[] before = [.. _model.Columns.Select((_, i) => HemOf(i))];
        Hanging.LetHang(_model, _bones);
        Assert.All(before, (hem, i) => Assert.True(Vector3.Distance(hem, HemOf(i)) < 0.06f, $"column {i} went from {hem} to {HemOf(i)}"));
    }

    [Fact]
    public void Cloth_lies_on_a_raised_thigh_and_hangs_behind()
    {
        Stance stance = Stance.Standing;
        stance.RightFoot = new FootStance { Place = new Vector3(0.1f, 0.55f, 0.45f), Aloft = 1f };
        Play(stance, 1.5f, 1f / 60f);
        Vector3 knee = Vector3.Transform(_model.Joints[(int)Bone.RightLowerLeg], _bones[(int)Bone.RightLowerLeg]);
        Assert.True(knee.Y > 0.75f, "the test needs a raised knee");

        // The column over the right thigh goes along; the one opposite stays down.
        Assert.True(HemOf(0).Y > 0.7f, $"the hem hangs at {HemOf(0).Y} in front of a knee at {knee.Y}");
        Assert.InRange(HemOf(4).Y, Hem - 0.06f, Hem + 0.12f);
    }

    [Fact]
    public void It_lags_behind_who_starts_to_run_and_comes_to_rest_when_he_stands()
    {
        // Runs at 4 metres a second and stands from 0.4 s on, at 1.6 m. A play of 0.38 s therefore
        // ends in full motion, one of 4 s long after the halt.
        static Vector3 Path(float time) => new(0f, 0f, 4f * MathF.Min(time, 0.4f));
        Play(Stance.Standing, 0.38f, 1f / 60f, Path);
        float body = Vector3.Transform(_model.Joints[0], _bones[0]).Z;
        // Column 3 hangs at the back; the further its hem trails, the smaller its Z seen from the
        // body.
        float behind = HemOf(3).Z - body;
        Play(Stance.Standing, 4f, 1f / 60f, Path);
        float resting = HemOf(3).Z - Vector3.Transform(_model.Joints[0], _bones[0]).Z;
        Assert.True(behind < resting - 0.04f, $"{behind} in motion, {resting} at rest");

        Matrix4x4[] before = [.. _bones];
        var hanging = new Hanging(_model);
        float furthest = 0f;
        for (int i = 0; i < 300; i++)
        {
            _model.WriteBones(_pose, Matrix4x4.Identity, _bones);
            hanging.Move(1f / 60f, _bones);
            // The first 241 frames, about four seconds, are for settling. After that each frame is
            // compared with the one before, which the copy below keeps.
            if (i > 240)
            {
                furthest = MathF.Max(furthest, Vector3.Distance(HemOf(0), Vector3.Transform(_model.Columns[0].Points[1], before[_model.Columns[0].FirstBone])));
            }

            _bones.CopyTo(before, 0);
        }

        Assert.True(furthest < 0.001f, $"still trembles by {furthest * 1000f} mm a frame");
    }

    [Fact]
    public void A_paused_game_moves_nothing_and_no_frame_allocates()
    {
        PoseSolver.Solve(Stance.Standing, _pose);
        var hanging = new Hanging(_model);
        for (int i = 0; i < 30; i++)
        {
            // 0.05 m in a sixtieth of a second is 3 metres a second, so the cloth is still in
            // motion when time stops and would show a drift.
            _model.WriteBones(_pose, Matrix4x4.CreateTranslation(0f, 0f, i * 0.05f), _bones);
            hanging.Move(1f / 60f, _bones);
        }

        Vector3 hem = HemOf(2);
        Assert.Equal(0, Allocation.Of(() =>
        {
            for (int i = 0; i < 100; i++)
            {
                // No WriteBones comes between: Move gets back the bones it has left there itself,
                // and a frame without length must keep them to the last digit.
                hanging.Move(0f, _bones);
            }
        }));
        Assert.Equal(hem, HemOf(2));
    }

    /// <summary>A cut may turn somebody on the spot: a ponytail that stayed where it was would hang before her breast, or lie inside her head.</summary>
    [Theory]
    [InlineData(60f)]
    [InlineData(120f)]
    [InlineData(180f)]
    public void Whoever_is_turned_round_between_two_pictures_has_her_ponytail_behind_her(float turn)
    {
        Vector3 head = Skeleton.Joints[(int)Bone.Head];
        // Four points make three bones, hence Take(3) for the joints; the tip is moved by the last
        // bone, FirstBone + 2.
        var column = new HangingColumn(HangingKind.Hair, Bone.Head, Skeleton.BoneCount, [head + new Vector3(0f, 0.2f, -0.13f), head + new Vector3(0f, 0.12f, -0.17f), head + new Vector3(0f, 0.03f, -0.16f), head + new Vector3(0f, -0.05f, -0.14f)]);
        var model = new PersonModel { Joints = [.. Skeleton.Joints, .. column.Points.Take(3)], Columns = [column] };
        PoseSolver.Solve(Stance.Standing, _pose);
        var hanging = new Hanging(model);
        for (int i = 0; i < 200; i++)
        {
            Matrix4x4 body = Matrix4x4.CreateRotationY(i < 100 ? 0f : turn * Maths.DegreesToRadians);
            model.WriteBones(_pose, body, _bones);
            hanging.Move(1f / 60f, _bones);
            // The transpose of a pure rotation is its inverse, so 'own' is the tip as seen from
            // the body, whichever way it faces. This is checked in each frame, also in frame 100,
            // where the turn happens at once.
            Vector3 end = Vector3.Transform(column.Points[3], _bones[column.FirstBone + 2]), own = Vector3.Transform(end, Matrix4x4.Transpose(body));
            Assert.True(own.Z < -0.06f && MathF.Abs(own.X) < 0.06f, $"after {i} pictures its end is at {own}");
        }
    }
}
