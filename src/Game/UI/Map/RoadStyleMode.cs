namespace Corvane.Game.UI.Map;

/// <summary>How the ways of a place are drawn on its map.</summary>
public enum RoadStyleMode
{
    FilledRoads = 0,
    OutlinedRoads = 1,
}
