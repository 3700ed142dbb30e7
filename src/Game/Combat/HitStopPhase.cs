namespace Corvane.Game.Combat;

/// <summary>Where a limb is on its way to a contact and back.</summary>
public enum HitStopPhase
{
    Idle = 0,
    BlendIn = 1,
    Hold = 2,
    BlendOut = 3,
}
