/*
 * Measures loudness as the mean power of a wave after two filters that weigh frequencies roughly
 * as ears do. Parts sums the filtered energy of both sides in blocks of 0.1 s, Window averages
 * four neighbouring blocks, and Level turns that power into decibels. Loudest takes the strongest
 * window, while Whole averages the windows that pass two gates.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>How loud people find a sound, in LUFS.</summary>
internal static class Loudness
{
    private const int Step = Wave.Rate / 10;

    /// <summary>The loudest 0.4 s.</summary>
    public static float Loudest(Wave wave)
    {
        double[] parts = Parts(wave);
        double most = 0;
        for (int i = 0; i < parts.Length; i++)
        {
            // Windows near the end count their missing blocks as silence, so a sound shorter than
            // 0.4 s still gets a value.
            most = Math.Max(most, Window(parts, i));
        }

        return Level(most);
    }

    /// <summary>The whole, without its pauses.</summary>
    public static float Whole(Wave wave)
    {
        double[] parts = Parts(wave);
        var windows = new List<double>();
        for (int i = 0; i + 4 <= parts.Length; i++)
        {
            windows.Add(Window(parts, i));
        }

        double[] heard = [.. windows.Where(power => Level(power) > -70f)];
        if (heard.Length == 0)
        {
            return Loudest(wave);
        }

        // A tenth of the mean power lies 10 dB below it. At least one window reaches that, so the
        // second average has something to work on.
        double gate = heard.Average() / 10;
        return Level(heard.Where(power => power >= gate).Average());
    }

    /// <summary>
    /// The floor keeps the logarithm finite: silence gives about -120.7.
    /// </summary>
    private static float Level(double power) => (float)(-0.691 + 10 * Math.Log10(Math.Max(power, 1e-12)));

    private static double Window(double[] parts, int at)
    {
        double sum = 0;
        for (int i = at; i < Math.Min(at + 4, parts.Length); i++)
        {
            sum += parts[i];
        }

        return sum / (4 * Step);
    }

    private static double[] Parts(Wave wave)
    {
        // The extra block takes the frames left over after the last full step.
        double[] parts = new double[wave.Length / Step + 1];
        foreach (float[] side in new[] { wave.Left, wave.Right })
        {
            // Ears hear high notes louder and deep ones less.
            var head = new Equaliser(1.53512485958697, -2.69169618940638, 1.19839281085285, 1, -1.69065929318241, 0.73248077421585);
            var deep = new Equaliser(1, -2, 1, 1, -1.99004745483398, 0.99007225036621);
            for (int i = 0; i < wave.Length; i++)
            {
                float value = deep.Next(head.Next(side[i]));
                parts[i / Step] += (double)value * value;
            }
        }

        return parts;
    }
}
