using System.Numerics;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Where something is told that was thrown and has arrived: usually it breaks.</summary>
public sealed class LandedThrows
{
    /// <summary>Whoever wants it whole says so here, and has it from then on.</summary>
    public Func<ThrowProjectileConfig, Vector3, bool>? Keeper { get; set; }

    internal bool IsKept(ThrowProjectileConfig what, Vector3 place) => Keeper?.Invoke(what, place) == true;
}
