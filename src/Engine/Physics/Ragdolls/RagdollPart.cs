using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>One part of a falling body at a moment, seen from where the fall began.</summary>
internal struct RagdollPart
{
    /// <summary>Its centre of weight.</summary>
    public Vector3 Place;
    public Quaternion Turn;
    public Vector3 Velocity;

    /// <summary>Radians a second about each axis.</summary>
    public Vector3 Spin;

    /// <summary>Before the small step that is under way.</summary>
    public Vector3 PlaceBefore;
    public Quaternion TurnBefore;

    /// <summary>At the end of the last fixed step.</summary>
    public Vector3 PlaceShown;
    public Quaternion TurnShown;

    /// <summary>One over mass and over its resistance against being turned, which is the same about all axes.</summary>
    public float Lightness;
    public float Nimbleness;

    /// <summary>From its centre, in its own axes: the joint on which it hangs, and the same joint from the centre of the part above.</summary>
    public Vector3 Joint;
    public Vector3 JointAbove;

    /// <summary>The ends of its line.</summary>
    public Vector3 From;
    public Vector3 To;
    public float Radius;

    /// <summary>Carries its axes to those of its bone.</summary>
    public Quaternion ToBone;

    public readonly Vector3 PointOf(Vector3 local) => Place + Vector3.Transform(local, Turn);

    /// <summary>Pushes it at a point given from its centre, by an impulse that moves it at once.</summary>
    public void Shift(Vector3 impulse, Vector3 arm)
    {
        Place += impulse * Lightness;
        Rotate(Vector3.Cross(arm, impulse) * Nimbleness);
    }

    public void Rotate(Vector3 turn) =>
        Turn = Quaternion.Normalize(Turn + new Quaternion(turn * 0.5f, 0f) * Turn);

    /// <summary>How readily it gives way to a push in a direction at a point.</summary>
    public readonly float Yield(Vector3 arm, Vector3 direction) => Lightness + Vector3.Cross(arm, direction).LengthSquared() * Nimbleness;
}
