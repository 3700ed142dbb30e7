namespace Corvane.Game.Player.Feet;

/// <summary>By what a knee knows where to bend when its foot is moved.</summary>
public enum KneeDirection
{
    /// <summary>Where the clip has the knee.</summary>
    Knee,

    /// <summary>Where thigh and shin face.</summary>
    Leg,

    /// <summary>Where thigh, shin and toes face.</summary>
    LegAndFoot,
}
