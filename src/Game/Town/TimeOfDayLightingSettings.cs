using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Town;

/// <summary>The light at one hour of the day; between two such hours it is blended.</summary>
public sealed class TimeOfDayLightingSettings : Asset
{
    public Color sunColor = Color.White;
    public float sunIntensity = 1f;

    /// <summary>Where the sunlight falls to: degrees down, clockwise from north, and around itself.</summary>
    public Vector3 sunEuler = new(70f, 0f, 0f);

    public Color ambientSky = new(0.5f, 0.5f, 0.5f);
    public Color ambientEquator = new(0.5f, 0.5f, 0.5f);
    public Color ambientGround = new(0.5f, 0.5f, 0.5f);

    public bool fogEnabled;
    public HazeCurve fogMode = HazeCurve.ExponentialSquared;
    public Color fogColor = new(0.5f, 0.5f, 0.5f);
    public float fogDensity = 0.01f;

    /// <summary>Colours all light that doesn't come straight from the sun.</summary>
    public Color todAmbientTint = Color.White;

    /// <summary>Moves the border between light and shade on round things.</summary>
    public float todShadowShift;

    /// <summary>A sky of its own, for weather and stories; without one the sky follows the hour.</summary>
    public SkySO? skyboxOverride;
}
