using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// What hooks may ask of a pose after the clips have had their say: all in the world, for this frame only.
/// It is carried out in this order: hips, spine, limbs, look.
/// </summary>
public sealed class BodyGoals
{
    /// <summary>The head turns no further against the chest, in degrees.</summary>
    public const float FurthestLook = 70f;

    /// <summary>The eyes turn no further against the head, in degrees: aside, and up or down.</summary>
    public const float FurthestAside = 35f, FurthestUp = 20f;

    private const float Nearly = 0.995f;

    /// <summary>Nearer to straight up or down than this nobody can say which side a head is laid to.</summary>
    private const float LeastLevel = 0.4f;

    /// <summary>What lies farther aside, in degrees, is looked for over that shoulder: the shortest turn to it may lead over his head.</summary>
    private const float OverShoulder = 100f;

    /// <summary>From so many degrees aside the trunk takes more of the turn, at most by this share.</summary>
    private const float FromAside = 35f, FarTrunk = 0.25f;

    /// <summary>Between the eyes, from the head's joint.</summary>
    private static readonly Vector3 s_eyes = new(0f, 0.112f, 0.09f);

    private readonly List<(Bone Bone, Quaternion Turn)> _turns = [];
    private readonly List<(Bone From, Bone To, Vector3 Target, float Weight)> _reaches = [];
    private readonly LimbGoal _rightHand = new(Bone.RightUpperArm), _leftHand = new(Bone.LeftUpperArm), _rightFoot = new(Bone.RightUpperLeg), _leftFoot = new(Bone.LeftUpperLeg);
    private readonly Action _turnBones;
    private Pose _pose = null!;
    private Matrix4x4 _toWorld, _toBody;
    private Quaternion _turn;
    private Vector3 _hips, _animatedHips;
    private Vector3 _lookTarget;
    private float _lookOfBody, _lookOfHead, _lookOfEyes;
    private bool _isRead;

    /// <param name="turnBones">Called before the pose is read: whoever only looks somewhere needs none yet.</param>
    internal BodyGoals(Action turnBones) => _turnBones = turnBones;

    /// <summary>The middle between the hip joints. Feet without a goal go with it.</summary>
    public Vector3 Hips
    {
        get
        {
            Read();
            return _hips;
        }

        set
        {
            Read();
            _hips = value;
        }
    }

    /// <summary>A turn of the whole body about its hips.</summary>
    public Quaternion HipsTurn { get; set; }

    public LimbGoal RightHand => Read(_rightHand);

    public LimbGoal LeftHand => Read(_leftHand);

    public LimbGoal RightFoot => Read(_rightFoot);

    public LimbGoal LeftFoot => Read(_leftFoot);

    /// <summary>Where the clips have a joint.</summary>
    public Vector3 JointOf(Bone bone)
    {
        Read();
        return Vector3.Transform(_pose.JointOf(bone), _toWorld);
    }

    public Quaternion TurnOf(Bone bone)
    {
        Read();
        return _turn * _pose[bone];
    }

    /// <summary>Bends a bone, and all that hangs on it, further in the axes of its parent.</summary>
    public void Bend(Bone bone, Quaternion turn) => _turns.Add((bone, turn));

    /// <summary>Turns all bones from one to another equally, until the joint of the last one stands at its target.</summary>
    public void ReachWithSpine(Bone from, Bone to, Vector3 target, float weight = 1f) => _reaches.Add((from, to, target, weight));

    /// <summary>Looks at a point, with the share of the way that the trunk, the head and the eyes each turn.</summary>
    public void LookAt(Vector3 target, float bodyWeight, float headWeight, float eyesWeight = 0f) =>
        (_lookTarget, _lookOfBody, _lookOfHead, _lookOfEyes) = (target, Maths.Clamp01(bodyWeight), Maths.Clamp01(headWeight), Maths.Clamp01(eyesWeight));

    /// <summary>What the eyes see, if the head turns elsewhere.</summary>
    public Vector3? Seen { get; set; }

    /// <summary>Where the eyes have turned against the head: degrees to his right and up.</summary>
    internal Vector2 Gaze { get; private set; }

    internal void Begin(Pose pose, in Matrix4x4 toWorld, Quaternion turn)
    {
        _pose = pose;
        _toWorld = toWorld;
        Matrix4x4.Invert(toWorld, out _toBody);
        _turn = turn;
        _turns.Clear();
        _reaches.Clear();
        (_lookOfBody, _lookOfHead, _lookOfEyes, Seen) = (0f, 0f, 0f, null);
        Gaze = Vector2.Zero;
        HipsTurn = Quaternion.Identity;
        _isRead = false;
    }

    internal void Apply()
    {
        if (HipsTurn != Quaternion.Identity)
        {
            Turn(Bone.Hips, Quaternion.Conjugate(_turn) * HipsTurn * _turn);
        }

        if (_isRead && _hips != _animatedHips)
        {
            _pose.Joints[0] = Vector3.Transform(_hips, _toBody);
            _pose.PlaceJoints();
        }

        foreach ((Bone bone, Quaternion turn) in _turns)
        {
            int parent = Skeleton.Parents[(int)bone];
            Quaternion axes = parent < 0 ? Quaternion.Identity : _pose.Turns[parent];
            Turn(bone, axes * turn * Quaternion.Conjugate(axes));
        }

        foreach ((Bone from, Bone to, Vector3 target, float weight) in _reaches)
        {
            Reach(from, to, Vector3.Transform(target, _toBody), Maths.Clamp01(weight));
        }

        if (_isRead)
        {
            MoveLimbs();
        }

        if (_lookOfBody > 0f || _lookOfHead > 0f || _lookOfEyes > 0f)
        {
            Look(Vector3.Transform(_lookTarget, _toBody));
        }
    }

    private void MoveLimbs()
    {
        Solve(_rightFoot, Vector3.Transform(Vector3.UnitZ, _pose[Bone.Hips]));
        Solve(_leftFoot, Vector3.Transform(Vector3.UnitZ, _pose[Bone.Hips]));
        Solve(_rightHand, Vector3.Transform(-Vector3.UnitZ, _pose[Bone.Chest]));
        Solve(_leftHand, Vector3.Transform(-Vector3.UnitZ, _pose[Bone.Chest]));
        if (Close(_rightHand) | Close(_leftHand))
        {
            _pose.PlaceJoints();
        }
    }

    private LimbGoal Read(LimbGoal goal)
    {
        Read();
        return goal;
    }

    /// <summary>Tells where the clips have everything, once the first hook wants to know.</summary>
    private void Read()
    {
        if (_isRead)
        {
            return;
        }

        _isRead = true;
        _turnBones();
        _hips = _animatedHips = JointOf(Bone.Hips);
        Begin(_rightHand);
        Begin(_leftHand);
        Begin(_rightFoot);
        Begin(_leftFoot);

        void Begin(LimbGoal goal) => goal.Read(JointOf(goal.Upper), JointOf(goal.Upper + 1), JointOf(goal.End), TurnOf(goal.End));
    }

    /// <returns>Whether its fingers have moved.</returns>
    private bool Close(LimbGoal hand)
    {
        if (hand.Grasp is { } grasp)
        {
            PoseSolver.Close(_pose.Turns, hand.End, grasp);
        }
        else if (hand.Grip is { } grip)
        {
            PoseSolver.Close(_pose.Turns, hand.End, grip);
        }
        else
        {
            return false;
        }

        // Round a thing all fingers lie alike.
        _pose.RightFingers = hand == _rightHand ? default : _pose.RightFingers;
        _pose.LeftFingers = hand == _leftHand ? default : _pose.LeftFingers;
        return true;
    }

    /// <summary>Turns a bone and all below it about its joint.</summary>
    private void Turn(Bone bone, Quaternion turn)
    {
        Span<Quaternion> turns = _pose.Turns;
        ReadOnlySpan<int> parents = Skeleton.Parents;
        Span<bool> isBelow = stackalloc bool[Skeleton.BoneCount];
        isBelow[(int)bone] = true;
        for (int i = (int)bone; i < turns.Length; i++)
        {
            isBelow[i] |= parents[i] >= 0 && isBelow[parents[i]];
            if (isBelow[i])
            {
                turns[i] = Quaternion.Normalize(turn * turns[i]);
            }
        }

        _pose.PlaceJoints();
    }

    private void Reach(Bone from, Bone to, Vector3 target, float weight)
    {
        if (weight <= 0f || to <= from)
        {
            return;
        }

        target = Vector3.Lerp(_pose.JointOf(to), target, weight);
        int count = to - from;
        for (int pass = 0; pass < 8 && Vector3.DistanceSquared(_pose.JointOf(to), target) > 1e-6f; pass++)
        {
            Vector3 start = _pose.JointOf(from);
            Quaternion whole = Maths.FromTo(_pose.JointOf(to) - start, target - start);
            Quaternion part = Quaternion.Slerp(Quaternion.Identity, whole, 1f / count);
            for (Bone bone = from; bone < to; bone++)
            {
                Turn(bone, part);
            }
        }
    }

    private void Solve(LimbGoal goal, Vector3 usual)
    {
        float placeWeight = Maths.Clamp01(goal.PlaceWeight), turnWeight = Maths.Clamp01(goal.TurnWeight), hintWeight = Maths.Clamp01(goal.HintWeight);
        if (placeWeight <= 0f && turnWeight <= 0f && hintWeight <= 0f)
        {
            return;
        }

        Span<Quaternion> turns = _pose.Turns;
        int upper = (int)goal.Upper, end = (int)goal.End;
        if (placeWeight > 0f || hintWeight > 0f)
        {
            Vector3 start = _pose.Joints[upper], joint = _pose.Joints[upper + 1], place = _pose.Joints[end];
            Vector3 wanted = Vector3.Lerp(place, Vector3.Transform(goal.Place, _toBody), placeWeight);
            Vector3 bend = Aside(joint - start, place - start, usual);
            Vector3 hint = Aside(Vector3.Transform(goal.Hint, _toBody) - start, wanted - start, usual);

            // The plane of the limb turns with it, before a hint turns it about the limb.
            Vector3 pole = Vector3.Lerp(Vector3.Transform(bend, Maths.FromTo(place - start, wanted - start)), hint, hintWeight);
            float length = Vector3.Distance(start, joint), lower = Vector3.Distance(joint, place);
            Vector3 newJoint = TwoBones.Bend(start, ref wanted, length, lower, Nearly, ref pole);
            Quaternion upperTurn = Maths.Look(newJoint - start, pole) * Quaternion.Conjugate(Maths.Look(joint - start, bend));
            Quaternion lowerTurn = Maths.Look(wanted - newJoint, pole) * Quaternion.Conjugate(Maths.Look(place - joint, bend));
            turns[upper] = Quaternion.Normalize(upperTurn * turns[upper]);
            turns[upper + 1] = Quaternion.Normalize(lowerTurn * turns[upper + 1]);
            TurnEnd(end, lowerTurn);
        }

        if (turnWeight > 0f)
        {
            Quaternion wanted = Quaternion.Slerp(turns[end], Quaternion.Conjugate(_turn) * goal.Turn, turnWeight);
            TurnEnd(end, wanted * Quaternion.Conjugate(turns[end]));
        }

        _pose.PlaceJoints();
    }

    /// <summary>Fingers and toes go with their hand or foot.</summary>
    private void TurnEnd(int end, Quaternion turn)
    {
        Span<Quaternion> turns = _pose.Turns;
        int last = end < (int)Bone.LeftUpperLeg ? end + 3 : end + 1;
        for (int i = end; i <= last; i++)
        {
            turns[i] = Quaternion.Normalize(turn * turns[i]);
        }
    }

    /// <summary>The part of a direction at right angles to a limb; on its line the way the joint usually bends.</summary>
    private static Vector3 Aside(Vector3 direction, Vector3 limb, Vector3 usual)
    {
        Vector3 along = Maths.Normalize(limb);
        Vector3 aside = direction - along * Vector3.Dot(direction, along);
        return aside.LengthSquared() > 1e-6f ? Vector3.Normalize(aside) : Maths.Normalize(usual - along * Vector3.Dot(usual, along));
    }

    private void Look(Vector3 target)
    {
        Vector3 Ahead(Bone bone) => Vector3.Transform(Vector3.UnitZ, _pose[bone]);
        Vector3 up = Maths.Normalize(Vector3.TransformNormal(Vector3.UnitY, _toBody)), chestAhead = Ahead(Bone.Chest), way = target - _pose.JointOf(Bone.Head);
        Vector3 levelAhead = chestAhead - up * Vector3.Dot(chestAhead, up), levelWay = way - up * Vector3.Dot(way, up);
        float aside = Maths.Angle(levelAhead, levelWay);
        if (aside > OverShoulder)
        {
            way = Vector3.Transform(way, Quaternion.CreateFromAxisAngle(up, (OverShoulder - aside) * Maths.DegreesToRadians * (Vector3.Dot(Vector3.Cross(levelAhead, levelWay), up) < 0f ? -1f : 1f)));
            target = _pose.JointOf(Bone.Head) + way;
        }

        float? tilt = TiltOfHead();
        if (_lookOfBody > 0f)
        {
            // Two bones share the turn of the trunk. The farther he looks aside the more of it there is, or his chin would lie on his shoulder.
            float trunk = _lookOfBody + FarTrunk * Maths.Clamp01((aside - FromAside) / (OverShoulder - FromAside));
            Quaternion half = Quaternion.Slerp(Quaternion.Identity, Maths.FromTo(Ahead(Bone.Chest), way), trunk / 2f);
            Turn(Bone.Spine, half);
            Turn(Bone.Chest, half);
            way = target - _pose.JointOf(Bone.Head);
        }

        Vector3 chest = Ahead(Bone.Chest);
        float angle = Maths.Angle(chest, way);
        if (angle > FurthestLook)
        {
            way = Vector3.Transform(chest, Quaternion.Slerp(Quaternion.Identity, Maths.FromTo(chest, way), FurthestLook / angle));
        }

        Quaternion turn = Quaternion.Slerp(Quaternion.Identity, Maths.FromTo(Ahead(Bone.Head), way), _lookOfHead);
        Turn(Bone.Neck, Quaternion.Slerp(Quaternion.Identity, turn, 0.5f));
        Turn(Bone.Head, Quaternion.Slerp(Quaternion.Identity, Maths.FromTo(Ahead(Bone.Head), way), _lookOfHead));
        if (TiltOfHead() - tilt is { } added)
        {
            // The shortest way aside lays the head of somebody who leans on his shoulder.
            Quaternion half = Quaternion.CreateFromAxisAngle(Ahead(Bone.Head), -added / 2f);
            Turn(Bone.Neck, half);
            Turn(Bone.Head, half);
        }

        if (_lookOfEyes > 0f)
        {
            Quaternion head = _pose[Bone.Head];
            Vector3 seen = Vector3.Transform((Seen is { } eyed ? Vector3.Transform(eyed, _toBody) : target) - _pose.JointOf(Bone.Head), Quaternion.Conjugate(head)) - s_eyes;
            float right = MathF.Atan2(seen.X, MathF.Max(seen.Z, 0f)) * Maths.RadiansToDegrees;
            float high = MathF.Atan2(seen.Y, new Vector2(seen.X, seen.Z).Length()) * Maths.RadiansToDegrees;
            Gaze = new Vector2(Math.Clamp(right, -FurthestAside, FurthestAside), Math.Clamp(high, -FurthestUp, FurthestUp)) * _lookOfEyes;
        }
    }

    /// <summary>How far the head is laid to one side, in radians; nothing for whoever looks nearly straight up or down.</summary>
    private float? TiltOfHead()
    {
        Quaternion head = _pose[Bone.Head];
        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, head), own = Vector3.Transform(Vector3.UnitY, head);
        Vector3 up = Maths.Normalize(Vector3.TransformNormal(Vector3.UnitY, _toBody));
        Vector3 level = up - ahead * Vector3.Dot(up, ahead);
        return level.Length() < LeastLevel ? null : MathF.Atan2(Vector3.Dot(Vector3.Cross(level, own), ahead), Vector3.Dot(level, own));
    }
}
