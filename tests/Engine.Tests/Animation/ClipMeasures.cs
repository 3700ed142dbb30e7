/*
 * Steps through a clip, solves the whole body at each step and keeps the worst value of each
 * measure. Of drives this: it carries the root's place and turn along, samples and solves, then
 * lets MeasureFoot and MeasureKnee widen the extremes. Two things pass from one step to the next,
 * the bone turns of the step before and the place where each foot was planted. Heading and
 * ToString lay out the results as a table.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Tests.Animation;

/// <summary>What can be measured about a clip, at 120 steps a second on the whole body.</summary>
internal sealed class ClipMeasures
{
    private const float Step = 1f / 120f;

    private ClipMeasures(string name)
    {
        Name = name;
    }

    /// <summary>
    /// The spacing matches the column widths in ToString, so a change to one needs the same change
    /// in the other.
    /// </summary>
    public static string Heading => $"{"clip",-22} slide reach hips  neck  bone               floor  knees";

    public string Name { get; }

    /// <summary>Metres a planted foot moves before it is lifted.</summary>
    public float Slide { get; private set; }

    /// <summary>Metres that legs are too short for a planted foot.</summary>
    public float OutOfReach { get; private set; }

    /// <summary>Degrees the chest is turned against the hips, and the head against the chest.</summary>
    public float Waist { get; private set; }

    public float Neck { get; private set; }

    /// <summary>The most that one bone turns in one step.</summary>
    public float Turn { get; private set; }

    /// <summary>
    /// The bone and the time that belong to Turn. They are set together with it, so the table shows
    /// where in the clip to look.
    /// </summary>
    public Bone Turned { get; private set; }

    public float TurnedAt { get; private set; }

    /// <summary>Metres that a joint sinks into the ground, beyond what a body lying there may.</summary>
    public float Below { get; private set; }

    /// <summary>
    /// It starts at the largest angle possible, so the first knee measured replaces it. A straight
    /// leg has 0 degrees.
    /// </summary>
    public float LeastKnee { get; private set; } = 180f;

    public float MostKnee { get; private set; }

    public static ClipMeasures Of(MotionClip clip)
    {
        var measures = new ClipMeasures(clip.Name);
        var pose = new Pose();
        Span<Quaternion> before = stackalloc Quaternion[Skeleton.BoneCount];
        Vector3?[] planted = [null, null];
        Vector3 place = Vector3.Zero;
        float yaw = 0f;
        // The time is worked out from i instead of being summed up, so rounding errors do not
        // grow. A clip shorter than one step is still measured once, at time 0.
        for (int i = 0; i * Step <= clip.Length; i++)
        {
            float time = i * Step;
            if (i > 0)
            {
                RootStep step = clip.Move((time - Step) / clip.Length, time / clip.Length, clip.IsLooping);
                // The move is in the space of the body as it stood before this step. It must be
                // turned by the old yaw, so yaw grows only afterwards.
                place += Vector3.Transform(step.Move, Maths.Turn(yaw));
                yaw += step.Yaw;
            }

            clip.Sample(time, out Stance stance);
            PoseSolver.Solve(stance, pose);
            measures.MeasureFoot(stance.RightFoot, pose.JointOf(Bone.RightToes), place, yaw, ref planted[0]);
            measures.MeasureFoot(stance.LeftFoot, pose.JointOf(Bone.LeftToes), place, yaw, ref planted[1]);
            measures.Waist = MathF.Max(measures.Waist, MathF.Abs(Maths.DeltaAngle(stance.Turn.X, stance.Chest.X)));
            measures.Neck = MathF.Max(measures.Neck, MathF.Abs(Maths.DeltaAngle(stance.Chest.X, stance.Head.X)));
            for (int bone = 0; bone < Skeleton.BoneCount; bone++)
            {
                // Below starts at 0, so joints above the ground, which give a negative number
                // here, change nothing.
                measures.Below = MathF.Max(measures.Below, -pose.Joints[bone].Y);
                // The first step has none before it to compare with, so its angle is 0 and the
                // empty buffer is not read.
                float angle = i == 0 ? 0f : AngleBetween(before[bone], pose.Turns[bone]);
                if (angle > measures.Turn)
                {
                    (measures.Turn, measures.Turned, measures.TurnedAt) = (angle, (Bone)bone, time);
                }
            }

            // The next Solve writes into the same pose, so the turns are copied, and only after
            // they were compared.
            pose.Turns.CopyTo(before);
            measures.MeasureKnee(pose, Bone.RightUpperLeg);
            measures.MeasureKnee(pose, Bone.LeftUpperLeg);
        }

        return measures;
    }

    public override string ToString() => string.Create(CultureInfo.InvariantCulture,
        $"{Name,-22} {Slide * 100f,4:0.0}  {OutOfReach * 100f,4:0.0}  {Waist,3:0}   {Neck,3:0}   {Turn,3:0} {Turned,-13} {TurnedAt,4:0.00} {Below * 100f,3:0}   {LeastKnee,2:0}-{MostKnee:0}");

    /// <summary>
    /// A quaternion and its negative are the same turn, hence Abs, and Min keeps rounding above 1
    /// from giving NaN. A dot product of 0.5 gives 120 degrees.
    /// </summary>
    public static float AngleBetween(Quaternion a, Quaternion b) =>
        2f * MathF.Acos(MathF.Min(1f, MathF.Abs(Quaternion.Dot(a, b)))) * Maths.RadiansToDegrees;

    private void MeasureFoot(in FootStance foot, Vector3 toes, Vector3 place, float yaw, ref Vector3? planted)
    {
        // A foot is planted only if it is within a millimetre of the ground, not aloft and not
        // pitched below 0. Otherwise its anchor is dropped, and the next planting starts a new
        // measure.
        if (foot.Place.Y > 0.001f || foot.Aloft > 0f || foot.Pitch < 0f)
        {
            planted = null;
            return;
        }

        OutOfReach = MathF.Max(OutOfReach, Maths.Level(toes - foot.Place).Length());
        // The toes are measured where the clip's own travel has carried them. In a walking clip a
        // planted foot moves back in body space, and the root's move has to cancel that.
        Vector3 now = Maths.Level(place + Vector3.Transform(toes, Maths.Turn(yaw)));
        planted ??= now;
        Slide = MathF.Max(Slide, Vector3.Distance(now, planted.Value));
    }

    private void MeasureKnee(Pose pose, Bone thigh)
    {
        Vector3 knee = pose.Joints[(int)thigh + 1];
        // The angle between the directions of thigh and shin: 0 for a straight leg, 90 for one
        // bent like that of somebody sitting on a chair.
        float bend = Maths.Angle(knee - pose.Joints[(int)thigh], pose.Joints[(int)thigh + 2] - knee);
        LeastKnee = MathF.Min(LeastKnee, bend);
        MostKnee = MathF.Max(MostKnee, bend);
    }
}
