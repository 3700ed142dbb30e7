using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Feel;

/// <summary>Stands before whoever makes blows felt.</summary>
public sealed class CameraShakeRegistry
{
    private CameraShakeDriver? _instance;

    public CameraShakeDriver? Instance => _instance.IsAlive() ? _instance : null;

    public CombatCenteredCamera? CombatCamera => Instance?.CombatCamera;

    public void Register(CameraShakeDriver driver) => _instance = driver;

    public void Shake(Transform? target, float damageAmount, Vector3 hitPosition, bool isCritical, HitPower power, Transform? attacker = null) =>
        Instance?.Shake(target, damageAmount, hitPosition, isCritical, power, attacker);
}
