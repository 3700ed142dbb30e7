namespace Corvane.Game.UI;

/// <summary>How the ways of a place are drawn on its map.</summary>
public enum RoadStyleMode
{
    FilledRoads = 0,
    OutlinedRoads = 1,
}
