namespace Corvane.Engine.Graphics;

/// <summary>How haze grows with distance.</summary>
public enum HazeCurve
{
    /// <summary>Clear near by, then soft.</summary>
    ClearNear,

    /// <summary>Evenly from its start on, full after 1 / density metres.</summary>
    Linear,

    Exponential,

    ExponentialSquared,
}
