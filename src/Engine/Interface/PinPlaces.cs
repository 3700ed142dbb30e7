using System.Numerics;

namespace Corvane.Engine.Interface;

public static class PinPlaces
{
    /// <summary>The point as shares of width and height, from the lower left.</summary>
    public static Vector2 Share(this Pin pin) => new((int)pin % 3 * 0.5f, 1f - (int)pin / 3 * 0.5f);
}
