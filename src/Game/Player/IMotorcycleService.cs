namespace Corvane.Game.Player;

/// <summary>The player's motorcycle, as far as his body has to know of it.</summary>
public interface IMotorcycleService
{
    bool IsMounted { get; }
}
