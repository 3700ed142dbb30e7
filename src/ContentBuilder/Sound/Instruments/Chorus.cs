/*
 * Delays each side by a swaying 450 to 790 frames and mixes that copy in, the right ear a quarter
 * turn ahead of the left.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Mixes a sound with copies whose pitch sways, one for each ear.</summary>
internal static class Chorus
{
    public static void Apply(Wave wave, float speed, float share)
    {
        const int mask = 2047;
        Span<float> line = stackalloc float[mask + 1];
        foreach (float side in (ReadOnlySpan<float>)[0f, MathF.PI * 0.5f])
        {
            float[] samples = side == 0f ? wave.Left : wave.Right;
            line.Clear();
            for (int i = 0; i < wave.Length; i++)
            {
                // The dry sample is stored before it is overwritten below, so copies do not feed
                // back; the 2048 places outlast the longest delay.
                line[i & mask] = samples[i];
                float back = 620f + 170f * MathF.Sin((float)(2.0 * Math.PI * (speed * (double)i / Wave.Rate % 1.0)) + side);
                int whole = (int)back;
                float part = back - whole;
                float copy = line[(i - whole) & mask] * (1f - part) + line[(i - whole - 1) & mask] * part;
                samples[i] = samples[i] * (1f - share * 0.4f) + copy * share;
            }
        }
    }
}
