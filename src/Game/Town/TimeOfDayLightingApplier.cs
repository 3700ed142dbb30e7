using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>Lets the light follow the clock without a step, from one of the day's four moods to the next.</summary>
public sealed class TimeOfDayLightingApplier : Component
{
    /// <summary>What the sky takes to become another one when the clock is set or a story changes the weather.</summary>
    private const float SkyFadeSeconds = 2f;

    /// <summary>The clock never runs so many hours in a frame; somebody has set it.</summary>
    private const float HoursSetByHand = 0.05f;

    /// <summary>What is left of the light without a single lamp in town, and how fast eyes notice.</summary>
    private const float Gloom = 0.5f, GloomRate = 0.8f;

    /// <summary>Without a lamp one sees that the moon is silver: how much more of it there is then, and how much it gives to the edges of people.</summary>
    private static readonly Vector3 s_moon = new(0.22f, 0.28f, 0.39f), s_edge = new(0.80f, 0.88f, 1f);

    /// <summary>What share of the way to another colour the light goes in a second.</summary>
    private const float TintRate = 5f;

    /// <summary>Morning, afternoon, evening and night.</summary>
    [Authored] private TimeOfDayLightingSettings?[] _todSettings = new TimeOfDayLightingSettings?[DayLight.Periods];

    [Authored] private float _pagiPeakHour = 8.5f;
    [Authored] private float _siangPeakHour = 14.5f;
    [Authored] private float _sorePeakHour = 18.5f;
    [Authored] private float _malamPeakHour = 0.5f;

    [Inject] private TimeManager _time = null!;
    [Inject] private TownLamps _lamps = null!;
    [Inject] private Weather _weather = null!;

    private float _gloom = 1f, _dark;
    private Color _tint = Color.White;
    private SkySO? _sky;
    private SkyLight _skyBefore;
    private float _skyFade = 1f;
    private float _lastHour = float.NaN;

    protected override void OnLateFrame()
    {
        float hour = _time.CurrentTime;
        if (_todSettings.Length < DayLight.Periods)
        {
            return;
        }

        DayLight day = DayLight.At(hour, [_pagiPeakHour, _siangPeakHour, _sorePeakHour, _malamPeakHour], _todSettings);
        if (_todSettings[day.Previous] is not { } previous || _todSettings[day.Next] is not { } next)
        {
            return;
        }

        float share = day.Share;
        TimeOfDayLightingSettings nearer = share < 0.5f ? previous : next;
        SkyLight light = _weather.Under(day.Blend(previous, next));
        _dark = Maths.MoveToward(_dark, _lamps.IsBlackout ? 1f : 0f, GloomRate * Time.FrameTime);
        float moonlit = _dark * light.Stars;
        light.Sun = Vector3.Lerp(light.Sun, s_moon, moonlit);
        light.PersonRim = Vector3.Lerp(light.PersonRim, s_edge, moonlit);
        Host.Picture.Sky = FadeSky(nearer.skyboxOverride?.On(light) ?? light, nearer.skyboxOverride, hour);
        _gloom = Maths.MoveToward(_gloom, MathF.Max(0f, Gloom + (1f - Gloom) * (_lamps.Power - (_lamps.IsBlackout ? 1f : 0f))), GloomRate * Time.FrameTime);
        _tint = Color.Lerp(_tint, _lamps.Tint, TintRate * Time.FrameTime);
        Host.Picture.AmbientTint = Color.Lerp(previous.todAmbientTint, next.todAmbientTint, share) * _tint * (_gloom * (1f - _lamps.Blindness));
        Host.Picture.ShadowShift = Maths.Lerp(previous.todShadowShift, next.todShadowShift, share);
    }

    protected override void OnDisable()
    {
        Host.Picture.Sky = null;
        Host.Picture.AmbientTint = Color.White;
        Host.Picture.ShadowShift = 0f;
        _lastHour = float.NaN;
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
