using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Things;

/// <summary>A thing in somebody's hands. It goes wherever the fists go.</summary>
[StepOrder(Late = 50)]
public sealed class HeldThing : Component
{
    /// <summary>From above the fist hides less of what lies so much deeper in it.</summary>
    private const float Deeper = 0.008f;

    /// <summary>A hand turns no further than this, in degrees, for what it holds.</summary>
    private const float MostOfWrist = 50f, MostBeforeEyes = 110f;

    /// <summary>How far, in degrees, what he reads is tilted up before a lens that sees him from the front: it would look along the sheet.</summary>
    private const float TiltedUp = 36f;

    /// <summary>Two hands behind something narrower would only tangle their fingers.</summary>
    private const float NarrowGrip = 0.135f;

    /// <summary>So far from his leg a hand hangs, and so much farther it goes at most for what it carries, in metres.</summary>
    private const float BesideLeg = 0.07f, FarthestOut = 0.12f;

    /// <summary>How fast it comes from the hand to the chest, in shares a second.</summary>
    private const float ToChest = 6f;

    /// <summary>The middle of the shoulders, from the joint of the chest.</summary>
    private static readonly Vector3 s_shoulders = new(0f, 0.165f, -0.012f);

    /// <summary>Fists that are nearer to each other, in metres, have no way between them.</summary>
    private const float Together = 0.05f;

    /// <summary>So far inwards, in degrees, fingers point below what lies on them.</summary>
    private const float BelowIt = 50f;

    private ClipPlayer _holder = null!;
    private IReadOnlyList<Hold> _holds = [];

    /// <summary>What the other hand holds.</summary>
    private HeldThing? _other;
    private PersonFigure? _body;
    private MeshRenderer? _shape;
    private Bone _hand = Bone.RightHand;
    private bool _isAtEdges;
    private Hold? _chest;
    private float _onChest;

    /// <summary>Who is seen with it.</summary>
    public PersonFigure? Holder => _body ??= _holder.Object.GetBelow<PersonFigure>(true);

    /// <summary>Whether he has it in both hands, where that is one of its ways.</summary>
    public bool InBothHands { get; set; }

    /// <summary>Whether he fights with it: a pole then lies along both fists.</summary>
    public bool IsWielded { get; set; }

    /// <summary>Whether one hand can't carry it.</summary>
    public bool NeedsBothHands => _holds.All(static way => way.hand == HoldHand.Both);

    /// <summary>Whether one hand is enough: a second one would hold nothing, or tangle its fingers with the first behind something narrow.</summary>
    public bool FitsOneHand { get; private set; }

    /// <summary>Whether he can clasp it to his chest, as pupils do with a folder.</summary>
    public bool FitsOnChest => _chest != null;

    /// <summary>Whether his arm does so now.</summary>
    public bool IsOnChest { get; set; }

    /// <summary>Whether it hangs from his hand while he walks.</summary>
    public bool IsLow => _holds[0].isDown;

    /// <summary>Whether it stays as it is when he looks at it.</summary>
    public bool IsStill => _holds[0].isStill;

    /// <summary>Whether he looks at it: then it turns its front to his eyes.</summary>
    public bool IsLookedAt { get; set; }

    /// <summary>Whether it is seen through his eyes: then he holds it up before them, and behind it lies the street and not the ground.</summary>
    public bool IsBeforeEyes { get; set; }

    /// <summary>Gives somebody a thing; nothing where there is no such thing.</summary>
    public static HeldThing? Give(ClipPlayer holder, string thing, Bone hand = Bone.RightHand)
    {
        if (holder.Host.Services.Resolve<HandThings>() is not { } things || !things.Has(thing))
        {
            return null;
        }

        SceneObject item = holder.World.Create(thing, holder.Transform, active: false);
        item.Layer = holder.Object.Layer;
        item.Add<MeshRenderer>().Meshes = [things.MeshOf(thing)];
        foreach (string added in things.AddedTo(thing))
        {
            SceneObject part = holder.World.Create(added, item.Transform);
            part.Layer = item.Layer;
            part.Add<MeshRenderer>().Meshes = [added];
        }

        HeldThing held = item.Add<HeldThing>();
        (held._holder, held._holds, held._hand) = (holder, things.HoldsOf(thing), hand);
        held.FitsOneHand = !held._holds.Any(static way => way is { hand: HoldHand.Both, apart: 0f or >= NarrowGrip });
        held._chest = held._holds.FirstOrDefault(static way => way.hand == HoldHand.Chest);
        if (hand == Bone.RightHand && held._holds[0].left is { Length: > 0 } left)
        {
            held._other = Give(holder, left, Bone.LeftHand);
        }

        item.SetActive(true);
        held.Place();
        return held;
    }

    /// <summary>Brings both hands to the sides of what they hold or to the rim of what he reads, and closes them as far as that needs.</summary>
    public void BringHands(BodyGoals goals)
    {
        if (IsOnChest && _chest != null)
        {
            goals.RightHand.Grip = _chest.fingers;
            return;
        }

        Hold hold = Way;
        _isAtEdges = hold.IsAtEdges;
        goals.RightHand.Grip = hold.fingers;
        goals.LeftHand.Grip = hold.hand != HoldHand.Right ? hold.fingers : _other?.Way.fingers;
        goals.RightHand.Grasp = GraspOf(hold);
        goals.LeftHand.Grasp = hold.hand == HoldHand.Both ? goals.RightHand.Grasp : _other is { } other ? GraspOf(other.Way) : null;
        if (_isAtEdges)
        {
            BringToEdges(goals, hold);
            return;
        }

        if (IsBeforeEyes && IsShown(hold))
        {
            goals.RightHand.Place += UpToEyes(hold, FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _), hold.point.Y);
            goals.RightHand.PlaceWeight = 1f;

            // His forearm comes from the side: from behind the hand his sleeve would be all that he sees.
            Vector3 right = Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward)));
            (goals.RightHand.Hint, goals.RightHand.HintWeight) = (goals.RightHand.Start + right - 0.25f * Vector3.UnitY, 1f);
        }

        if (hold.isDown)
        {
            // A bucket hangs beside his leg, and not round it.
            Box hanging = (_shape ??= Get<MeshRenderer>()!).LocalBounds.Transformed(Matrix4x4.CreateFromQuaternion(hold.OwnTurn));
            Vector3 aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward)));
            (goals.RightHand.Place, goals.RightHand.PlaceWeight) = (goals.RightHand.Place + aside * Math.Clamp(hanging.Size.X * 0.5f * hold.size - BesideLeg, 0f, FarthestOut), 1f);
        }

        if (hold is { hand: HoldHand.Right, isOnPalms: true })
        {
            (goals.RightHand.PlaceWeight, goals.RightHand.TurnWeight) = (1f, 1f);
            Support(goals.RightHand, Bone.RightHand, FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _), Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward), 1f);
            return;
        }

        if (IsGrasped(hold))
        {
            if (hold.hand == HoldHand.Both)
            {
                Embrace(goals, hold);
            }
            else
            {
                TurnHand(goals, hold);
            }

            return;
        }

        if (hold is not { hand: HoldHand.Both, apart: > 0f and var apart })
        {
            return;
        }

        Vector3 across = FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _)
            - FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _);
        Vector3 inwards = across * (0.5f * (1f - apart / MathF.Max(Together, across.Length())));
        goals.RightHand.Place -= inwards;
        goals.LeftHand.Place += inwards;
        goals.RightHand.PlaceWeight = goals.LeftHand.PlaceWeight = goals.RightHand.TurnWeight = goals.LeftHand.TurnWeight = 1f;
        if (hold.isOnPalms)
        {
            Vector3 ahead = Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward);
            Vector3 aside = Maths.Normalize(Maths.Level(across)) * (apart * 0.5f);
            Vector3 middle = (FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _)
                + FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _)) * 0.5f;
            Support(goals.RightHand, Bone.RightHand, middle + aside, ahead, 1f);
            Support(goals.LeftHand, Bone.LeftHand, middle - aside, ahead, -1f);
        }
    }

    private static bool IsGrasped(Hold hold) => hold.hand != HoldHand.Along && hold.thumb != Vector3.Zero;

    private static Grasp? GraspOf(Hold hold) => IsGrasped(hold) ? new Grasp(hold.bend, hold.tips, hold.thumb) : null;

    /// <summary>Lays both hands on the sides of what stands between them.</summary>
    private void Embrace(BodyGoals goals, Hold hold)
    {
        Quaternion body = Maths.Turn(Maths.Yaw(_holder.SocketOf(Bone.Chest).Transform.Forward));
        Vector3 middle = (FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _)
            + FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _)) * 0.5f;
        Lay(goals.RightHand, Bone.RightHand, 1f);
        Lay(goals.LeftHand, Bone.LeftHand, -1f);

        void Lay(LimbGoal hand, Bone bone, float side)
        {
            Quaternion turn = body * hold.HandTurn(side);
            Vector3 seat = Hold.Fist * HandScale + SeatOf(hold), fromWrist = new(-side * seat.Z, seat.Y, seat.X);
            (hand.Place, hand.PlaceWeight) = (middle + Vector3.Transform(new Vector3(side * hold.apart * 0.5f, 0f, 0f), body) - Vector3.Transform(fromWrist, turn), 1f);
            (hand.Turn, hand.TurnWeight) = (turn * Quaternion.Conjugate(RestOf(bone)), 1f);
        }
    }

    /// <summary>Turns the hand as what it holds shall be turned, since the fingers lie round that: upright, or with its front to his eyes.</summary>
    private void TurnHand(BodyGoals goals, Hold hold)
    {
        Quaternion now = goals.TurnOf(Bone.RightHand) * RestOf(Bone.RightHand), wanted;
        if (IsShown(hold))
        {
            Vector3 fist = FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _);
            fist += UpToEyes(hold, fist, hold.point.Y);
            wanted = Readable(fist, fist - EyesAt, Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward))))
                * Maths.Turn(hold.isLevel ? -Hold.Inwards : 0f);
        }
        else if (hold is { isLevel: true, isDown: false })
        {
            wanted = Maths.Turn(Maths.Yaw(_holder.SocketOf(Bone.Chest).Transform.Forward) - Hold.Inwards);
        }
        else if (hold.lean != 0f)
        {
            wanted = now;
        }
        else
        {
            return;
        }

        wanted *= Maths.Turn(0f, -hold.lean);
        float angle = 2f * MathF.Acos(MathF.Min(1f, MathF.Abs(Quaternion.Dot(now, wanted)))) * Maths.RadiansToDegrees;
        goals.RightHand.Turn = Quaternion.Slerp(now, wanted, MathF.Min(1f, (IsBeforeEyes ? MostBeforeEyes : MostOfWrist) / MathF.Max(angle, 1f))) * Quaternion.Conjugate(RestOf(Bone.RightHand));
        goals.RightHand.TurnWeight = 1f;
    }

    /// <summary>Whether its front is turned to his eyes.</summary>
    private bool IsShown(Hold hold) => IsLookedAt && hold is { hand: HoldHand.Right, isStill: false, isDown: false };

    /// <summary>The way on which a fist brings the middle of a thing before his eyes.</summary>
    /// <param name="held">How far up on the thing the fist holds it.</param>
    private Vector3 UpToEyes(Hold hold, Vector3 fist, float held)
    {
        const float Ahead = 0.42f, Above = 0.05f;
        if (!IsBeforeEyes)
        {
            return Vector3.Zero;
        }

        float middle = ((_shape ??= Get<MeshRenderer>()!).LocalBounds.Center.Y - held) * hold.size;
        return EyesAt + Maths.Normalize(Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward)) * Ahead + Vector3.UnitY * (Above - middle) - fist;
    }

    private Vector3 EyesAt => _holder.SocketOf(Bone.Head).Transform.PointToWorld(new Vector3(0f, 0.11f, 0.09f));

    /// <summary>A palm turned up, its fingers pointing below what lies on it.</summary>
    private void Support(LimbGoal hand, Bone bone, Vector3 fist, Vector3 ahead, float side)
    {
        Vector3 along = Vector3.Transform(ahead, Maths.Turn(-side * BelowIt)), thumb = Vector3.Cross(Vector3.UnitY, along) * side;
        hand.Place = fist - (along * Hold.Fist.X + Vector3.UnitY * Hold.Fist.Z) * HandScale;
        hand.Turn = Maths.Look(along, thumb) * Quaternion.Conjugate(RestOf(bone));
    }

    protected override void OnLateFrame()
    {
        Place();
        _onChest = Maths.MoveToward(_onChest, IsOnChest ? 1f : 0f, ToChest * Time.FrameTime);
        if (_onChest > 0f && _chest != null)
        {
            LayOnChest(_chest, Maths.SmoothStep(0f, 1f, _onChest));
        }

        GoWithHolder();
    }

    private void LayOnChest(Hold hold, float share)
    {
        Transform chest = _holder.SocketOf(Bone.Chest).Transform;
        Vector3 foot = chest.Position + Vector3.Transform((s_shoulders + hold.point) * HandScale, chest.Rotation);
        Transform.Place(Vector3.Lerp(Transform.Position, foot, share), Quaternion.Slerp(Transform.Rotation, chest.Rotation * hold.OwnTurn, share));
    }

    /// <summary>Whoever makes way for his own double in a scene takes his glass with him. Who only makes way for the view is drawn with it or without it.</summary>
    private void GoWithHolder()
    {
        _shape ??= Get<MeshRenderer>();
        bool isSeen = Holder is not { Enabled: false };
        if (_shape != null && _shape.Enabled != isSeen)
        {
            _shape.Enabled = isSeen;
            foreach (Transform part in Transform.Children)
            {
                part.Object.SetActive(isSeen);
            }
        }
    }

    protected override void OnDestroy() => _other?.Object.Destroy();

    private Hold Way
    {
        get
        {
            for (int i = 0; i < _holds.Count; i++)
            {
                if (IsWielded ? _holds[i].hand == HoldHand.Along : _holds[i].hand == HoldHand.Both == InBothHands)
                {
                    return _holds[i];
                }
            }

            return _holds[0];
        }
    }

    /// <summary>The place that lies between thumb and fingers of one of two hands, as it lies before him: 1 for the right hand, -1 for the left one.</summary>
    private Vector3 RimOf(Hold hold, float side)
    {
        float middle = (_shape ??= Get<MeshRenderer>()!).LocalBounds.Transformed(Matrix4x4.CreateFromQuaternion(hold.OnSide)).Center.X;
        return hold.rim with { X = middle + side * (hold.rim.X - middle) };
    }

    /// <summary>Thumbs before its edges, all other fingers behind them.</summary>
    private void BringToEdges(BodyGoals goals, Hold hold)
    {
        Vector3 fist = (FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _)
            + FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _)) * 0.5f;
        fist += UpToEyes(hold, fist, hold.rim.Y);
        Vector3 ahead = Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward);
        Quaternion turn = hold.isLevel && !IsLookedAt ? Maths.Turn(Maths.Yaw(ahead)) : Readable(fist, fist - EyesAt, Maths.Normalize(Vector3.Cross(Vector3.UnitY, ahead)));
        Vector3 aside = (RimOf(hold, 1f) - RimOf(hold, -1f)) * (0.5f * hold.size);
        Bring(goals.RightHand, Bone.RightHand, 1f);
        Bring(goals.LeftHand, Bone.LeftHand, -1f);

        void Bring(LimbGoal hand, Bone bone, float side)
        {
            Quaternion bent = turn * AtEdge(side);
            (hand.Place, hand.PlaceWeight) = (fist + Vector3.Transform(aside * side, turn) - Vector3.Transform(ToThumb(side), bent), 1f);
            (hand.Turn, hand.TurnWeight) = (bent * Quaternion.Conjugate(RestOf(bone)), 1f);
        }
    }

    /// <summary>How a hand lies at an edge; the left one is the mirror image of the right one.</summary>
    private static Quaternion AtEdge(float side)
    {
        Quaternion right = Hold.TurnAtEdge;
        return side > 0f ? right : new Quaternion(right.X, -right.Y, -right.Z, right.W);
    }

    /// <summary>From the wrist to where thumb and fingertips meet.</summary>
    private Vector3 ToThumb(float side)
    {
        Vector3 tips = (Hold.Fist + Hold.BetweenTips) * HandScale;
        return new Vector3(-side * tips.Z, tips.Y, tips.X);
    }

    /// <summary>Lies between thumbs and fingers, wherever they got to.</summary>
    private void PlaceAtEdges(Hold hold)
    {
        Quaternion turn = Quaternion.Slerp(InHand(Bone.RightHand, 1f, out Vector3 right), InHand(Bone.LeftHand, -1f, out Vector3 left), 0.5f);
        Transform.Place((right + left) * 0.5f - Vector3.Transform((RimOf(hold, 1f) + RimOf(hold, -1f)) * (0.5f * hold.size), turn), turn * hold.OnSide);
        Transform.LocalScale = new Vector3(hold.size);

        Quaternion InHand(Bone bone, float side, out Vector3 spot)
        {
            Transform wrist = _holder.SocketOf(bone).Transform;
            Quaternion hand = wrist.Rotation * RestOf(bone);
            spot = wrist.Position + Vector3.Transform(ToThumb(side), hand);
            return hand * Quaternion.Conjugate(AtEdge(side));
        }
    }

    private void Place()
    {
        Hold hold = Way;
        if (_isAtEdges && hold.IsAtEdges)
        {
            PlaceAtEdges(hold);
            return;
        }

        Vector3 fist = FistOf(_hand, out Quaternion turn);
        Vector3 eyes = EyesAt;
        Transform chest = _holder.SocketOf(Bone.Chest).Transform;
        if (hold.hand == HoldHand.Along)
        {
            Vector3 pole = Maths.Normalize(FistOf(Bone.LeftHand, out _) - fist);
            turn = Maths.Look(Vector3.Cross(pole, MathF.Abs(pole.Y) > 0.9f ? chest.Forward : Vector3.UnitY), pole);
        }
        else if (hold.hand == HoldHand.Both)
        {
            Vector3 left = FistOf(Bone.LeftHand, out Quaternion leftTurn);
            if (IsGrasped(hold))
            {
                Vector3 seat = SeatOf(hold);
                fist += Vector3.Transform(new Vector3(-seat.Z, seat.Y, seat.X), turn);
                left += Vector3.Transform(new Vector3(seat.Z, seat.Y, seat.X), leftTurn);
            }

            Vector3 across = Maths.Normalize(fist - left);
            fist = (fist + left) * 0.5f;
            turn = (hold.isLevel ? Maths.Turn(Maths.Yaw(chest.Forward)) : Readable(fist, fist - eyes, across)) * hold.OwnTurn;
        }
        else if (IsGrasped(hold))
        {
            // The left hand is the mirror image of the right one, and the thing in it is not.
            Vector3 seat = SeatOf(hold);
            fist += Vector3.Transform(new Vector3(_hand == Bone.RightHand ? -seat.Z : seat.Z, seat.Y, seat.X), turn);
            turn = hold.isLevel && !IsShown(hold) ? Maths.Turn(Maths.Yaw(chest.Forward)) * hold.OwnTurn : turn * hold.TurnInHand;
        }
        else if (IsShown(hold))
        {
            turn = Readable(fist, fist - eyes, Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(chest.Forward))));
        }
        else if (hold.isLevel)
        {
            turn = Maths.Turn(Maths.Yaw(chest.Forward)) * hold.OwnTurn;
        }
        else
        {
            turn *= hold.OwnTurn;
        }

        float deeper = IsShown(hold) && !IsGrasped(hold) ? Deeper : 0f;
        Transform.Place(fist - Vector3.Transform(new Vector3(hold.point.X, hold.point.Y + deeper, -hold.point.Z) * hold.size, turn), turn);
        Transform.LocalScale = new Vector3(hold.size);
    }

    /// <summary>With its front to his eyes, and as far up as the lens before him needs it.</summary>
    private Quaternion Readable(Vector3 fist, Vector3 look, Vector3 right)
    {
        Vector3 before = Maths.Normalize(Vector3.Cross(right, Vector3.UnitY));
        float front = Host.Cameras.Main is { } camera ? Vector3.Dot(Maths.Normalize(Maths.Level(camera.Transform.Position - fist)), before) : 0f;
        return Upright(Vector3.Transform(look, Quaternion.CreateFromAxisAngle(right, -TiltedUp * Maths.SmoothStep(-0.4f, 0.6f, front) * Maths.DegreesToRadians)), right);
    }

    /// <summary>The way that faces along a look, with its own right as near as can be to the given one.</summary>
    private static Quaternion Upright(Vector3 look, Vector3 right) => Maths.Look(look, Vector3.Cross(look, right));

    private Vector3 FistOf(Bone hand, out Quaternion turn)
    {
        Transform wrist = _holder.SocketOf(hand).Transform;
        return FistOf(hand, wrist.Position, wrist.Rotation, out turn);
    }

    /// <summary>How a hand lies in the rest pose: along its fingers, its thumb up.</summary>
    private Quaternion RestOf(Bone hand)
    {
        ReadOnlySpan<Vector3> rest = _holder.Rest;
        return Maths.Look(rest[(int)hand + 1] - rest[(int)hand], Vector3.UnitZ);
    }

    private Vector3 FistOf(Bone hand, Vector3 wrist, Quaternion bone, out Quaternion turn)
    {
        ReadOnlySpan<Vector3> rest = _holder.Rest;
        Vector3 along = Maths.Normalize(rest[(int)hand + 1] - rest[(int)hand]);
        Vector3 thumb = Maths.Normalize(Vector3.UnitZ - along * along.Z);
        Vector3 back = Vector3.Cross(thumb, along) * (hand == Bone.RightHand ? 1f : -1f);
        turn = bone * Maths.Look(along, thumb);
        return wrist + Vector3.Transform((along * Hold.Fist.X - back * Hold.Fist.Z) * HandScale, bone);
    }

    /// <summary>Who is small has small hands, and what he holds lies nearer to his wrist: else his thumb would end beside a photograph.</summary>
    private float HandScale => _holder.Height / Skeleton.Height;

    /// <summary>What lies between thumb and fingers begins where they meet; only that is smaller in a small hand, and not the thing.</summary>
    private Vector3 SeatOf(Hold hold) => hold.seat + (HandScale - 1f) * (hold.seat.X == 0f ? hold.seat : Hold.BetweenTips);
}
