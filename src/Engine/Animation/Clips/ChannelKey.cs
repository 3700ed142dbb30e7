using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>The numbers of one channel at one moment.</summary>
internal struct ChannelKey
{
    public float Time;

    /// <summary>A place or three angles. The fourth number of a foot says how far it is in the air: 0 stands, 1 hangs on its shin.</summary>
    public Vector4 Place;

    /// <summary>Elbow, palm and wrist of a hand; yaw, pitch and knee of a foot.</summary>
    public Vector4 Turns;

    public KeySpace Space;

    /// <summary>Arrives at full speed and stands still at once.</summary>
    public bool IsStop;
}
