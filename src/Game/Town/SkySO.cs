using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Town;

/// <summary>The colours of a sky and its clouds.</summary>
public sealed class SkySO : Asset
{
    public Color zenith, middle, horizon, cloudLit, cloudShade;

    /// <summary>How clearly stars are seen.</summary>
    public float stars;

    internal SkyLight On(in SkyLight light) => light with
    {
        Zenith = zenith.Rgb,
        Middle = middle.Rgb,
        Horizon = horizon.Rgb,
        CloudLit = cloudLit.Rgb,
        CloudShade = cloudShade.Rgb,
        Stars = stars,
    };
}
