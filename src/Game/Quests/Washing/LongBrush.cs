using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Quests.Washing;

/// <summary>A brush on a long pole in somebody's hands. Whoever leads it says where its head is; arms and eyes follow.</summary>
[StepOrder(Late = 50)]
public sealed class LongBrush : Component
{
    private const int HookOrder = 60;

    /// <summary>How far both fists are apart, at least where an arm is too short for more, and how much of the pole is behind them: it is as long as it has to be.</summary>
    private const float BetweenFists = 0.46f, LeastBetween = 0.12f, BehindFists = 0.16f;

    /// <summary>From a shoulder to its fist.</summary>
    private const float Arm = 0.54f;

    /// <summary>The rear fist, from the chest: aside, below and before it.</summary>
    private static readonly Vector3 s_rear = new(0.27f, -0.24f, 0.16f);

    /// <summary>The middle of a fist, from the wrist: along the hand, and out of the palm.</summary>
    private const float AlongHand = 0.08f, OutOfPalm = 0.028f;

    private ClipPlayer _holder = null!;
    private Transform _head = null!;
    private Action<BodyGoals>? _hold;
    private Vector3 _pole = Vector3.UnitY;
    private float _length, _ownLength;

    /// <summary>Where its bristles are, and the way out of what they rub.</summary>
    public Vector3 Place { get; set; }

    public Vector3 Out { get; set; } = Vector3.UnitZ;

    /// <param name="pole">Its mesh, upright with the head's end at its foot.</param>
    /// <param name="head">Its mesh, lying on its bristles.</param>
    public static LongBrush Give(ClipPlayer holder, string pole, string head)
    {
        SceneObject brush = holder.World.Create("Brush", holder.Transform, active: false);
        brush.Layer = holder.Object.Layer;
        brush.Add<MeshRenderer>().Meshes = [pole];
        SceneObject end = holder.World.Create("Head", holder.Transform);
        end.Layer = brush.Layer;
        end.Add<MeshRenderer>().Meshes = [head];
        LongBrush made = brush.Add<LongBrush>();
        (made._holder, made._head) = (holder, end.Transform);
        brush.SetActive(true);
        return made;
    }

    protected override void OnEnable() => _holder.AddHook(_hold ??= Hold, HookOrder);

    protected override void OnDisable() => _holder.RemoveHook(_hold!);

    protected override void OnDestroy()
    {
        if (!_head.Object.IsDestroyed)
        {
            _head.Object.Destroy();
        }
    }

    protected override void OnLateFrame()
    {
        Transform.Place(Place, Maths.Look(Vector3.Cross(_pole, MathF.Abs(_pole.Y) > 0.9f ? Out : Vector3.UnitY), _pole));
        _ownLength = _ownLength > 0f ? _ownLength : Get<MeshRenderer>()!.LocalBounds.Max.Y;
        Transform.LocalScale = new Vector3(1f, _length > 0f ? _length / _ownLength : 1f, 1f);
        _head.Place(Place, Maths.Look(Vector3.UnitY, Out));
    }

    private void Hold(BodyGoals goals)
    {
        Vector3 chest = goals.JointOf(Bone.Chest), ahead = Maths.Normalize(Maths.Level(Place - chest));
        Vector3 rear = chest + Vector3.Transform(s_rear, Maths.Look(ahead));
        Vector3 way = Maths.Normalize(Place - rear);
        (_pole, _length) = (-way, Vector3.Distance(rear, Place) + BehindFists);
        Grip(goals.RightHand, Bone.RightHand, rear, way);
        Grip(goals.LeftHand, Bone.LeftHand, rear + way * Reach(rear - goals.LeftHand.Start, way), way);

        // A trunk that turned after it would take the fists off the pole.
        goals.LookAt(Place, 0f, 0.8f, 0.4f);
    }

    /// <summary>How far along the pole the other arm gets.</summary>
    private static float Reach(Vector3 fromShoulder, Vector3 way)
    {
        float along = Vector3.Dot(fromShoulder, way), left = along * along - fromShoulder.LengthSquared() + Arm * Arm;
        return Math.Clamp(MathF.Sqrt(MathF.Max(0f, left)) - along, LeastBetween, BetweenFists);
    }

    /// <summary>Lays a fist round the pole, its thumb towards the head.</summary>
    private void Grip(LimbGoal goal, Bone hand, Vector3 fist, Vector3 way)
    {
        ReadOnlySpan<Vector3> rest = _holder.Rest;
        Vector3 along = Maths.Normalize(rest[(int)hand + 1] - rest[(int)hand]);
        Vector3 thumb = Maths.Normalize(Vector3.UnitZ - along * along.Z);
        Vector3 back = Vector3.Cross(thumb, along) * (hand == Bone.RightHand ? 1f : -1f);
        Vector3 arm = fist - goal.Start;
        Vector3 fingers = Maths.Normalize(arm - way * Vector3.Dot(arm, way));
        goal.Turn = Maths.Look(fingers, way) * Quaternion.Conjugate(Maths.Look(along, thumb));
        goal.Place = fist - Vector3.Transform(along * AlongHand - back * OutOfPalm, goal.Turn);
        goal.PlaceWeight = goal.TurnWeight = 1f;
    }
}
