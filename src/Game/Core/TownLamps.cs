using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>
/// How brightly the lamps, signs and windows of each part of the town burn, from 0 to 1. All burn until the story puts
/// some out.
/// </summary>
public sealed class TownLamps
{
    public static readonly Vector3 Everywhere = new(0f, 0f, 1e9f), Nowhere = default;

    private readonly Dictionary<string, float> _strengths = [];

    /// <summary>Outside this circle all is dark at night: x, z, and how far it reaches.</summary>
    public Vector3 LitCircle { get; set; } = Everywhere;

    /// <summary>How much of the evening's noise has gone with the lamps: 0 none, 1 even the crickets.</summary>
    public float Hush { get; set; }

    /// <summary>What comes out of every socket in town: 1, less while too much hangs on one cable, more where many lamps burn at once.</summary>
    public float Power { get; set; } = 1f;

    /// <summary>What colour they give to all light around: two thousand bulbs turn a blue hall gold.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>Whether no light of the town shines into its sky: then the night itself is darker.</summary>
    public bool IsBlackout { get; set; }

    /// <summary>How many of the people who sit in the dark have lit a candle or hung an oil lamp where the bulb was: 0 none, 1 all.</summary>
    public float Candles { get; set; }

    /// <summary>How little one sees for a moment when all lamps have just gone out, before eyes get used to it: 0 to 1. Below 0 light dazzles them.</summary>
    public float Blindness { get; set; }

    /// <param name="chunk">The part's name in the town's plan.</param>
    public float this[string chunk]
    {
        get => _strengths.GetValueOrDefault(chunk, 1f) * Power;
        set => _strengths[chunk] = Math.Clamp(value, 0f, 1f);
    }
}
