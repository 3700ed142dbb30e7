namespace Corvane.Game.Town;

/// <summary>
/// How brightly the lamps, signs and windows of each part of the town burn, from 0 to 1. All burn until the story puts
/// some out.
/// </summary>
public sealed class TownLamps
{
    private readonly Dictionary<string, float> _strengths = [];

    /// <param name="chunk">The part's name in the town's plan.</param>
    public float this[string chunk]
    {
        get => _strengths.GetValueOrDefault(chunk, 1f);
        set => _strengths[chunk] = Math.Clamp(value, 0f, 1f);
    }
}
