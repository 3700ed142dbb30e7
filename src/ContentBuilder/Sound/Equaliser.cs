/*
 * Filters sound through a second-order filter, whose coefficients the static methods work out for
 * each kind of band. Next carries its state from sample to sample, while Apply works on a copy, so
 * it leaves the filter untouched and one value can serve many buffers.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>One band of a mixing desk's equaliser.</summary>
internal struct Equaliser
{
    private readonly double _b0;
    private readonly double _b1;
    private readonly double _b2;
    private readonly double _a1;
    private readonly double _a2;
    private double _x1;
    private double _x2;

    /// <summary>
    /// Dividing by a0 here spares Next a division for each sample, so a0 must not be 0.
    /// </summary>
    public Equaliser(double b0, double b1, double b2, double a0, double a1, double a2)
    {
        _b0 = b0 / a0;
        _b1 = b1 / a0;
        _b2 = b2 / a0;
        _a1 = a1 / a0;
        _a2 = a2 / a0;
    }

    public static Equaliser HighPass(double frequency, double q = 0.7071, double rate = Wave.Rate)
    {
        (double cos, double alpha) = Angle(frequency, q, rate);
        return new Equaliser((1 + cos) / 2, -(1 + cos), (1 + cos) / 2, 1 + alpha, -2 * cos, 1 - alpha);
    }

    public static Equaliser LowPass(double frequency, double q = 0.7071, double rate = Wave.Rate)
    {
        (double cos, double alpha) = Angle(frequency, q, rate);
        return new Equaliser((1 - cos) / 2, 1 - cos, (1 - cos) / 2, 1 + alpha, -2 * cos, 1 - alpha);
    }

    /// <summary>The band around a pitch, as loud there as before.</summary>
    public static Equaliser BandPass(double frequency, double q, double rate = Wave.Rate)
    {
        (double cos, double alpha) = Angle(frequency, q, rate);
        return new Equaliser(alpha, 0, -alpha, 1 + alpha, -2 * cos, 1 - alpha);
    }

    public static Equaliser Peak(double frequency, double decibels, double q = 0.9, double rate = Wave.Rate)
    {
        (double cos, double alpha) = Angle(frequency, q, rate);
        // Divided by 40, not 20, because the gain at the centre comes out as a squared: 20
        // decibels give a = 3.16 and a factor of 10.
        double a = Math.Pow(10, decibels / 40);
        return new Equaliser(1 + alpha * a, -2 * cos, 1 - alpha * a, 1 + alpha / a, -2 * cos, 1 - alpha / a);
    }

    public static Equaliser HighShelf(double frequency, double decibels, double rate = Wave.Rate)
    {
        (double cos, double alpha) = Angle(frequency, 0.7071, rate);
        // Far above the frequency the gain is a squared, far below it is 1. So -20 decibels leave
        // the deep tones alone and bring the high ones to a tenth.
        double a = Math.Pow(10, decibels / 40);
        double root = 2 * Math.Sqrt(a) * alpha;
        return new Equaliser(
            a * (a + 1 + (a - 1) * cos + root), -2 * a * (a - 1 + (a + 1) * cos), a * (a + 1 + (a - 1) * cos - root),
            a + 1 - (a - 1) * cos + root, 2 * (a - 1 - (a + 1) * cos), a + 1 - (a - 1) * cos - root);
    }

    public float Next(float x)
    {
        double y = _b0 * x + _x1;
        // This needs the old _x2, so it must come before the next line. Since both change the
        // struct, call Next on a variable, not on a copy.
        _x1 = _b1 * x - _a1 * y + _x2;
        _x2 = _b2 * x - _a2 * y;
        return (float)y;
    }

    /// <summary>Filters from silence on.</summary>
    public readonly void Apply(Span<float> samples)
    {
        Equaliser own = this;
        for (int i = 0; i < samples.Length; i++)
        {
            samples[i] = own.Next(samples[i]);
        }
    }

    public readonly void Apply(Wave wave)
    {
        // Both sides start from silence on their own, and only the frames within Length are
        // touched.
        Apply(wave.Left.AsSpan(0, wave.Length));
        Apply(wave.Right.AsSpan(0, wave.Length));
    }

    private static (double Cos, double Alpha) Angle(double frequency, double q, double rate)
    {
        // The clamp keeps the angle between 0 and half a turn, where the sine, and with it alpha,
        // stays positive. At a rate of 48000, a frequency of 30000 is taken as 23520.
        double angle = 2 * Math.PI * Math.Clamp(frequency, 5, rate * 0.49) / rate;
        return (Math.Cos(angle), Math.Sin(angle) / (2 * q));
    }
}
