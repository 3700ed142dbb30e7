using System.Numerics;

namespace Corvane.Game.Player;

/// <summary>The player's motorcycle, as far as his body has to know of it.</summary>
public interface IMotorcycleService
{
    bool IsMounted { get; }

    /// <summary>Where he would stand if he got off now.</summary>
    Vector3? Beside { get; }
}
