namespace Corvane.Engine.Navigation;

/// <summary>Who walks on the navigation mesh: the measures of a grown-up, as character bodies have them.</summary>
internal static class Walker
{
    public const float Radius = 0.3f;
    public const float Headroom = 1.8f;
    public const float StepHeight = 0.3f;

    /// <summary>The height of a normal on the steepest walkable ground, 45 degrees.</summary>
    public const float WalkableNormal = 0.706f;
}
