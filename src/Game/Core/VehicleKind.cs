namespace Corvane.Game.Core;

/// <summary>What one rides. Content and saves know it by name and number.</summary>
public enum VehicleKind
{
    None = 0,
    Motorcycle = 1,
    Car = 2,
}
