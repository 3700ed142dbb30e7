/*
 * Moves the parts through a fixed step by correcting places and turns first and reading speeds
 * from the result. Lead sets a target for each part from the guide's stance, and Solve then runs
 * its small steps: FollowLead and Move change speeds and advance the parts, the Hold methods shift
 * them, and TakeSpeeds turns the whole movement into Velocity and Spin. A correction therefore has
 * to move a part between Move and TakeSpeeds, since a speed set there would be overwritten.
 * Targets and touches stay the same list throughout the small steps.
 */
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Physics;

/// <content>One fixed step in many small ones: each moves everything freely, then sets right what joints, muscles and ground forbid.</content>
public sealed partial class Ragdoll
{
    private const int SmallSteps = 10;

    /// <summary>
    /// At 16 metres a second and a fixed step of 1/60 second, a part advances less than 3
    /// centimetres in a small step.
    /// </summary>
    private const float FastestPart = 16f, FastestSpin = 32f;

    /// <summary>How much of their difference in spin two joined parts lose in a second, and what air and clothes take.</summary>
    private const float JointDrag = 13f, AirDrag = 0.25f, TiredDrag = 4f;

    /// <summary>How fast a joint that begins beyond its range comes back, in radians a second.</summary>
    private const float MostSetRight = 6f;

    /// <summary>How soon the body is to be where the clip has it, in seconds, and how hard it may be pulled there.</summary>
    private const float LeadTime = 0.07f, LeadGrip = 0.025f, StrongestLead = 75f, StrongestLeadTurn = 420f;

    /// <summary>The clip leads no longer once something keeps the body so far from it, in metres.</summary>
    private const float LostAt = 0.14f, LostBy = 0.34f;

    private readonly (Vector3 Place, Vector3 Velocity, Quaternion Turn, float Grip)[] _leads = new (Vector3, Vector3, Quaternion, float)[RagdollBuild.Count];
    private float _lead;
    /// <summary>
    /// Whether _leads already holds the targets of an earlier call, from which a velocity can be
    /// taken.
    /// </summary>
    private bool _isLed;

    /// <summary>Where the clip has each part now.</summary>
    private void Lead(in Stance stance, ReadOnlySpan<Quaternion> frames)
    {
        float scale = Scale, step = Time.FixedStepTime;
        float passed = _age / _guideUntil;
        Quaternion path = Maths.Turn(_guideYaw);
        Quaternion body = Maths.Turn(Maths.LerpAngle(_yawAtStart, _guideYaw, Maths.SmoothStep(0f, 0.7f, passed)) + stance.RootYaw);
        // The height rises and returns to zero by the end of the lead: thrown up at 2 with
        // _guideUntil 1, it is 0.5 at half time and 0 at the end.
        Vector3 thrown = Maths.Level(_thrown) * _age + new Vector3(0f, _thrown.Y * _age * MathF.Max(0f, 1f - passed), 0f);
        Vector3 root = _guideFrom + Vector3.Transform(stance.Root * scale, path) + thrown;
        for (int i = 0; i < _leads.Length; i++)
        {
            Bone bone = i == RagdollBuild.Head ? Bone.Neck : RagdollBuild.Parts[i].Bone;
            Quaternion turn = body * frames[i];
            // The stance gives the joint, but a part is placed by its centre, so the turned offset
            // of the joint is taken off.
            Vector3 place = root + Vector3.Transform(_goal.JointOf(bone) * scale, body) - Vector3.Transform(_parts[i].Joint, turn);
            // Full grip up to 0.14 metres away, half at 0.24 and none from 0.34.
            float grip = 1f - Maths.SmoothStep(LostAt, LostBy, Vector3.Distance(place, _parts[i].Place));
            // The target's own velocity is its way since the last call. The first time there is
            // none, and the part's velocity stands in so that nothing jerks.
            _leads[i] = (place, _isLed ? (place - _leads[i].Place) / step : _parts[i].Velocity, turn, grip);
        }

        _isLed = true;
        // Fades over the last 40 percent of the lead. Part 0's grip counts for all, so a body
        // whose root is held back is let go as a whole.
        _lead = (1f - Maths.SmoothStep(0.6f, 1f, passed)) * _leads[0].Grip;
    }

    private void Solve(float time)
    {
        float step = time / SmallSteps;
        bool isLed = _guide != null && _age < _guideUntil && _lead > 0f;
        float drag = MathF.Max(0f, 1f - (AirDrag + (_age > TiredAfter ? TiredDrag : 0f)) * step);
        for (int small = 0; small < SmallSteps; small++)
        {
            if (isLed)
            {
                FollowLead(step);
            }

            // Touches come last of the corrections, so the ground wins over joints and muscles
            // within a small step.
            Move(step, drag);
            HoldJoints(step);
            HoldApart();
            HoldTouches(step);
            TakeSpeeds(step);
        }

        // Runs once, after Pressed has added up over all small steps.
        PushLooseThings(step);
    }

    private void FollowLead(float step)
    {
        for (int i = 0; i < _leads.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            (Vector3 place, Vector3 velocity, Quaternion turn, float grip) = _leads[i];
            grip *= _lead;
            // Wants to close the distance in LeadTime and reach that speed in LeadGrip: 0.07
            // metres behind a resting target asks for 1 metre a second, hence a pull of 40, below
            // the limit of 75.
            Vector3 pull = ((place - part.Place) / LeadTime + velocity - part.Velocity) / LeadGrip;
            part.Velocity += Shorter(pull, StrongestLead * grip) * step;
            Vector3 twist = (TurnBetween(part.Turn, turn) / LeadTime - part.Spin) / LeadGrip;
            part.Spin += Shorter(twist, StrongestLeadTurn * grip) * step;
        }
    }

    private void Move(float step, float drag)
    {
        for (int i = 0; i < _parts.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            part.Velocity.Y -= _weight * step;
            part.Velocity = Shorter(part.Velocity * drag, FastestPart);
            part.Spin = Shorter(part.Spin * drag, FastestSpin);
            (part.PlaceBefore, part.TurnBefore) = (part.Place, part.Turn);
            part.Place += part.Velocity * step;
            part.Rotate(part.Spin * step);
        }
    }

    private void HoldJoints(float step)
    {
        for (int i = 1; i < _parts.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            ref RagdollPart above = ref _parts[RagdollBuild.Parts[i].Parent];
            ref readonly RagdollBuild.Joint joint = ref RagdollBuild.Joints[i];
            float yield = part.Nimbleness + above.Nimbleness;

            // Muscles pull softly, and the ends of a joint's range don't give way.
            if (_muscles > 0f)
            {
                Vector3 wish = TurnBetween(part.Turn, above.Turn * _goals[i]);
                // Softness falls with strength and with the square of the step. With a yield of 10
                // and a softness of 30, a quarter of the wish is carried out in this small step.
                float softness = 1f / (joint.Strength * _muscles * step * step);
                Bend(ref above, ref part, wish / (yield + softness));
            }

            Quaternion middle = above.Turn * joint.Middle;
            Vector3 bent = TurnOf(Quaternion.Conjugate(middle) * part.Turn);
            Vector3 reach = joint.Reach * Maths.DegreesToRadians;
            Vector3 beyond = bent - Vector3.Clamp(bent, -reach, reach);
            // Works in the axes of the middle and is turned back to world axes. At a step of 1/600
            // second, 0.2 radians beyond are reduced by 0.01 + 0.04 = 0.05.
            if (beyond != Vector3.Zero)
            {
                // Whoever began beyond it comes back gently.
                Bend(ref above, ref part, Shorter(Vector3.Transform(-beyond, middle), MostSetRight * step + beyond.Length() * 0.2f) / yield);
            }

            // Taken after the bends above, which have changed both turns.
            Vector3 arm = Vector3.Transform(part.Joint, part.Turn), armAbove = Vector3.Transform(part.JointAbove, above.Turn);
            Vector3 gap = above.Place + armAbove - part.Place - arm;
            float length = gap.Length();
            if (length > 1e-7f)
            {
                Vector3 way = gap / length;
                // Divided by how far both sides give way along the gap, so that the opposite
                // shifts together close it.
                Vector3 impulse = gap / (part.Yield(arm, way) + above.Yield(armAbove, way));
                part.Shift(impulse, arm);
                above.Shift(-impulse, armAbove);
            }
        }
    }

    /// <summary>
    /// Turns both parts in opposite directions, each by its nimbleness: with 30 and 10, the part
    /// takes three quarters.
    /// </summary>
    private static void Bend(ref RagdollPart above, ref RagdollPart part, Vector3 impulse)
    {
        part.Rotate(impulse * part.Nimbleness);
        above.Rotate(-impulse * above.Nimbleness);
    }

    private void TakeSpeeds(float step)
    {
        for (int i = 0; i < _parts.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            part.Velocity = (part.Place - part.PlaceBefore) / step;
            Quaternion turned = part.Turn * Quaternion.Conjugate(part.TurnBefore);
            // For small turns the angle is twice the vector part. A quaternion and its negative
            // are the same turn, so a negative W flips the sign to get the short way.
            part.Spin = new Vector3(turned.X, turned.Y, turned.Z) * (turned.W < 0f ? -2f / step : 2f / step);
        }

        float share = MathF.Min(1f, JointDrag * step);
        for (int i = 1; i < _parts.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            ref RagdollPart above = ref _parts[RagdollBuild.Parts[i].Parent];
            // Takes the same share off the difference whatever the two nimblenesses are, and
            // leaves the pair's joint spin momentum alone.
            Vector3 impulse = (above.Spin - part.Spin) * (share / (part.Nimbleness + above.Nimbleness));
            part.Spin += impulse * part.Nimbleness;
            above.Spin -= impulse * above.Nimbleness;
        }
    }

    /// <summary>The turn that carries one rotation to another, as an axis as long as its angle.</summary>
    private static Vector3 TurnBetween(Quaternion from, Quaternion to) => TurnOf(to * Quaternion.Conjugate(from));

    /// <summary>
    /// Gives the short way round, at most half a turn: 270 degrees about Y comes out as -90 degrees
    /// about Y. Near zero the sine stands for the half angle, which avoids dividing by nothing.
    /// </summary>
    internal static Vector3 TurnOf(Quaternion turn)
    {
        var axis = new Vector3(turn.X, turn.Y, turn.Z);
        float sine = axis.Length();
        if (sine < 1e-6f)
        {
            return axis * (turn.W < 0f ? -2f : 2f);
        }

        float angle = 2f * MathF.Atan2(turn.W < 0f ? -sine : sine, MathF.Abs(turn.W));
        return axis * (angle / sine);
    }

    /// <summary>
    /// A limit of zero gives zero, which is how a lost grip switches the pull off; a zero vector
    /// never reaches the division.
    /// </summary>
    private static Vector3 Shorter(Vector3 vector, float most)
    {
        float squared = vector.LengthSquared();
        return squared > most * most ? vector * (most / MathF.Sqrt(squared)) : vector;
    }
}
