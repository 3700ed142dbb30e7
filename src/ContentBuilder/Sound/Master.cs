using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound;

/// <summary>The last desk before the file: even, as loud as asked for, and never over the top.</summary>
internal static class Master
{
    private const float Ceiling = 0.89f;
    private const int Ahead = Wave.Rate * 3 / 1000;
    private const int KnownSeconds = 4;

    /// <summary>Finishes a piece of music at the loudness it asks for.</summary>
    public static Wave Finish(Wave mix, float loudness, float glue, bool isLoop)
    {
        Scale(mix, loudness);

        // At the beginning of a loop every filter already knows its end.
        int known = isLoop ? Math.Min(mix.Length, KnownSeconds * Wave.Rate) : 0;
        Wave whole = mix;
        if (isLoop)
        {
            whole = Wave.OfLength(known + mix.Length);
            whole.Add(mix, known, 1f, 1f);
            mix.Left.AsSpan(mix.Length - known, known).CopyTo(whole.Left);
            mix.Right.AsSpan(mix.Length - known, known).CopyTo(whole.Right);
        }

        Equaliser.HighPass(28).Apply(whole);
        Equaliser.HighShelf(9000, 1.5).Apply(whole);
        var compressor = new Compressor(glue);
        for (int i = 0; i < whole.Length; i++)
        {
            float gain = compressor.Next(whole.Left[i], whole.Right[i]);
            whole.Left[i] = Soften(whole.Left[i] * gain);
            whole.Right[i] = Soften(whole.Right[i] * gain);
        }

        if (isLoop)
        {
            whole.Left.AsSpan(known, mix.Length).CopyTo(mix.Left);
            whole.Right.AsSpan(known, mix.Length).CopyTo(mix.Right);
            whole.LetGo();
            whole = mix;
        }

        for (int round = 0; round < 2; round++)
        {
            // Holding peaks costs a little loudness, which the second round gives back.
            Scale(whole, loudness);
            Hold(whole, Ceiling, isLoop);
        }

        return whole;
    }

    private static void Scale(Wave wave, float loudness) =>
        wave.Scale(MathF.Pow(10f, (loudness - wave.Loud()) / 20f));

    private static float Soften(float value) => MathF.Abs(value) < 0.5f ? value : MathF.CopySign(0.5f + 0.5f * MathF.Tanh((MathF.Abs(value) - 0.5f) * 2f), value);

    /// <summary>Keeps all peaks below a ceiling by turning down shortly before they come.</summary>
    /// <param name="isLoop">The end leads into the beginning, so peaks there are seen from the end too.</param>
    public static void Hold(Wave wave, float ceiling, bool isLoop = false)
    {
        int frames = wave.Length;
        if (wave.Peak() <= ceiling)
        {
            return;
        }

        // The lowest gain within reach, smoothed over the same reach, is never above what any peak needs.
        float[] need = new float[frames];
        for (int i = 0; i < frames; i++)
        {
            float peak = Math.Max(Math.Abs(wave.Left[i]), Math.Abs(wave.Right[i]));
            need[i] = peak > ceiling ? ceiling / peak : 1f;
        }

        float[] lowest = new float[frames];
        var window = new int[Ahead + 2];
        int head = 0;
        int tail = 0;
        int turns = isLoop ? 2 : 1;
        for (int i = 0; i < frames * turns + Ahead; i++)
        {
            float value = i < frames * turns || isLoop ? need[i % frames] : 1f;
            while (tail > head && Need(window[(tail - 1) % window.Length]) >= value)
            {
                tail--;
            }

            window[tail++ % window.Length] = i;
            while (window[head % window.Length] < i - Ahead)
            {
                head++;
            }

            if (i >= Ahead)
            {
                lowest[(i - Ahead) % frames] = Need(window[head % window.Length]);
            }
        }

        double sum = 0;
        float[] gain = need;
        float release = 1f;
        float recovery = 1f - MathF.Exp(-1f / (0.06f * Wave.Rate));
        for (int turn = 0; turn < turns; turn++)
        {
            for (int i = 0; i < frames; i++)
            {
                release = Math.Min(lowest[i], release + (1f - release) * recovery);
                gain[i] = release;
            }
        }

        for (int i = -Ahead; i < 0; i++)
        {
            sum += isLoop ? gain[(i + frames) % frames] : gain[0];
        }

        for (int i = 0; i < frames; i++)
        {
            sum += gain[i] - (i >= Ahead ? gain[i - Ahead] : isLoop ? gain[(i - Ahead + frames) % frames] : gain[0]);
            float now = (float)(sum / Ahead);
            wave.Left[i] = Math.Clamp(wave.Left[i] * now, -ceiling, ceiling);
            wave.Right[i] = Math.Clamp(wave.Right[i] * now, -ceiling, ceiling);
        }

        float Need(int at) => at < frames * turns || isLoop ? need[at % frames] : 1f;
    }
}
