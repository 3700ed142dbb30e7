namespace Corvane.Game.Vehicles;

public enum MotorcyclePurchaseResult
{
    Success = 0,
    AlreadyOwned = 1,
    InsufficientFunds = 2,
    InvalidMotorcycle = 3,

    /// <summary>Sold for real money only.</summary>
    RequiresIAP = 4,
}
