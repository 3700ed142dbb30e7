using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>Where a hand is: the wrist from the middle of the shoulders, in the chest's axes.</summary>
public struct HandStance
{
    public Vector3 Place;

    /// <summary>0 hangs, 90 is lifted outward to the height of the shoulder.</summary>
    public float Elbow;

    /// <summary>0 thumb up, 90 palm down, -60 palm up.</summary>
    public float Palm;

    /// <summary>Above 0 bends towards the palm.</summary>
    public float Wrist;

    /// <summary>0 open, 1 a fist, 2 a fist with the forefinger out.</summary>
    public float Grip;
}
