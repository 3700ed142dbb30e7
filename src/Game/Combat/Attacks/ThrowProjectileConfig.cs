using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Attacks;

/// <summary>
/// What an attack throws, how it flies, and what is left of it.
/// The numbers that count are in <c>content/combat/opponents.json</c>.
/// </summary>
public sealed class ThrowProjectileConfig : Asset
{
    /// <summary>Metres a second along the ground.</summary>
    public float ProjectileHorizontalSpeed = 8f;

    /// <summary>How high it rises, as a share of the distance.</summary>
    public float ArcHeightFactor = 0.12f;
    public float MinDistanceClamp = 0.5f;

    /// <summary>It flies on for so many times the time to its goal.</summary>
    public float MaxFlightTimeMultiplier = 2f;
    public Template? ProjectilePrefab;
    public string ExplosionVFXKey = "";

    /// <summary>What else ends the flight.</summary>
    [LayerMask] public int ExtraImpactMask;

    /// <summary>What it leaves where it lands.</summary>
    public Template? ImpactPrefab;
    public string ImpactSFX = "";
    public string ThrowSFX = "";
    public string EnvironmentImpactSFX = "";
}
