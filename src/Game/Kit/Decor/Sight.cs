namespace Corvane.Game.Kit.Decor;

/// <summary>What a part of the town is recognised by from afar; the town itself by its roofs alone.</summary>
public enum Sight
{
    Town,
    Harbour,
    School,
    Factory,
    Station,
    Square,
    Offices,
    Market,
    Cinema,
    Home,
}
