/*
 * Simulates an engine as a train of bangs and puffs of noise, sent through a set of resonances and
 * mixed into _wave. Motor walks one firing cycle after another with a phase from 0 to 1, and
 * everything within a cycle is derived from that phase. Load sets the breath, the distortion, the
 * brightness and whether the motor can misfire.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>The one-cylinder motor of a scooter.</summary>
internal sealed partial class SoundPainter
{
    /// <summary>
    /// Centre and mixing gain of each resonance; the filters in Motor are built in this order and
    /// matched by index.
    /// </summary>
    private static readonly (float Frequency, float Gain)[] s_pipe = [(92, 1.1f), (176, 0.9f), (305, 0.62f), (520, 0.95f), (930, 0.95f), (1750, 0.75f)];

    private const float BangRise = 0.0004f;
    private const float BangFall = 0.0016f;

    private void Motor(RecipeStep step, int start, float left, float right)
    {
        float from = step.Values[1].Draw(dice);
        float to = step.Values[2].Draw(dice);
        float load = step.Values[3].Draw(dice);
        float seconds = step.Values[4].Draw(dice);
        float gain = step.Values[5].Draw(dice);
        float[] motor = new float[(int)(seconds * Wave.Rate)];
        Span<StateFilter> pipe = stackalloc StateFilter[s_pipe.Length];
        for (int i = 0; i < pipe.Length; i++)
        {
            // The filters keep their state between samples, so they are called in place through
            // the span; working on a copy would lose it.
            pipe[i] = new StateFilter(s_pipe[i].Frequency, 5f);
        }

        var end = new StateFilter(1800f + 4200f * load, 0.7f);
        var valve = new StateFilter(2400f, 0.6f);
        double phase = 0;
        float strength = 1f;
        for (int i = 0; i < motor.Length; i++)
        {
            // It fires once every two turns.
            float turns = from + (to - from) * i / motor.Length;
            // Turns are per minute and a cycle takes two, hence 120: at 3000 turns there are 25
            // cycles a second.
            phase += turns / 120.0 / Wave.Rate;
            if (phase >= 1)
            {
                phase -= 1;
                // Only a lightly loaded motor misfires, in 12% of its cycles. The strength is then
                // held until the next bang.
                bool misses = load < 0.3f && dice.Next() < 0.12f;
                strength = (1f + 0.15f * dice.Swing()) * (misses ? 0.55f : 1f);
            }

            // The bang is as sharp at any speed; the breath lasts as long as the valve is open.
            float beat = (float)phase;
            float time = beat * 120f / turns;
            float bang = time < BangRise ? time / BangRise : MathF.Exp(-(time - BangRise) / BangFall);
            // The valve is open for the first 40% of the cycle, however long that cycle is.
            float open = beat < 0.4f ? MathF.Sin(MathF.PI * beat / 0.4f) : 0f;
            float breath = valve.Band(dice.Swing()) * open * (0.2f + 0.4f * load);
            float source = (bang + breath) * strength;
            float value = 0f;
            for (int p = 0; p < pipe.Length; p++)
            {
                value += pipe[p].Band(source) * s_pipe[p].Gain;
            }

            float rest = (float)(motor.Length - i) / Wave.Rate;
            float edge = Math.Min(1f, Math.Min((float)i / Wave.Rate, rest) / 0.04f);
            // Tanh holds the sum within 1 and distorts more under load; the low-pass then softens
            // the overtones this makes. Half the breath joins here directly, past the pipe.
            motor[i] = edge * end.Low(MathF.Tanh((value + breath * 0.5f) * (0.8f + load))) * gain;
        }

        _wave.Add(motor, start, left, right);
    }
}
