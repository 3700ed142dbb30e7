using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using System.Numerics;

namespace Corvane.Game.Combat.Feel;

/// <summary>Gives access to the driver that shakes the camera, freezes the game and shows numbers when a blow lands.</summary>
public sealed class CameraShakeRegistry : ManagerRegistry<CameraShakeDriver>
{
    public CombatCenteredCamera? CombatCamera => Instance?.CombatCamera;

    public void Shake(Transform? target, float damageAmount, Vector3 hitPosition, bool isCritical, HitPower power, Transform? attacker = null) =>
        Instance?.Shake(target, damageAmount, hitPosition, isCritical, power, attacker);
}
