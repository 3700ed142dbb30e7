using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>
/// Sun, sky and haze at one moment of the day. Colours are linear light and may go beyond 1.
/// Between two periods everything is blended, the light baked into the scenery too.
/// </summary>
public record struct SkyLight
{
    /// <summary>Degrees clockwise from north, and above the horizon.</summary>
    public float SunYaw, SunHeight;

    public Vector3 Sun, AmbientTop, AmbientSide, AmbientGround;
    public float Exposure;
    public Vector3 Haze, HazeAtSun;
    public float HazeStart, HazeDensity;

    /// <summary>The share of everything that the air of a street's length hides, before the haze of the distance comes on top.</summary>
    public float StreetHaze;

    /// <summary>How clearly the sun shows in the air of a street.</summary>
    public float Shafts;

    public HazeCurve HazeCurve;
    public Vector3 Zenith, Middle, Horizon, CloudLit, CloudShade;

    /// <summary>How strongly lamps and windows glow, and how wet the road shines below them.</summary>
    public float Lamps, Streaks;

    /// <summary>How much of the lamps' baked light lies on the scenery.</summary>
    public float LampLight;

    public float Saturation, Contrast, Bloom;
    public float Stars;

    /// <summary>How much of the stars rain clouds hide.</summary>
    public float Overcast;

    /// <summary>The light on people, in stored colours: what the sun falls on, a factor for what it doesn't, and the edge against it.</summary>
    public Vector3 PersonKey, PersonShade, PersonRim;

    /// <summary>The baked layers of the two neighbouring periods, and how far the moment lies between them.</summary>
    public int BakeFrom, BakeTo;
    public float BakeBlend;

    /// <summary>Points to the sun, or at night to the moon.</summary>
    public readonly Vector3 ToSun => Vector3.Transform(Vector3.UnitZ, Maths.Turn(SunYaw, -SunHeight));

    /// <summary>Clear light from one side, for pictures of single models.</summary>
    public static readonly SkyLight Studio = new()
    {
        SunYaw = 158f, SunHeight = 37f, Sun = new(1.75f, 1.45f, 1.02f),
        AmbientTop = new(0.50f, 0.72f, 1.08f), AmbientSide = new(0.53f, 0.63f, 0.84f), AmbientGround = new(0.11f, 0.10f, 0.09f), Exposure = 0.74f,
        Saturation = 1f, Contrast = 1f,
        PersonKey = new(1.06f, 1.01f, 0.94f), PersonShade = new(1f, 1f, 1f), PersonRim = new(1f, 0.93f, 0.82f),
    };

    /// <summary>A moment between two periods. The sun takes the short way round.</summary>
    public static SkyLight Blend(in SkyLight a, in SkyLight b, float t)
    {
        t = Maths.Clamp01(t);
        return new SkyLight
        {
            SunYaw = Maths.LerpAngle(a.SunYaw, b.SunYaw, t),
            SunHeight = Maths.Lerp(a.SunHeight, b.SunHeight, t),
            Sun = Vector3.Lerp(a.Sun, b.Sun, t),
            AmbientTop = Vector3.Lerp(a.AmbientTop, b.AmbientTop, t),
            AmbientSide = Vector3.Lerp(a.AmbientSide, b.AmbientSide, t),
            AmbientGround = Vector3.Lerp(a.AmbientGround, b.AmbientGround, t),
            Exposure = Maths.Lerp(a.Exposure, b.Exposure, t),
            Haze = Vector3.Lerp(a.Haze, b.Haze, t),
            HazeAtSun = Vector3.Lerp(a.HazeAtSun, b.HazeAtSun, t),
            HazeStart = Maths.Lerp(a.HazeStart, b.HazeStart, t),
            HazeDensity = Maths.Lerp(a.HazeDensity, b.HazeDensity, t),
            StreetHaze = Maths.Lerp(a.StreetHaze, b.StreetHaze, t),
            Shafts = Maths.Lerp(a.Shafts, b.Shafts, t),
            HazeCurve = t < 0.5f ? a.HazeCurve : b.HazeCurve,
            Zenith = Vector3.Lerp(a.Zenith, b.Zenith, t),
            Middle = Vector3.Lerp(a.Middle, b.Middle, t),
            Horizon = Vector3.Lerp(a.Horizon, b.Horizon, t),
            CloudLit = Vector3.Lerp(a.CloudLit, b.CloudLit, t),
            CloudShade = Vector3.Lerp(a.CloudShade, b.CloudShade, t),
            Lamps = Maths.Lerp(a.Lamps, b.Lamps, t),
            Streaks = Maths.Lerp(a.Streaks, b.Streaks, t),
            LampLight = Maths.Lerp(a.LampLight, b.LampLight, t),
            Saturation = Maths.Lerp(a.Saturation, b.Saturation, t),
            Contrast = Maths.Lerp(a.Contrast, b.Contrast, t),
            Bloom = Maths.Lerp(a.Bloom, b.Bloom, t),
            Stars = Maths.Lerp(a.Stars, b.Stars, t),
            PersonKey = Maths.Lerp(a.PersonKey, b.PersonKey, t),
            PersonShade = Maths.Lerp(a.PersonShade, b.PersonShade, t),
            PersonRim = Maths.Lerp(a.PersonRim, b.PersonRim, t),
            BakeFrom = t >= 1f ? b.BakeFrom : a.BakeTo,
            BakeTo = b.BakeFrom,
            BakeBlend = t >= 1f ? 0f : t,
        };
    }
}
