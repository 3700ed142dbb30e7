namespace Corvane.Engine;

/// <summary>Which seconds a movement counts.</summary>
public enum TweenClock
{
    /// <summary>Those that go on in a pause for what is on the screen, game time for what is in the world.</summary>
    ByPlace,
    Game,
    Unscaled,
}
