using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Attacks;

/// <summary>A weapon that comes with a fighting style, and how it is held.</summary>
public sealed class WeaponConfig
{
    public Template? WeaponPrefab;
    public Bone WeaponSpawnBone = Bone.RightHand;
    public Vector3 WeaponPositionOffset;

    /// <summary>Pitch, yaw and roll in degrees.</summary>
    public Vector3 WeaponRotationOffset;
}
