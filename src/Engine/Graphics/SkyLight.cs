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
    public HazeCurve HazeCurve;
    public Vector3 Zenith, Middle, Horizon, CloudLit, CloudShade;

    /// <summary>How strongly lamps and windows glow, and how wet the road shines below them.</summary>
    public float Lamps, Streaks;

    /// <summary>How much of the lamps' baked light lies on the scenery.</summary>
    public float LampLight;

    public float Saturation, Contrast, Bloom;
    public float Stars;

    /// <summary>The light on people, in stored colours: what the sun falls on, a factor for what it doesn't, and the edge against it.</summary>
    public Vector3 PersonKey, PersonShade, PersonRim;

    /// <summary>The baked layers of the two neighbouring periods, and how far the moment lies between them.</summary>
    public int BakeFrom, BakeTo;
    public float BakeBlend;

    /// <summary>Points to the sun, or at night to the moon.</summary>
    public readonly Vector3 ToSun => Vector3.Transform(Vector3.UnitZ, Maths.Turn(SunYaw, -SunHeight));

    public static readonly SkyLight Morning = new()
    {
        SunYaw = 158f, SunHeight = 37f, Sun = new(1.75f, 1.45f, 1.02f),
        AmbientTop = new(0.50f, 0.72f, 1.08f), AmbientSide = new(0.53f, 0.63f, 0.84f), AmbientGround = new(0.11f, 0.10f, 0.09f), Exposure = 0.74f,
        Haze = new(0.62f, 0.78f, 0.90f), HazeAtSun = new(1f, 0.92f, 0.76f), HazeStart = 30f, HazeDensity = 0.0026f,
        Zenith = new(0.03f, 0.17f, 0.62f), Middle = new(0.13f, 0.44f, 0.92f), Horizon = new(0.62f, 0.84f, 0.96f),
        CloudLit = new(2.3f, 2.15f, 1.9f), CloudShade = new(0.62f, 0.78f, 0.95f),
        Saturation = 1.14f, Contrast = 1.08f, Bloom = 0.35f,
        PersonKey = new(1.06f, 1.01f, 0.94f), PersonShade = new(1f, 1f, 1f), PersonRim = new(1f, 0.93f, 0.82f),
        BakeFrom = MeshData.Morning, BakeTo = MeshData.Morning,
    };

    public static readonly SkyLight Afternoon = new()
    {
        SunYaw = 238f, SunHeight = 52f, Sun = new(2.10f, 1.89f, 1.47f),
        AmbientTop = new(0.39f, 0.53f, 0.73f), AmbientSide = new(0.42f, 0.47f, 0.54f), AmbientGround = new(0.14f, 0.12f, 0.10f), Exposure = 0.74f,
        Haze = new(0.78f, 0.85f, 0.86f), HazeAtSun = new(1f, 0.97f, 0.88f), HazeStart = 28f, HazeDensity = 0.0030f,
        Zenith = new(0.03f, 0.18f, 0.52f), Middle = new(0.20f, 0.50f, 0.82f), Horizon = new(0.86f, 0.93f, 0.90f),
        CloudLit = new(2.6f, 2.5f, 2.3f), CloudShade = new(0.78f, 0.88f, 0.95f),
        Saturation = 1.10f, Contrast = 1.14f, Bloom = 0.45f,
        PersonKey = new(1.13f, 1.10f, 1.02f), PersonShade = new(1.02f, 0.98f, 0.94f), PersonRim = new(1f, 1f, 0.95f),
        BakeFrom = MeshData.Afternoon, BakeTo = MeshData.Afternoon,
    };

    public static readonly SkyLight Evening = new()
    {
        SunYaw = 301f, SunHeight = 13f, Sun = new(2.90f, 1.33f, 0.46f),
        AmbientTop = new(0.42f, 0.40f, 0.70f), AmbientSide = new(0.51f, 0.37f, 0.51f), AmbientGround = new(0.11f, 0.07f, 0.06f), Exposure = 0.86f,
        Haze = new(0.86f, 0.50f, 0.38f), HazeAtSun = new(1.25f, 0.66f, 0.26f), HazeStart = 26f, HazeDensity = 0.0030f,
        Zenith = new(0.07f, 0.09f, 0.27f), Middle = new(0.62f, 0.25f, 0.22f), Horizon = new(1.45f, 0.62f, 0.20f),
        CloudLit = new(1.7f, 0.78f, 0.36f), CloudShade = new(0.42f, 0.25f, 0.42f),
        Lamps = 0.55f, Streaks = 0.10f, LampLight = 0.35f,
        Saturation = 1.12f, Contrast = 1.12f, Bloom = 0.70f,
        PersonKey = new(1.16f, 0.88f, 0.64f), PersonShade = new(0.80f, 0.66f, 0.86f), PersonRim = new(1.5f, 0.85f, 0.45f),
        BakeFrom = MeshData.Evening, BakeTo = MeshData.Evening,
    };

    public static readonly SkyLight Night = new()
    {
        SunYaw = 140f, SunHeight = 48f, Sun = new(0.09f, 0.14f, 0.30f),
        AmbientTop = new(0.06f, 0.11f, 0.26f), AmbientSide = new(0.06f, 0.08f, 0.20f), AmbientGround = new(0.02f, 0.03f, 0.06f), Exposure = 1.15f,
        Haze = new(0.05f, 0.09f, 0.22f), HazeAtSun = new(0.08f, 0.12f, 0.26f), HazeStart = 28f, HazeDensity = 0.0030f,
        Zenith = new(0.01f, 0.02f, 0.09f), Middle = new(0.03f, 0.06f, 0.17f), Horizon = new(0.09f, 0.13f, 0.27f),
        CloudLit = new(0.16f, 0.22f, 0.40f), CloudShade = new(0.04f, 0.06f, 0.15f),
        Lamps = 1f, Streaks = 0.42f, LampLight = 1f, Stars = 1f,
        Saturation = 1.12f, Contrast = 1.12f, Bloom = 1f,
        PersonKey = new(0.62f, 0.70f, 1f), PersonShade = new(0.42f, 0.44f, 0.74f), PersonRim = new(1.5f, 1f, 0.55f),
        BakeFrom = MeshData.Night, BakeTo = MeshData.Night,
    };

    /// <summary>A moment between two periods. The sun takes the short way round.</summary>
    public static SkyLight Blend(in SkyLight a, in SkyLight b, float t)
    {
        t = Maths.Clamp01(t);
        return new SkyLight
        {
            SunYaw = Maths.LerpAngle(a.SunYaw, b.SunYaw, t),
            SunHeight = Maths.Lerp(a.SunHeight, b.SunHeight, t),
            Sun = Mix(a.Sun, b.Sun, t),
            AmbientTop = Mix(a.AmbientTop, b.AmbientTop, t),
            AmbientSide = Mix(a.AmbientSide, b.AmbientSide, t),
            AmbientGround = Mix(a.AmbientGround, b.AmbientGround, t),
            Exposure = Maths.Lerp(a.Exposure, b.Exposure, t),
            Haze = Mix(a.Haze, b.Haze, t),
            HazeAtSun = Mix(a.HazeAtSun, b.HazeAtSun, t),
            HazeStart = Maths.Lerp(a.HazeStart, b.HazeStart, t),
            HazeDensity = Maths.Lerp(a.HazeDensity, b.HazeDensity, t),
            HazeCurve = t < 0.5f ? a.HazeCurve : b.HazeCurve,
            Zenith = Mix(a.Zenith, b.Zenith, t),
            Middle = Mix(a.Middle, b.Middle, t),
            Horizon = Mix(a.Horizon, b.Horizon, t),
            CloudLit = Mix(a.CloudLit, b.CloudLit, t),
            CloudShade = Mix(a.CloudShade, b.CloudShade, t),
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

    /// <summary>Light is mixed as the eye counts it, in doublings: half way between night and day lies the dawn, not half a day.</summary>
    private static Vector3 Mix(Vector3 a, Vector3 b, float t)
    {
        return new Vector3(Part(a.X, b.X), Part(a.Y, b.Y), Part(a.Z, b.Z));

        float Part(float from, float to)
        {
            const float Least = 0.004f;
            return (from + Least) * MathF.Pow((to + Least) / (from + Least), t) - Least;
        }
    }

    /// <summary>The light at an hour of the day, with the four periods standing at 8:30, 14:30, 18:30 and 0:30.</summary>
    public static SkyLight At(float hour)
    {
        hour = (hour % 24f + 24f) % 24f;
        return hour switch
        {
            < 0.5f => Between(Evening, Night, (hour + 24f - 18.5f) / 6f),
            < 8.5f => Between(Night, Morning, (hour - 0.5f) / 8f),
            < 14.5f => Between(Morning, Afternoon, (hour - 8.5f) / 6f),
            < 18.5f => Between(Afternoon, Evening, (hour - 14.5f) / 4f),
            _ => Between(Evening, Night, (hour - 18.5f) / 6f),
        };
    }

    private static SkyLight Between(in SkyLight a, in SkyLight b, float t) => Blend(a, b, Maths.SmoothStep(0f, 1f, t));
}
