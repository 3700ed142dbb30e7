/*
 * Builds a short voice from pulses and breath, much as a throat and mouth do. Say picks a string
 * of vowel letters, sends the pulses through four band filters that glide from one letter's
 * resonances to the next, and adds a hiss. It evens out the loudness of the result before mixing
 * it into _wave.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>Short sounds of people: grunts, syllables, the murmur of a street.</summary>
internal sealed partial class SoundPainter
{
    private static readonly float[] s_vowelGains = [1f, 0.7f, 0.32f, 0.22f];
    private static readonly float[] s_vowelWidths = [80f, 100f, 150f, 200f];

    /// <summary>
    /// The four resonance centres of a vowel, in the order of the gains and widths above. An
    /// unlisted letter gives a neutral vowel.
    /// </summary>
    private static float[] Vowel(char letter) => letter switch
    {
        'a' => [730, 1090, 2440, 3300],
        'e' => [530, 1840, 2480, 3400],
        'i' => [280, 2250, 2900, 3500],
        'o' => [450, 800, 2830, 3300],
        'u' => [310, 870, 2250, 3200],
        _ => [500, 1400, 2500, 3400],
    };

    private void Say(RecipeStep step, int start, float left, float right)
    {
        // The name lists choices parted by '~', so "a~oe" says either "a" or "oe". Each choice
        // needs at least one letter, as the vowel lookup starts from the last index.
        string[] choices = step.Name.Split('~');
        string vowels = choices[(int)(dice.Next() * choices.Length)];
        float seconds = step.Values[1].Draw(dice);
        // One draw serves both pitches, so a voice that starts high within its range also ends
        // high.
        float person = dice.Next();
        float from = step.Values[2].At(person) * Pitch;
        float to = step.Values[3].At(person) * Pitch;
        float size = step.Values[4].Draw(dice);
        float breath = step.Values[5].Draw(dice);
        float press = step.Values[6].Draw(dice);
        float rough = step.Values[7].Draw(dice);
        float gain = step.Values[8].Draw(dice);
        float soft = step.Extra("soft", 0.012f).Least;
        int frames = (int)(seconds * Wave.Rate);
        if (frames < 100)
        {
            return;
        }

        float[] voice = new float[frames];
        var throat = new StateFilter(500f + 2600f * press, 0.7f);
        Span<StateFilter> mouth = stackalloc StateFilter[4];
        var hiss = new StateFilter(6200f, 1f);
        // Starting at 1 makes the first pulse come with the first sample.
        double phase = 1;
        float strength = 1f;
        bool isWeak = false;
        float drift = 0f;
        for (int i = 0; i < frames; i++)
        {
            float share = (float)i / frames;
            // This runs on the first sample too, which tunes the mouth before its first use.
            if ((i & 31) == 0)
            {
                drift += (dice.Swing() * 0.04f - drift) * 0.05f;
                // The letters are spread over the whole length. With "aia", a quarter of the way
                // gives place 0.5, midway between a and i, and a first resonance of 505 before
                // size is applied.
                float place = share * (vowels.Length - 1);
                int now = Math.Min((int)place, vowels.Length - 1);
                float[] here = Vowel(vowels[now]);
                float[] next = Vowel(vowels[Math.Min(now + 1, vowels.Length - 1)]);
                float blend = place - now;
                for (int f = 0; f < 4; f++)
                {
                    float frequency = (here[f] + (next[f] - here[f]) * blend) * size;
                    mouth[f].Tune(frequency, frequency / (s_vowelWidths[f] * 1.3f));
                }
            }

            // A pressed voice arches upwards by up to 12%, highest at 31% of the length and back
            // to normal at 62%.
            float arch = 1f + 0.12f * press * MathF.Sin(MathF.PI * Math.Min(1f, share * 1.6f));
            float pitch = (from + (to - from) * share) * arch * (1f + drift);
            phase += pitch / Wave.Rate;
            float push = 0f;
            if (phase >= 1)
            {
                phase -= 1;
                // Every other pulse is weaker when the voice is rough, which adds a growl an
                // octave down.
                isWeak = !isWeak;
                strength = (1f - rough * 0.6f * dice.Next()) * (isWeak ? 1f - 0.35f * rough : 1f);
                // The pulse is a single sample; the throat filter gives it its shape.
                push = strength;
            }

            // The breath comes with the open half of each pulse.
            float air = dice.Swing() * (0.02f + 0.05f * breath) * (phase < 0.5 ? 1f : 0.4f);
            float source = throat.Low(push * 6f) + air;
            float value = 0f;
            for (int f = 0; f < 4; f++)
            {
                value += mouth[f].Band(source) * s_vowelGains[f] * s_vowelWidths[f] / 700f;
            }

            value += hiss.Band(dice.Swing()) * breath * 0.012f;
            float time = (float)i / Wave.Rate;
            float rest = seconds - time;
            // Rise serves both ends, the second time fed with the time left. Both edges are bound
            // to the length, so a short sound still reaches its full level.
            voice[i] = value * Rise(time, Math.Min(soft, seconds * 0.3f)) * Rise(rest, Math.Min(0.35f * seconds, 0.12f));
        }

        float power = 0f;
        foreach (float value in voice)
        {
            power += value * value;
        }

        // The average power is brought to a fixed level, so vowels, pitch and breath do not change
        // the loudness. The tiny term avoids a division by zero in silence.
        float level = gain * 0.22f / MathF.Sqrt(power / frames + 1e-9f);
        _wave.Add(voice, start, left * level, right * level);
    }
}
