/*
 * Plays struck bronze from tables of tones, one BronzeKind for each instrument. Sound builds each
 * of the two bars in the same buffer, from its tones, the knock of the mallet and the damping, and
 * then adds it to the wave. The bars lean to opposite sides and differ slightly in pitch, so they
 * beat against each other.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Gamelan bronze: every note is two bars a little apart, and their shimmer is the sound of it.</summary>
internal sealed class Bronze(BronzeKind kind) : Instrument
{
    public static readonly BronzeKind Gender = new(4.6f, 4.5f, 0.35f, 0f, (48, 98),
        [(1, 1, 1), (2.01f, 0.07f, 0.5f), (2.756f, 0.26f, 0.34f), (3.9f, 0.05f, 0.2f), (5.404f, 0.15f, 0.14f), (8.93f, 0.08f, 0.07f)]);

    public static readonly BronzeKind Saron = new(2.4f, 6.5f, 1f, 0f, (52, 98),
        [(1, 1, 1), (2.71f, 0.42f, 0.55f), (3.52f, 0.1f, 0.35f), (5.15f, 0.3f, 0.3f), (6.3f, 0.12f, 0.2f), (8.43f, 0.2f, 0.14f), (10.4f, 0.12f, 0.1f)]);

    public static readonly BronzeKind Reyong = new(1.7f, 5.5f, 0.75f, 0f, (52, 90),
        [(1, 1, 1), (1.52f, 0.22f, 0.5f), (2.02f, 0.2f, 0.55f), (3.46f, 0.28f, 0.3f), (3.92f, 0.2f, 0.26f), (5.9f, 0.12f, 0.12f)]);

    public static readonly BronzeKind Gong = new(8f, 2.1f, 0.6f, 0.07f, (24, 48),
        [(1, 1, 1), (1.498f, 0.12f, 0.7f), (2.003f, 0.62f, 0.75f), (2.51f, 0.12f, 0.5f), (2.98f, 0.2f, 0.45f), (3.47f, 0.1f, 0.4f), (4.02f, 0.13f, 0.35f)]);

    public override (int Low, int High) Range => kind.Range;

    protected override void Sound(Note note, Wave into, Dice dice)
    {
        float frequency = note.Frequency;
        // Higher notes die sooner: at 880 Hz the decay is 0.66 of that at 440. The gong keeps its
        // own at every pitch.
        float decay = kind.Decay * (kind == Gong ? 1f : MathF.Pow(440f / frequency, 0.6f));
        int frames = Math.Min(into.Length - note.StartFrame, (int)(Math.Min(decay, note.Length + 0.9) * Wave.Rate));
        if (frames <= 0)
        {
            return;
        }

        float[] one = new float[frames];
        for (int bar = 0; bar < 2; bar++)
        {
            Array.Clear(one);
            foreach ((float ratio, float gain, float share) in kind.Tones)
            {
                // The bars lie half a beat below and above the note, so their lowest tones differ
                // by Beat in Hz, and a tone of ratio 2 by twice that.
                float pitch = (frequency + (bar == 0 ? -0.5f : 0.5f) * kind.Beat) * ratio;
                // The lowest tone has a logarithm of 0 and keeps its gain. The others depend on
                // the stroke: with a hardness of 0.35 at full velocity, a tone of ratio 2 gets
                // 0.63 of its gain.
                float loud = gain * MathF.Pow(0.25f + note.Velocity * kind.Hardness, 0.9f * MathF.Log2(ratio));
                float swell = kind.Swell == 0f ? 0f : 0.01f + (kind.Swell - 0.01f) / ratio;
                Partials.Add(one, 0, pitch, loud * note.Velocity, decay * share, swell, 0f);
            }

            // The mallet, and the hand that damps the bar when the note is over.
            for (int i = 0; i < Math.Min(frames, 600); i++)
            {
                one[i] += dice.Swing() * 0.10f * note.Velocity * MathF.Exp(-i / 70f) * (kind == Gong ? 0.3f : 1f);
            }

            int held = (int)(note.Length * Wave.Rate);
            float damp = 1f;
            // Falls to about a thousandth within 0.55 seconds. If the buffer ends before the note
            // does, the loop below has nothing to damp.
            float release = MathF.Exp(-6.9f / (0.55f * Wave.Rate));
            for (int i = held; i < frames; i++)
            {
                one[i] *= damp *= release;
            }

            into.Add(one, note.StartFrame, bar == 0 ? 1f : 0.5f, bar == 0 ? 0.5f : 1f);
        }
    }
}
