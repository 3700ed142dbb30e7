/*
 * Turns a few cross-sections into a solid that can be asked for its approximate signed distance.
 * The constructor resamples the sections through Curve into evenly spaced rows, and both the
 * indexer and Distance read them through At, which blends neighbouring rows. The table is not
 * written after construction. Callers must pass at least two sections with strictly rising At,
 * because the gaps between them are divisors.
 */
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.ContentBuilder.People;

/// <summary>A solid along an axis, made of elliptic cross-sections with smooth transitions.</summary>
internal sealed class Sections
{
    private const int Samples = 256;

    private readonly float _start;
    private readonly float _end;
    private readonly float _perUnit;
    private readonly float _stretchBefore;
    private readonly float _stretchAfter;
    private readonly bool _boxy;
    private readonly Vector3[] _rows = new Vector3[Samples];

    /// <param name="stretchBefore">How much steeper than a ball the solid closes before its first section.</param>
    /// <param name="boxy">Fuller corners than an ellipse has.</param>
    public Sections(ReadOnlySpan<Section> rows, float stretchBefore = 1f, float stretchAfter = 1f, bool boxy = false)
    {
        _start = rows[0].At;
        _end = rows[^1].At;
        _perUnit = (Samples - 1) / (_end - _start);
        (_stretchBefore, _stretchAfter, _boxy) = (stretchBefore, stretchAfter, boxy);
        float[] at = new float[rows.Length], widths = new float[rows.Length], depths = new float[rows.Length], offsets = new float[rows.Length];
        for (int i = 0; i < rows.Length; i++)
        {
            (at[i], widths[i], depths[i], offsets[i]) = (rows[i].At, rows[i].Width, rows[i].Depth, rows[i].Offset);
        }

        (widths, depths, offsets) = (Curve(at, widths), Curve(at, depths), Curve(at, offsets));
        for (int i = 0; i < Samples; i++)
        {
            _rows[i] = new Vector3(widths[i], depths[i], offsets[i]);
        }
    }

    public (float Width, float Depth, float Offset) this[float at]
    {
        get
        {
            Vector3 row = At(at);
            return (row.X, row.Y, row.Z);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private Vector3 At(float along)
    {
        // Positions outside the sections use the nearest end row. The upper limit of 254.999 keeps
        // i at 254 or less, so i + 1 stays inside the table.
        float place = MathF.Min(MathF.Max((along - _start) * _perUnit, 0f), Samples - 1.001f);
        int i = (int)place;
        return _rows[i] + (_rows[i + 1] - _rows[i]) * (place - i);
    }

    /// <summary>
    /// Negative inside, zero on the surface and positive outside; width and depth must not be zero
    /// at the position asked for.
    /// </summary>
    public float Distance(float across, float deep, float along)
    {
        Vector3 row = At(along);
        (float a, float b, float offset) = (row.X, row.Y, row.Z);
        float m = MathF.Min(a, b);
        // Zero between the end sections, so only the cross-section counts there; past an end it
        // grows and closes the solid with a rounded cap. With a stretch of 2 the cap is half as
        // long as the smaller half-axis.
        float beyond = along < _start ? (_start - along) * _stretchBefore : along > _end ? (along - _end) * _stretchAfter : 0f;
        float u = across / a;
        float v = (deep - offset) / b;
        float e = beyond / m;
        float uu = u * u;
        float vv = v * v;
        // On an axis the ratio is 1 and nothing moves; on the diagonal it is about 0.93, which
        // pushes the surface out by some 7 percent.
        if (_boxy)
        {
            float round = MathF.Sqrt(uu + vv);
            if (round > 1e-4f)
            {
                // Between a circle and a rounded square.
                float ratio = 0.58f + 0.42f * MathF.Sqrt(MathF.Sqrt(uu * uu + vv * vv)) / round;
                uu *= ratio * ratio;
                vv *= ratio * ratio;
            }
        }

        float k0 = MathF.Sqrt(uu + vv + e * e);
        float k1 = MathF.Sqrt(uu / (a * a) + vv / (b * b) + e * e / (m * m));
        // Dividing by the gradient term turns the scaled radius into an approximate length. At the
        // centre that term vanishes, so the smaller half-axis is returned as depth.
        return k1 < 1e-7f ? -m : k0 * (k0 - 1f) / k1;
    }

    /// <summary>A curve through all points that never swings past them.</summary>
    internal static float[] Curve(ReadOnlySpan<float> x, ReadOnlySpan<float> y, int samples = Samples)
    {
        int n = x.Length;
        float[] slopes = new float[n];
        for (int i = 1; i < n - 1; i++)
        {
            float h0 = x[i] - x[i - 1], h1 = x[i + 1] - x[i];
            float d0 = (y[i] - y[i - 1]) / h0, d1 = (y[i + 1] - y[i]) / h1;
            float w0 = 2f * h1 + h0, w1 = h1 + 2f * h0;
            // A peak, dip or flat stretch gets slope 0, which prevents overshoot and division by
            // zero. Otherwise the weighted harmonic mean leans to the gentler side: with equal
            // gaps, slopes 1 and 3 give 1.5.
            slopes[i] = d0 * d1 <= 0f ? 0f : (w0 + w1) / (w0 / d0 + w1 / d1);
        }

        slopes[0] = (y[1] - y[0]) / (x[1] - x[0]);
        slopes[n - 1] = (y[n - 1] - y[n - 2]) / (x[n - 1] - x[n - 2]);
        float[] result = new float[samples];
        int at = 0;
        for (int s = 0; s < samples; s++)
        {
            float place = x[0] + (x[n - 1] - x[0]) * s / (samples - 1);
            // Places only rise, so the search never restarts; the n - 2 bound keeps at + 1 valid
            // for the last sample.
            while (at < n - 2 && place > x[at + 1])
            {
                at++;
            }

            float h = x[at + 1] - x[at];
            float t = (place - x[at]) / h;
            float t2 = t * t, t3 = t2 * t;
            result[s] = (2f * t3 - 3f * t2 + 1f) * y[at] + (t3 - 2f * t2 + t) * h * slopes[at]
                + (-2f * t3 + 3f * t2) * y[at + 1] + (t3 - t2) * h * slopes[at + 1];
        }

        return result;
    }
}
