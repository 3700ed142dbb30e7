/*
 * Sets the goals for a rider's hips, spine, hands and feet from the marks on the vehicle's rig.
 * Initialize starts the riding pose and hooks Hold into the clip player, which hands it the body's
 * goals; Follow moves the share of the foot on the ground, and Begin lays a passage into the
 * saddle over it all. Hold works as if the vehicle stood upright, and OnLateFrame then gives the
 * player's model the vehicle's own local pose. Release undoes what Initialize changed on the
 * player. Begin comes after Initialize, since it reads whether the rider is hidden.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Player;

namespace Corvane.Game.Vehicles;

/// <summary>Holds somebody on his vehicle: hips in the saddle, hands on the grips however it steers, feet on the pegs, and one on the ground where it stands.</summary>
public sealed class MotorcycleRiderIK : Component
{
    /// <summary>After the feet's own ground, which doesn't count here.</summary>
    internal const int HookOrder = 50;

    private const string RidePose = "ride";
    /// <summary>
    /// Elbows and knees are aimed at points this far off, so that small movements of a hand or foot
    /// hardly change their direction.
    /// </summary>
    private const float PoseFadeSeconds = 0.25f, HintMetres = 8f;

    /// <summary>Below that speed one foot comes down, so far beside the motorcycle.</summary>
    private const float FootDownSpeed = 0.7f, FootDownSeconds = 0.22f, FootAside = 0.31f, AnkleHeight = 0.10f;

    private PlayerManager? _player;
    private ClipPlayer? _clips;
    private Transform? _body;
    private MotorcycleRig? _rig;
    private BodyPassage? _passage;
    /// <summary>
    /// 0 is on the peg and 1 on the ground; a new rider starts standing.
    /// </summary>
    private float _footDown = 1f;
    private bool _isHidden;

    /// <summary>Whether he is still on his way into the saddle.</summary>
    public bool IsGettingOn => _passage != null;

    /// <param name="isHidden">Whether he sits behind dark glass.</param>
    public void Initialize(PlayerManager player, MotorcycleRig rig, bool isHidden)
    {
        _isHidden = isHidden;
        (_player, _rig, _clips, _body) = (player, rig, player.Get<ClipPlayer>(), player.Transform);
        player.SetExternalAnimationActive(true);
        player.PlaceFeet(false);
        // A hidden rider gets neither pose nor hook, so Hold never runs for him.
        if (isHidden)
        {
            player.model?.SetActive(false);
        }
        else if (_clips != null)
        {
            Sit(_clips, PoseFadeSeconds);
        }
    }

    /// <summary>Somebody who does nothing else: he and his vehicle are turned as one.</summary>
    public void Initialize(ClipPlayer clips, MotorcycleRig rig)
    {
        (_clips, _rig, _body) = (clips, rig, clips.Transform);
        // No fade, and _player stays null, so OnLateFrame and the player's part of Release pass
        // him by.
        Sit(clips, 0f);
    }

    /// <summary>
    /// Only Hold advances a passage and drops it. For a hidden rider it would never end and
    /// IsGettingOn would stay true, so he gets none.
    /// </summary>
    internal void Begin(BodyPassage passage, bool hasWay) => _passage = hasWay && !_isHidden ? passage : null;

    /// <summary>Tells how fast he is: whoever stops puts a foot down.</summary>
    public void Follow(float speed, float time) => _footDown = Maths.MoveToward(_footDown, speed < FootDownSpeed ? 1f : 0f, time / FootDownSeconds);

    /// <summary>
    /// Clears _body and _player at the end, which makes Hold and OnLateFrame do nothing from then
    /// on.
    /// </summary>
    public void Release()
    {
        _clips?.RemoveHook(Hold);
        if (_player.IsAlive())
        {
            if (_isHidden)
            {
                _player.model?.SetActive(true);
            }

            _player.SetExternalAnimationActive(false);
            _player.PlaceFeet(true);
            // OnLateFrame had moved the model to the vehicle's local position; on foot it belongs
            // at the player's own origin.
            _player.model?.Transform.LocalPosition = Vector3.Zero;
            _player.Animator?.ResetModelLean();
        }

        (_player, _body) = (null, null);
    }

    protected override void OnDestroy() => Release();

    /// <summary>He leans with his vehicle, since both are drawn as they stand upright and turned together.</summary>
    protected override void OnLateFrame()
    {
        if (_player?.model is { } model)
        {
            (model.Transform.LocalPosition, model.Transform.LocalRotation) = (Transform.LocalPosition, Transform.LocalRotation);
        }
    }

    private void Sit(ClipPlayer clips, float fade)
    {
        clips.Play(Host.Animation.ClipOf(RidePose), fade);
        clips.AddHook(Hold, HookOrder);
    }

    private void Hold(BodyGoals goals)
    {
        if (_body is not { } body || _rig is not { } rig)
        {
            return;
        }

        Vector3 seat = Upright(rig.playerSittingPosition!), up = body.Up, ahead = body.Forward, right = body.Right;
        // The way from the clip's hips to the saddle. Spine and neck are shifted by the same
        // amount, so the lean is reckoned from where they will be.
        Vector3 moved = seat - goals.JointOf(Bone.Hips);
        goals.Hips = seat;
        Vector3 leftGrip = Upright(rig.leftHandGrip!), rightGrip = Upright(rig.rightHandGrip!);
        Vector3 spine = goals.JointOf(Bone.Spine) + moved, neck = goals.JointOf(Bone.Neck) + moved - spine;
        // Zero means that the grips' middle lies on the spine joint, which gives no direction to
        // lean in.
        if (Maths.Normalize((leftGrip + rightGrip) * 0.5f - spine) is var toGrips && toGrips != Vector3.Zero && rig.maximumTorsoLeanAngle > 0f)
        {
            // With the default limit of 40, grips that lie 55 degrees away from the line of the
            // back bend it by 40, and grips at 25 by the full 25.
            float angle = MathF.Min(Maths.Angle(neck, toGrips), rig.maximumTorsoLeanAngle) * Maths.DegreesToRadians;
            goals.ReachWithSpine(Bone.Spine, Bone.Neck, spine + Vector3.Transform(neck, Quaternion.CreateFromAxisAngle(Maths.Normalize(Vector3.Cross(neck, toGrips)), angle)), rig.handIkWeight);
        }

        goals.LookAt(body.Position + up * 1.55f + ahead * HintMetres * 2f, 0f, 0.85f);
        ReadOnlySpan<Vector3> rest = _clips!.Rest;
        // The side is -1 for left and 1 for right, and mirrors whatever is measured along the
        // body's right.
        for (int side = -1; side <= 1; side += 2)
        {
            (LimbGoal hand, LimbGoal foot) = side > 0 ? (goals.RightHand, goals.RightFoot) : (goals.LeftHand, goals.LeftFoot);
            (int wrist, int ankle) = side > 0 ? ((int)Bone.RightHand, (int)Bone.RightFoot) : ((int)Bone.LeftHand, (int)Bone.LeftFoot);
            (Transform grip, Transform peg) = side > 0 ? (rig.rightHandGrip!, rig.rightFootrest!) : (rig.leftHandGrip!, rig.leftFootrest!);
            // The hand's direction in the rest pose, from the wrist to the joint after it. Its
            // conjugate below takes that direction out, so that the hand faces as the grip does.
            Vector3 along = Maths.Normalize(rest[wrist + 1] - rest[wrist]);
            // An elbow angle of 25 puts its hint about 3.4 metres outward and 7.3 down from the
            // hand; a knee angle of 10 puts its own about 1.4 outward, 7.9 ahead and 4.8 up from
            // the foot.
            float out1 = rig.elbowAngle * Maths.DegreesToRadians, knee = rig.kneeAngle * Maths.DegreesToRadians;
            (hand.Place, hand.PlaceWeight) = (Upright(grip), rig.handIkWeight);
            (hand.Turn, hand.TurnWeight) = (Facing(grip) * Quaternion.Conjugate(Maths.Look(along, Vector3.UnitZ - along * along.Z)), rig.handIkWeight);
            (hand.Hint, hand.HintWeight) = (hand.Place + (right * (side * MathF.Sin(out1)) - up * MathF.Cos(out1)) * HintMetres, 1f);
            (foot.Place, foot.PlaceWeight) = (Upright(peg), rig.footIkWeight);
            (foot.Turn, foot.TurnWeight) = (Facing(peg) * Quaternion.Conjugate(Maths.Look(rest[ankle + 1] - rest[ankle])), rig.footIkWeight);
            (foot.Hint, foot.HintWeight) = (foot.Place + (ahead * MathF.Cos(knee) + up * 0.6f + right * (side * MathF.Sin(knee))) * HintMetres, 1f);
            if (side < 0 && _footDown > 0f)
            {
                // Only the left foot comes down.
                float share = Maths.SmoothStep(0f, 1f, _footDown);
                Vector3 ground = body.Position - right * FootAside + ahead * (_rig.playerSittingPosition!.LocalPosition.Z + 0.22f) + up * AnkleHeight;
                // The last term lifts the foot in an arc on its way: 0.12 metres at a share of
                // 0.5, and nothing at 0 and 1.
                foot.Place = Vector3.Lerp(foot.Place, ground, share) + up * (0.12f * 4f * share * (1f - share));
                // Goals for turns are relative to the rest pose, so the body's rotation alone sets
                // the foot as it rests, pointing ahead.
                foot.Turn = Quaternion.Slerp(foot.Turn, body.Rotation, share);
            }
        }

        // Comes last, because it works on the finished riding goals. It is applied once more in
        // the frame in which it ends.
        if (_passage is { } passage)
        {
            passage.Advance(Time.FrameTime);
            passage.Apply(goals, body.Position, body.Rotation);
            _passage = passage.IsOver ? null : passage;
        }

        // Takes a mark's place relative to this transform and sets it at the same place relative
        // to the body, which leaves the vehicle's lean out.
        Vector3 Upright(Transform mark) => body.PointToWorld(Transform.PointToLocal(mark.Position));

        Quaternion Facing(Transform mark) => body.Rotation * (Quaternion.Conjugate(Transform.Rotation) * mark.Rotation);
    }
}
