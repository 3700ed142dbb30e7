/*
 * Renders a flute line by adding samples to both sides of a wave. Play cuts the notes into
 * phrases, and Breathe renders a phrase as one continuous tone: phase, pitch and loudness run on
 * from note to note, so a new note bends the sound instead of starting it again. Notes must come
 * in order of their starts, because both methods look only at the next note to decide where a
 * phrase ends or a note begins.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>A bamboo flute. One breath carries a whole phrase; the fingers only change its pitch.</summary>
internal sealed class Suling : Instrument
{
    private const float LongNote = 0.55f;
    private const float Joined = 0.03f;

    public override (int Low, int High) Range => (60, 93);

    public override bool Breathes => true;

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        int first = 0;
        while (first < notes.Count)
        {
            int last = first;
            // With a note that ends at 1.50 s, a next start at 1.52 s leaves a gap of 0.02 s and
            // joins the phrase, while 1.54 s begins a new one. Overlapping notes give a negative
            // gap and join too.
            while (last + 1 < notes.Count && notes[last + 1].Start - (notes[last].Start + notes[last].Length) < Joined)
            {
                last++;
            }

            Breathe(notes, first, last, into, dice);
            first = last + 1;
        }
    }

    private static void Breathe(IReadOnlyList<Note> notes, int first, int last, Wave into, Dice dice)
    {
        double phase = 0;
        // Starting 0.4 of a half tone low lets the phrase slide up into its first note.
        float pitch = notes[first].Pitch - 0.4f;
        float loud = 0f;
        int begin = notes[first].StartFrame;
        int end = (int)((notes[last].Start + notes[last].Length) * Wave.Rate);
        // The extra twentieth of a second leaves room for the fade after the last note. A phrase
        // that begins behind the end of the wave gets a negative count, and the loop does not run.
        int frames = Math.Min(into.Length - begin, end - begin + Wave.Rate / 20);
        var hiss = default(StateFilter);
        var air = default(StateFilter);
        int now = first;
        float shaky = 0f;
        float drift = 0f;
        for (int i = 0; i < frames; i++)
        {
            while (now < last && begin + i >= notes[now + 1].StartFrame)
            {
                now++;
            }

            Note note = notes[now];
            float age = (float)(begin + i - note.StartFrame) / Wave.Rate;
            bool isLong = note.Length > LongNote && !note.IsSlid;
            float goal = note.Pitch + (isLong && age < 0.07f ? 2f : 0f);
            // An exponential approach: about 63 % of the way is covered in 10 ms, or in 35 ms for
            // a slid note, whatever the sample rate.
            pitch += (goal - pitch) * (1f - MathF.Exp(-1f / ((note.IsSlid ? 0.035f : 0.010f) * Wave.Rate)));
            if ((i & 63) == 0)
            {
                drift += (dice.Swing() * 0.05f - drift) * 0.02f;
                shaky = 5f + drift * 20f;
            }

            // The vibrato waits 0.25 s and is full at 0.6 s, so short notes stay straight. At
            // 0.425 s the depth is 0.13 of a half tone.
            float depth = Math.Clamp((age - 0.25f) / 0.35f, 0f, 1f) * 0.26f;
            float bend = pitch + drift + depth * MathF.Sin(2f * MathF.PI * shaky * age);
            float frequency = 440f * MathF.Pow(2f, (bend - 69f) / 12f);

            // The breath: up at the start, down at the end, half for a moment when the same note comes again.
            float strength = i >= end - begin ? 0f : 0.55f + 0.6f * note.Velocity;
            bool isRepeated = now > first && notes[now - 1].Pitch == note.Pitch && age < 0.017f;
            float target = strength * (isRepeated ? 0.5f : 1f) * (1f + 0.1f * MathF.Sin(MathF.PI * Math.Min(1f, age / (float)Math.Max(note.Length, 0.1))));
            float speed = i >= end - begin ? 0.016f : isRepeated ? 0.004f : 0.011f;
            loud += (target - loud) * (1f - MathF.Exp(-1f / (speed * Wave.Rate)));

            phase += frequency / Wave.Rate;
            phase -= Math.Floor(phase);
            float turn = (float)phase * 2f * MathF.PI;
            // Overtones weaken as the pitch rises: the factor is 1 at 700 Hz and stays at 1.4
            // below about 433 Hz.
            float upward = MathF.Min(1.4f, MathF.Pow(700f / frequency, 0.7f));
            float tone = MathF.Sin(turn) + upward * (0.5f * loud * MathF.Sin(2f * turn) * 0.6f + 0.28f * loud * loud * MathF.Sin(3f * turn) + 0.055f * loud * loud * MathF.Sin(4f * turn));
            if ((i & 31) == 0)
            {
                hiss.Tune(frequency, 5f);
                air.Tune(frequency * 3.1f, 1.1f);
            }

            float noise = dice.Swing();
            float chiff = i < 0.035f * Wave.Rate || isRepeated ? 3f : 1f;
            float breath = (hiss.Band(noise) * 0.075f + air.Band(noise) * 0.032f) * chiff;
            float value = (tone + breath) * loud * 0.5f;
            into.Left[begin + i] += value;
            into.Right[begin + i] += value;
        }
    }
}
