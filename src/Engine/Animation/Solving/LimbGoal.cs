using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// Where an arm or a leg is, in the world, and where it shall be in this frame. A foot's place is its ankle.
/// With all weights at 0 the limb stays as its clip has it.
/// </summary>
public sealed class LimbGoal
{
    internal LimbGoal(Bone upper)
    {
        Upper = upper;
        End = upper + 2;
    }

    /// <summary>Where the clip has the hand or foot.</summary>
    public Vector3 Animated { get; private set; }

    public Quaternion AnimatedTurn { get; private set; }

    /// <summary>Where the clip has the elbow or knee, and the shoulder or hip.</summary>
    public Vector3 Joint { get; private set; }

    public Vector3 Start { get; private set; }

    public Vector3 Place { get; set; }

    public float PlaceWeight { get; set; }

    public Quaternion Turn { get; set; }

    public float TurnWeight { get; set; }

    /// <summary>A point towards which the elbow or knee bends.</summary>
    public Vector3 Hint { get; set; }

    public float HintWeight { get; set; }

    /// <summary>How far a hand is closed: 0 open, 1 a fist. Nothing for as far as the clip has it.</summary>
    public float? Grip { get; set; }

    /// <summary>How its fingers lie round a thing, whatever its grip is.</summary>
    public Grasp? Grasp { get; set; }

    internal Bone Upper { get; }

    internal Bone End { get; }

    internal void Read(Vector3 start, Vector3 joint, Vector3 place, Quaternion turn)
    {
        Start = start;
        Hint = Joint = joint;
        Place = Animated = place;
        Turn = AnimatedTurn = turn;
        PlaceWeight = TurnWeight = HintWeight = 0f;
        (Grip, Grasp) = (null, null);
    }
}
