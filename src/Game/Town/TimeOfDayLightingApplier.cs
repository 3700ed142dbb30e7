using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>Lets the light follow the clock without a step, from one of the day's four moods to the next.</summary>
public sealed class TimeOfDayLightingApplier : Component
{
    private const int Periods = 4;

    /// <summary>What the sky takes to become another one when the clock is set or a story changes the weather.</summary>
    private const float SkyFadeSeconds = 2f;

    /// <summary>The clock never runs so many hours in a frame; somebody has set it.</summary>
    private const float HoursSetByHand = 0.05f;

    private static readonly SkyLight[] s_looks = [SkyLight.Morning, SkyLight.Afternoon, SkyLight.Evening, SkyLight.Night];

    /// <summary>Morning, afternoon, evening and night.</summary>
    [Authored] private TimeOfDayLightingSettings?[] _todSettings = new TimeOfDayLightingSettings?[Periods];

    [Authored] private float _pagiPeakHour = 8.5f;
    [Authored] private float _siangPeakHour = 14.5f;
    [Authored] private float _sorePeakHour = 18.5f;
    [Authored] private float _malamPeakHour = 0.5f;

    [Inject] private TimeRegistry? _timeRegistry = null;

    private SkySO? _sky;
    private SkyLight _skyBefore;
    private float _skyFade = 1f;
    private float _lastHour = float.NaN;

    protected override void OnLateFrame()
    {
        float hour = _timeRegistry?.CurrentTime ?? 12f;
        (int from, int to, float t) = FindKeyframes(hour);
        if (from >= _todSettings.Length || to >= _todSettings.Length || _todSettings[from] is not { } previous || _todSettings[to] is not { } next)
        {
            return;
        }

        float s = Maths.Clamp01(t * t * (3f - 2f * t));
        TimeOfDayLightingSettings nearer = s < 0.5f ? previous : next;
        Vector3 toSun = -Vector3.Transform(Vector3.UnitZ, Quaternion.Slerp(Turn(previous.sunEuler), Turn(next.sunEuler), s));
        SkyLight light = SkyLight.Blend(s_looks[from], s_looks[to], s) with
        {
            SunYaw = Maths.Yaw(toSun),
            SunHeight = -Maths.Pitch(toSun),
            Sun = Mix(previous.sunColor, next.sunColor, s) * Maths.Lerp(previous.sunIntensity, next.sunIntensity, s),
            AmbientTop = Mix(previous.ambientSky, next.ambientSky, s),
            AmbientSide = Mix(previous.ambientEquator, next.ambientEquator, s),
            AmbientGround = Mix(previous.ambientGround, next.ambientGround, s),
            Haze = Mix(previous.fogColor, next.fogColor, s),
            HazeDensity = nearer.fogEnabled ? Maths.Lerp(previous.fogDensity, next.fogDensity, s) : 0f,
            HazeCurve = nearer.fogMode,
        };
        Host.Picture.Sky = FadeSky(nearer.skyboxOverride?.On(light) ?? light, nearer.skyboxOverride, hour);
        Host.Picture.AmbientTint = Color.Lerp(previous.todAmbientTint, next.todAmbientTint, s);
        Host.Picture.ShadowShift = Maths.Lerp(previous.todShadowShift, next.todShadowShift, s);
    }

    protected override void OnDisable()
    {
        Host.Picture.Sky = null;
        Host.Picture.AmbientTint = Color.White;
        Host.Picture.ShadowShift = 0f;
        _lastHour = float.NaN;
    }

    private static Quaternion Turn(Vector3 angles) => Maths.Turn(angles.Y, angles.X, angles.Z);

    private static Vector3 Mix(Color a, Color b, float t) => Vector3.Lerp(a.Rgb, b.Rgb, t);

    private static float Wrap(float hour) => (hour % 24f + 24f) % 24f;

    /// <summary>The period whose hour passed last, the one whose hour comes next, and how far the way between them has gone.</summary>
    private (int From, int To, float Way) FindKeyframes(float hour)
    {
        Span<float> until = [_pagiPeakHour, _siangPeakHour, _sorePeakHour, _malamPeakHour];
        int next = 0, previous = 0;
        for (int i = 0; i < Periods; i++)
        {
            until[i] = Wrap(Wrap(until[i]) - Wrap(hour));
            next = until[i] < until[next] ? i : next;
            previous = until[i] >= until[previous] ? i : previous;
        }

        float since = 24f - until[previous], whole = until[next] + since;
        return (previous, next, whole > 1e-4f ? since / whole : 0f);
    }

    private SkyLight FadeSky(in SkyLight light, SkySO? sky, float hour)
    {
        float passed = MathF.Abs(hour - _lastHour);
        if (sky != _sky || (MathF.Min(passed, 24f - passed) > HoursSetByHand))
        {
            _skyBefore = Host.Picture.Sky ?? light;
            _skyFade = 0f;
        }

        (_sky, _lastHour) = (sky, hour);
        if (_skyFade >= 1f)
        {
            return light;
        }

        _skyFade = MathF.Min(1f, _skyFade + Time.UnscaledFrameTime / SkyFadeSeconds);
        return light with
        {
            Zenith = Vector3.Lerp(_skyBefore.Zenith, light.Zenith, _skyFade),
            Middle = Vector3.Lerp(_skyBefore.Middle, light.Middle, _skyFade),
            Horizon = Vector3.Lerp(_skyBefore.Horizon, light.Horizon, _skyFade),
            CloudLit = Vector3.Lerp(_skyBefore.CloudLit, light.CloudLit, _skyFade),
            CloudShade = Vector3.Lerp(_skyBefore.CloudShade, light.CloudShade, _skyFade),
            Stars = Maths.Lerp(_skyBefore.Stars, light.Stars, _skyFade),
        };
    }
}
