using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Things;

/// <summary>A thing in somebody's hands. It goes wherever the fists go.</summary>
[StepOrder(Late = 50)]
public sealed class HeldThing : Component
{
    /// <summary>The middle of the fist, from the wrist: along the hand, and out of the palm.</summary>
    private const float AlongHand = 0.080f, OutOfPalm = 0.028f, Deeper = 0.008f;

    /// <summary>How far, in degrees, what he reads is tilted up before a lens that sees him from the front: it would look along the sheet.</summary>
    private const float TiltedUp = 36f;

    private ClipPlayer _holder = null!;
    private IReadOnlyList<Hold> _holds = [];

    /// <summary>What the other hand holds.</summary>
    private HeldThing? _other;
    private PersonFigure? _body;
    private MeshRenderer? _shape;
    private Bone _hand = Bone.RightHand;

    /// <summary>Who is seen with it.</summary>
    public PersonFigure? Holder => _body ??= _holder.Object.GetBelow<PersonFigure>(true);

    /// <summary>Whether he has it in both hands, where that is one of its ways.</summary>
    public bool InBothHands { get; set; }

    /// <summary>Whether he fights with it: a pole then lies along both fists.</summary>
    public bool IsWielded { get; set; }

    /// <summary>Whether one hand can't carry it.</summary>
    public bool NeedsBothHands => _holds.All(static way => way.hand == HoldHand.Both);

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
        if (hand == Bone.RightHand && held._holds[0].left is { Length: > 0 } left)
        {
            held._other = Give(holder, left, Bone.LeftHand);
        }

        item.SetActive(true);
        held.Place();
        return held;
    }

    /// <summary>Brings both hands as near to each other as a small thing needs them.</summary>
    internal void BringHands(BodyGoals goals)
    {
        if (Way is not { hand: HoldHand.Both, apart: > 0f and var apart })
        {
            return;
        }

        Vector3 across = FistOf(Bone.RightHand, goals.JointOf(Bone.RightHand), goals.TurnOf(Bone.RightHand), out _)
            - FistOf(Bone.LeftHand, goals.JointOf(Bone.LeftHand), goals.TurnOf(Bone.LeftHand), out _);
        Vector3 inwards = across * (0.5f * (1f - apart / MathF.Max(apart, across.Length())));
        goals.RightHand.Place -= inwards;
        goals.LeftHand.Place += inwards;
        goals.RightHand.PlaceWeight = goals.LeftHand.PlaceWeight = goals.RightHand.TurnWeight = goals.LeftHand.TurnWeight = 1f;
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

    private void Place()
    {
        Hold hold = Way;
        Vector3 fist = FistOf(_hand, out Quaternion turn);
        Vector3 eyes = _holder.SocketOf(Bone.Head).Transform.PointToWorld(new Vector3(0f, 0.11f, 0.09f));
        Transform chest = _holder.SocketOf(Bone.Chest).Transform;
        if (hold.hand == HoldHand.Along)
        {
            Vector3 pole = Maths.Normalize(FistOf(Bone.LeftHand, out _) - fist);
            turn = Maths.Look(Vector3.Cross(pole, MathF.Abs(pole.Y) > 0.9f ? chest.Forward : Vector3.UnitY), pole);
        }
        else if (hold.hand == HoldHand.Both)
        {
            Vector3 left = FistOf(Bone.LeftHand, out _);
            Vector3 across = Maths.Normalize(fist - left);
            fist = (fist + left) * 0.5f;
            turn = (hold.isLevel ? Maths.Turn(Maths.Yaw(chest.Forward)) : Readable(fist, fist - eyes, across)) * OwnTurn(hold);
        }
        else if (IsLookedAt && !hold.isStill && !hold.isDown)
        {
            turn = Readable(fist, fist - eyes, Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(chest.Forward))));
        }
        else if (hold.isLevel)
        {
            turn = Maths.Turn(Maths.Yaw(chest.Forward)) * OwnTurn(hold);
        }
        else
        {
            turn *= OwnTurn(hold);
        }

        // From above the fist hides less of what it holds.
        float deeper = IsLookedAt && hold.hand == HoldHand.Right && !hold.isStill && !hold.isDown ? Deeper : 0f;
        Transform.Place(fist - Vector3.Transform(new Vector3(hold.point.X, hold.point.Y + deeper, -hold.point.Z) * hold.size, turn), turn);
        Transform.LocalScale = new Vector3(hold.size);
    }

    /// <summary>Things are written with their front towards him, and stand in the world with their back to where he looks.</summary>
    private static Quaternion OwnTurn(Hold hold) => Maths.Turn(-hold.turn.X, -hold.turn.Y, hold.turn.Z);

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

    private Vector3 FistOf(Bone hand, Vector3 wrist, Quaternion bone, out Quaternion turn)
    {
        ReadOnlySpan<Vector3> rest = _holder.Rest;
        Vector3 along = Maths.Normalize(rest[(int)hand + 1] - rest[(int)hand]);
        Vector3 thumb = Maths.Normalize(Vector3.UnitZ - along * along.Z);
        Vector3 back = Vector3.Cross(thumb, along) * (hand == Bone.RightHand ? 1f : -1f);
        turn = bone * Maths.Look(along, thumb);
        return wrist + Vector3.Transform(along * AlongHand - back * OutOfPalm, bone);
    }
}
