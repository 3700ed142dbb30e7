namespace Corvane.Game.Core;

/// <summary>The gangs and other sides of the town. Stored by number.</summary>
public enum CharacterFaction
{
    CorvaneArmy = 0,
    TheShadows = 1,
    BaraSakti = 2,
    NusaPerkasa = 3,
    GarudaJaya = 4,
    SchoolBullies = 5,
    Civilian = 6,
    FiveBrothers = 7,
    None = 8,
    TheHeritage = 9,
    TheStrays = 10,
    Borderline = 11,
    Crown = 12,
    MoneyMaker = 13,
}
