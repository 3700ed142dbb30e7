namespace Corvane.Game.Combat;

/// <summary>Holds a limb on what it has just hit.</summary>
public interface IHitStopIKService
{
    bool IsActive { get; }

    void TriggerHitStop(HitContactData data);

    void CancelAllHitStops();
}
