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
    private const float MostOfWrist = 50f;

    /// <summary>How far, in degrees, what he reads is tilted up before a lens that sees him from the front: it would look along the sheet.</summary>
    private const float TiltedUp = 36f;

    /// <summary>What is as high as a hand is long has the fingers flat on its back and the palm to his eyes; behind a ticket they are half closed.</summary>
    private static readonly Pinch s_flat = Pinch.Of(new Vector3(0.092f, 0.0626f, 0.009f), -0.05f, 45f, 42f), s_low = Pinch.Of(new Vector3(0.096f, 0.053f, 0.026f), 0.42f, 0f, 8f);

    /// <summary>Two hands behind something as narrow as this lean less, or their fingers would stand out on both sides.</summary>
    private static readonly Pinch s_narrow = Pinch.Of(s_flat.Spot, s_flat.Grip, 45f, 31f);
    private const float Narrow = 0.11f, NarrowGrip = 0.06f;

    /// <summary>Fingers give way to what is thick or bent: so much less closed for each metre.</summary>
    private const float GiveWay = 8f;

    private const float Low = 0.11f;

    /// <summary>What is thinner than this lies between thumb and forefinger, unless it is so high that it hangs.</summary>
    private const float Thin = 0.06f, Hangs = 0.5f;

    /// <summary>So far from its rim a thumb lies.</summary>
    private const float OverRim = 0.005f;

    /// <summary>Thumbs lie farther from the middle than fists, as a share of the metres between those.</summary>
    private const float Outwards = 0.6f;

    /// <summary>What is thicker has the thumb on its front, and not in its middle.</summary>
    private const float UnderThumb = 0.012f;

    /// <summary>Fists that are nearer to each other, in metres, have no way between them.</summary>
    private const float Together = 0.05f;

    /// <summary>So far inwards, in degrees, fingers point below what lies on them.</summary>
    private const float BelowIt = 50f;

    /// <summary>What is pitched back farther than this lies flat.</summary>
    private const float Lying = -60f;

    private ClipPlayer _holder = null!;
    private IReadOnlyList<Hold> _holds = [];

    /// <summary>What the other hand holds.</summary>
    private HeldThing? _other;
    private PersonFigure? _body;
    private MeshRenderer? _shape;
    private Bone _hand = Bone.RightHand;
    private bool _isPinched, _isTool;

    /// <summary>Who is seen with it.</summary>
    public PersonFigure? Holder => _body ??= _holder.Object.GetBelow<PersonFigure>(true);

    /// <summary>Whether he has it in both hands, where that is one of its ways.</summary>
    public bool InBothHands { get; set; }

    /// <summary>Whether he fights with it: a pole then lies along both fists.</summary>
    public bool IsWielded { get; set; }

    /// <summary>Whether one hand can't carry it.</summary>
    public bool NeedsBothHands => _holds.All(static way => way.hand == HoldHand.Both);

    /// <summary>Whether it is so narrow that a second hand behind it would only tangle its fingers with the first.</summary>
    public bool FitsOneHand { get; private set; }

    /// <summary>Whether it hangs from his hand while he walks.</summary>
    public bool IsLow => _holds[0].isDown;

    /// <summary>Whether it stays as it is when he looks at it.</summary>
    public bool IsStill => _holds[0].isStill;

    /// <summary>Whether he looks at it: then it turns its front to his eyes.</summary>
    public bool IsLookedAt { get; set; }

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
        held._isTool = held._holds.All(static way => way.hand != HoldHand.Both);
        held.FitsOneHand = !held.NeedsBothHands && held._holds.Any(static way => way is { hand: HoldHand.Both, apart: > 0f and < NarrowGrip });
        if (hand == Bone.RightHand && held._holds[0].left is { Length: > 0 } left)
        {
            held._other = Give(holder, left, Bone.LeftHand);
        }

        item.SetActive(true);
        held.Place();
        return held;
    }

    /// <summary>Brings both hands to the sides of what they hold or to the rim of what he reads, and closes them as far as that needs.</summary>
    internal void BringHands(BodyGoals goals)
    {
        Hold hold = Way;
        _isPinched = IsFlat(hold);
        float grip = _isPinched ? PinchOf(hold).Grip : hold.fingers;
        goals.RightHand.Grip = grip;
        goals.LeftHand.Grip = hold.hand != HoldHand.Right ? grip : _other?.Way.fingers;
        goals.RightHand.Grasp = _isPinched ? null : GraspOf(hold);
        goals.LeftHand.Grasp = hold.hand == HoldHand.Both ? goals.RightHand.Grasp : _other is { } other ? GraspOf(other.Way) : null;
        if (_isPinched)
        {
            BringThumbs(goals);
            return;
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
            Vector3 fromWrist = new(-side * (Hold.Fist.Z + hold.seat.Z), hold.seat.Y, Hold.Fist.X + hold.seat.X);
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
        goals.RightHand.Turn = Quaternion.Slerp(now, wanted, MathF.Min(1f, MostOfWrist / MathF.Max(angle, 1f))) * Quaternion.Conjugate(RestOf(Bone.RightHand));
        goals.RightHand.TurnWeight = 1f;
    }

    /// <summary>Whether its front is turned to his eyes.</summary>
    private bool IsShown(Hold hold) => IsLookedAt && hold is { hand: HoldHand.Right, isStill: false, isDown: false };

    private Vector3 EyesAt => _holder.SocketOf(Bone.Head).Transform.PointToWorld(new Vector3(0f, 0.11f, 0.09f));

    /// <summary>A palm turned up, its fingers pointing below what lies on it.</summary>
    private void Support(LimbGoal hand, Bone bone, Vector3 fist, Vector3 ahead, float side)
    {
        Vector3 along = Vector3.Transform(ahead, Maths.Turn(-side * BelowIt)), thumb = Vector3.Cross(Vector3.UnitY, along) * side;
        hand.Place = fist - along * Hold.Fist.X - Vector3.UnitY * Hold.Fist.Z;
        hand.Turn = Maths.Look(along, thumb) * Quaternion.Conjugate(RestOf(bone));
    }

    protected override void OnLateFrame()
    {
        Place();
        GoWithHolder();
    }

    /// <summary>Whoever makes way for the view, or for his own double in a scene, takes his glass with him.</summary>
    private void GoWithHolder()
    {
        _shape ??= Get<MeshRenderer>();
        bool isSeen = Holder is not ({ Gone: > 0.5f } or { Enabled: false });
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

    /// <summary>Whether he turns the front of something thin to his eyes: paper, a phone, an open book.</summary>
    private bool IsFlat(Hold hold) => hold is { isStill: false, isDown: false, isInTips: false }
        && (hold.hand == HoldHand.Both ? !hold.isLevel : hold.hand == HoldHand.Right && _hand == Bone.RightHand && IsLookedAt)
        && ShapeIn(hold).Size is { Z: < Thin, Y: < Hangs and var high } && (!_isTool || high * hold.size < Low);

    /// <summary>As it lies before him: what is long is turned on its side.</summary>
    private Box ShapeIn(Hold hold) => (_shape ??= Get<MeshRenderer>()!).LocalBounds.Transformed(Matrix4x4.CreateFromQuaternion(OnSide(hold)));

    private static Quaternion OnSide(Hold hold) => Maths.Turn(0f, 0f, hold.hand == HoldHand.Both ? hold.turn.Z : MathF.Abs(hold.turn.Z) > 90f != MathF.Abs(hold.turn.Y) > 90f ? 180f : 0f);

    /// <summary>Where a thumb lies on its front as it lies before him: at that lower corner, or in the middle where one hand has it there.</summary>
    private Vector3 RimOf(Hold hold, float side)
    {
        Box box = ShapeIn(hold);
        float corner = box.Size.X * 0.5f - OverRim;
        float aside = hold.hand == HoldHand.Both ? MathF.Min(corner, hold.apart * Outwards) : hold.point.X != 0f ? corner : 0f;

        // A cord may hang below it, and what lies on its side has its foot at one end.
        (float middle, float low) = hold.turn.Z == 0f ? (0f, MathF.Max(box.Min.Y, MathF.Min(hold.point.Y, 0f))) : (box.Center.X, box.Min.Y);
        return new Vector3(middle + side * aside, low + OverRim, MathF.Min(box.Center.Z, box.Min.Z + UnderThumb));
    }

    private Pinch PinchOf(Hold hold)
    {
        Vector3 size = ShapeIn(hold).Size * hold.size;
        return size.Y < Low ? s_low
            : (hold.hand == HoldHand.Both && size.X < Narrow ? s_narrow : s_flat) with { Grip = s_flat.Grip - size.Z * GiveWay };
    }

    /// <summary>The place on its front that lies where the hands are.</summary>
    private Vector3 HeldAt(Hold hold) =>
        hold.hand == HoldHand.Both ? (RimOf(hold, 1f) + RimOf(hold, -1f)) * 0.5f
        : RimOf(hold, 1f);

    /// <summary>Thumbs before the lower rim, all other fingers behind it.</summary>
    private void BringThumbs(BodyGoals goals)
    {
        Hold hold = Way;
        bool isBoth = hold.hand == HoldHand.Both;
        Vector3 fist = FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _);
        fist = isBoth ? (fist + FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _)) * 0.5f : fist;
        Vector3 eyes = EyesAt;
        Vector3 ahead = Maths.Level(_holder.SocketOf(Bone.Chest).Transform.Forward);

        // A biscuit would fall off a saucer that is turned to his eyes.
        Quaternion turn = hold.turn.Y < Lying ? Maths.Turn(Maths.Yaw(ahead), -hold.turn.Y) : Readable(fist, fist - eyes, Maths.Normalize(Vector3.Cross(Vector3.UnitY, ahead)));
        Vector3 held = HeldAt(hold);
        Pinch pinch = PinchOf(hold);
        Bring(goals.RightHand, Bone.RightHand, 1f);
        if (isBoth)
        {
            Bring(goals.LeftHand, Bone.LeftHand, -1f);
        }

        void Bring(LimbGoal hand, Bone bone, float side)
        {
            Vector3 along = Vector3.Transform(pinch.Along * new Vector3(side, 1f, 1f), turn), thumb = Vector3.Transform(pinch.Thumb * new Vector3(side, 1f, 1f), turn);
            Vector3 palm = Vector3.Cross(along, thumb) * side, spot = isBoth ? fist + Vector3.Transform((RimOf(hold, side) - held) * hold.size, turn) : fist;
            (hand.Place, hand.PlaceWeight) = (spot - along * pinch.Spot.X - thumb * pinch.Spot.Y - palm * pinch.Spot.Z, 1f);
            (hand.Turn, hand.TurnWeight) = (Maths.Look(along, thumb) * Quaternion.Conjugate(RestOf(bone)), 1f);
        }
    }

    /// <summary>Lies between thumb and fingers, wherever they got to.</summary>
    private void PlaceInPinch(Hold hold)
    {
        Pinch pinch = PinchOf(hold);
        Quaternion turn = InHand(Bone.RightHand, 1f, out Vector3 spot);
        if (hold.hand == HoldHand.Both)
        {
            turn = Quaternion.Slerp(turn, InHand(Bone.LeftHand, -1f, out Vector3 left), 0.5f);
            spot = (spot + left) * 0.5f;
        }

        Transform.Place(spot - Vector3.Transform(HeldAt(hold) * hold.size, turn), turn * OnSide(hold));
        Transform.LocalScale = new Vector3(hold.size);

        Quaternion InHand(Bone bone, float side, out Vector3 spot)
        {
            Transform wrist = _holder.SocketOf(bone).Transform;
            Quaternion hand = wrist.Rotation * RestOf(bone);
            Vector3 along = Vector3.Transform(Vector3.UnitZ, hand), thumb = Vector3.Transform(Vector3.UnitY, hand);
            spot = wrist.Position + along * pinch.Spot.X + thumb * pinch.Spot.Y + Vector3.Cross(along, thumb) * (side * pinch.Spot.Z);
            return hand * Quaternion.Conjugate(Maths.Look(pinch.Along * new Vector3(side, 1f, 1f), pinch.Thumb * new Vector3(side, 1f, 1f)));
        }
    }

    private void Place()
    {
        Hold hold = Way;
        if (_isPinched && IsFlat(hold))
        {
            PlaceInPinch(hold);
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
                fist += Vector3.Transform(new Vector3(-hold.seat.Z, hold.seat.Y, hold.seat.X), turn);
                left += Vector3.Transform(new Vector3(hold.seat.Z, hold.seat.Y, hold.seat.X), leftTurn);
            }

            Vector3 across = Maths.Normalize(fist - left);
            fist = (fist + left) * 0.5f;
            turn = (hold.isLevel ? Maths.Turn(Maths.Yaw(chest.Forward)) : Readable(fist, fist - eyes, across)) * hold.OwnTurn;
        }
        else if (IsGrasped(hold))
        {
            // The left hand is the mirror image of the right one, and the thing in it is not.
            fist += Vector3.Transform(new Vector3(_hand == Bone.RightHand ? -hold.seat.Z : hold.seat.Z, hold.seat.Y, hold.seat.X), turn);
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
        return wrist + Vector3.Transform(along * Hold.Fist.X - back * Hold.Fist.Z, bone);
    }

    /// <summary>How the right hand has something before his eyes; the left one is its mirror image.</summary>
    /// <param name="Spot">Where it touches that, from the wrist: along the hand, past the thumb, and out of the palm.</param>
    /// <param name="Grip">How far the fingers are closed.</param>
    /// <param name="Along">Where the hand points, as the thing lies before him.</param>
    /// <param name="Thumb">Where the thumb's side of it is.</param>
    private readonly record struct Pinch(Vector3 Spot, float Grip, Vector3 Along, Vector3 Thumb)
    {
        /// <summary>The thumb before it, the fingers behind it.</summary>
        /// <param name="open">How far the palm is turned to his eyes, in degrees.</param>
        /// <param name="inwards">How far the hand leans towards the other one.</param>
        public static Pinch Of(Vector3 spot, float grip, float open, float inwards)
        {
            (float aside, float before) = MathF.SinCos(open * Maths.DegreesToRadians);
            (float sin, float cos) = MathF.SinCos(inwards * Maths.DegreesToRadians);
            return new Pinch(spot, grip, new Vector3(-sin, cos, 0f), new Vector3(aside * cos, aside * sin, -before));
        }
    }
}
