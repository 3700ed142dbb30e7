using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat;

/// <summary>What touched whom, for the limb that stays on its target for a moment.</summary>
public readonly record struct HitContactData(HitboxId ActiveHitbox, Vector3 ContactPoint, Vector3 TargetSurfacePoint, HitPower Power, Transform TargetTransform);
