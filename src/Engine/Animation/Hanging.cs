/*
 * Simulates hair and skirts as columns of points and turns the result into one matrix for each
 * stiff piece. Move finds the goals, carries the points along with the body, runs whole steps of
 * Step and Settle, and ends with WriteBones. Step moves the points freely; Settle then corrects
 * them against lengths, trunk, legs and floor, and returns part of the correction as speed.
 * Points, speeds, goals and holds share one flat numbering, and the first point of a column is its
 * root, pinned to the body. The skeleton's matrices must be posed before Move, which reads them
 * throughout.
 */
using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation;

/// <summary>
/// Lets one person's hair and skirt swing. Columns of stiff pieces hang from the body; a raised leg carries the cloth,
/// so that skirts cover the thighs in a squat, on a chair and in a kick.
/// </summary>
public sealed class Hanging
{
    /// <summary>
    /// The simulation runs in steps of this fixed length. KeptSpeed, Farthest and the pulls in Step
    /// count per step, so changing this alone changes how everything swings.
    /// </summary>
    private const float StepTime = 1f / 60f;

    /// <summary>
    /// Caps the work after a slow frame: a frame of half a second still runs 4 steps, and the rest
    /// of its time is dropped.
    /// </summary>
    private const int MostSteps = 4;

    /// <summary>
    /// The share of its speed that a point keeps from one step to the next; after 60 steps about 1
    /// % is left.
    /// </summary>
    private const float KeptSpeed = 0.93f;

    private const float Gravity = 9.81f * 0.75f;

    /// <summary>No point moves farther in a step, in metres.</summary>
    private const float Farthest = 0.085f;

    /// <summary>
    /// Lowest height of a hanging point, measured from y = 0 in the space of the bones.
    /// </summary>
    private const float Floor = 0.022f;

    /// <summary>Nobody goes so far between two pictures, nor turns his head below this cosine: he was put there by a cut.</summary>
    private const float FarthestStep = 1.5f, MostTurned = 0.87f;

    private readonly PersonModel _model;
    private readonly Vector3[] _points;
    private readonly Vector3[] _speeds;
    private readonly Vector3[] _goals;
    /// <summary>
    /// How firmly a leg holds each point, from 0 to 1. Settle clears it for cloth and Carry raises
    /// it, which happens only for the first point below a root.
    /// </summary>
    private readonly float[] _held;
    /// <summary>
    /// Where each column begins in the flat arrays: columns of 4 and 3 points start at 0 and 4.
    /// </summary>
    private readonly int[] _starts;
    private Vector3 _body, _look;
    /// <summary>
    /// Time not yet simulated, less than one step between calls.
    /// </summary>
    private float _time;
    private bool _isNew = true;

    public Hanging(PersonModel model)
    {
        _model = model;
        _starts = new int[model.Columns.Length];
        int count = 0;
        for (int i = 0; i < _starts.Length; i++)
        {
            _starts[i] = count;
            count += model.Columns[i].Points.Length;
        }

        _points = new Vector3[count];
        _speeds = new Vector3[count];
        _goals = new Vector3[count];
        _held = new float[count];
    }

    public PersonModel Model => _model;

    /// <summary>For a picture that doesn't move: everything hangs as it would after a while in this pose.</summary>
    public static void LetHang(PersonModel model, Span<Matrix4x4> bones)
    {
        if (model.Columns.Length == 0)
        {
            return;
        }

        var hanging = new Hanging(model);
        // Forty steps are two thirds of a second. The first call puts the points on their goals,
        // the others let them sink and settle.
        for (int i = 0; i < 40; i++)
        {
            hanging.Move(StepTime, bones);
        }
    }

    /// <summary>After a jump to another place or pose nothing swings over from the old one.</summary>
    public void Reset() => _isNew = true;

    /// <param name="frameTime">Seconds since the last call; 0 keeps everything as it hangs.</param>
    /// <param name="bones">The matrices of the skeleton's bones; those of the columns are written behind them.</param>
    public void Move(float frameTime, Span<Matrix4x4> bones)
    {
        if (_points.Length == 0)
        {
            return;
        }

        Vector3 body = bones[(int)Bone.Hips].Translation + Vector3.TransformNormal(_model.Joints[0], bones[(int)Bone.Hips]);
        Vector3 look = Maths.Normalize(Vector3.TransformNormal(Vector3.UnitZ, bones[(int)Bone.Head]));
        FindGoals(bones);
        // A cosine of 0.87 is about 30 degrees between two calls.
        if (_isNew || Vector3.Distance(body, _body) > FarthestStep || Vector3.Dot(look, _look) < MostTurned)
        {
            _goals.CopyTo(_points, 0);
            Array.Clear(_speeds);
            _isNew = false;
            // Makes the way below zero, so a jump isn't carried into the points as movement.
            _body = body;
            _time = 0f;
            Settle(bones);
        }

        Vector3 way = body - _body;
        (_body, _look) = (body, look);
        // A frame of 0.025 s runs one step and leaves about 0.008 s for the next call. The cap
        // comes before the division, so steps can't exceed MostSteps.
        _time = MathF.Min(_time + frameTime, StepTime * MostSteps);
        int steps = (int)(_time / StepTime);
        _time -= steps * StepTime;
        CarryAlong(frameTime > 0f ? way : Vector3.Zero);
        for (int i = 0; i < steps; i++)
        {
            Step();
            Settle(bones);
        }

        WriteBones(bones);
    }

    /// <summary>Where everything would hang if it were stiff.</summary>
    private void FindGoals(ReadOnlySpan<Matrix4x4> bones)
    {
        for (int c = 0; c < _starts.Length; c++)
        {
            ref readonly HangingColumn column = ref _model.Columns[c];
            ref readonly Matrix4x4 anchor = ref bones[(int)column.Anchor];
            Vector3 top = Vector3.Transform(column.Points[0], anchor);
            _goals[_starts[c]] = top;
            for (int i = 1; i < column.Points.Length; i++)
            {
                // Half as the body leans, half as the earth pulls.
                Vector3 stiff = Vector3.TransformNormal(column.Points[i] - column.Points[0], anchor);
                // This offset doesn't go through the anchor's matrix, so it has to be scaled here.
                Vector3 plumb = (column.Points[i] - column.Points[0]) * _model.Scale;
                Vector3 level = Maths.Level(stiff);
                plumb = new Vector3(level.X, plumb.Y, level.Z);
                // Both offsets share X and Z, so only the height is blended. If the stiff piece
                // drops 0.3 m and the plumb one 0.5 m, cloth aims for 0.42 m and hair for 0.40 m.
                _goals[_starts[c] + i] = top + Vector3.Lerp(stiff, plumb, column.Kind == HangingKind.Cloth ? 0.6f : 0.5f);
            }
        }
    }

    /// <summary>Hair stays behind by 60 % of the way that its wearer goes, cloth by 40 %.</summary>
    private void CarryAlong(Vector3 way)
    {
        for (int c = 0; c < _starts.Length; c++)
        {
            float share = _model.Columns[c].Kind == HangingKind.Hair ? 0.4f : 0.6f;
            // Roots are left out, because Step puts them on their goals.
            for (int i = 1; i < _model.Columns[c].Points.Length; i++)
            {
                _points[_starts[c] + i] += way * share;
            }
        }
    }

    private void Step()
    {
        for (int c = 0; c < _starts.Length; c++)
        {
            float pull = _model.Columns[c].Kind == HangingKind.Hair ? 0.09f : 0.07f;
            _points[_starts[c]] = _goals[_starts[c]];
            for (int i = _starts[c] + 1; i < _starts[c] + _model.Columns[c].Points.Length; i++)
            {
                // The speed holds only gravity and what Settle returns. The pull towards the goal
                // is added to the move alone, so it doesn't build up speed and overshoot.
                _speeds[i] = _speeds[i] * KeptSpeed - new Vector3(0f, Gravity * StepTime, 0f);
                Vector3 move = _speeds[i] * StepTime + (_goals[i] - _points[i]) * pull;
                float length = move.Length();
                _points[i] += length > Farthest ? move * (Farthest / length) : move;
            }
        }
    }

    /// <summary>
    /// Works from the root down, since each point measures its length from the one above, which
    /// must already be settled. Runs after every step and once after a reset.
    /// </summary>
    private void Settle(ReadOnlySpan<Matrix4x4> bones)
    {
        Vector3 rightHip = JointOf(Bone.RightUpperLeg, bones), rightKnee = JointOf(Bone.RightLowerLeg, bones), rightFoot = JointOf(Bone.RightFoot, bones);
        Vector3 leftHip = JointOf(Bone.LeftUpperLeg, bones), leftKnee = JointOf(Bone.LeftLowerLeg, bones), leftFoot = JointOf(Bone.LeftFoot, bones);
        Vector3 chest = JointOf(Bone.Chest, bones);
        Vector3 up = Maths.Normalize(JointOf(Bone.Neck, bones) - chest);
        float scale = _model.Scale;
        for (int c = 0; c < _starts.Length; c++)
        {
            ref readonly HangingColumn column = ref _model.Columns[c];
            int start = _starts[c];
            for (int i = 1; i < column.Points.Length; i++)
            {
                int at = start + i;
                Vector3 before = _points[at];
                float length = Vector3.Distance(column.Points[i], column.Points[i - 1]) * scale;
                if (column.Kind == HangingKind.Cloth)
                {
                    // The way the column faces: level, from the middle axis of the model through
                    // the column's root, turned with its anchor.
                    Vector3 outward = Maths.Normalize(Maths.Level(Vector3.TransformNormal(column.Points[0] with { Y = 0f }, bones[(int)column.Anchor])));
                    _held[at] = 0f;
                    // Cloth may shrink to 72 % of its length, so it can fold. The legs come
                    // afterwards and may change the length again.
                    _points[at] = KeepLength(_points[at - 1], _points[at], length, 0.72f);
                    if (i == 1)
                    {
                        // The second leg starts from what the first one left, and the firmer hold
                        // of the two stays.
                        Carry(at, outward, length, rightHip, rightKnee);
                        Carry(at, outward, length, leftHip, leftKnee);
                    }
                    else
                    {
                        PushOut(at, rightKnee, rightFoot, 0.085f * scale, outward);
                        PushOut(at, leftKnee, leftFoot, 0.085f * scale, outward);
                    }
                }
                else
                {
                    // Out of the trunk, towards the back or the front of the shoulders.
                    Vector3 off = _points[at] - chest;
                    float along = Vector3.Dot(off, up);
                    Vector3 side = off - up * along;
                    // The room round the spine is full up to 0.16 above the chest and fades to
                    // nothing at 0.26, so hair can lie close at the neck.
                    float room = (0.13f + 0.03f) * scale * Maths.SmoothStep(0.26f * scale, 0.16f * scale, along);
                    float distance = side.Length();
                    // A point on the axis itself has no side to be pushed to, and dividing by its
                    // distance would fail.
                    if (along > -0.3f && distance < room && distance > 0.001f)
                    {
                        _points[at] += side / distance * (room - distance);
                    }

                    // Comes after the push, so hair keeps its exact length even if that brings it
                    // back towards the trunk.
                    _points[at] = KeepLength(_points[at - 1], _points[at], length, 1f);
                }

                _points[at].Y = MathF.Max(_points[at].Y, Floor);
                Vector3 corrected = _points[at] - before;
                // Returns 12 % of the speed that the correction stands for: 1 cm adds 0.072 m/s.
                // Without it, gravity would go on building up speed in a point that is held.
                _speeds[at] += corrected * (0.12f / StepTime);
                _speeds[at] = Limit(_speeds[at], 4f);
            }
        }

        HoldTogether();
    }

    /// <summary>Lets a leg that is raised towards a column take it along, at full length.</summary>
    private void Carry(int at, Vector3 outward, float length, Vector3 hip, Vector3 knee)
    {
        Vector3 thigh = Maths.Normalize(knee - hip);
        // The angle of the thigh from straight down: 0 when standing, about 1.57 when level.
        float angle = MathF.Acos(Math.Clamp(-thigh.Y, -1f, 1f));
        Vector3 level = Maths.Normalize(Maths.Level(thigh));
        float facing = Vector3.Dot(level, outward);
        float share = Maths.SmoothStep(-0.05f, 0.72f, facing);
        if (share <= 0f || angle < 0.03f)
        {
            return;
        }

        // Steeply raised thighs lift the cloth up to 0.105 radians more. A level thigh straight
        // towards the column gives 1.57 + 0.105 = 1.68, slightly above level.
        float raised = share * angle + 0.105f * Maths.SmoothStep(0.5f, 1.2f, angle) * share;
        Vector3 root = _points[at - 1];
        Vector3 now = Maths.Normalize(_points[at] - root);
        Vector3 way = Maths.Normalize(Vector3.Lerp(outward, level, share));
        // The angle of the piece from straight down, measured towards the leg; cloth that already
        // hangs higher is left where it is.
        float hanging = MathF.Atan2(Vector3.Dot(now, way), -now.Y);
        float held = share * MathF.Min(1f, angle / 1.31f);
        if (hanging < raised)
        {
            Vector3 carried = root + (way * MathF.Sin(raised) - Vector3.UnitY * MathF.Cos(raised)) * length;
            // Blends in over the first 0.10 radians, so cloth doesn't snap when a leg begins to
            // rise.
            _points[at] = Vector3.Lerp(_points[at], carried, Maths.SmoothStep(0f, 0.10f, angle));
        }

        _held[at] = MathF.Max(_held[at], held);
    }

    private void PushOut(int at, Vector3 a, Vector3 b, float radius, Vector3 outward)
    {
        Vector3 along = b - a;
        // The nearest place on the line from a to b, held between its ends; the lower bound of the
        // divisor covers a line without length.
        float share = Maths.Clamp01(Vector3.Dot(_points[at] - a, along) / MathF.Max(along.LengthSquared(), 1e-6f));
        Vector3 off = _points[at] - (a + along * share);
        float distance = off.Length();

        // Measured along the way the column faces, or cloth would slip between the legs.
        float depth = radius - Vector3.Dot(off, outward);
        // Cloth 0.02 behind the middle of a leg with radius 0.085 moves 0.105 outward, to the
        // leg's front. The limit on distance keeps a leg far away from dragging the cloth to it.
        if (depth > 0f && distance < radius * 3.6f)
        {
            _points[at] += outward * depth;
        }
    }

    /// <summary>Neighbouring columns of a skirt pull each other; the one that lies on a leg gives way less.</summary>
    private void HoldTogether()
    {
        int cloth = 0;
        // Counts the cloth columns at the start of the model's list, so they must stand before the
        // hair and in order round the body.
        while (cloth < _starts.Length && _model.Columns[cloth].Kind == HangingKind.Cloth)
        {
            cloth++;
        }

        for (int c = 0; c < cloth; c++)
        {
            // The last column is joined to the first, which closes the ring. Each column needs at
            // least as many points in its neighbour as it has itself.
            int other = (c + 1) % cloth;
            for (int i = 1; i < _model.Columns[c].Points.Length; i++)
            {
                int a = _starts[c] + i, b = _starts[other] + i;
                float rest = Vector3.Distance(_model.Columns[c].Points[i], _model.Columns[other].Points[i]) * _model.Scale;
                Vector3 between = _points[b] - _points[a];
                // Free neighbours may part by 18 % more than at rest. If legs hold both fully, the
                // limit grows to 3.78 times, so a skirt can span spread thighs.
                float longest = rest * (1.18f + 2.6f * MathF.Min(_held[a], _held[b]));
                float distance = between.Length();
                if (distance > longest)
                {
                    Vector3 move = between * ((distance - longest) / distance);
                    // Free columns share the move equally; a fully held one beside a free one
                    // takes about 2 %. The extra 0.02 for each keeps the divisor above 0 when both
                    // are fully held.
                    float share = (1.02f - _held[a]) / (2.04f - _held[a] - _held[b]);
                    _points[a] += move * share;
                    _points[b] -= move * (1f - share);
                }
            }
        }
    }

    private void WriteBones(Span<Matrix4x4> bones)
    {
        for (int c = 0; c < _starts.Length; c++)
        {
            ref readonly HangingColumn column = ref _model.Columns[c];
            ref readonly Matrix4x4 anchor = ref bones[(int)column.Anchor];
            // Piece i runs from point i to point i + 1, so a column needs more points than bones.
            for (int i = 0; i < column.BoneCount; i++)
            {
                int at = _starts[c] + i;
                Vector3 rest = column.Points[i + 1] - column.Points[i];
                Vector3 stiff = Vector3.TransformNormal(rest, anchor);
                Vector3 now = _points[at + 1] - _points[at];
                Quaternion turn = Maths.FromTo(stiff, now);
                float shortened = now.Length() / MathF.Max(stiff.Length(), 1e-5f);

                // Shorter cloth is shorter along its own direction only.
                Vector3 along = Maths.Normalize(rest);
                // Identity plus a stretch along one direction. For a piece along Y at 72 % of its
                // length, M22 becomes 0.72 and the width stays as it is.
                Matrix4x4 squeeze = Matrix4x4.Identity;
                float by = shortened - 1f;
                squeeze.M11 += by * along.X * along.X;
                squeeze.M12 = squeeze.M21 = by * along.X * along.Y;
                squeeze.M13 = squeeze.M31 = by * along.X * along.Z;
                squeeze.M22 += by * along.Y * along.Y;
                squeeze.M23 = squeeze.M32 = by * along.Y * along.Z;
                squeeze.M33 += by * along.Z * along.Z;
                Matrix4x4 level = anchor;
                level.Translation = Vector3.Zero;
                // Applied from left to right: the piece's resting top goes to the origin, is
                // squeezed there, turned with the anchor, swung to its simulated direction and set
                // on its point. Squeezing later would use the wrong axes, as the direction is that
                // of the resting model.
                bones[column.FirstBone + i] = Matrix4x4.CreateTranslation(-column.Points[i]) * squeeze * level * Matrix4x4.CreateFromQuaternion(turn) * Matrix4x4.CreateTranslation(_points[at]);
            }
        }
    }

    /// <summary>
    /// A bone's matrix carries places of the resting model into the pose, so the joint's resting
    /// place goes through it.
    /// </summary>
    private Vector3 JointOf(Bone bone, ReadOnlySpan<Matrix4x4> bones) => Vector3.Transform(_model.Joints[(int)bone], bones[(int)bone]);

    private static Vector3 KeepLength(Vector3 root, Vector3 point, float length, float shortest)
    {
        Vector3 off = point - root;
        float distance = off.Length();
        float wanted = Math.Clamp(distance, length * shortest, length);
        // A point that lies on its root has no direction, so it is hung straight down at full
        // length.
        return distance < 1e-5f ? root - new Vector3(0f, length, 0f) : root + off * (wanted / distance);
    }

    private static Vector3 Limit(Vector3 v, float longest)
    {
        float length = v.Length();
        return length > longest ? v * (longest / length) : v;
    }
}
