using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Town;

/// <summary>
/// The light at one hour of the day; between two such hours it is blended. Colours are linear light and may go beyond 1.
/// The numbers that count are in <c>content/places/light.json</c>.
/// </summary>
public sealed class TimeOfDayLightingSettings : Asset
{
    /// <summary>Hours before and after its own in which nothing else mixes in.</summary>
    public float hold;

    public Color sunColor = Color.White;
    public float sunIntensity = 1f;

    /// <summary>Where the sunlight falls to: degrees down, clockwise from north, and around itself.</summary>
    public Vector3 sunEuler = new(70f, 0f, 0f);

    public Color ambientSky = new(0.5f, 0.5f, 0.5f);
    public Color ambientEquator = new(0.5f, 0.5f, 0.5f);
    public Color ambientGround = new(0.5f, 0.5f, 0.5f);
    public float exposure = 1f;

    public bool fogEnabled;
    public HazeCurve fogMode = HazeCurve.ExponentialSquared;
    public Color fogColor = new(0.5f, 0.5f, 0.5f);

    /// <summary>What the haze turns to where one looks at the sun.</summary>
    public Color fogAtSun = new(0.5f, 0.5f, 0.5f);

    public float fogDensity = 0.01f;
    public float fogStart = 30f;

    /// <summary>The share that the air of a street's length hides, on top of the haze of the distance.</summary>
    public float streetHaze;

    /// <summary>How clearly the sun shows in the air between houses.</summary>
    public float sunShafts;

    public Color skyZenith = new(0.1f, 0.3f, 0.6f);
    public Color skyMiddle = new(0.3f, 0.5f, 0.8f);
    public Color skyHorizon = new(0.7f, 0.8f, 0.9f);

    /// <summary>Halfway from a blue sky to a red one lies grey: the share of the way to this mood that the sky above the horizon lets pass before it turns, and has left afterwards.</summary>
    public float skyHaste;

    public Color cloudLit = Color.White;
    public Color cloudShade = new(0.6f, 0.7f, 0.8f);
    public float stars;

    /// <summary>How strongly lamps and windows glow, how much of their light lies on what is around, and how wet the road shines below.</summary>
    public float lamps, lampLight, wetStreaks;

    public float saturation = 1f;
    public float contrast = 1f;
    public float bloom;

    /// <summary>The light on people as it is seen: where the sun falls, a factor for the rest, and the edge against the sun.</summary>
    public Color personSun = Color.White;
    public Color personShade = Color.White;
    public Color personRim = Color.White;

    /// <summary>Colours all light that doesn't come straight from the sun.</summary>
    public Color todAmbientTint = Color.White;

    /// <summary>Moves the border between light and shade on round things.</summary>
    public float todShadowShift;

    /// <summary>A sky of its own, for weather and stories; without one the sky follows the hour.</summary>
    public SkySO? skyboxOverride;

    /// <summary>Turns the light's way into the one that points to the sun.</summary>
    public static Vector3 ToSun(Quaternion falling) => -Vector3.Transform(Vector3.UnitZ, falling);

    public Quaternion SunTurn => Maths.Turn(sunEuler.Y, sunEuler.X, sunEuler.Z);

    /// <param name="layer">The light baked into the scenery that belongs to it.</param>
    public SkyLight Light(int layer)
    {
        Vector3 toSun = ToSun(SunTurn);
        return new SkyLight
        {
            SunYaw = Maths.Yaw(toSun),
            SunHeight = -Maths.Pitch(toSun),
            Sun = sunColor.Rgb * sunIntensity,
            AmbientTop = ambientSky.Rgb,
            AmbientSide = ambientEquator.Rgb,
            AmbientGround = ambientGround.Rgb,
            Exposure = exposure,
            Haze = fogColor.Rgb,
            HazeAtSun = fogAtSun.Rgb,
            HazeStart = fogStart,
            HazeDensity = fogDensity,
            StreetHaze = streetHaze,
            Shafts = sunShafts,
            HazeCurve = fogMode,
            Zenith = skyZenith.Rgb,
            Middle = skyMiddle.Rgb,
            Horizon = skyHorizon.Rgb,
            CloudLit = cloudLit.Rgb,
            CloudShade = cloudShade.Rgb,
            Stars = stars,
            Lamps = lamps,
            LampLight = lampLight,
            Streaks = wetStreaks,
            Saturation = saturation,
            Contrast = contrast,
            Bloom = bloom,
            PersonKey = personSun.Rgb,
            PersonShade = personShade.Rgb,
            PersonRim = personRim.Rgb,
            BakeFrom = layer,
            BakeTo = layer,
        };
    }
}
