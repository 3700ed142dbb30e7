namespace Corvane.Game.Kiosk;

/// <summary>What is behind each window of the kiosk.</summary>
public enum ShopPage
{
    Main,
    Skin,
    TopUp,
    Gacha,
}
