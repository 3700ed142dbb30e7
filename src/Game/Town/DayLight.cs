using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Town;

/// <summary>An hour between two of the day's four moods: the one that passed last, the one that comes next, and the way between them.</summary>
public readonly record struct DayLight(int Previous, int Next, float Way)
{
    public const int Periods = 4;

    /// <summary>When each mood stands alone: morning, afternoon, evening and night.</summary>
    public static readonly float[] Peaks = [8.5f, 14.5f, 18.5f, 0.5f];

    /// <summary>The way as it shows: it leaves slowly and arrives slowly.</summary>
    public float Share => Maths.Clamp01(Way * Way * (3f - 2f * Way));

    /// <param name="peaks">The hours at which the moods stand alone.</param>
    /// <param name="moods">Say for how long they do.</param>
    public static DayLight At(float hour, ReadOnlySpan<float> peaks, ReadOnlySpan<TimeOfDayLightingSettings?> moods)
    {
        Span<float> until = stackalloc float[Periods];
        int next = 0, previous = 0;
        for (int i = 0; i < Periods; i++)
        {
            until[i] = Wrap(Wrap(peaks[i]) - Wrap(hour));
            next = until[i] < until[next] ? i : next;
            previous = until[i] >= until[previous] ? i : previous;
        }

        float since = MathF.Max(0f, 24f - until[previous] - (moods[previous]?.hold ?? 0f)), whole = since + MathF.Max(0f, until[next] - (moods[next]?.hold ?? 0f));
        return new DayLight(previous, next, whole > 1e-4f ? since / whole : 0f);
    }

    public SkyLight Blend(TimeOfDayLightingSettings previous, TimeOfDayLightingSettings next)
    {
        float share = Share;
        SkyLight light = SkyLight.Blend(previous.Light(Previous), next.Light(Next), share);
        Vector3 toSun = TimeOfDayLightingSettings.ToSun(Quaternion.Slerp(previous.SunTurn, next.SunTurn, share));
        float high = Maths.Clamp01((share - next.skyHaste) / (1f - 2f * next.skyHaste));
        bool hasHaze = (share < 0.5f ? previous : next).fogEnabled;
        return light with
        {
            SunYaw = Maths.Yaw(toSun),
            SunHeight = -Maths.Pitch(toSun),
            Zenith = Vector3.Lerp(previous.skyZenith.Rgb, next.skyZenith.Rgb, high),
            Middle = Vector3.Lerp(previous.skyMiddle.Rgb, next.skyMiddle.Rgb, high),
            HazeDensity = hasHaze ? light.HazeDensity : 0f,
            StreetHaze = hasHaze ? light.StreetHaze : 0f,
        };
    }

    private static float Wrap(float hour) => (hour % 24f + 24f) % 24f;
}
