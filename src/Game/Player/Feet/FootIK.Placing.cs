using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Player.Feet;

/// <content>Puts both feet on the ground and the hips where the legs reach them.</content>
public sealed partial class FootIK
{
    /// <summary>Limbs can't be stretched quite straight.</summary>
    private const float Nearly = 0.995f;

    /// <summary>Foot heights are those of a person of this height.</summary>
    private const float MeasuredHeight = Skeleton.Height;

    /// <summary>A constant shift of the whole person.</summary>
    public float globalCharacterOffset;

    public float footWeight = 1f;

    /// <summary>How quickly feet go to their ground, a second, and how quickly they turn to it.</summary>
    public float footStiffness = 8f;
    public float rotationStiffness = 8f;

    /// <summary>How far a foot goes ahead of where it should be while it has to rise, with the body going up or level, and going down.</summary>
    public float upwardsLead = 1f;
    public float downwardsLead = 2.5f;

    /// <summary>The share of the toes' drop that lifts a foot on the way down.</summary>
    public float toeDropShare = 0.7f;

    /// <summary>From the sole to the ankle, for a person of 1.75 m.</summary>
    public float footHeight = Skeleton.AnkleHeight;
    public float footLength = 0.24f;
    public float footWidth = 0.085f;
    public float footForwardBias = 0.065f;

    /// <summary>How far a foot may be raised above its place in the clip.</summary>
    public float maxFootCorrection = 0.5f;

    /// <summary>How quickly feet stop sinking in while the body drops, a second.</summary>
    public float sinkingStiffness = 50f;

    /// <summary>A foot that moved less than this stands on the ground that was found before.</summary>
    public float minimumMovement = 0.003f;

    /// <summary>A foot counts as resting beyond this share of its way to the ground, or with less than this left.</summary>
    public float gluedShare = 0.7f;
    public float gluedDistance = 0.055f;

    public bool turnsOnlyWhenGlued = true;
    public KneeDirection kneeDirection;

    public float bodyWeight = 1f;
    public float bodyStiffness = 8f;

    /// <summary>Largest difference in height between the feet; the share of it that is held back while the hips rest.</summary>
    public float maxBodyCorrection = 0.7f;
    public float maxBodyCorrectionTolerance = 0.05f;

    /// <summary>How much a long stride widens these limits.</summary>
    public float strideWidensCorrection;
    public bool bodyMayRise = true;
    public float bodyPositionOffset;

    /// <summary>The share of a crouching body's correction that is left out.</summary>
    public float crouchTolerance;

    private float _bodyOffset;
    private float _wantedBodyOffset;
    private float _crouchOffset;
    private float _lastHips;

    /// <summary>One leg: its pose in the clip, the ground found for it, and how far it is on its way there.</summary>
    private sealed class Foot
    {
        public LimbGoal Goal = null!;

        /// <summary>The ankle of the clip, with everything that moves the whole person.</summary>
        public Vector3 Ankle;

        /// <summary>Where the ankle shall be, by how much that is off the clip, and how far it has got.</summary>
        public float Target, Wanted, Offset;

        /// <summary>What the foot is ahead of its target by while it rises.</summary>
        public float Lead;
        public float Height, Length;

        /// <summary>The ground as found, and as this frame's placing bends it.</summary>
        public IKResult Result = IKResult.None(0f, 0f), Working;

        /// <summary>How far this foot takes part in the lowering of the hips.</summary>
        public float Drop;
        public Quaternion Turn = Quaternion.Identity;
        public Vector3 ProbedAnkle = new(float.PositiveInfinity);
        public int GroundVersion;

        public float StepLength;
        public Vector3 LastStep;

        public bool IsOnMovingGround => Result.Ground != null && Result.Ground.Version != GroundVersion;

        public void Weaken(float share)
        {
            Offset *= share;
            Lead *= share;
        }
    }

    private float SizeOfBody => (_player?.Height ?? MeasuredHeight) / MeasuredHeight;

    private void PlaceFeet(BodyGoals goals, Vector3 place, Vector3 moved, float time)
    {
        _feetBlend = Maths.Lerp(_feetBlend, 1f, time * footStiffness * resetSpeed);
        _bodyBlend = Maths.Lerp(_bodyBlend, 1f, time * bodyStiffness * resetSpeed);
        float shift = globalCharacterOffset + _stepLag;
        bool goesDown = moved.Y < -Maths.SmallestLength;
        Begin(_left, goals.LeftFoot, shift, goesDown);
        Begin(_right, goals.RightFoot, shift, goesDown);

        float stride = MathF.Abs(Vector3.Dot(_right.Ankle - _left.Ankle, Transform.Forward)) * strideWidensCorrection * 0.5f;
        float footLimit = maxBodyCorrection + stride, bodyLimit = MathF.Max(footLimit, checkGroundedDistance + stride);
        footLimit -= MathF.Abs(_wantedBodyOffset) < 0.01f ? maxBodyCorrectionTolerance * maxBodyCorrection : 0f;

        bool hasGroundMoved = _ground.Ground != _lastGround || (_ground.Ground != null && _ground.Ground != Transform && _ground.Ground.Version != _lastGroundVersion);
        Find(_left, place, hasGroundMoved, footLimit, bodyLimit);
        Find(_right, place, hasGroundMoved, footLimit, bodyLimit);
        ShareGround(place.Y, footLimit);
        (_left.Result, _right.Result) = (_left.Working, _right.Working);

        _wantedBodyOffset = BodyTarget();
        _bodyOffset = Maths.Lerp(_bodyOffset, _wantedBodyOffset, time * bodyStiffness);
        float hips = goals.Hips.Y + shift + (_bodyOffset + bodyPositionOffset) * bodyWeight * _bodyBlend;
        bool sinks = hips < _lastHips;
        Move(_left, goesDown, sinks, time);
        Move(_right, goesDown, sinks, time);
        _lastHips = hips;

        float crouch = PlaysOneOf(crouchingClips)
            ? (MathF.Max(0f, MathF.Max(_left.Offset, _right.Offset)) - _bodyOffset) * (1f - crouchTolerance) * bodyWeight
            : 0f;
        _crouchOffset = Maths.Lerp(_crouchOffset, crouch, time * bodyStiffness);
        float rise = hips + _crouchOffset - goals.Hips.Y;
        Finish(_left, goals, rise, time);
        Finish(_right, goals, rise, time);
        goals.Hips += Vector3.UnitY * rise;
        CountSteps(moved, time);
    }

    /// <summary>Fades placing out, back to the clips alone.</summary>
    private void Release(BodyGoals goals, float time)
    {
        _feetBlend = Maths.Lerp(_feetBlend, 0f, time * footStiffness * resetSpeed);
        _bodyBlend = Maths.Lerp(_bodyBlend, 0f, time * bodyStiffness * resetSpeed);
        _crouchOffset = Maths.Lerp(_crouchOffset, 0f, time * bodyStiffness);
        float shift = globalCharacterOffset + _stepLag;
        float rise = shift + _bodyBlend * bodyWeight * (_bodyOffset + bodyPositionOffset) + _crouchOffset;
        goals.Hips += Vector3.UnitY * rise;
        Release(_left, goals.LeftFoot, shift);
        Release(_right, goals.RightFoot, shift);
    }

    private void Release(Foot foot, LimbGoal goal, float shift)
    {
        foot.Turn = Maths.Slerp(Quaternion.Identity, foot.Turn, _feetBlend);
        goal.Place = goal.Animated + Vector3.UnitY * (shift + (foot.Offset + foot.Lead) * _feetBlend);
        goal.Turn = foot.Turn * goal.AnimatedTurn;
        goal.Hint = goal.Joint + Vector3.UnitY * shift;
        goal.PlaceWeight = goal.TurnWeight = goal.HintWeight = footWeight * _feetBlend;
    }

    private void Begin(Foot foot, LimbGoal goal, float shift, bool goesDown)
    {
        foot.Goal = goal;
        foot.Ankle = goal.Animated + Vector3.UnitY * shift;
        float height = footHeight * SizeOfBody;
        (foot.Height, foot.Length) = (height, footLength);
        if (goesDown)
        {
            // Toes that hang down would touch first.
            Vector3 forward = Vector3.Transform(Vector3.UnitZ, goal.AnimatedTurn);
            foot.Height += MathF.Max(0f, -forward.Y) * toeDropShare * (footForwardBias + 0.5f * footLength);
            foot.Length = MathF.Max(height, MathF.Abs(Vector3.Dot(forward, Transform.Forward)) * footLength);
        }
    }

    private void Find(Foot foot, Vector3 place, bool hasGroundMoved, float footLimit, float bodyLimit)
    {
        foot.Working = foot.Result;
        if (hasGroundMoved || foot.IsOnMovingGround || Vector3.DistanceSquared(foot.Ankle, foot.ProbedAnkle) > minimumMovement * minimumMovement)
        {
            foot.ProbedAnkle = foot.Ankle;
            foot.Working = Probe(foot, place.Y, footLimit, bodyLimit);
            foot.GroundVersion = foot.Working.Ground?.Version ?? 0;
        }
    }

    /// <summary>A foot over a gap takes the other one's lower ground; of two that are too far apart one stays with the clip.</summary>
    private void ShareGround(float floor, float footLimit)
    {
        if (!Borrow(_left, _right, floor))
        {
            Borrow(_right, _left, floor);
        }

        _left.Drop = _left.Working.Surface - floor;
        _right.Drop = _right.Working.Surface - floor;
        if (MathF.Abs(_right.Working.Ankle - _left.Working.Ankle) > footLimit)
        {
            Foot given = _right.Drop < 0f ? _right : _left;
            given.Working = IKResult.None(given.Ankle.Y, floor);
            given.Drop = 0f;
        }
    }

    private static bool Borrow(Foot foot, Foot other, float floor)
    {
        if (foot.Working.Ground != null || other.Working.Ground == null)
        {
            return false;
        }

        float drop = other.Working.Surface - floor;
        if (drop < 0f)
        {
            foot.Working = new IKResult(false, foot.Ankle.Y, foot.Ankle.Y + drop, floor + drop, floor + drop, Vector3.UnitY, null);
        }

        return true;
    }

    /// <summary>Down to the lower foot, or up with both.</summary>
    private float BodyTarget()
    {
        if (_left.Drop < 0f || _right.Drop < 0f)
        {
            float lowest = MathF.Min(_left.Drop, _right.Drop);
            _left.Drop = MathF.Min(0f, _left.Drop);
            _right.Drop = MathF.Min(0f, _right.Drop);
            return lowest;
        }

        float both = bodyMayRise ? MathF.Min(_left.Drop, _right.Drop) : 0f;
        _left.Drop = _right.Drop = 0f;
        if (bodyMayRise)
        {
            RiseWith(_left, both);
            RiseWith(_right, both);
        }

        return both;
    }

    private static void RiseWith(Foot foot, float rise)
    {
        if (foot.Working.GluedAnkle < foot.Ankle.Y + rise)
        {
            foot.Working = foot.Working with { Ankle = foot.Ankle.Y + rise, IsGlued = false };
        }
    }

    private void Move(Foot foot, bool goesDown, bool sinks, float time)
    {
        foot.Target = foot.Working.Ankle + foot.Drop * bodyWeight;
        if (foot.Target < foot.Working.GluedAnkle)
        {
            foot.Target = foot.Working.GluedAnkle;
            foot.Working = foot.Working with { Ankle = foot.Target, IsGlued = true };
        }

        foot.Wanted = foot.Target - foot.Ankle.Y;
        float missing = foot.Wanted - foot.Offset;
        foot.Lead = foot.Result.Ground != null && missing > 0.01f ? missing * (goesDown ? downwardsLead : upwardsLead) : 0f;
        foot.Offset = Maths.Lerp(foot.Offset, foot.Wanted + foot.Lead, time * footStiffness);
        if (sinks && foot.Wanted < 0f && foot.Offset < foot.Wanted)
        {
            foot.Offset = Maths.Lerp(foot.Offset, foot.Wanted, time * sinkingStiffness);
            foot.Lead = Maths.Lerp(foot.Lead, 0f, time * sinkingStiffness);
        }
    }

    private void Finish(Foot foot, BodyGoals goals, float rise, float time)
    {
        LimbGoal goal = foot.Goal;
        float weight = _feetBlend * footWeight;
        goal.Place = foot.Ankle + Vector3.UnitY * foot.Offset;
        goal.Hint = KneeHint(goal, goals, goal.Start + Vector3.UnitY * rise);
        bool isGlued = foot.Working.IsGlued || MathF.Abs(foot.Offset) < gluedDistance
            || MathF.Abs(foot.Offset) > gluedShare * MathF.Abs(foot.Wanted + foot.Lead);
        Quaternion turn = isGlued || !turnsOnlyWhenGlued ? Maths.FromTo(Vector3.UnitY, foot.Working.Normal) : Quaternion.Identity;
        foot.Turn = time > 0f ? Maths.Slerp(foot.Turn, turn, time * rotationStiffness) : foot.Turn;
        goal.Turn = foot.Turn * goal.AnimatedTurn;
        goal.PlaceWeight = goal.TurnWeight = goal.HintWeight = weight;
    }

    /// <summary>A point in front of the leg as it will be, so that the knee bends the way the clip's leg points.</summary>
    private Vector3 KneeHint(LimbGoal goal, BodyGoals goals, Vector3 hip)
    {
        float lower = Vector3.Distance(goal.Joint, goal.Animated), upper = Vector3.Distance(goal.Joint, goal.Start);
        Vector3 leg = Maths.Normalize(goal.Start - goal.Animated);
        Vector3 bend = kneeDirection switch
        {
            KneeDirection.Knee => goal.Joint - goal.Animated - leg * Vector3.Dot(goal.Joint - goal.Animated, leg),
            KneeDirection.Leg => LegForward(goal, goals, lower, upper),
            _ => LegForward(goal, goals, lower, upper) + Vector3.Transform(Vector3.UnitZ, goal.AnimatedTurn) * lower,
        };
        Vector3 way = hip - goal.Place, newLeg = Maths.Normalize(way);
        float length = way.Length();
        lower = lower > upper && lower > length ? MathF.Min(lower, Nearly * (length + upper)) : lower;
        upper = upper > lower && upper > length ? MathF.Min(upper, Nearly * (length + lower)) : upper;
        length = MathF.Min(length, Nearly * (lower + upper));
        float cosine = length * lower <= 0f ? float.NaN : (length * length + lower * lower - upper * upper) / (2f * length * lower);
        (float along, float across) = MathF.Abs(cosine) <= 1f ? (lower * cosine, lower * MathF.Sqrt(1f - cosine * cosine)) : (0.5f, 0.5f);
        bend = Vector3.Transform(bend, Maths.FromTo(leg, newLeg));
        return goal.Place + newLeg * along + Maths.Normalize(bend - newLeg * Vector3.Dot(bend, newLeg)) * across;
    }

    private Vector3 LegForward(LimbGoal goal, BodyGoals goals, float lower, float upper)
    {
        Bone thigh = goal == goals.LeftFoot ? Bone.LeftUpperLeg : Bone.RightUpperLeg;
        return Vector3.Transform(Vector3.UnitZ, goals.TurnOf(thigh + 1)) * lower + Vector3.Transform(Vector3.UnitZ, goals.TurnOf(thigh)) * upper;
    }
}
