using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

public enum GardenWay
{
    Painted,
    Barred,
    Niches,
    Overgrown,
}

/// <summary>What a district paints on its walls.</summary>
public enum GardenView
{
    Hills,
    Waves,
    Mountains,
    Sails,
    Towers,
}

/// <summary>How a family has built the wall of its garden.</summary>
/// <param name="Foot">What it is painted with where rain splashes.</param>
/// <param name="Ranges">Of what is painted on it, from the farthest to the nearest.</param>
/// <param name="Family">0 to 3: neighbours differ.</param>
public sealed record Garden(Color Wall, Color Foot, Color[] Ranges, int Family, GardenWay Way, GardenView View);
