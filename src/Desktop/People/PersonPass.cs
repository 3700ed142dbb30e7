namespace Corvane.Desktop.People;

/// <summary>Where people are drawn: alone before a plain ground, in the world with its light, shadows and haze, or into the map of shadows.</summary>
public enum PersonPass
{
    Studio,
    World,
    Shadow,

    /// <summary>In a room, which lights them from all sides.</summary>
    Room,
}
