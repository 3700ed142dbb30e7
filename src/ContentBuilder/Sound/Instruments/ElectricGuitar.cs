/*
 * Plays a guitar part in mono, distorts it as a whole and puts it on both sides. Clean and driven
 * parts go note by note through Pick, which borrows the string model of PluckedString; a lead goes
 * through Sing, which builds one continuous tone from sines. The distortion works on the finished
 * sum, so notes that sound together colour one another. Only the lead gets an echo, and that must
 * come after the part is in the output.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>An electric guitar with its amplifier and loudspeaker.</summary>
internal sealed class ElectricGuitar(GuitarSound sound) : Instrument
{
    private static readonly StringKind s_string = new(
        f => 7f * MathF.Pow(110f / f, 0.45f), (_, _) => 0.97f, 0.13f, 0.18f, 0.28f, _ => 5f, [], 0f, 0f, 0.04f, (38, 88));

    private const float BendCents = 28f;

    public override (int Low, int High) Range => s_string.Range;

    public override bool PlaysFifths => sound == GuitarSound.Driven;

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        float[] part = new float[into.Length];
        if (sound == GuitarSound.Lead)
        {
            Sing(notes, part, dice);
        }
        else
        {
            // One scratch buffer serves all notes; Pick clears just the stretch it is about to
            // use.
            float[] one = new float[into.Length];
            foreach (Note note in notes)
            {
                Pick(note, part, one, dice);
            }
        }

        if (sound == GuitarSound.Clean)
        {
            for (int i = 0; i < part.Length; i++)
            {
                part[i] = MathF.Tanh(1.6f * part[i]);
            }

            Equaliser.HighPass(90).Apply(part);
            Equaliser.LowPass(5600).Apply(part);
        }
        else
        {
            Amplifier.Play(part, sound == GuitarSound.Lead ? 14f : 38f, dice);
        }

        into.Add(part, 0, 1f, 1f);
        if (sound == GuitarSound.Lead)
        {
            Echo(into);
        }
    }

    private static void Pick(Note note, float[] part, float[] one, Dice dice)
    {
        int start = note.StartFrame;
        int end = Math.Min(part.Length, start + (int)((note.Length + 0.25) * Wave.Rate));
        if (start >= end)
        {
            return;
        }

        // The slice already begins at the note, so the note is moved to time zero; otherwise its
        // start would count twice. Clearing matters because Pluck adds to what is there.
        Span<float> own = one.AsSpan(start, end - start);
        own.Clear();
        PluckedString.Pluck(s_string, note with { Start = 0 }, own, dice);
        int pickup = Math.Max(1, (int)(0.27f * Wave.Rate / note.Frequency));
        int fade = Wave.Rate * 9 / 1000;
        for (int i = 0; i < own.Length; i++)
        {
            // Taking away the string as it was 0.27 of a period ago thins the overtones around 3.7
            // times the note's frequency, as a pickup at one place does.
            float value = own[i] - (i >= pickup ? 0.6f * own[i - pickup] : 0f);
            part[start + i] += value * (i < fade ? 0.35f + 0.65f * i / fade : 1f);
        }
    }

    /// <summary>A melody on one string that goes on as long as the note, with a hand that shakes it.</summary>
    private static void Sing(IReadOnlyList<Note> notes, float[] part, Dice dice)
    {
        // The phase outlives the single note, so a tied note goes on where the last wave stopped
        // and does not click.
        double phase = 0;
        for (int n = 0; n < notes.Count; n++)
        {
            Note note = notes[n];
            bool isTied = n > 0 && note.Start - (notes[n - 1].Start + notes[n - 1].Length) < 0.02;
            // A slide starts at the previous pitch, a tied note a quarter of a half tone low and a
            // fresh one half a half tone low. The distance then shrinks by a factor of e in each
            // glide time.
            float from = note.IsSlid && n > 0 ? notes[n - 1].Pitch : isTied ? note.Pitch - 0.25f : note.Pitch - 0.5f;
            float glide = note.IsSlid ? 0.07f : 0.012f;
            int start = note.StartFrame;
            int frames = Math.Min(part.Length - start, (int)(note.Length * Wave.Rate));
            int fade = Wave.Rate / 60;
            float pluck = note.Velocity * 0.5f;
            for (int i = 0; i < frames; i++)
            {
                float time = (float)i / Wave.Rate;
                // Vibrato waits 0.2 s and is full at 0.45 s, where it reaches 0.28 half tones each
                // way.
                float depth = Math.Clamp((time - 0.2f) / 0.25f, 0f, 1f) * BendCents / 100f;
                float pitch = note.Pitch + (from - note.Pitch) * MathF.Exp(-time / glide) + depth * MathF.Sin(2f * MathF.PI * 5.4f * time);
                double frequency = 440.0 * Math.Pow(2, (pitch - 69f) / 12f);
                phase += frequency / Wave.Rate;
                phase -= Math.Floor(phase);
                float turn = (float)phase * 2f * MathF.PI;

                // A string near its end of life: strong second and third overtone, brighter right after the pick.
                float edge = 0.35f + 0.65f * MathF.Exp(-time / 0.12f);
                float value = MathF.Sin(turn) + 0.55f * MathF.Sin(2f * turn) + 0.35f * edge * MathF.Sin(3f * turn)
                    + 0.22f * edge * MathF.Sin(5f * turn) + 0.12f * edge * MathF.Sin(7f * turn);
                float noise = dice.Swing() * 0.5f * pluck * MathF.Exp(-time / 0.006f);
                float shape = Math.Min(1f, (i + 1f) / (isTied ? 200f : 400f)) * Math.Min(1f, (float)(frames - i) / fade);
                part[start + i] += (value * (0.55f + 0.2f * note.Velocity) + noise) * shape * 0.4f;
            }
        }
    }

    private static void Echo(Wave wave)
    {
        int gap = (int)(0.31f * Wave.Rate);
        for (int i = wave.Length - 1; i >= gap; i--)
        {
            // Up to three repeats, 0.31 s apart, with gains of 0.26, 0.104 and 0.0416. They are
            // read from the left side, which is still dry here.
            float sum = 0f;
            float gain = 0.26f;
            for (int from = i - gap, n = 0; from >= 0 && n < 3; from -= gap, n++, gain *= 0.4f)
            {
                sum += wave.Left[from] * gain;
            }

            wave.Right[i] += sum;
        }

        for (int i = 0; i < wave.Length; i++)
        {
            // Both sides were alike before the echo, so their difference is the echo alone; the
            // left gets 70 percent of it.
            float both = wave.Right[i] - wave.Left[i];
            wave.Left[i] += both * 0.7f;
        }
    }
}
