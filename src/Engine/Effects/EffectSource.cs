namespace Corvane.Engine.Effects;

/// <summary>Where pieces of an effect appear.</summary>
public enum EffectSource
{
    Place,
    Body,
    Camera,
    Column,
    Ring,
    Disc,
    Box,
    Line,
}
