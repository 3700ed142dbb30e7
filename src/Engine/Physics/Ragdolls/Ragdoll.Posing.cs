/*
 * Carries a pose from the bones to the physics parts and back. TakePose builds _parts from the
 * player's pose and keeps each part's turn relative to the one above as its goal; TakeGoal later
 * replaces those goals from the guide and hands its frames to Lead. Show lets Write turn the parts
 * into bones while there is a body, and otherwise mixes _last into the clip by Blend, which Fade
 * lowers until LetGo ends it. Write depends on an earlier TakePose, because ToBone, the
 * collarbones and the small turns come from there.
 */
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Physics;

/// <content>From the bones to the parts of the falling body, and back.</content>
public sealed partial class Ragdoll
{
    /// <summary>How fast hands, fingers and toes do what the clip wants, a second.</summary>
    private const float SmallRate = 9f;

    /// <summary>Bones that hang on a part and do only what the clips want, with the bone that they go with.</summary>
    private static readonly (Bone Bone, Bone With)[] s_small =
    [
        (Bone.LeftHand, Bone.LeftLowerArm), (Bone.LeftFingers, Bone.LeftHand), (Bone.LeftFingerTips, Bone.LeftFingers), (Bone.LeftThumb, Bone.LeftHand),
        (Bone.RightHand, Bone.RightLowerArm), (Bone.RightFingers, Bone.RightHand), (Bone.RightFingerTips, Bone.RightFingers), (Bone.RightThumb, Bone.RightHand),
        (Bone.LeftToes, Bone.LeftFoot), (Bone.RightToes, Bone.RightFoot),
    ];

    private readonly Quaternion[] _smallTurns = new Quaternion[s_small.Length];
    /// <summary>
    /// Wanted turn of each part in the axes of the part above it. The loops that fill it begin at
    /// 1, because part 0 hangs on nothing.
    /// </summary>
    private readonly Quaternion[] _goals = new Quaternion[RagdollBuild.Count];
    /// <summary>
    /// Held in world axes, so that it stays where it was while the player's transform moves; Show
    /// brings it back into the body's axes.
    /// </summary>
    private readonly Pose _last = new();
    private Quaternion _leftCollarbone, _rightCollarbone;
    private Vector3 _lastHips;
    /// <summary>
    /// The blend with which a flinch starts, and the seconds it keeps that before fading.
    /// </summary>
    private float _flinch, _flinchHold;

    /// <summary>Whether nothing of the clips is seen, so that nobody has to work out their pose.</summary>
    internal bool IsWhole => HasBody;

    internal ReadOnlySpan<RagdollPart> Parts => _parts;

    /// <summary>What the places of the parts are counted from.</summary>
    internal Vector3 Origin => _origin;

    /// <summary>How far the two halves of a joint are apart at most, in metres.</summary>
    internal float WidestGap
    {
        get
        {
            float widest = 0f;
            for (int i = 1; i < _parts.Length; i++)
            {
                // Both points are the same joint, once carried by the part and once by its parent,
                // so any distance is what the solver left open.
                widest = MathF.Max(widest, Vector3.Distance(_parts[i].PointOf(_parts[i].Joint), _parts[RagdollBuild.Parts[i].Parent].PointOf(_parts[i].JointAbove)));
            }

            return widest;
        }
    }

    /// <summary>How far beyond its range a joint is bent at most, in degrees.</summary>
    internal float FarthestBend
    {
        get
        {
            float farthest = 0f;
            for (int i = 1; i < _parts.Length; i++)
            {
                Quaternion middle = _parts[RagdollBuild.Parts[i].Parent].Turn * RagdollBuild.Joints[i].Middle;
                // Reach is in degrees and counts to both sides of the middle: bent by 50 with a
                // reach of 45 gives 5, while anything inside the range is negative and loses to
                // the starting 0.
                Vector3 beyond = Vector3.Abs(TurnOf(Quaternion.Conjugate(middle) * _parts[i].Turn)) * Maths.RadiansToDegrees - RagdollBuild.Joints[i].Reach;
                farthest = MathF.Max(farthest, MathF.Max(beyond.X, MathF.Max(beyond.Y, beyond.Z)));
            }

            return farthest;
        }
    }

    internal void Fade(float seconds)
    {
        if (HasBody || Blend <= 0f)
        {
            return;
        }

        _fadeTime += seconds;
        // A flinch holds its strength, then falls in a straight line: with _flinch 0.5, a hold of
        // 0.1 and a fade of 0.4, Blend is 0.25 at 0.3 seconds. Otherwise it eases from 1 to 0 over
        // _fade.
        Blend = IsFlinching ? _flinch * (1f - Maths.Clamp01((_fadeTime - _flinchHold) / _fade)) : 1f - Maths.SmoothStep(0f, _fade, _fadeTime);
        if (Blend <= 0f)
        {
            LetGo();
        }
    }

    private void LetGo()
    {
        Blend = 0f;
        if (IsFlinching)
        {
            IsFlinching = false;
            Host.Physics.Remove(this);
        }

        // Another holder may have taken the player over meanwhile, and that one must stay.
        if (_player?.Holder == this)
        {
            _player.Holder = null;
        }
    }

    /// <summary>Puts its own pose over the one of the clips, as far as it still counts.</summary>
    internal void Show(Pose pose, in Matrix4x4 toWorld)
    {
        Matrix4x4.Invert(toWorld, out Matrix4x4 toBody);
        Quaternion back = Quaternion.Conjugate(Transform.Rotation);
        if (HasBody)
        {
            Write(pose, toBody, back);
            return;
        }

        if (IsFlinching)
        {
            // A flinching body still moves, so _last is renewed on each call; without a flinch it
            // stays as KeepAsShown left it.
            Write(_last, Matrix4x4.Identity, Quaternion.Identity);
        }

        ReadOnlySpan<int> parents = Skeleton.Parents;
        Span<Quaternion> turns = pose.Turns;
        Span<Quaternion> clip = stackalloc Quaternion[Skeleton.BoneCount];
        // The loop overwrites the turns in place but still needs the clip's untouched turn of each
        // parent.
        turns.CopyTo(clip);
        // A flinch leaves the hips to the clip, so only the turns of the bones change and the
        // player isn't dragged from his place.
        Vector3 hips = IsFlinching ? pose.Joints[0] : Vector3.Lerp(pose.Joints[0], Vector3.Transform(_lastHips, toBody), Blend);
        turns[0] = Quaternion.Slerp(clip[0], back * _last.Turns[0], Blend);
        for (int i = 1; i < turns.Length; i++)
        {
            int parent = parents[i];
            // Blending turns relative to the parent keeps limbs attached to a trunk that is itself
            // blended. Parents must come before their children in the skeleton, since
            // turns[parent] has to be finished here.
            Quaternion own = Quaternion.Conjugate(clip[parent]) * clip[i], lying = Quaternion.Conjugate(_last.Turns[parent]) * _last.Turns[i];
            turns[i] = Quaternion.Normalize(turns[parent] * Quaternion.Slerp(own, lying, Blend));
        }

        pose.Joints[0] = hips;
        pose.PlaceJoints();
    }

    /// <summary>Remembers the pose in which it was last seen.</summary>
    private void KeepAsShown()
    {
        _last.Rest = Player.ShownPose.Rest;
        Write(_last, Matrix4x4.Identity, Quaternion.Identity);
        _lastHips = _last.Joints[0];
    }

    /// <summary>
    /// Expects toBody and back to undo the same transform, one for the hips and one for the turns.
    /// With identities the result stays in world axes.
    /// </summary>
    private void Write(Pose pose, in Matrix4x4 toBody, Quaternion back)
    {
        // Shows a state between the last two fixed steps; a sleeping body takes its present state
        // outright.
        float share = IsAsleep ? 1f : Time.FixedShare;
        Span<Quaternion> turns = pose.Turns;
        for (int i = 0; i < _parts.Length; i++)
        {
            ref readonly RagdollPart part = ref _parts[i];
            turns[(int)RagdollBuild.Parts[i].Bone] = Quaternion.Normalize(back * Quaternion.Slerp(part.TurnShown, part.Turn, share) * part.ToBone);
        }

        ref readonly RagdollPart pelvis = ref _parts[RagdollBuild.Pelvis];
        // The hips are the pelvis part's joint, not its centre, so the joint's offset is turned
        // and added.
        Vector3 place = Vector3.Lerp(pelvis.PlaceShown, pelvis.Place, share) + Vector3.Transform(pelvis.Joint, Quaternion.Slerp(pelvis.TurnShown, pelvis.Turn, share));
        Quaternion chest = turns[(int)Bone.Chest];
        turns[(int)Bone.Neck] = Trunk.Halfway(chest, turns[(int)Bone.Head]);
        turns[(int)Bone.LeftShoulder] = chest * _leftCollarbone;
        turns[(int)Bone.RightShoulder] = chest * _rightCollarbone;
        // The order of s_small matters: a hand is written before its fingers and these before
        // their tips, as each turn builds on the one before.
        for (int i = 0; i < s_small.Length; i++)
        {
            turns[(int)s_small[i].Bone] = turns[(int)s_small[i].With] * _smallTurns[i];
        }

        pose.Joints[0] = Vector3.Transform(_origin + place, toBody);
        pose.PlaceJoints();
    }

    /// <summary>
    /// Replaces every part whole, so spin starts at zero and all parts share the given velocity.
    /// </summary>
    private void TakePose(Vector3 velocity)
    {
        Pose pose = Player.Pose;
        Matrix4x4 toWorld = Player.BodyToWorld;
        float scale = Scale;
        _origin = Transform.Position;
        Span<Quaternion> frames = stackalloc Quaternion[RagdollBuild.Count];
        ReadFrames(pose, frames);
        for (int i = 0; i < _parts.Length; i++)
        {
            RagdollBuild.Part build = RagdollBuild.Parts[i];
            ref RagdollPart part = ref _parts[i];
            Quaternion turn = Quaternion.Normalize(Transform.Rotation * frames[i]);
            Vector3 joint = Vector3.Transform(pose.JointOf(i == RagdollBuild.Head ? Bone.Neck : build.Bone), toWorld) - _origin;
            // Parts turn about their centre, so the ends and the joint are moved to count from it.
            // From 0 to 0.3 along an axis at scale 1 gives a middle of 0.15 and ends at -0.15 and
            // 0.15.
            Vector3 middle = (build.From + build.To) * (0.5f * scale);
            float length = Vector3.Distance(build.From, build.To) * scale + 2f * build.Radius * scale;
            // Nimbleness is the inverse inertia of a rod, mass times length squared over 12. The
            // floor of 0.008 takes effect below a length of about 0.31 and keeps short parts from
            // spinning wildly under small pushes. ToBone is what remains between the part's axes
            // and its bone, so Write gets the same bone back.
            part = new RagdollPart
            {
                Turn = turn,
                Place = joint + Vector3.Transform(middle, turn),
                Velocity = velocity,
                Joint = -middle,
                From = build.From * scale - middle,
                To = build.To * scale - middle,
                Radius = build.Radius * scale,
                Lightness = 1f / build.Mass,
                Nimbleness = 1f / (build.Mass * MathF.Max(0.008f, length * length / 12f)),
                ToBone = Quaternion.Conjugate(frames[i]) * pose[build.Bone],
            };
            (part.PlaceShown, part.TurnShown) = (part.Place, part.Turn);
            if (build.Parent >= 0)
            {
                // The parent has to be filled already, so parents stand before children in
                // RagdollBuild.Parts. Both halves of the joint coincide at the start.
                ref readonly RagdollPart above = ref _parts[build.Parent];
                part.JointAbove = Vector3.Transform(joint - above.Place, Quaternion.Conjugate(above.Turn));
            }
        }

        Quaternion chest = Quaternion.Conjugate(pose[Bone.Chest]);
        (_leftCollarbone, _rightCollarbone) = (chest * pose[Bone.LeftShoulder], chest * pose[Bone.RightShoulder]);
        for (int i = 0; i < s_small.Length; i++)
        {
            _smallTurns[i] = Quaternion.Conjugate(pose[s_small[i].With]) * pose[s_small[i].Bone];
        }

        // Until a guide gives other goals, the muscles try to keep the pose in which the fall
        // began.
        for (int i = 1; i < _parts.Length; i++)
        {
            _goals[i] = Quaternion.Conjugate(frames[RagdollBuild.Parts[i].Parent]) * frames[i];
        }
    }

    /// <summary>The axes of all parts in a pose.</summary>
    internal static void ReadFrames(Pose pose, Span<Quaternion> frames)
    {
        for (int i = 0; i < frames.Length; i++)
        {
            Bone bone = RagdollBuild.Parts[i].Bone;
            if (!RagdollBuild.IsLimb(i))
            {
                frames[i] = pose[bone];
                continue;
            }

            bool isUpper = !RagdollBuild.IsLimb(RagdollBuild.Parts[i].Parent);
            // Relies on the three bones of a limb following each other in Bone, the upper one
            // first.
            Bone upper = isUpper ? bone : bone - 1;
            Vector3 start = pose.JointOf(upper), middle = pose.JointOf(upper + 1), end = pose.JointOf(upper + 2);
            Vector3 across = Vector3.Normalize(end - start);
            // What is left of the middle joint's offset after removing its share along the limb:
            // the direction in which elbow or knee points. Both halves use it, so they agree on
            // the plane of the bend.
            Vector3 point = middle - start - across * Vector3.Dot(middle - start, across);

            // Nearly straight it says nothing any more: then the bone itself knows where its joint points.
            Vector3 usual = Vector3.Transform(RagdollBuild.IsArm(i) ? -Vector3.UnitZ : Vector3.UnitZ, pose[upper]);
            // The limit is a squared length, so 0.02 off the line: an elbow 0.03 out gives 0.0009
            // and counts, one 0.01 out gives 0.0001 and doesn't.
            point = point.LengthSquared() > 0.0004f ? point : usual;
            frames[i] = isUpper ? Maths.Look(middle - start, point) : Maths.Look(end - middle, point);
        }
    }

    /// <summary>What the muscles want at this moment.</summary>
    private void TakeGoal()
    {
        // Without a guide the goals of TakePose stay in force.
        if (_guide == null)
        {
            return;
        }

        _guide.Sample(_holdsStill ? 0f : _age, out Stance stance);
        PoseSolver.Solve(stance, _goal);
        Span<Quaternion> frames = stackalloc Quaternion[RagdollBuild.Count];
        ReadFrames(_goal, frames);
        for (int i = 1; i < _parts.Length; i++)
        {
            _goals[i] = Quaternion.Conjugate(frames[RagdollBuild.Parts[i].Parent]) * frames[i];
        }

        // With a fixed step of 1/60 second this is 0.15 of the remaining way each time; the cap
        // stops a long step from overshooting.
        float share = MathF.Min(1f, SmallRate * Time.FixedStepTime);
        for (int i = 0; i < s_small.Length; i++)
        {
            _smallTurns[i] = Quaternion.Slerp(_smallTurns[i], Quaternion.Conjugate(_goal[s_small[i].With]) * _goal[s_small[i].Bone], share);
        }

        if (_age < _guideUntil)
        {
            Lead(stance, frames);
        }
    }
}
