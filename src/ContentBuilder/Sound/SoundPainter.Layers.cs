/*
 * Synthesises the single layers of a sound sample by sample and mixes each into the shared _wave.
 * Draw calls these methods with a start frame and ready left and right gains; they read their
 * settings from the step, by position in Values and by name through Extra. Noise and Crumbs shape
 * filtered random samples, Thump, Tone and Skin run an oscillator whose pitch moves, and Ping and
 * Metal sum partials that ring out. In a loop, Noise and Tone also cut themselves to the length of
 * _wave, which Paint has set beforehand.
 */
using Corvane.ContentBuilder.Sound.Instruments;

namespace Corvane.ContentBuilder.Sound;

/// <summary>The layers themselves.</summary>
internal sealed partial class SoundPainter
{
    /// <summary>A band of noise of centre f and sharpness q is this much louder or softer than one of full width.</summary>
    private static float BandGain(float frequency, float q) => 0.35f / (0.577f * q * MathF.Sqrt(frequency / q * 1.57f / 24000f));

    /// <summary>
    /// A quarter sine from 0 to 1, so half the rise already gives 0.71. A rise of 0 gives 1 at
    /// once, without a division by zero.
    /// </summary>
    private static float Rise(float time, float rise) => time < rise ? MathF.Sin(MathF.PI * 0.5f * time / rise) : 1f;

    private void Noise(RecipeStep step, int start, float left, float right)
    {
        // The floor of 20 keeps the logarithm and BandGain below away from zero.
        float from = Math.Max(20f, step.Values[1].Draw(dice) * Pitch);
        float to = step.Values[2].Draw(dice) * Pitch;
        // An end pitch of 0 or less means no glide: the band then stays at its first centre and is
        // not retuned.
        to = to <= 0f ? from : to;
        float q = step.Values[3].Draw(dice);
        float gain = step.Values[4].Draw(dice);
        float rise = step.Values[5].Draw(dice);
        float fall = step.Values[6].Draw(dice);
        float hold = step.Extra("hold").Draw(dice);
        float rough = step.Extra("rough").Least;
        float wide = step.Extra("wide").Least;
        // After seven falls the level is e^-7, about 0.001, so the cut at the end is not heard.
        int frames = (int)((rise + hold + fall * 7f) * Wave.Rate);
        // A start at or beyond the end of the loop's buffer makes frames zero or negative, and the
        // layer is left out.
        if (_loop > 0f)
        {
            frames = Math.Min(frames, _wave.Length - start);
        }

        if (frames <= 0)
        {
            return;
        }

        float[] first = new float[frames];
        float[]? second = wide > 0f ? new float[frames] : null;
        var one = new StateFilter(from, q);
        var other = new StateFilter(from, q);
        // The glide ends three falls into the decay, where about 5% of the level is left.
        float journey = rise + hold + fall * 3f;
        // The centre moves by equal ratios, not equal steps: from 400 to 100 it passes 200
        // halfway.
        float slope = MathF.Log(to / from);
        float level = gain * BandGain(from, q);
        float flicker = 1f;
        float flickerTo = 1f;
        float decay = 1f;
        // Multiplied in once per sample after the rise and hold, this brings the level to 37%
        // after each fall time.
        float perSample = MathF.Exp(-1f / (fall * Wave.Rate));
        for (int i = 0; i < frames; i++)
        {
            float time = (float)i / Wave.Rate;
            // Retuning every 16 samples saves work. The level must be set anew with the filters,
            // or the noise would grow louder or softer as the band moves.
            if ((i & 15) == 0 && from != to)
            {
                float frequency = from * MathF.Exp(slope * Math.Min(1f, time / journey));
                one.Tune(frequency, q);
                other.Tune(frequency, q);
                level = gain * BandGain(frequency, q);
            }

            if (rough > 0f)
            {
                // A new target between 1 - rough and 1 comes every 37 samples; the flicker glides
                // to it by 15% of the gap per sample, so it makes no steps.
                if (i % 37 == 0)
                {
                    flickerTo = 1f - rough * dice.Next();
                }

                flicker += (flickerTo - flicker) * 0.15f;
            }

            if (time > rise + hold)
            {
                decay *= perSample;
            }

            float envelope = level * Rise(time, rise) * decay * flicker;
            first[i] = one.Band(dice.Swing()) * envelope;
            if (second != null)
            {
                second[i] = other.Band(dice.Swing()) * envelope;
            }
        }

        if (second == null)
        {
            _wave.Add(first, start, left, right);
            return;
        }

        // The right side mixes the left's noise with noise of its own, and the squares of both
        // shares add up to 1, so its power stays the same. With wide at 0.36 the shares are 0.8
        // and 0.6. Wide must not exceed 1, or the root is not a number.
        float shared = MathF.Sqrt(1f - wide);
        float own = MathF.Sqrt(wide);
        _wave.Add(first, start, left, right * shared);
        _wave.Add(second, start, 0f, right * own);
    }

    private void Thump(RecipeStep step, int start, float left, float right)
    {
        float from = step.Values[1].Draw(dice) * Pitch;
        float to = step.Values[2].Draw(dice) * Pitch;
        float drop = step.Values[3].Draw(dice);
        float gain = step.Values[4].Draw(dice);
        float rise = step.Values[5].Draw(dice);
        float fall = step.Values[6].Draw(dice);
        // A softer stroke starts lower. From 120 to 50 at a Velocity of 0.5, the depth is 70 *
        // 0.75 = 52.5 and the pitch starts at 102.5.
        float depth = (from - to) * (0.5f + 0.5f * Velocity);
        float[] thump = new float[(int)((rise + fall * 7f) * Wave.Rate)];
        double phase = 0;
        for (int i = 0; i < thump.Length; i++)
        {
            float time = (float)i / Wave.Rate;
            // The decay waits until the rise is over, so a slow rise still reaches the full gain.
            thump[i] = gain * MathF.Sin((float)phase) * Rise(time, rise) * MathF.Exp(-Math.Max(0f, time - rise) / fall);
            // The phase is summed step by step because the pitch changes; a sine of frequency
            // times time would bend wrongly.
            phase += 2 * Math.PI * (to + depth * MathF.Exp(-time / drop)) / Wave.Rate;
            phase = phase > 2 * Math.PI ? phase - 2 * Math.PI : phase;
        }

        _wave.Add(thump, start, left, right);
    }

    private void Tone(RecipeStep step, int start, float left, float right)
    {
        float from = step.Values[1].Draw(dice) * Pitch;
        float middle = step.Values[2].Draw(dice) * Pitch;
        float to = step.Values[3].Draw(dice) * Pitch;
        float gain = step.Values[4].Draw(dice);
        float seconds = step.Values[5].Draw(dice);
        float trill = step.Extra("trill").Least;
        float deep = step.Extra("deep").Least;
        float shake = step.Extra("shake").Least;
        float rich = step.Extra("rich").Least;
        int frames = (int)(seconds * Wave.Rate);
        if (frames < 2 || (_loop > 0f && start >= _wave.Length))
        {
            return;
        }

        // Only the array is cut in a loop. Pitch and swell still follow the full length, so a cut
        // tone keeps its course.
        float[] tone = new float[_loop > 0f ? Math.Min(frames, Math.Max(2, _wave.Length - start)) : frames];
        // Each edge takes at most half the tone, so a tone of 0.1 seconds has edges of 0.05 that
        // just meet.
        float edge = Math.Min(seconds * 0.5f, 0.07f);
        double phase = 0;
        float wobble = 0f;
        float wobbleTo = 0f;
        for (int i = 0; i < tone.Length; i++)
        {
            float time = (float)i / Wave.Rate;
            float share = (float)i / frames;
            // Two straight glides that meet at half time: with 400, 600 and 500 the pitch is 500
            // at a quarter and 550 at three quarters.
            float pitch = share < 0.5f ? from + (middle - from) * share * 2f : middle + (to - middle) * (share * 2f - 1f);
            if (shake > 0f)
            {
                // The pitch wanders towards a new target every 600 samples and covers about 91% of
                // the way before the next.
                if (i % 600 == 0)
                {
                    wobbleTo = dice.Swing() * shake;
                }

                wobble += (wobbleTo - wobble) * 0.004f;
            }

            pitch *= 1f + wobble + deep * MathF.Sin(2f * MathF.PI * trill * time);
            float turn = (float)phase;
            float value = MathF.Sin(turn) + 0.13f * MathF.Sin(2f * turn);
            if (rich > 0f)
            {
                // Overtones stop below half the sample rate, since higher ones would fold back as
                // false tones. All are whole multiples, so wrapping the phase at one turn causes
                // no jump.
                for (int n = 2; n <= 7 && n * pitch < Wave.Rate * 0.45f; n++)
                {
                    value += rich * 0.8f / n * MathF.Sin(n * turn);
                }
            }

            // Counts up from the start and down to the end, whichever is nearer; the squared sine
            // below rounds both corners.
            float swell = Math.Min(1f, Math.Min(time, seconds - time) / edge);
            tone[i] = value * gain * MathF.Sin(swell * MathF.PI * 0.5f) * MathF.Sin(swell * MathF.PI * 0.5f);
            phase += 2 * Math.PI * pitch / Wave.Rate;
            phase = phase > 2 * Math.PI ? phase - 2 * Math.PI : phase;
        }

        _wave.Add(tone, start, left, right);
    }

    private void Ping(RecipeStep step, int start, float left, float right)
    {
        float gain = step.Values[1].Draw(dice);
        // The buffer is sized before the decays are drawn, so it takes the upper end of the
        // longest one. Max throws on an empty list, so the step needs at least one tone.
        float longest = step.Tones.Max(tone => tone.Decay.Least + tone.Decay.More);
        float[] ring = new float[(int)(longest * 1.4f * Wave.Rate) + 2];
        foreach ((Amount frequency, Amount level, Amount decay) in step.Tones)
        {
            // Each partial gets small random factors of its own for pitch and level, so repeated
            // pings differ.
            Partials.Add(ring, 0, frequency.Draw(dice) * Pitch * dice.Around(0.006f), gain * level.Draw(dice) * dice.Around(0.15f), decay.Draw(dice), 0f, 0f);
        }

        _wave.Add(ring, start, left, right);
    }

    private void Crumbs(RecipeStep step, int start, float left, float right, float pan)
    {
        float length = step.Values[1].Draw(dice);
        // Values[2] is a number per second: 40 over half a second makes 20 crumbs.
        int count = (int)(step.Values[2].Draw(dice) * length);
        float from = step.Values[3].Draw(dice) * Pitch;
        float to = step.Values[4].Draw(dice) * Pitch;
        float q = step.Values[5].Draw(dice);
        float gain = step.Values[6].Draw(dice);
        float fall = step.Values[7].Draw(dice);
        float wide = step.Extra("wide").Least;
        float rise = Math.Min(0.0004f, fall * 0.3f);
        // One buffer serves all crumbs, as each pass overwrites it from end to end before adding
        // it.
        float[] crumb = new float[(int)((rise + fall * 6f) * Wave.Rate) + 2];
        // Each crumb finds its own place between left and right, so only the joint strength of the
        // given sides is kept: 0.5 and 0.5 give 0.5.
        float loud = MathF.Sqrt(left * left + right * right) / MathF.Sqrt(2f);
        for (int n = 0; n < count; n++)
        {
            float place = dice.Next();
            float frequency = from * MathF.Pow(to / from, dice.Next());
            var filter = new StateFilter(frequency, q);
            // Later crumbs are softer; one at the very end has 15% of the level of one at the
            // start.
            float level = gain * BandGain(frequency, q) * (0.35f + 0.65f * dice.Next()) * (1f - place * 0.85f);
            float own = fall * (0.6f + 0.8f * dice.Next());
            for (int i = 0; i < crumb.Length; i++)
            {
                float time = (float)i / Wave.Rate;
                crumb[i] = filter.Band(dice.Swing()) * level * Rise(time, rise) * MathF.Exp(-time / own);
            }

            (float toLeft, float toRight) = Wave.Sides(pan + dice.Swing() * wide);
            _wave.Add(crumb, start + (int)(place * length * Wave.Rate), toLeft * loud, toRight * loud);
        }
    }

    private void Skin(RecipeStep step, int start, float left, float right)
    {
        float pitch = step.Values[1].Draw(dice) * Pitch * dice.Around(0.004f);
        // The bend is a ratio to the final pitch. A bend of 1.4 at a Velocity of 0.5 becomes 1.3,
        // so the skin starts 30% sharp and settles.
        float bend = 1f + (step.Values[2].Draw(dice) - 1f) * (0.5f + 0.5f * Velocity);
        float drop = step.Values[3].Draw(dice);
        float gain = step.Values[4].Draw(dice);
        float fall = step.Values[5].Draw(dice);
        float longest = step.Tones.Max(tone => tone.Decay.Least);
        float[] skin = new float[(int)(fall * longest * 7f * Wave.Rate)];
        double phase = 0;
        float[] levels = [.. step.Tones.Select(tone => gain * tone.Gain.Least * dice.Around(0.1f))];
        float[] losses = [.. step.Tones.Select(tone => MathF.Exp(-1f / (fall * tone.Decay.Least * Wave.Rate)))];
        for (int i = 0; i < skin.Length; i++)
        {
            float time = (float)i / Wave.Rate;
            float frequency = pitch * (1f + (bend - 1f) * MathF.Exp(-time / drop));
            float value = 0f;
            for (int n = 0; n < levels.Length; n++)
            {
                // A partial that has faded below this is skipped from then on, which saves its
                // sine for the rest of the sound.
                if (levels[n] > 1e-5f)
                {
                    // The phase runs on without wrapping because the tones need not be whole
                    // multiples; wrapping it would make them jump. The remainder is taken for each
                    // tone instead.
                    value += MathF.Sin((float)(phase * step.Tones[n].Frequency.Least % (2 * Math.PI))) * levels[n];
                    levels[n] *= losses[n];
                }
            }

            // The first 24 samples climb from zero, so that the start does not click.
            skin[i] = value * Math.Min(1f, i / 24f);
            phase += 2 * Math.PI * frequency / Wave.Rate;
        }

        _wave.Add(skin, start, left, right);
    }

    private void Metal(RecipeStep step, int start, float left, float right)
    {
        float seconds = step.Values[1].Draw(dice);
        float decay = step.Values[2].Draw(dice);
        float low = step.Values[3].Draw(dice);
        float centre = step.Values[4].Draw(dice);
        float gain = step.Values[5].Draw(dice);
        int count = (int)step.Values[6].Least;
        float bloom = step.Values[7].Draw(dice);

        // A few places from left to right are enough to sound wide.
        const int places = 8;
        float[][] sides = new float[places][];
        for (int i = 0; i < places; i++)
        {
            sides[i] = new float[(int)(seconds * Wave.Rate)];
        }

        for (int n = 0; n < count; n++)
        {
            // Partials are spread evenly and then shifted by chance, by up to 0.8 of a slot for a
            // swing of 1. The clamp keeps the power below from meeting a negative number.
            float u = Math.Clamp((n + 0.5f + dice.Swing() * 0.8f) / count, 0f, 1f);
            // The exponent crowds partials towards the low end: halfway through the count, u is
            // 0.5 and only 42% of the range is covered.
            float frequency = (low + (15500f - low) * MathF.Pow(u, 1.25f)) * Pitch;
            // High partials die sooner: before the random part, the factor is 1 at 1800 and about
            // 0.62 at 10800.
            float own = decay * MathF.Pow(3000f / (frequency + 1200f), 0.35f) * (0.5f + dice.Next());
            float away = (frequency - 0.75f * centre) / centre;
            // Loudest at three quarters of centre and falling off on both sides. Dividing by the
            // root of count keeps the power about even however many partials there are.
            float level = gain * (0.3f + dice.Next()) * MathF.Exp(-0.9f * away * away) / MathF.Sqrt(count) * 0.9f;
            Partials.Add(sides[(int)(dice.Next() * places)], 0, frequency, level, own, bloom * frequency / 5000f, dice.Next() * 6.28f);
        }

        Wave metal = Wave.OfLength(sides[0].Length);
        for (int i = 0; i < places; i++)
        {
            (float toLeft, float toRight) = Wave.Sides((2f * i / (places - 1) - 1f) * 0.8f);
            metal.Add(sides[i], 0, toLeft, toRight);
        }

        // Filtering comes before the fade, so that the faded end stays at zero.
        Equaliser.HighPass(0.8 * low).Apply(metal);
        // The partials are cut at the given length however long they ring, so the last twentieth
        // of a second, or all of a shorter sound, is faded to silence.
        int fade = Math.Min(metal.Length, Wave.Rate / 20);
        for (int i = 0; i < fade; i++)
        {
            metal.Left[metal.Length - 1 - i] *= (float)i / fade;
            metal.Right[metal.Length - 1 - i] *= (float)i / fade;
        }

        var stick = new StateFilter(7000f, 0.8f);
        // The tick of the stick lasts 5 milliseconds and falls by e^-1 in each. It is added last,
        // so neither the high-pass nor the fade touches it.
        float[] tick = new float[Wave.Rate / 200];
        for (int i = 0; i < tick.Length; i++)
        {
            tick[i] = stick.Band(dice.Swing()) * gain * 0.5f * MathF.Exp(-i / (0.001f * Wave.Rate));
        }

        metal.Add(tick, 0, 1f, 1f);
        _wave.Add(metal, start, left, right);
    }
}
