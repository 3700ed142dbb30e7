/*
 * Sings each note with six slightly late, detuned voices and gives them their vowel afterwards.
 * Play has Sing mix the raw voices of the whole part into two scratch waves, divided by how hard
 * each note is sung. Shape then filters each wave with its own resonances and adds the result to
 * the output, so velocity changes the vowel and not just the loudness. Chorus comes last and
 * rewrites all of the output, not only what was added here.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Six singers on an open vowel, each with a will of their own.</summary>
internal sealed class Choir : Instrument
{
    private const int Singers = 6;

    private static readonly (float Frequency, float Q, float Gain)[] s_soft = [(390, 6, 1f), (800, 8, 0.55f), (2550, 12, 0.18f), (2900, 12, 0.14f)];
    private static readonly (float Frequency, float Q, float Gain)[] s_loud = [(640, 6, 1f), (1080, 8, 0.7f), (2500, 11, 0.3f), (2900, 11, 0.24f)];

    public override (int Low, int High) Range => (43, 81);

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        Wave soft = Wave.OfLength(into.Length);
        Wave loud = Wave.OfLength(into.Length);
        foreach (Note note in notes)
        {
            Sing(note, soft, loud, dice);
        }

        Shape(soft, s_soft, into);
        Shape(loud, s_loud, into);
        soft.LetGo();
        loud.LetGo();
        Chorus.Apply(into, 0.6f, 0.3f);
    }

    private static void Shape(Wave voices, (float Frequency, float Q, float Gain)[] vowel, Wave into)
    {
        foreach ((float[] from, float[] to) in new[] { (voices.Left, into.Left), (voices.Right, into.Right) })
        {
            foreach ((float frequency, float q, float gain) in vowel)
            {
                // The bands read the raw voices and add to the output, so they work side by side
                // and not in a row. A new filter for each band and side keeps their histories
                // apart.
                Equaliser band = Equaliser.BandPass(frequency, q);
                for (int i = 0; i < voices.Length; i++)
                {
                    to[i] += band.Next(from[i]) * gain * 3f;
                }
            }
        }
    }

    private static void Sing(Note note, Wave soft, Wave loud, Dice dice)
    {
        // Velocity 0.45 or less goes wholly to the soft wave and 0.9 or more to the loud one;
        // 0.675 is split in half.
        float loudShare = Math.Clamp((note.Velocity - 0.45f) / 0.45f, 0f, 1f);
        for (int singer = 0; singer < Singers; singer++)
        {
            int start = note.StartFrame + (int)(dice.Next() * 0.035f * Wave.Rate);
            int held = (int)(note.Length * Wave.Rate);
            int frames = Math.Min(soft.Length - start, held + Wave.Rate / 3);
            (float left, float right) = Wave.Sides(2f * singer / (Singers - 1) - 1f);
            float own = note.Pitch + dice.Swing() * 0.09f;
            float speed = 5.1f * dice.Around(0.12f);
            float late = dice.Next() * 6f;
            double phase = dice.Next();
            float level = 0f;
            float drift = 0f;
            double step = 0;
            for (int i = 0; i < frames; i++)
            {
                if ((i & 15) == 0)
                {
                    float age = (float)i / Wave.Rate;
                    drift += (dice.Swing() * 0.12f - drift) * 0.01f;
                    float depth = Math.Clamp((age - 0.35f) / 0.5f, 0f, 1f) * 0.22f;
                    // In half tones: the voice starts 0.6 low and slides up with a time constant
                    // of 50 ms, while vibrato sets in at 0.35 s and is full at 0.85 s.
                    float pitch = own + drift - 0.6f * MathF.Exp(-age / 0.05f) + depth * MathF.Sin(2f * MathF.PI * speed * age + late);
                    step = 440.0 * Math.Pow(2, (pitch - 69f) / 12f) / Wave.Rate;
                }

                level += ((i < held ? 1f : 0f) - level) * (1f / ((i < held ? 0.05f : 0.09f) * Wave.Rate));
                phase += step;
                phase = phase >= 1 ? phase - 1 : phase;
                float other = (float)phase + 0.36f;
                other = other >= 1f ? other - 1f : other;
                // Two saws 0.36 of a cycle apart leave a pulse that switches between -0.72 and
                // 1.28, which averages to zero.
                float pulse = StringSection.Saw((float)phase, (float)step) - StringSection.Saw(other, (float)step);
                float value = (pulse + dice.Swing() * 0.05f) * level * note.Velocity * 0.1f;
                soft.Left[start + i] += value * left * (1f - loudShare);
                soft.Right[start + i] += value * right * (1f - loudShare);
                loud.Left[start + i] += value * left * loudShare;
                loud.Right[start + i] += value * right * loudShare;
            }
        }
    }
}
