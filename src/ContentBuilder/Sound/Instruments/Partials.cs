/*
 * Adds decaying sines to a buffer, several samples at a time. Add works out loss and length and
 * calls Ring once, or twice when the sine has to swell up. Ring keeps a small group of rotating
 * points, one for each vector lane, so no sine is computed per sample. The start must not be
 * negative, since it is used to slice the buffer.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Sines that die away: the material of bars, skins and cymbals.</summary>
internal static class Partials
{
    /// <summary>Adds one sine that falls by 60 dB in its decay, after swelling up for a moment.</summary>
    public static void Add(Span<float> into, int start, float frequency, float gain, float decay, float swell, float phase)
    {
        // Sines close to half the sample rate are left out, as they would fold back as false
        // tones.
        if (frequency >= Wave.Rate * 0.46f || gain == 0f || start >= into.Length)
        {
            return;
        }

        // 6.908 is the natural logarithm of 1000, so the level is down by 60 dB after decay
        // seconds; the extra quarter below carries it to 75 dB.
        double loss = Math.Exp(-6.908 / (Math.Max(decay, 0.001f) * Wave.Rate));
        int frames = Math.Min(into.Length - start, (int)(decay * 1.25f * Wave.Rate) + 1);
        Ring(into.Slice(start, frames), frequency, gain, loss, phase);
        if (swell > 0f)
        {
            // What is missing at the beginning is a second sine that dies away quickly.
            double quick = loss * Math.Exp(-1.0 / (swell * Wave.Rate));
            int missing = Math.Min(frames, (int)(swell * 12f * Wave.Rate));
            Ring(into.Slice(start, missing), frequency, -gain, quick, phase);
        }
    }

    private static void Ring(Span<float> into, float frequency, float gain, double loss, float phase)
    {
        int width = Vector<float>.Count;
        double angle = 2 * Math.PI * frequency / Wave.Rate;
        Span<float> real = stackalloc float[width];
        Span<float> imaginary = stackalloc float[width];
        for (int i = 0; i < width; i++)
        {
            double level = gain * Math.Pow(loss, i);
            real[i] = (float)(level * Math.Cos(phase + angle * i));
            imaginary[i] = (float)(level * Math.Sin(phase + angle * i));
        }

        var x = new Vector<float>(real);
        var y = new Vector<float>(imaginary);
        // Each turn of the loop moves all lanes on by a whole vector, so loss and angle are taken
        // width times.
        double step = Math.Pow(loss, width);
        var cos = new Vector<float>((float)(step * Math.Cos(angle * width)));
        var sin = new Vector<float>((float)(step * Math.Sin(angle * width)));
        int at = 0;
        for (; at + width <= into.Length; at += width)
        {
            Span<float> part = into.Slice(at, width);
            (new Vector<float>(part) + y).CopyTo(part);
            // The new y still needs the old x, so the new x waits in next.
            Vector<float> next = x * cos - y * sin;
            y = x * sin + y * cos;
            x = next;
        }

        for (int i = 0; at + i < into.Length; i++)
        {
            // Here y already holds the values for the samples left over.
            into[at + i] += y[i];
        }
    }
}
