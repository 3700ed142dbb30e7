using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>Where a foot is, seen from the ground under the body.</summary>
public struct FootStance
{
    /// <summary>The ball of the foot; the ankle, as far as the foot is <see cref="Aloft"/>.</summary>
    public Vector3 Place;

    /// <summary>0 obeys the ground, 1 hangs on its shin.</summary>
    public float Aloft;

    public float Yaw;

    /// <summary>Above 0 lifts the heel, below 0 the toes.</summary>
    public float Pitch;

    /// <summary>Degrees the knee is turned outward.</summary>
    public float Knee;
}
