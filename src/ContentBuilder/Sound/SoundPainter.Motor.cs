namespace Corvane.ContentBuilder.Sound;

/// <summary>The one-cylinder motor of a scooter.</summary>
internal sealed partial class SoundPainter
{
    private static readonly (float Frequency, float Gain)[] s_pipe = [(92, 1.1f), (176, 0.9f), (305, 0.62f), (520, 0.95f), (930, 0.95f), (1750, 0.75f)];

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
            phase += turns / 120.0 / Wave.Rate;
            if (phase >= 1)
            {
                phase -= 1;
                bool misses = load < 0.3f && dice.Next() < 0.12f;
                strength = (1f + 0.15f * dice.Swing()) * (misses ? 0.55f : 1f);
            }

            float beat = (float)phase;
            float bang = beat < 0.14f ? MathF.Sin(MathF.PI * beat / 0.14f) : 0f;
            float open = beat is > 0.1f and < 0.5f ? MathF.Sin(MathF.PI * (beat - 0.1f) / 0.4f) : 0f;
            float breath = valve.Band(dice.Swing()) * open * (0.25f + 0.5f * load);
            float source = (bang * bang * (1f + load) + breath) * strength;
            float value = 0f;
            for (int p = 0; p < pipe.Length; p++)
            {
                value += pipe[p].Band(source) * s_pipe[p].Gain / 5f;
            }

            motor[i] = end.Low(MathF.Tanh((value * 2.4f + breath * 0.3f) * (1f + load))) * gain;
        }

        _wave.Add(motor, start, left, right);
    }
}
